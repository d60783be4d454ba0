/*
 * Declares a vertex source for short-lived geometry that keeps its vertices and indices in two
 * reusable staging arrays. Each chunk passes through GetChunk, ReleaseChunk and DrawChunk, in that
 * order.
 */
#pragma once
#include "Runtime/GfxDevice/DynamicVBO.h"

// A forward declaration is enough, as only a reference is kept here.
class QuadIndicesGLES20;

/// Draws its chunks straight from memory.
class DynamicGLES2VBO : public DynamicVBO {
public:
    explicit DynamicGLES2VBO(QuadIndicesGLES20& quadIndices) : m_QuadIndices(quadIndices) {}

    bool GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices, ChunkMode mode, void*& vertices,
                  uint16_t*& indices) override;
    void ReleaseChunk(uint32_t actualVertices, uint32_t actualIndices) override;
    void DrawChunk(const VertexChannelBindings& channels) override;

private:
    // The unit in which staging memory grows. Its size is a multiple of its alignment, so blocks
    // lie end to end and can be used as one run of bytes.
    struct alignas(32) Block {
        uint8_t bytes[1024];
    };
    using Staging = Vector<Block, MemLabel::DynamicGeometry>;
    static uint8_t* Reserve(Staging& staging, size_t size);

    // Not owned; it has to outlive this object, since DrawChunk uses it for quads.
    QuadIndicesGLES20& m_QuadIndices;
    Staging m_Vertices, m_Indices;
};
