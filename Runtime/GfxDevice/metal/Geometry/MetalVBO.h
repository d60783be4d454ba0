#pragma once
#include "Runtime/GfxDevice/Geometry/VBO.h"
#include "Runtime/GfxDevice/metal/Geometry/ScratchRingMTL.h"
#include "Runtime/GfxDevice/metal/Geometry/VertexDescriptorsMTL.h"

class GfxDeviceMetal;

Mtl::PrimitiveType GetPrimitiveTypeMTL(PrimitiveTopology topology); // Metal has no quads: they are triangles by then

/// A mesh in buffers that CPU and GPU share, one for each stream and one for the indices. There is no other copy.
class MetalVBO : public VBO {
public:
    explicit MetalVBO(GfxDeviceMetal& device) : m_Device(device) {}

    void UpdateVertexData(const VertexBufferData& data) override;
    void UpdateIndexData(const IndexBufferData& data) override;
    void DrawVBO(const VertexChannelBindings& channels, uint32_t firstIndexByte, uint32_t indexCount,
                 PrimitiveTopology topology, uint32_t firstVertex, uint32_t vertexCount) override;
    void DrawCustomIndexed(const VertexChannelBindings& channels, const uint16_t* indices, uint32_t indexCount,
                           PrimitiveTopology topology, uint32_t vertexRangeBegin, uint32_t vertexRangeEnd,
                           uint32_t drawnVertexCount) override;
    bool MapVertexStream(MappedVertexStream& out, int stream) override;
    void UnmapVertexStream(int) override {}
    bool IsVertexBufferLost() const override { return false; }
    int GetRuntimeMemorySize() const override;

private:
    struct Storage {
        std::shared_ptr<Mtl::Buffer> buffer; // null if empty
        int lastDrawnFrame = 0;
    };
    void UpdateMetalBuffer(Storage& storage, const void* bytes, size_t length);
    bool BindBuffersAndPipeline(const VertexChannelBindings& channels);
    void Draw(const VertexChannelBindings& channels, BufferSliceMTL indices, uint32_t indexCount,
              PrimitiveTopology topology, uint32_t vertexCount);

    GfxDeviceMetal& m_Device;
    Storage m_Vertices[kVertexStreamCount], m_Indices;
    VertexLayoutMTL m_Layout;
    int m_VertexCount = 0;
    bool m_HasHadIndices = false; // draws before the first indices are skipped without a message
};
