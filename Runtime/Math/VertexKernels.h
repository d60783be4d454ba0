#pragma once
#include "Runtime/Math/BoneInfluence.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector2.h"

// Transforms and skins arrays of interleaved vertices. Their channels are, in this order: position (3 floats), normal
// (3 floats), colour (4 bytes), two texture coordinates (2 floats each), tangent (4 floats). Each call states which of
// them exist. Results are not normalised. Nothing outside the vertices is read or written.

/// The channels that are transformed. All others are copied.
enum class VertexChannels { Position, PositionNormal, PositionNormalTangent };

struct VertexStream {
    size_t stride, count;
    const void* positions; // a normal lies right after its position
    const void* extra;     // colour and texture coordinates; null like the tangents when there are none
    const void* tangents;
};
/// Writes position, normal, extra bytes and tangent without gaps. extraSize is 0, 4, 8, 12, 16 or 20 bytes. The
/// destination may be the source if that has no gaps either.
void TransformVerticesStrided(VertexChannels channels, size_t extraSize, const VertexStream& source,
                              const Matrix4x4f& matrix, void* destination);

struct SpriteVertex {
    Vector3f position;
    Vector2f uv;
};
/// Writes position, normal, colour, texture coordinate and tangent without gaps. A sprite faces along its -z axis.
void TransformSpriteVertices(VertexChannels channels, const SpriteVertex* source, size_t count,
                             const Matrix4x4f& matrix, ColorRGBA32 color, void* destination);

/// Linear blend skinning. Source and destination hold position, normal and tangent without gaps, and may be the same.
/// `influences` holds for each vertex a bone index (int32_t), a BoneInfluence2 or a BoneInfluence, for 1, 2 or 4 bones
/// a vertex. The caller has checked the bone indices.
void SkinVertices(VertexChannels channels, int bonesPerVertex, const Matrix4x4f* bones, const void* influences,
                  const void* source, size_t count, void* destination);
