#pragma once
#include "Runtime/GfxDevice/Geometry/BufferedVBO.h"
#include "Runtime/GfxDevice/threaded/ClientRecords.h"

class GfxDeviceClient;

/// The client's record of a vertex buffer on the real device. It keeps a copy of the dynamic streams, so mapping one
/// never waits for the worker. Unmapping it sends the copy.
class ThreadedVBO final : public BufferedVBO {
public:
    explicit ThreadedVBO(GfxDeviceClient& client);
    ~ThreadedVBO() override;

    VBOCell* GetHandleCell() const { return m_HandleCell; }

    void UpdateVertexData(const VertexBufferData& data) override;
    void UpdateIndexData(const IndexBufferData& data) override;
    void DrawVBO(const VertexChannelBindings& channels, uint32_t firstIndexByte, uint32_t indexCount,
                 PrimitiveTopology topology, uint32_t firstVertex, uint32_t vertexCount) override;
    void DrawCustomIndexed(const VertexChannelBindings& channels, const uint16_t* indices, uint32_t indexCount,
                           PrimitiveTopology topology, uint32_t vertexRangeBegin, uint32_t vertexRangeEnd,
                           uint32_t drawnVertexCount) override;
    void Recreate() override;
    bool MapVertexStream(MappedVertexStream& out, int stream) override;
    void UnmapVertexStream(int stream) override;

    bool IsVertexBufferLost() const override {
        return m_DirectVBO ? m_DirectVBO->IsVertexBufferLost() : m_VertexDataLost;
    }
    bool IsIndexBufferLost() const override { return m_DirectVBO ? m_DirectVBO->IsIndexBufferLost() : m_IndexDataLost; }
    void SetOwnerData(bool ownerKeepsVertices) override { m_NoCPUCopy = ownerKeepsVertices; }
    void SetVertexStreamMode(int stream, StreamMode mode) override;
    void SetIndicesDynamic(bool dynamic) override;
    int GetRuntimeMemorySize() const override;
    void MarkBuffersLost() override { m_VertexDataLost = m_IndexDataLost = true; }
    void ReservedVBOHook() override;
    void DiscardBuffers() override { m_VertexDataLost |= HasStreamWithMode(kStreamDynamicEachFrame); }

private:
    template <class Command, class... Arguments> void Send(const Arguments&... arguments);
    bool MapsDirectly() const;

    GfxDeviceClient& m_ClientDevice;
    VBOCell* const m_HandleCell = new VBOCell; // freed by the worker with the real buffer
    VBO* m_DirectVBO = nullptr;                // the real buffer, where no second thread uses it
    VertexBufferData m_Layout;                 // the last UpdateVertexData, without its data
    int m_VertexDataSize = 0, m_IndexDataSize = 0;
    bool m_NoCPUCopy = false;
    bool m_VertexDataLost = false, m_IndexDataLost = false;
};
