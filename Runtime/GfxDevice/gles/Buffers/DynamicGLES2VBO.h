#pragma once
#include "Runtime/GfxDevice/Geometry/DynamicVBO.h"

class QuadIndicesGLES;

/// Draws chunks from client memory, without buffer objects.
class DynamicGLES2VBO : public DynamicVBO {
public:
    explicit DynamicGLES2VBO(QuadIndicesGLES& quadIndices) : m_QuadIndices(quadIndices) {}

    bool GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices, ChunkMode mode, void*& vertices,
                  uint16_t*& indices) override;
    void ReleaseChunk(uint32_t actualVertices, uint32_t actualIndices) override;
    void DrawChunk(const VertexChannelBindings& channels) override;

protected:
    /// Where vertices or indices lie: at an offset into a buffer object, or at an address in memory if buffer is 0.
    struct Place {
        uint32_t buffer = 0;
        uintptr_t position = 0;
    };
    Place m_VertexPlace, m_IndexPlace;

private:
    struct alignas(32) Block {
        uint8_t bytes[1024];
    };
    using Staging = Vector<Block, MemLabel::DynamicGeometry>;
    static Place Reserve(Staging& staging, size_t size);

    QuadIndicesGLES& m_QuadIndices;
    Staging m_Vertices, m_Indices;
};
