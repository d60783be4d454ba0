#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"
#include <cassert>

/// A vertex buffer for geometry that is built anew in each frame. It holds one chunk at a time:
///     DynamicVBO& buffer = GetGfxDevice().GetDynamicVBO();
///     if (!buffer.GetChunk(mask, maxVertices, 0, kChunkQuads, vertices, indices)) return;
///     ... write at most maxVertices vertices, clockwise as seen from the front ...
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
        kChunkIndexedQuads, // quads that the caller has indexed as triangles
    };

    virtual ~DynamicVBO() = default;

    /// Returns memory for packed vertices: the channels of the mask in order, each with GetDefaultChannelByteSize
    /// bytes. Returns false if there is none, and nothing can be drawn.
    virtual bool GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices, ChunkMode mode,
                          void*& vertices, uint16_t*& indices) = 0;
    virtual void ReleaseChunk(uint32_t actualVertices, uint32_t actualIndices) = 0;
    virtual void DrawChunk(const VertexChannelBindings& channels) = 0;
    virtual void Recreate() {} // creates the device's buffers again after it was lost

protected:
    static constexpr bool TakesIndices(ChunkMode mode) { return mode != kChunkTriangleStrip && mode != kChunkQuads; }
    static constexpr PrimitiveTopology GetTopology(ChunkMode mode) {
        switch (mode) {
        case kChunkQuads: return kPrimitiveQuads;
        case kChunkTriangleStrip:
        case kChunkIndexedTriangleStrip: return kPrimitiveTriangleStrip;
        case kChunkIndexedLines: return kPrimitiveLines;
        case kChunkIndexedPoints: return kPrimitivePoints;
        default: return kPrimitiveTriangles;
        }
    }

    void OpenChunk(uint32_t channelMask, ChunkMode mode) {
        m_ChannelMask = channelMask;
        m_Mode = mode;
        m_Stride = uint32_t(GetDefaultVertexSize(channelMask));
        m_ChunkOpen = true;
    }
    void CloseChunk() {
        assert(m_ChunkOpen && "Each ReleaseChunk follows a GetChunk.");
        m_ChunkOpen = false;
    }

    // The last chunk that GetChunk returned.
    uint32_t m_ChannelMask = 0;
    ChunkMode m_Mode = kChunkIndexedTriangles;
    uint32_t m_VertexCount = 0, m_IndexCount = 0;
    uint32_t m_Stride = 0;
    bool m_ChunkOpen = false;
};
