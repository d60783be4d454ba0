#pragma once
#include "Runtime/GfxDevice/gles/Buffers/DataBufferPoolGLES30.h"
#include "Runtime/GfxDevice/gles/Buffers/DynamicGLES2VBO.h"

/// Draws small chunks from client memory and larger ones from pooled buffers. Where mapping is fast (mapStreamBuffers
/// of the capabilities), callers write straight into the buffer.
class DynamicGLES3VBO : public DynamicGLES2VBO {
public:
    using DynamicGLES2VBO::DynamicGLES2VBO;

    bool GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices, ChunkMode mode, void*& vertices,
                  uint16_t*& indices) override;
    void ReleaseChunk(uint32_t actualVertices, uint32_t actualIndices) override;
    void DrawChunk(const VertexChannelBindings& channels) override;
    void Recreate() override;

private:
    struct Part { // the vertices or the indices
        PooledBufferGLES30 buffer;
        void* mapped = nullptr;

        void Open(size_t size, DataBufferUsage usage);
        void Close(size_t size, DataBufferUsage usage, Place& place);
    };
    Part m_VertexPart, m_IndexPart;
};
