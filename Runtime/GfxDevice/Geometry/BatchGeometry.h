#pragma once
#include "Runtime/GfxDevice/Geometry/VertexChannels.h"
#include "Runtime/Math/VertexKernels.h"

// Joins the geometry of several meshes, so that one draw call draws them all.

/// Copies indices and adds an offset to each. Returns the end of the output.
uint16_t* CopyIndicesWithOffset(uint16_t* out, const uint16_t* indices, size_t count, int offset);

/// Joins the indices of meshes with one topology. Triangle strips are linked by degenerate triangles, and line strips
/// become separate lines.
class BatchIndices {
public:
    explicit BatchIndices(PrimitiveTopology topology = kPrimitiveTriangles, bool splitQuads = false)
        : m_Topology(topology),
          m_SplitQuads(splitQuads) {}

    uint32_t GetSizeOf(uint32_t count) const; // how many indices Append would write for so many
    /// Writes a mesh's indices to `end`, which is where the last call stopped. Returns how many were written.
    uint32_t Append(uint16_t* end, const uint16_t* indices, uint32_t count, int offset);

    uint32_t GetCount() const { return m_Count; }
    PrimitiveTopology GetTopology() const; // the topology of the output

private:
    PrimitiveTopology m_Topology;
    bool m_SplitQuads; // whether quads become triangles
    uint32_t m_Count = 0;
    uint16_t m_Last = 0; // the last index written. Reading it back from the device's memory would be slow.
};

/// The first value and the stride of each vertex channel; null for channels to leave out.
struct VertexChannelSources {
    const uint8_t* data[kShaderChannelCount] = {};
    size_t strides[kShaderChannelCount] = {};
};
/// Writes packed vertices, with their channels in order. Positions, normals and tangents are transformed by the matrix,
/// the rest is copied. A matrix that scales may change the length of normals.
void TransformVertices(const VertexChannelSources& sources, size_t count, const Matrix4x4f& matrix, void* out);

/// TransformVertices for a range of a mesh's vertices.
void TransformVerticesForBatch(void* out, const Matrix4x4f& matrix, const VertexBufferData& vertices,
                               uint32_t firstVertex, uint32_t vertexCount, uint32_t channelMask);

/// TransformVertices for a sprite. It always has colours and texture coordinates, and tangents only with normals.
void TransformSpriteVerticesForBatch(void* out, const Matrix4x4f& matrix, const SpriteVertex* vertices,
                                     uint32_t vertexCount, ColorRGBA32 color, uint32_t channelMask);
