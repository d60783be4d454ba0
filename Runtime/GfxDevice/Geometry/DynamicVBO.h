#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"

/// For geometry that is built anew each frame. One chunk at a time:
///     DynamicVBO& buffer = GetGfxDevice().GetDynamicVBO();
///     if (!buffer.GetChunk(mask, maxVertices, 0, kChunkQuads, vertices, indices)) return;
///     ... write at most as many ...
///     buffer.ReleaseChunk(vertexCount, 0);
///     buffer.DrawChunk(channels);
class DynamicVBO : public Labeled<MemLabel::DynamicGeometry> {
public:
    enum ChunkMode : int {
        kChunkIndexedTriangles,
        kChunkTriangleStrip, // takes no indices
        kChunkQuads,         // takes no indices
        kChunkIndexedTriangleStrip,
        kChunkIndexedLines,
        kChunkIndexedPoints,
        kChunkIndexedQuads, // triangles by the time they are indexed
    };

    virtual ~DynamicVBO() = default;

    /// Vertices are packed: the channels of the mask in order, each as GetDefaultChannelByteSize says. False when there
    /// is no memory: skip the draw.
    virtual bool GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices, ChunkMode mode,
                          void*& vertices, uint16_t*& indices) = 0;
    virtual void ReleaseChunk(uint32_t actualVertices, uint32_t actualIndices) = 0;
    virtual void DrawChunk(const VertexChannelBindings& channels) = 0;
    virtual void Recreate() {} // after the device was lost

protected:
    // Of the chunk that was taken last.
    uint32_t m_ChannelMask = 0;
    ChunkMode m_Mode = kChunkIndexedTriangles;
    uint32_t m_VertexCount = 0, m_IndexCount = 0;
    uint32_t m_Stride = 0;
    bool m_ChunkOpen = false;
};
