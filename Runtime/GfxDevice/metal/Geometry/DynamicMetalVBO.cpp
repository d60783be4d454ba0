#include "Runtime/GfxDevice/metal/Geometry/DynamicMetalVBO.h"
#include "Runtime/GfxDevice/metal/Geometry/MetalVBO.h"
#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"

constexpr size_t kVertexRingBytes = 0x100000, kIndexRingBytes = 0x10000;

DynamicMetalVBO::DynamicMetalVBO(GfxDeviceMetal& device, const FrameIndicesMTL& frames)
    : m_Device(device),
      m_VertexRing(frames, kVertexRingBytes),
      m_IndexRing(frames, kIndexRingBytes) {}

void DynamicMetalVBO::SetFrame() {
    m_VertexRing.SetFrame();
    m_IndexRing.SetFrame();
}

bool DynamicMetalVBO::GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices, ChunkMode mode,
                               void*& vertices, uint16_t*& indices) {
    constexpr uint32_t kVerticesOfAnEmptyChunk = 8;
    OpenChunk(channelMask, mode);
    m_ChunkVertices =
        m_VertexRing.EnsureCapacity(size_t(m_Stride) * (maxVertices ? maxVertices : kVerticesOfAnEmptyChunk));
    vertices = m_ChunkVertices.GetContents();
    if (!TakesIndices(m_Mode)) return true;
    m_ChunkIndices = m_IndexRing.EnsureCapacity(maxIndices * sizeof(uint16_t));
    if (maxIndices) indices = m_ChunkIndices.GetContents<uint16_t>();
    return true;
}

void DynamicMetalVBO::ReleaseChunk(uint32_t actualVertices, uint32_t actualIndices) {
    CloseChunk();
    m_VertexCount = actualVertices;
    m_IndexCount = actualIndices;
    if (!actualVertices || (TakesIndices(m_Mode) && !actualIndices)) {
        m_ChannelMask = 0; // nothing to draw
        return;
    }
    m_VertexRing.Commit(size_t(actualVertices) * m_Stride);
    if (TakesIndices(m_Mode)) m_IndexRing.Commit(actualIndices * sizeof(uint16_t));
}

void DynamicMetalVBO::DrawChunk(const VertexChannelBindings& channels) {
    if (!m_ChannelMask) return;
    m_Device.SetVertexStream(m_ChunkVertices.buffer, m_ChunkVertices.offset, 0);
    const VertexLayoutMTL layout = VertexLayoutMTL::FromChannelMask(m_ChannelMask);
    if (!m_Device.ApplyDrawState(m_Device.GetMeshVertexDescriptor(channels, layout), channels)) return;
    const PrimitiveTopology topology = GetTopology(m_Mode);
    if (!TakesIndices(m_Mode)) return DrawUnindexed(topology, m_ChunkVertices, m_Stride, int(m_VertexCount));
    m_Device.GetEncoder()->DrawIndexedPrimitives(GetPrimitiveTypeMTL(topology), int(m_IndexCount),
                                                 m_ChunkIndices.buffer, m_ChunkIndices.offset);
    m_Device.GetLiveStats().AddDrawCall(GetPrimitiveCount(int(m_IndexCount), topology), int(m_VertexCount));
}

void DynamicMetalVBO::DrawImmediate(PrimitiveTopology topology, const VertexDescriptorEntryMTL& descriptor,
                                    const VertexChannelBindings& channels,
                                    std::span<const ImmediateVertexMTL> vertices) {
    const BufferSliceMTL slice = m_VertexRing.Add(vertices.data(), vertices.size_bytes());
    m_Device.SetVertexStream(slice.buffer, slice.offset, 0);
    if (m_Device.ApplyDrawState(descriptor, channels))
        DrawUnindexed(topology, slice, sizeof(ImmediateVertexMTL), int(vertices.size()));
}

static std::shared_ptr<Mtl::Buffer> NewQuadIndices() {
    auto buffer = Mtl::Buffer::Create(nullptr, kMaxQuadsPerDraw * kIndicesPerQuad * sizeof(uint16_t));
    WriteSuccessiveQuads(reinterpret_cast<uint16_t*>(buffer->GetContents()));
    return buffer;
}

void DynamicMetalVBO::DrawUnindexed(PrimitiveTopology topology, const BufferSliceMTL& vertices, size_t stride,
                                    int vertexCount) {
    Mtl::RenderCommandEncoder& encoder = *m_Device.GetEncoder();
    const bool isDrawn = topology != kPrimitiveLineStrip && topology != kPrimitivePoints;
    m_Device.GetLiveStats().AddDrawCall(isDrawn ? GetPrimitiveCount(vertexCount, topology) : 0, vertexCount);
    if (!isDrawn) return;
    if (topology != kPrimitiveQuads) return encoder.DrawPrimitives(GetPrimitiveTypeMTL(topology), vertexCount);

    if (!m_QuadIndices) m_QuadIndices = NewQuadIndices();
    for (int first = 0, quadCount = vertexCount / 4; first < quadCount; first += kMaxQuadsPerDraw) {
        m_Device.SetVertexStream(vertices.buffer, vertices.offset + size_t(first) * 4 * stride, 0);
        encoder.DrawIndexedPrimitives(Mtl::PrimitiveType::Triangle,
                                      std::min(quadCount - first, kMaxQuadsPerDraw) * kIndicesPerQuad, m_QuadIndices,
                                      0);
    }
}
