#pragma once
#include "Runtime/GfxDevice/Geometry/VBO.h"
#include "Runtime/GfxDevice/gles/Buffers/DataBufferPoolGLES30.h"

/// Holds each vertex stream and the indices in a pooled buffer, and keeps a copy in memory to restore them after a
/// context loss. Data that changes goes to another buffer while the GPU may still read the last one.
class GLES3VBO : public VBO {
public:
    void UpdateVertexData(const VertexBufferData& data) override;
    void UpdateIndexData(const IndexBufferData& data) override;
    void DrawVBO(const VertexChannelBindings& channels, uint32_t firstIndexByte, uint32_t indexCount,
                 PrimitiveTopology topology, uint32_t firstVertex, uint32_t vertexCount) override;
    void DrawCustomIndexed(const VertexChannelBindings& channels, const uint16_t* indices, uint32_t indexCount,
                           PrimitiveTopology topology, uint32_t vertexRangeBegin, uint32_t vertexRangeEnd,
                           uint32_t drawnVertexCount) override;
    bool MapVertexStream(MappedVertexStream& out, int stream) override;
    void UnmapVertexStream(int stream) override;

    bool IsVertexBufferLost() const override { return false; }
    bool UsesClientIndexArray() const override { return true; }
    int GetRuntimeMemorySize() const override;
    void Recreate() override;

    /// Returns the first stream's buffer, which the GPU doesn't read any more, for transform feedback to write to.
    uint32_t AcquireTransformFeedbackTarget();

private:
    using Bytes = Vector<uint8_t, MemLabel::VertexData>;

    int GetStreamSize(int stream) const { return m_VertexCount * m_Streams[stream].stride; }
    DataBufferUsage GetStreamUsage(int stream) const;
    void Upload(int stream);
    void UploadIndices();
    void Draw(const VertexChannelBindings& channels, DataBufferGLES30& indices, uint32_t firstIndexByte, int indexCount,
              PrimitiveTopology topology, uint32_t vertexCount);

    ChannelInfo m_Channels[kShaderChannelCount];
    int m_VertexCount = 0;
    PooledBufferGLES30 m_StreamBuffers[kVertexStreamCount], m_IndexBuffer;
    Bytes m_StreamCopies[kVertexStreamCount];
    Vector<uint16_t, MemLabel::VertexData> m_Indices;
};
