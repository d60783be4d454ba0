#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/Geometry/BatchGeometry.h"
#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"
#include "Runtime/Math/VertexKernels.h"

class DynamicVBO;
class GfxDevice;
class VBO;

/// Implements GfxDevice's static batching: joins the indices of several ranges of one vertex buffer.
class StaticBatch : public Labeled<MemLabel::GfxDevice> {
public:
    void Begin(const VertexChannelBindings& channels, PrimitiveTopology topology);
    void Add(uint32_t firstVertex, uint32_t vertexCount, const uint16_t* indices, uint32_t indexCount);
    void Draw(GfxDevice& device, VBO& buffer, const Matrix4x4f& matrix, int transformType);

private:
    Vector<uint16_t, MemLabel::BatchedGeometry> m_Buffer; // keeps its size between batches
    BatchIndices m_Indices;
    VertexChannelBindings m_Channels;
    uint64_t m_StartTime = 0;
    uint32_t m_VertexCount = 0, m_CallCount = 0;
    uint32_t m_MinVertex = 0, m_VertexEnd = 0;
};

/// Implements GfxDevice's dynamic batching: transforms the vertices of several meshes or sprites into one chunk of the
/// device's dynamic vertex buffer.
class DynamicBatch : public Labeled<MemLabel::GfxDevice> {
public:
    bool Begin(GfxDevice& device, const VertexChannelBindings& channels, uint32_t channelMask, uint32_t maxVertices,
               uint32_t maxIndices, PrimitiveTopology topology);
    void Add(const Matrix4x4f& matrix, const VertexBufferData& vertices, uint32_t firstVertex, uint32_t vertexCount,
             const uint16_t* indices, uint32_t indexCount);
    void AddSprite(const Matrix4x4f& matrix, const SpriteVertex* vertices, uint32_t vertexCount,
                   const uint16_t* indices, uint32_t indexCount, ColorRGBA32 color);
    void Draw(GfxDevice& device, int transformType);

private:
    bool HasRoomFor(uint32_t vertexCount, uint32_t indexCount) const;
    void Advance(uint32_t vertexCount, uint32_t indexCount);

    BatchIndices m_Indices;
    VertexChannelBindings m_Channels;
    uint64_t m_StartTime = 0;
    uint32_t m_ChannelMask = 0, m_Stride = 0;
    uint32_t m_MaxVertices = 0, m_MaxIndices = 0;
    uint32_t m_VertexCount = 0, m_CallCount = 0;
    uint8_t* m_NextVertex = nullptr; // in the chunk; null if there is none
    uint16_t* m_NextIndex = nullptr;
};
