#pragma once
#include "Runtime/GfxDevice/Geometry/BufferedVBO.h"
#include "Runtime/GfxDevice/gles/Buffers/BufferGLES.h"

/// Holds geometry in buffer objects, or in client memory where that is faster: for small geometry that changes each
/// frame. Vertices that change each frame rotate through three buffers, since the GPU may still read the last ones.
class GLES2VBO : public BufferedVBO {
public:
    GLES2VBO();

    void UpdateVertexData(const VertexBufferData& data) override;
    /// Keeps the pointer, which has to stay valid: quads and dynamic indices are read when they are drawn. Behind a
    /// client device, where the indices lie in a command, it keeps a copy instead.
    void UpdateIndexData(const IndexBufferData& data) override;
    void DrawVBO(const VertexChannelBindings& channels, uint32_t firstIndexByte, uint32_t indexCount,
                 PrimitiveTopology topology, uint32_t firstVertex, uint32_t vertexCount) override;
    void DrawCustomIndexed(const VertexChannelBindings& channels, const uint16_t* indices, uint32_t indexCount,
                           PrimitiveTopology topology, uint32_t vertexRangeBegin, uint32_t vertexRangeEnd,
                           uint32_t drawnVertexCount) override;
    bool MapVertexStream(MappedVertexStream& out, int stream) override;
    void UnmapVertexStream(int stream) override;

    bool IsVertexBufferLost() const override { return m_HasVertexBufferObject && !m_VertexBuffers[m_Current]; }
    bool IsIndexBufferLost() const override { return m_HasIndexBufferObject && !m_IndexBuffer; }
    bool UsesClientVertexArray() const override { return !m_VertexBuffers[0]; }
    bool UsesClientIndexArray() const override { return !m_IndexBuffer; }
    int GetRuntimeMemorySize() const override { return 0; } // BufferGLES tracks its memory

    void DiscardBuffers() override;
    void MarkBuffersLost() override;
    void Recreate() override;

private:
    static constexpr int kRingSize = 3;

    void UploadVertices();
    bool SetSources(const VertexChannelBindings& channels) const;
    void DrawClientIndices(const VertexChannelBindings& channels, const uint16_t* indices, uint32_t indexCount,
                           PrimitiveTopology topology, uint32_t vertexCount) const;

    BufferGLES m_VertexBuffers[kRingSize];
    int m_Current = 0;
    BufferGLES m_IndexBuffer;
    const uint16_t* m_Indices = nullptr; // the mesh's own, or m_IndexCopy
    Vector<uint16_t, MemLabel::VertexData> m_IndexCopy;
    bool m_HasVertexBufferObject = false, m_HasIndexBufferObject = false;
    bool m_IsLibraryMemoryMapped = false;
};
