#include "Runtime/GfxDevice/metal/Geometry/MetalVBO.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"

/// Overwrites the buffer if its length stays the same and no frame in flight reads it; otherwise replaces it.
void MetalVBO::UpdateMetalBuffer(Storage& storage, const void* bytes, size_t length) {
    if (!length)
        storage = {};
    else if (!storage.buffer || storage.buffer->GetLength() != length ||
             m_Device.GetFrames().IsInFlight(storage.lastDrawnFrame))
        storage = {Mtl::Buffer::Create(bytes, length)};
    else if (bytes && bytes != storage.buffer->GetContents())
        memcpy(storage.buffer->GetContents(), bytes, length);
}

void MetalVBO::UpdateVertexData(const VertexBufferData& data) {
    const auto* bytes = static_cast<const uint8_t*>(data.data);
    for (int i = 0; i < kVertexStreamCount; ++i) {
        const StreamInfo& stream = data.streams[i];
        m_Streams[i] = stream;
        UpdateMetalBuffer(m_Vertices[i], bytes ? bytes + stream.offset : nullptr,
                          size_t(data.vertexCount) * stream.stride);
        m_Layout.strides[size_t(i)] = m_Vertices[i].buffer ? stream.stride : 0;
    }
    std::ranges::copy(data.channels, m_Layout.channels);
    m_VertexCount = data.vertexCount;
}

void MetalVBO::UpdateIndexData(const IndexBufferData& data) {
    UpdateMetalBuffer(m_Indices, data.indices, data.indices ? size_t(data.count) * sizeof(uint16_t) : 0);
    if (m_Indices.buffer) m_HasHadIndices = true;
}

bool MetalVBO::MapVertexStream(MappedVertexStream& out, int stream) {
    Storage& storage = m_Vertices[stream];
    if (!storage.buffer) {
        PrintToConsole("metal: attempt to map null vertex buffer\n");
        return false;
    }
    // Copies the buffer if a frame in flight reads it.
    UpdateMetalBuffer(storage, storage.buffer->GetContents(), storage.buffer->GetLength());
    out = {storage.buffer->GetContents(), m_Streams[stream].channelMask, m_Streams[stream].stride, m_VertexCount};
    return true;
}

int MetalVBO::GetRuntimeMemorySize() const {
    size_t size = m_Indices.buffer ? m_Indices.buffer->GetLength() : 0;
    for (const Storage& storage : m_Vertices) size += storage.buffer ? storage.buffer->GetLength() : 0;
    return int(size);
}

// Drawing

bool MetalVBO::BindBuffersAndPipeline(const VertexChannelBindings& channels) {
    for (int stream = 0; stream < kVertexStreamCount; ++stream) {
        if (!m_Vertices[stream].buffer) continue;
        m_Device.SetVertexStream(m_Vertices[stream].buffer, 0, stream);
        m_Vertices[stream].lastDrawnFrame = m_Device.GetFrames().current;
    }
    return m_Device.ApplyDrawState(m_Device.GetMeshVertexDescriptor(channels, m_Layout), channels);
}

Mtl::PrimitiveType GetPrimitiveTypeMTL(PrimitiveTopology topology) {
    switch (topology) {
    case kPrimitiveTriangleStrip: return Mtl::PrimitiveType::TriangleStrip;
    case kPrimitiveLines: return Mtl::PrimitiveType::Line;
    case kPrimitiveLineStrip: return Mtl::PrimitiveType::LineStrip;
    case kPrimitivePoints: return Mtl::PrimitiveType::Point;
    default: return Mtl::PrimitiveType::Triangle;
    }
}

void MetalVBO::Draw(const VertexChannelBindings& channels, BufferSliceMTL indices, uint32_t indexCount,
                    PrimitiveTopology topology, uint32_t vertexCount) {
    if (!BindBuffersAndPipeline(channels)) return;
    m_Device.GetLiveStats().AddDrawCall(GetPrimitiveCount(int(indexCount), topology), int(vertexCount));
    if (topology == kPrimitiveQuads) {
        const uint32_t quadCount = indexCount / 4;
        indexCount = quadCount * 6;
        const BufferSliceMTL triangles = m_Device.GetScratchIndices().Add(nullptr, indexCount * sizeof(uint16_t));
        QuadsToTriangleIndices(triangles.GetContents<uint16_t>(), indexCount * sizeof(uint16_t),
                               indices.GetContents<uint16_t>(), int(quadCount));
        indices = triangles;
    }
    m_Device.GetEncoder()->DrawIndexedPrimitives(GetPrimitiveTypeMTL(topology), int(indexCount), indices.buffer,
                                                 indices.offset);
}

void MetalVBO::DrawVBO(const VertexChannelBindings& channels, uint32_t firstIndexByte, uint32_t indexCount,
                       PrimitiveTopology topology, uint32_t, uint32_t vertexCount) {
    if (!indexCount || !m_HasHadIndices) return;
    if (!m_Vertices[0].buffer || !m_Indices.buffer) return PrintToConsole("metal: VB or IB is null\n");
    if (firstIndexByte + size_t(indexCount) * sizeof(uint16_t) > m_Indices.buffer->GetLength())
        return ReportError("A draw call names more indices than its mesh has.");
    m_Indices.lastDrawnFrame = m_Device.GetFrames().current;
    Draw(channels, {m_Indices.buffer, firstIndexByte}, indexCount, topology, vertexCount);
}

void MetalVBO::DrawCustomIndexed(const VertexChannelBindings& channels, const uint16_t* indices, uint32_t indexCount,
                                 PrimitiveTopology topology, uint32_t, uint32_t, uint32_t drawnVertexCount) {
    if (!m_Vertices[0].buffer) return PrintToConsole("metal: VB is null\n");
    if (!indices || !indexCount) return;
    Draw(channels, m_Device.GetScratchIndices().Add(indices, indexCount * sizeof(uint16_t)), indexCount, topology,
         drawnVertexCount);
}
