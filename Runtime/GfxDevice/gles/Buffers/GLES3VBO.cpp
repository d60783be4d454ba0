#include "Runtime/GfxDevice/gles/Buffers/GLES3VBO.h"
#include "Runtime/Core/Containers/AssignBytes.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/DrawGLES.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/State/VertexAttributesGLES.h"

static PooledBufferGLES30 MakeBuffer(const void* data, int size, DataBufferUsage usage) {
    PooledBufferGLES30 buffer = GetDataBufferPoolGLES30().AcquireBuffer(size, usage);
    buffer->RecreateStorage(size, data);
    return buffer;
}

// Vertices

DataBufferUsage GLES3VBO::GetStreamUsage(int stream) const {
    return m_StreamModes[stream] == kStreamDynamicEachFrame ? kDataBufferDynamicVertex : kDataBufferStaticVertex;
}

void GLES3VBO::Upload(int stream) {
    m_StreamBuffers[stream].reset();
    const Bytes& copy = m_StreamCopies[stream];
    if (!copy.empty()) m_StreamBuffers[stream] = MakeBuffer(copy.data(), int(copy.size()), GetStreamUsage(stream));
}

void GLES3VBO::UpdateVertexData(const VertexBufferData& data) {
    std::copy(std::begin(data.channels), std::end(data.channels), m_Channels);
    std::copy(std::begin(data.streams), std::end(data.streams), m_Streams);
    m_VertexCount = data.vertexCount;
    for (int i = 0; i < kVertexStreamCount; ++i) {
        size_t size = m_Streams[i].channelMask ? size_t(GetStreamSize(i)) : 0;
        if (auto* source = static_cast<const uint8_t*>(data.data))
            AssignBytes(m_StreamCopies[i], source + m_Streams[i].offset, size);
        else
            m_StreamCopies[i].assign(size, 0);
        Upload(i);
    }
}

bool GLES3VBO::MapVertexStream(MappedVertexStream& out, int stream) {
    PooledBufferGLES30& buffer = m_StreamBuffers[stream];
    if (!buffer) return false;
    int size = GetStreamSize(stream);
    if (buffer->IsInUse()) buffer = GetDataBufferPoolGLES30().AcquireBuffer(size, GetStreamUsage(stream));
    void* memory = m_StreamCopies[stream].data();
    if (gGraphicsCaps.mapStreamBuffers)
        memory = buffer->Map(0, size, GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_BUFFER_BIT | GL_MAP_UNSYNCHRONIZED_BIT);
    if (!memory) return false;
    out = {memory, m_Streams[stream].channelMask, m_Streams[stream].stride, m_VertexCount};
    m_StreamMapped[stream] = true;
    return true;
}

void GLES3VBO::UnmapVertexStream(int stream) {
    m_StreamMapped[stream] = false;
    if (gGraphicsCaps.mapStreamBuffers)
        m_StreamBuffers[stream]->Unmap();
    else
        m_StreamBuffers[stream]->RecreateStorage(GetStreamSize(stream), m_StreamCopies[stream].data());
}

uint32_t GLES3VBO::AcquireTransformFeedbackTarget() {
    PooledBufferGLES30& buffer = m_StreamBuffers[0];
    int size = GetStreamSize(0);
    if (!buffer || buffer->GetUsage() != kDataBufferTransformFeedback || buffer->IsInUse())
        buffer = GetDataBufferPoolGLES30().AcquireBuffer(size, kDataBufferTransformFeedback);
    buffer->EnsureStorage(size);
    buffer->RecordUpdate();
    return buffer->GetName();
}

// Indices

void GLES3VBO::UploadIndices() {
    m_IndexBuffer.reset();
    m_IndexBuffer = MakeBuffer(m_Indices.data(), int(m_Indices.size() * sizeof(uint16_t)),
                               m_IndicesDynamic ? kDataBufferDynamicIndex : kDataBufferStaticIndex);
}

void GLES3VBO::UpdateIndexData(const IndexBufferData& data) {
    AssignBytes(m_Indices, data.indices, data.indices ? size_t(data.count) : 0);
    UploadIndices();
}

// Drawing

void GLES3VBO::Draw(const VertexChannelBindings& channels, DataBufferGLES30& indices, uint32_t firstIndexByte,
                    int indexCount, PrimitiveTopology topology, uint32_t vertexCount) {
    VertexSourceGLES sources[kShaderChannelCount];
    for (int i = 0; i < kShaderChannelCount; ++i) {
        const ChannelInfo& channel = m_Channels[i];
        if (!channel.IsPresent() || !m_StreamBuffers[channel.stream]) continue;
        sources[i] = {m_StreamBuffers[channel.stream]->GetName(), channel.offset, m_Streams[channel.stream].stride,
                      channel.format, channel.dimension};
    }
    SetVertexSourcesGLES(channels, sources);
    gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices.GetName());
    DrawIndicesGLES(topology, indexCount, reinterpret_cast<const void*>(uintptr_t(firstIndexByte)), int(vertexCount));
    indices.RecordUse();
    for (const PooledBufferGLES30& buffer : m_StreamBuffers)
        if (buffer) buffer->RecordUse();
}

void GLES3VBO::DrawVBO(const VertexChannelBindings& channels, uint32_t firstIndexByte, uint32_t indexCount,
                       PrimitiveTopology topology, uint32_t, uint32_t vertexCount) {
    if (!m_IndexBuffer) return;
    if (topology == kPrimitiveQuads)
        return DrawCustomIndexed(channels, m_Indices.data() + firstIndexByte / sizeof(uint16_t), indexCount, topology,
                                 0, 0, vertexCount);
    Draw(channels, *m_IndexBuffer, firstIndexByte, int(indexCount), topology, vertexCount);
}

void GLES3VBO::DrawCustomIndexed(const VertexChannelBindings& channels, const uint16_t* indices, uint32_t indexCount,
                                 PrimitiveTopology topology, uint32_t, uint32_t, uint32_t drawnVertexCount) {
    TempVector<uint16_t> triangles;
    if (topology == kPrimitiveQuads) {
        triangles.resize(indexCount / 4 * 6);
        QuadsToTriangleIndices(triangles.data(), triangles.size() * sizeof(uint16_t), indices, int(indexCount / 4));
        indices = triangles.data();
        indexCount = uint32_t(triangles.size());
        topology = kPrimitiveTriangles;
    }
    if (!indexCount) return;
    PooledBufferGLES30 buffer = MakeBuffer(indices, int(indexCount * sizeof(uint16_t)), kDataBufferDynamicIndex);
    Draw(channels, *buffer, 0, int(indexCount), topology, drawnVertexCount);
}

// Loss of buffers

int GLES3VBO::GetRuntimeMemorySize() const {
    int size = m_IndexBuffer ? m_IndexBuffer->GetSize() : 0;
    for (const PooledBufferGLES30& buffer : m_StreamBuffers) size += buffer ? buffer->GetSize() : 0;
    return size;
}

void GLES3VBO::Recreate() {
    for (int i = 0; i < kVertexStreamCount; ++i) Upload(i);
    if (m_IndexBuffer) UploadIndices();
}
