#pragma once
#include "Runtime/GfxDevice/Geometry/VertexChannels.h"
#include "Runtime/Math/VertexKernels.h"

// Puts the geometry of several meshes together, so that one draw call shows them all.

/// Indices with an offset added to each. The end of what was written.
uint16_t* CopyIndicesWithOffset(uint16_t* out, const uint16_t* indices, size_t count, int offset);

/// Joins the indices of meshes with one topology. Strips of triangles are linked by triangles without area, strips of
/// lines become single lines.
class BatchIndices {
public:
    explicit BatchIndices(PrimitiveTopology topology = kPrimitiveTriangles, bool splitQuads = false)
        : m_Topology(topology),
          m_SplitQuads(splitQuads) {}

    uint32_t GetSizeOf(uint32_t count) const; // what Append will write for that many
    /// Writes to the end of what is there; returns how many.
    uint32_t Append(uint16_t* end, const uint16_t* indices, uint32_t count, int offset);

    uint32_t GetCount() const { return m_Count; }
    PrimitiveTopology GetTopology() const; // of what was written

private:
    PrimitiveTopology m_Topology;
    bool m_SplitQuads; // into triangles
    uint32_t m_Count = 0;
    uint16_t m_Last = 0; // since reading it back from the device's memory would be slow
};

/// Where a mesh keeps its channels; null for those that aren't wanted.
struct VertexChannelSources {
    const uint8_t* data[kShaderChannelCount] = {};
    size_t strides[kShaderChannelCount] = {};
};
/// Writes vertices packed, in order of channels: positions, normals and tangents moved by the matrix, the rest as it
/// is. Normals don't keep their length.
void TransformVertices(const VertexChannelSources& sources, size_t count, const Matrix4x4f& matrix, void* out);

/// The same for a part of a mesh's vertices.
void TransformVerticesForBatch(void* out, const Matrix4x4f& matrix, const VertexBufferData& vertices,
                               uint32_t firstVertex, uint32_t vertexCount, uint32_t channelMask);

/// A sprite's. They always have a colour and a texture coordinate; tangents come with normals.
void TransformSpriteVerticesForBatch(void* out, const Matrix4x4f& matrix, const SpriteVertex* vertices,
                                     uint32_t vertexCount, ColorRGBA32 color, uint32_t channelMask);
