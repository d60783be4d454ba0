#include "Runtime/GfxDevice/gles/Buffers/GLES2VBO.h"
#include "Runtime/Core/Containers/AssignBytes.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/DrawGLES.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/State/VertexAttributesGLES.h"

// Beyond these sizes, one upload is faster than the driver's copy with each draw call.
static constexpr int kMaxClientVertexBytes = 1024;
static constexpr int kMaxClientIndices = 512;

/// A worker thread may draw only after the client has overwritten its memory.
static bool CanUseClientMemory() {
    return gGraphicsCaps.useClientArraysForDynamicData && GetGfxDeviceCreationFlags() != kClientWithWorker;
}

GLES2VBO::GLES2VBO()
    : m_VertexBuffers{BufferGLES(GL_ARRAY_BUFFER), BufferGLES(GL_ARRAY_BUFFER), BufferGLES(GL_ARRAY_BUFFER)},
      m_IndexBuffer(GL_ELEMENT_ARRAY_BUFFER) {}

// Vertices

void GLES2VBO::UpdateVertexData(const VertexBufferData& data) {
    BufferAllVertexData(data);
    UploadVertices();
}

void GLES2VBO::UploadVertices() {
    bool isDynamic = HasStreamWithMode(kStreamDynamicEachFrame);
    m_HasVertexBufferObject = !isDynamic || !CanUseClientMemory() || m_CopySize > kMaxClientVertexBytes;
    int count = !m_HasVertexBufferObject ? 0 : isDynamic ? kRingSize : 1;
    GfxDeviceStats& stats = GetExecutingGfxDevice().GetLiveStats();
    for (int i = 0; i < kRingSize; ++i) {
        if (i >= count) {
            m_VertexBuffers[i].Delete();
            continue;
        }
        m_VertexBuffers[i].Write(m_Copy, size_t(m_CopySize), isDynamic ? GL_STREAM_DRAW : GL_STATIC_DRAW);
        ++stats.vertexBufferUploads;
        stats.vertexBufferUploadBytes += m_CopySize;
    }
    m_Current = 0;
    if (m_HasVertexBufferObject && !isDynamic && !HasStreamWithMode(kStreamDynamic)) UnloadSourceVertices();
}

/// Maps a part of the bound vertex buffer for writing. Without ranges, the driver maps the whole buffer.
static void* MapBoundVertices(int offset, int size, bool isWhole) {
    if (!gGraphicsCaps.hasMapBufferRange) return gl.MapBufferOES(GL_ARRAY_BUFFER, GL_WRITE_ONLY_OES);
    const GLbitfield invalidate = isWhole ? GL_MAP_INVALIDATE_BUFFER_BIT : GL_MAP_INVALIDATE_RANGE_BIT;
    return gl.MapBufferRange(GL_ARRAY_BUFFER, offset, size, GL_MAP_WRITE_BIT | invalidate);
}

bool GLES2VBO::MapVertexStream(MappedVertexStream& out, int stream) {
    const StreamInfo& info = m_CopyStreams[stream];
    int size = m_VertexCount * info.stride;
    bool isWhole = info.offset == 0 && m_CopySize - size < 16; // streams are padded to multiples of 16 bytes
    bool canMap = gGraphicsCaps.hasMapBufferRange || (isWhole && gGraphicsCaps.hasMapBuffer);
    int next = HasStreamWithMode(kStreamDynamicEachFrame) ? (m_Current + 1) % kRingSize : 0;
    if (!m_HasVertexBufferObject || !canMap) {
        if (!BufferedVBO::MapVertexStream(out, stream)) return false;
        if (m_HasVertexBufferObject) m_Current = next;
        return true;
    }
    const BufferGLES& buffer = m_VertexBuffers[next];
    if (!buffer || !size) return false;
    buffer.Bind();
    void* memory = MapBoundVertices(int(info.offset), size, isWhole);
    if (!memory) return false;
    out = {memory, info.channelMask, info.stride, m_VertexCount};
    UnloadSourceVertices(); // outdated once the caller has written
    m_Current = next;
    m_StreamMapped[stream] = m_IsLibraryMemoryMapped = true;
    return true;
}

void GLES2VBO::UnmapVertexStream(int stream) {
    m_StreamMapped[stream] = false;
    if (!m_HasVertexBufferObject) return;
    if (m_IsLibraryMemoryMapped) {
        m_VertexBuffers[m_Current].Bind();
        gl.UnmapBuffer(GL_ARRAY_BUFFER);
        m_IsLibraryMemoryMapped = false;
    } else if (m_Copy) {
        m_VertexBuffers[m_Current].Write(m_Copy, size_t(m_CopySize), GL_STREAM_DRAW);
    }
}

