#pragma once
#include "Runtime/Math/BoneInfluence.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector2.h"

// Bulk work on interleaved vertices. Their channels are, in this order: position (3 floats), normal (3 floats), colour
// (4 bytes), two texture coordinates (2 floats each), tangent (4 floats). Which of them there are is decided once a
// call. Nothing is normalised. Nothing outside of the vertices is read or written.

/// What is transformed. The rest is copied.
enum class VertexChannels { Position, PositionNormal, PositionNormalTangent };

struct VertexStream {
    size_t stride, count;
    const void* positions; // a normal lies right after its position
    const void* extra;     // colour and texture coordinates; null like the tangents when there are none
    const void* tangents;
};
/// Writes position, normal, extra bytes and tangent, packed. extraSize is 0, 4, 8, 12, 16 or 20.
void TransformVerticesStrided(VertexChannels channels, size_t extraSize, const VertexStream& source,
                              const Matrix4x4f& matrix, void* destination);

struct SpriteVertex {
    Vector3f position;
    Vector2f uv;
};
/// Writes position, normal, colour, texture coordinate and tangent, packed. A sprite looks along its -z.
void TransformSpriteVertices(VertexChannels channels, const SpriteVertex* source, size_t count,
                             const Matrix4x4f& matrix, ColorRGBA32 color, void* destination);

/// Source and destination hold position, normal and tangent, packed, and may be the same. For each vertex there is a
/// bone's index, a BoneInfluence2 or a BoneInfluence, after bonesPerVertex (1, 2 or 4); indices are not checked here.
void SkinVertices(VertexChannels channels, int bonesPerVertex, const Matrix4x4f* bones, const void* influences,
                  const void* source, size_t count, void* destination);
