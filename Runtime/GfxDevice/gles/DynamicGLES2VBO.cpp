/*
 * Hands out plain memory for geometry that is rebuilt often, and draws from that memory without
 * copying it into a vertex buffer. GetChunk reserves the space and notes layout and mode, the
 * caller fills it, ReleaseChunk notes how much was really written, and DrawChunk points the vertex
 * attributes at it and draws. The data stays until the next GetChunk, which reuses the same
 * memory, so a chunk can be drawn more than once but only the latest one exists.
 */
#include "Runtime/GfxDevice/gles/DynamicGLES2VBO.h"
#include "Runtime/GfxDevice/gles/DrawGLES.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/QuadIndicesGLES20.h"
#include "Runtime/GfxDevice/gles/VertexAttributesGLES.h"

// Strips are drawn in vertex order and quads take their indices from m_QuadIndices, so neither
// needs indices from the caller.
static bool HasIndices(DynamicVBO::ChunkMode mode) {
    return mode != DynamicVBO::kChunkTriangleStrip && mode != DynamicVBO::kChunkQuads;
}

// Rounds up to whole blocks: 1500 bytes take (1500 + 1023) / 1024 = 2 blocks. The memory grows but
// never shrinks here, and growing it invalidates pointers returned earlier.
uint8_t* DynamicGLES2VBO::Reserve(Staging& staging, size_t size) {
    size_t count = (size + sizeof(Block) - 1) / sizeof(Block);
    if (count > staging.size()) {
        staging = {}; // what the last chunk wrote there is not worth a copy
        staging.resize(count);
    }
    return staging.data()->bytes;
}

bool DynamicGLES2VBO::GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices, ChunkMode mode,
                               void*& vertices, uint16_t*& indices) {
    // Room for this many vertices is reserved when the caller passes a maxVertices of 0.
    constexpr uint32_t kLeastVertices = 8;
    m_ChunkOpen = true;
    m_ChannelMask = channelMask;
    m_Mode = mode;
    m_Stride = uint32_t(GetDefaultVertexSize(channelMask));
    vertices = Reserve(m_Vertices, size_t(m_Stride) * (maxVertices ? maxVertices : kLeastVertices));
    // Otherwise indices is left as the caller had it, so it must not be read after asking for a
    // strip, for quads or for 0 indices.
    if (maxIndices && HasIndices(mode))
        indices = reinterpret_cast<uint16_t*>(Reserve(m_Indices, sizeof(uint16_t) * size_t(maxIndices)));
    return true;
}

void DynamicGLES2VBO::ReleaseChunk(uint32_t actualVertices, uint32_t actualIndices) {
    m_ChunkOpen = false;
    m_VertexCount = actualVertices;
    m_IndexCount = actualIndices;
    // An empty mask is the mark by which DrawChunk knows to return early; it stays until the next
    // GetChunk sets a new one.
    if (!actualVertices || (HasIndices(m_Mode) && !actualIndices)) m_ChannelMask = 0; // nothing to draw
}

void DynamicGLES2VBO::DrawChunk(const VertexChannelBindings& channels) {
    if (!m_ChannelMask) return;
    VertexSourceGLES sources[kShaderChannelCount];
    // Vertices are interleaved, with the present channels in ascending order and no gaps. If
    // channels 0 and 2 are present and channel 0 takes 12 bytes, channel 2 starts at byte 12 of
    // each vertex; absent channels don't advance the position.
    auto position = reinterpret_cast<uintptr_t>(m_Vertices.data());
    for (int i = 0; i < kShaderChannelCount; ++i) {
        if (!(m_ChannelMask >> i & 1)) continue;
        sources[i] = {0, position, int(m_Stride), GetDefaultChannelFormat(i), uint8_t(GetDefaultChannelDimension(i))};
        position += uintptr_t(GetDefaultChannelByteSize(i));
    }
    SetVertexSourcesGLES(channels, sources);

    int vertexCount = int(m_VertexCount);
    if (m_Mode == kChunkTriangleStrip) return DrawVerticesGLES(kPrimitiveTriangleStrip, vertexCount);
    // Bind supplies the index count and leaves its index buffer bound, so the null pointer here
    // means byte offset 0 in that buffer.
    if (m_Mode == kChunkQuads)
        return DrawIndicesGLES(kPrimitiveTriangles, m_QuadIndices.Bind(vertexCount), nullptr, vertexCount);

    PrimitiveTopology topology = m_Mode == kChunkIndexedTriangleStrip ? kPrimitiveTriangleStrip
                                 : m_Mode == kChunkIndexedLines       ? kPrimitiveLines
                                 : m_Mode == kChunkIndexedPoints      ? kPrimitivePoints
                                                                      : kPrimitiveTriangles;
    // With an index buffer still bound, for instance from a chunk of quads, the library would take
    // the address of m_Indices for an offset into that buffer.
    gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    DrawIndicesGLES(topology, int(m_IndexCount), m_Indices.data(), vertexCount);
}