// Indices

void GLES2VBO::UpdateIndexData(const IndexBufferData& data) {
    m_Indices = data.indices;
    int count = data.indices ? data.count : 0;
    if (count && GetGfxDeviceCreationFlags() != kNoClient) { // the indices lie in a command, which will be overwritten
        AssignBytes(m_IndexCopy, data.indices, size_t(count));
        m_Indices = m_IndexCopy.data();
    }
    m_HasIndexBufferObject = !m_IndicesDynamic || !CanUseClientMemory() || count > kMaxClientIndices;
    if (!m_HasIndexBufferObject) return m_IndexBuffer.Delete();
    int size = count * int(sizeof(uint16_t));
    m_IndexBuffer.Write(data.indices, size_t(size), m_IndicesDynamic ? GL_STREAM_DRAW : GL_STATIC_DRAW);
    GfxDeviceStats& stats = GetExecutingGfxDevice().GetLiveStats();
    ++stats.indexBufferUploads;
    stats.indexBufferUploadBytes += size;
}

// Drawing

bool GLES2VBO::SetSources(const VertexChannelBindings& channels) const {
    const BufferGLES& buffer = m_VertexBuffers[m_Current];
    if (!(m_HasVertexBufferObject ? bool(buffer) : m_Copy != nullptr)) return false;
    VertexSourceGLES sources[kShaderChannelCount];
    uintptr_t start = m_HasVertexBufferObject ? 0 : reinterpret_cast<uintptr_t>(m_Copy);
    for (int i = 0; i < kShaderChannelCount; ++i) {
        const ChannelInfo& channel = m_CopyChannels[i];
        if (!channel.IsPresent()) continue;
        const StreamInfo& stream = m_CopyStreams[channel.stream];
        sources[i] = {buffer.GetName(), start + stream.offset + channel.offset, stream.stride, channel.format,
                      channel.dimension};
    }
    SetVertexSourcesGLES(channels, sources);
    return true;
}

void GLES2VBO::DrawClientIndices(const VertexChannelBindings& channels, const uint16_t* indices, uint32_t indexCount,
                                 PrimitiveTopology topology, uint32_t vertexCount) const {
    if (!indices || !SetSources(channels)) return;
    gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    if (topology != kPrimitiveQuads) return DrawIndicesGLES(topology, int(indexCount), indices, int(vertexCount));
    TempVector<uint16_t> triangles(indexCount / 4 * 6);
    QuadsToTriangleIndices(triangles.data(), triangles.size() * sizeof(uint16_t), indices, int(indexCount / 4));
    DrawIndicesGLES(kPrimitiveTriangles, int(triangles.size()), triangles.data(), int(vertexCount));
}

void GLES2VBO::DrawVBO(const VertexChannelBindings& channels, uint32_t firstIndexByte, uint32_t indexCount,
                       PrimitiveTopology topology, uint32_t, uint32_t vertexCount) {
    if (!m_IndexBuffer || topology == kPrimitiveQuads) {
        const uint16_t* indices = m_Indices ? m_Indices + firstIndexByte / sizeof(uint16_t) : nullptr;
        return DrawClientIndices(channels, indices, indexCount, topology, vertexCount);
    }
    if (!SetSources(channels)) return;
    m_IndexBuffer.Bind();
    DrawIndicesGLES(topology, int(indexCount), reinterpret_cast<const void*>(uintptr_t(firstIndexByte)),
                    int(vertexCount));
}

void GLES2VBO::DrawCustomIndexed(const VertexChannelBindings& channels, const uint16_t* indices, uint32_t indexCount,
                                 PrimitiveTopology topology, uint32_t, uint32_t, uint32_t drawnVertexCount) {
    DrawClientIndices(channels, indices, indexCount, topology, drawnVertexCount);
}

// Loss of buffers

void GLES2VBO::DiscardBuffers() {
    for (BufferGLES& buffer : m_VertexBuffers) buffer.Delete();
    m_IndexBuffer.Delete();
    m_Current = 0;
}

void GLES2VBO::MarkBuffersLost() {
    for (BufferGLES& buffer : m_VertexBuffers) buffer.Forget();
    m_IndexBuffer.Forget();
    if (!m_HasVertexBufferObject) UnloadSourceVertices();
    m_HasVertexBufferObject = m_HasIndexBufferObject = true; // reports a loss, so that the mesh uploads both again
}

void GLES2VBO::Recreate() {
    for (BufferGLES& buffer : m_VertexBuffers) buffer.Forget();
    m_IndexBuffer.Forget();
    m_HasIndexBufferObject = true; // reports it as lost: only the mesh still has the indices
    if (m_Copy) UploadVertices();
}
