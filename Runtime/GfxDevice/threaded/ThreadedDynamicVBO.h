#pragma once
#include "Runtime/GfxDevice/Geometry/DynamicVBO.h"

class GfxDeviceClient;

/// The client's dynamic vertex buffer. Chunks are written to its own memory, which only grows, and ReleaseChunk sends
/// the part that was used.
class ThreadedDynamicVBO final : public DynamicVBO {
public:
    explicit ThreadedDynamicVBO(GfxDeviceClient& client) : m_ClientDevice(client) {}

    bool GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices, ChunkMode mode, void*& vertices,
                  uint16_t*& indices) override;
    void ReleaseChunk(uint32_t actualVertices, uint32_t actualIndices) override;
    void DrawChunk(const VertexChannelBindings& channels) override;

private:
    GfxDeviceClient& m_ClientDevice;
    Vector<uint8_t, MemLabel::DynamicArray> m_ChunkVertices;
    Vector<uint16_t, MemLabel::DynamicArray> m_ChunkIndices;
    bool m_ChunkDrawable = false;
};
