#include "Runtime/GfxDevice/threaded/ThreadedDynamicVBO.h"
#include "Runtime/GfxDevice/threaded/GfxDeviceClient.h"

bool ThreadedDynamicVBO::GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices, ChunkMode mode,
                                  void*& vertices, uint16_t*& indices) {
    OpenChunk(channelMask, mode);
    m_VertexCount = maxVertices;
    m_IndexCount = maxIndices;
    m_ChunkVertices.resize(std::max(m_ChunkVertices.size(), size_t(maxVertices) * m_Stride));
    m_ChunkIndices.resize(std::max<size_t>(m_ChunkIndices.size(), maxIndices));
    vertices = m_ChunkVertices.data();
    indices = maxIndices ? m_ChunkIndices.data() : nullptr;
    return true;
}

void ThreadedDynamicVBO::ReleaseChunk(uint32_t actualVertices, uint32_t actualIndices) {
    CloseChunk();
    m_ChunkDrawable = actualVertices && (actualIndices || !m_IndexCount);
    if (!m_ChunkDrawable) return;
    const uint32_t vertexCount = std::min(actualVertices, m_VertexCount);
    m_ClientDevice.GetCommands().Send<GfxCommand::ReleaseChunk>(
        m_ChannelMask, m_Mode, vertexCount, std::span(m_ChunkVertices).first(size_t(vertexCount) * m_Stride),
        std::span(m_ChunkIndices).first(std::min(actualIndices, m_IndexCount)));
}

void ThreadedDynamicVBO::DrawChunk(const VertexChannelBindings& channels) {
    if (!m_ChunkDrawable) return;
    m_ClientDevice.BeforeDrawCall(false);
    m_ClientDevice.GetCommands().Send<GfxCommand::DrawChunk>(channels);
}
