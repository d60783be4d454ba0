#pragma once
#include "Runtime/GfxDevice/Geometry/DynamicVBO.h"
#include "Runtime/GfxDevice/metal/Geometry/ScratchRingMTL.h"
#include "Runtime/GfxDevice/metal/Geometry/VertexDescriptorsMTL.h"
#include <span>

class GfxDeviceMetal;

/// Chunks and immediate-mode vertices, written straight into the frame's buffers.
class DynamicMetalVBO : public DynamicVBO {
public:
    DynamicMetalVBO(GfxDeviceMetal& device, const FrameIndicesMTL& frames);
    void SetFrame();

    bool GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices, ChunkMode mode, void*& vertices,
                  uint16_t*& indices) override;
    void ReleaseChunk(uint32_t actualVertices, uint32_t actualIndices) override;
    void DrawChunk(const VertexChannelBindings& channels) override;

    /// Line strips and points are counted in the statistics, but not drawn.
    void DrawImmediate(PrimitiveTopology topology, const VertexDescriptorEntryMTL& descriptor,
                       const VertexChannelBindings& channels, std::span<const ImmediateVertexMTL> vertices);

private:
    void DrawUnindexed(PrimitiveTopology topology, const BufferSliceMTL& vertices, size_t stride, int vertexCount);

    GfxDeviceMetal& m_Device;
    ScratchRingMTL m_VertexRing, m_IndexRing;
    BufferSliceMTL m_ChunkVertices, m_ChunkIndices;
    std::shared_ptr<Mtl::Buffer> m_QuadIndices; // made on first use
};
