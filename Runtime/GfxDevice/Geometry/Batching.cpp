#include "Runtime/GfxDevice/Geometry/Batching.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Time.h"
#include "Runtime/GfxDevice/Geometry/DynamicVBO.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include <algorithm>

void StaticBatch::Begin(const VertexChannelBindings& channels, PrimitiveTopology topology) {
    m_StartTime = GetTicks();
    m_Channels = channels;
    m_Indices = BatchIndices(topology);
    m_VertexCount = m_CallCount = 0;
    m_MinVertex = UINT32_MAX;
    m_VertexEnd = 0;
    if (m_Buffer.empty()) m_Buffer.resize(GetDefaultBatchVertexLimit());
}

void StaticBatch::Add(uint32_t firstVertex, uint32_t vertexCount, const uint16_t* indices, uint32_t indexCount) {
    size_t room = m_Indices.GetCount() + m_Indices.GetSizeOf(indexCount);
    if (room > m_Buffer.size()) m_Buffer.resize(room);
    m_Indices.Append(&m_Buffer[m_Indices.GetCount()], indices, indexCount, 0);
    m_VertexCount += vertexCount;
    m_MinVertex = std::min(m_MinVertex, firstVertex);
    m_VertexEnd = std::max(m_VertexEnd, firstVertex + vertexCount);
    ++m_CallCount;
}

void StaticBatch::Draw(GfxDevice& device, VBO& buffer, const Matrix4x4f& matrix, int transformType) {
    uint32_t count = m_Indices.GetCount();
    PrimitiveTopology topology = m_Indices.GetTopology();
    device.SetWorldMatrixAndType(matrix, transformType);
    if (count)
        buffer.DrawCustomIndexed(m_Channels, m_Buffer.data(), count, topology, m_MinVertex, m_VertexEnd, m_VertexCount);
    GfxDeviceStats& stats = device.GetLiveStats();
    stats.AddBatch(GetPrimitiveCount(int(count), topology), int(m_VertexCount), int(m_CallCount));
    stats.batchingTicks += GetTicks() - m_StartTime;
}

static DynamicVBO::ChunkMode GetChunkMode(PrimitiveTopology topology) {
    switch (topology) {
    case kPrimitiveTriangles: return DynamicVBO::kChunkIndexedTriangles;
    case kPrimitiveTriangleStrip: return DynamicVBO::kChunkIndexedTriangleStrip;
    case kPrimitiveQuads: return DynamicVBO::kChunkIndexedQuads;
    case kPrimitiveLines:
    case kPrimitiveLineStrip: return DynamicVBO::kChunkIndexedLines;
    case kPrimitivePoints: return DynamicVBO::kChunkIndexedPoints;
    }
    return DynamicVBO::kChunkIndexedTriangles;
}

bool DynamicBatch::Begin(GfxDevice& device, const VertexChannelBindings& channels, uint32_t channelMask,
                         uint32_t maxVertices, uint32_t maxIndices, PrimitiveTopology topology) {
    m_StartTime = GetTicks();
    m_Channels = channels;
    m_Indices = BatchIndices(topology, true);
    m_ChannelMask = channelMask;
    m_Stride = uint32_t(GetDefaultVertexSize(channelMask));
    m_VertexCount = m_CallCount = 0;
    m_MaxVertices = maxVertices;
    // Callers count three extra indices for each join of strips, but not the one that may pad the first strip.
    m_MaxIndices = topology == kPrimitiveTriangleStrip ? maxIndices + 1 : m_Indices.GetSizeOf(maxIndices);
    void* vertices = nullptr;
    m_NextIndex = nullptr;
    bool isOpen = device.GetDynamicVBO().GetChunk(channelMask, maxVertices, m_MaxIndices, GetChunkMode(topology),
                                                  vertices, m_NextIndex);
    m_NextVertex = isOpen ? static_cast<uint8_t*>(vertices) : nullptr;
    return isOpen;
}

bool DynamicBatch::HasRoomFor(uint32_t vertexCount, uint32_t indexCount) const {
    uint32_t count = m_Indices.GetCount();
    if (m_NextVertex && vertexCount <= m_MaxVertices - m_VertexCount && indexCount <= m_MaxIndices - count) return true;
    ReportError("Dynamic batch: no room for %u vertices and %u indices. There are %u of %u and %u of %u", vertexCount,
                indexCount, m_VertexCount, m_MaxVertices, count, m_MaxIndices);
    return false;
}

void DynamicBatch::Advance(uint32_t vertexCount, uint32_t indexCount) {
    m_NextIndex += indexCount;
    m_NextVertex += size_t(vertexCount) * m_Stride;
    m_VertexCount += vertexCount;
    ++m_CallCount;
}

void DynamicBatch::Add(const Matrix4x4f& matrix, const VertexBufferData& vertices, uint32_t firstVertex,
                       uint32_t vertexCount, const uint16_t* indices, uint32_t indexCount) {
    if (!HasRoomFor(vertexCount, m_Indices.GetSizeOf(indexCount))) return;
    uint32_t written = m_Indices.Append(m_NextIndex, indices, indexCount, int(m_VertexCount) - int(firstVertex));
    TransformVerticesForBatch(m_NextVertex, matrix, vertices, firstVertex, vertexCount, m_ChannelMask);
    Advance(vertexCount, written);
}

void DynamicBatch::AddSprite(const Matrix4x4f& matrix, const SpriteVertex* vertices, uint32_t vertexCount,
                             const uint16_t* indices, uint32_t indexCount, ColorRGBA32 color) {
    if (!HasRoomFor(vertexCount, m_Indices.GetSizeOf(indexCount))) return;
    uint32_t written = m_Indices.Append(m_NextIndex, indices, indexCount, int(m_VertexCount));
    TransformSpriteVerticesForBatch(m_NextVertex, matrix, vertices, vertexCount, color, m_ChannelMask);
    Advance(vertexCount, written);
}

void DynamicBatch::Draw(GfxDevice& device, int transformType) {
    DynamicVBO& buffer = device.GetDynamicVBO();
    uint32_t count = m_Indices.GetCount();
    buffer.ReleaseChunk(m_VertexCount, count);
    device.SetWorldMatrixAndType({}, transformType);
    if (count) buffer.DrawChunk(m_Channels);
    GfxDeviceStats& stats = device.GetLiveStats();
    stats.AddBatch(GetPrimitiveCount(int(count), m_Indices.GetTopology()), int(m_VertexCount), int(m_CallCount));
    stats.batchingTicks += GetTicks() - m_StartTime;
    m_NextVertex = nullptr;
}
