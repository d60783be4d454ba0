#include "Runtime/GfxDevice/gles/Buffers/DynamicGLES2VBO.h"
#include "Runtime/GfxDevice/gles/Buffers/QuadIndicesGLES.h"
#include "Runtime/GfxDevice/gles/DrawGLES.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/State/VertexAttributesGLES.h"

DynamicGLES2VBO::Place DynamicGLES2VBO::Reserve(Staging& staging, size_t size) {
    size_t count = (size + sizeof(Block) - 1) / sizeof(Block);
    if (count > staging.size()) {
        staging = {}; // frees the last chunk first, so that resize doesn't copy it
        staging.resize(count);
    }
    return {0, reinterpret_cast<uintptr_t>(staging.data())};
}

bool DynamicGLES2VBO::GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices, ChunkMode mode,
                               void*& vertices, uint16_t*& indices) {
    constexpr uint32_t kLeastVertices = 8;
    OpenChunk(channelMask, mode);
    m_VertexPlace = Reserve(m_Vertices, size_t(m_Stride) * (maxVertices ? maxVertices : kLeastVertices));
    vertices = reinterpret_cast<void*>(m_VertexPlace.position);
    if (maxIndices && TakesIndices(mode)) {
        m_IndexPlace = Reserve(m_Indices, sizeof(uint16_t) * size_t(maxIndices));
        indices = reinterpret_cast<uint16_t*>(m_IndexPlace.position);
    }
    return true;
}

void DynamicGLES2VBO::ReleaseChunk(uint32_t actualVertices, uint32_t actualIndices) {
    CloseChunk();
    m_VertexCount = actualVertices;
    m_IndexCount = actualIndices;
    if (!actualVertices || (TakesIndices(m_Mode) && !actualIndices)) m_ChannelMask = 0; // nothing to draw
}

void DynamicGLES2VBO::DrawChunk(const VertexChannelBindings& channels) {
    if (!m_ChannelMask) return;
    VertexSourceGLES sources[kShaderChannelCount];
    uintptr_t position = m_VertexPlace.position;
    for (int i = 0; i < kShaderChannelCount; ++i) {
        if (!(m_ChannelMask >> i & 1)) continue;
        sources[i] = {m_VertexPlace.buffer, position, int(m_Stride), GetDefaultChannelFormat(i),
                      uint8_t(GetDefaultChannelDimension(i))};
        position += uintptr_t(GetDefaultChannelByteSize(i));
    }
    SetVertexSourcesGLES(channels, sources);

    int vertexCount = int(m_VertexCount);
    if (m_Mode == kChunkTriangleStrip) return DrawVerticesGLES(kPrimitiveTriangleStrip, vertexCount);
    if (m_Mode == kChunkQuads)
        return DrawIndicesGLES(kPrimitiveTriangles, m_QuadIndices.Bind(vertexCount), nullptr, vertexCount);

    gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_IndexPlace.buffer);
    DrawIndicesGLES(GetTopology(m_Mode), int(m_IndexCount), reinterpret_cast<const void*>(m_IndexPlace.position),
                    vertexCount);
}
