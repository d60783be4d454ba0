#include "Runtime/GfxDevice/gles/Buffers/DynamicGLES3VBO.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"

static constexpr size_t kLeastBufferSize = 1024;

void DynamicGLES3VBO::Part::Open(size_t size, DataBufferUsage usage) {
    buffer.reset();
    mapped = nullptr;
    if (!gGraphicsCaps.mapStreamBuffers || size < kLeastBufferSize) return;
    buffer = GetDataBufferPoolGLES30().AcquireBuffer(int(size), usage);
    mapped = buffer->Map(0, int(size),
                         GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_BUFFER_BIT | GL_MAP_FLUSH_EXPLICIT_BIT |
                             GL_MAP_UNSYNCHRONIZED_BIT); // safe, as the pool returns no buffer that is still read
    if (!mapped) buffer.reset();
}

void DynamicGLES3VBO::Part::Close(size_t size, DataBufferUsage usage, Place& place) {
    if (mapped) {
        if (size) buffer->FlushMappedRange(0, int(size));
        buffer->Unmap();
        mapped = nullptr;
    } else if (size >= kLeastBufferSize) {
        buffer = GetDataBufferPoolGLES30().AcquireBuffer(int(size), usage);
        buffer->Update(0, int(size), reinterpret_cast<const void*>(place.position));
    }
    if (buffer) place = {buffer->GetName(), 0};
}

bool DynamicGLES3VBO::GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices, ChunkMode mode,
                               void*& vertices, uint16_t*& indices) {
    m_VertexPart.Open(size_t(GetDefaultVertexSize(channelMask)) * maxVertices, kDataBufferDynamicVertex);
    m_IndexPart.Open(TakesIndices(mode) ? sizeof(uint16_t) * size_t(maxIndices) : 0, kDataBufferDynamicIndex);
    // Mapped parts need no client memory.
    DynamicGLES2VBO::GetChunk(channelMask, m_VertexPart.mapped ? 0 : maxVertices, m_IndexPart.mapped ? 0 : maxIndices,
                              mode, vertices, indices);
    if (m_VertexPart.mapped) vertices = m_VertexPart.mapped;
    if (m_IndexPart.mapped) indices = static_cast<uint16_t*>(m_IndexPart.mapped);
    return true;
}

void DynamicGLES3VBO::ReleaseChunk(uint32_t actualVertices, uint32_t actualIndices) {
    m_VertexPart.Close(size_t(m_Stride) * actualVertices, kDataBufferDynamicVertex, m_VertexPlace);
    m_IndexPart.Close(TakesIndices(m_Mode) ? sizeof(uint16_t) * size_t(actualIndices) : 0, kDataBufferDynamicIndex,
                      m_IndexPlace);
    DynamicGLES2VBO::ReleaseChunk(actualVertices, actualIndices);
}

void DynamicGLES3VBO::DrawChunk(const VertexChannelBindings& channels) {
    DynamicGLES2VBO::DrawChunk(channels);
    for (const Part* part : {&m_VertexPart, &m_IndexPart})
        if (part->buffer) part->buffer->RecordUse();
}

void DynamicGLES3VBO::Recreate() {
    m_VertexPart.buffer.reset();
    m_IndexPart.buffer.reset();
    m_ChannelMask = 0; // the chunk's data was in those buffers
}
