#include "Runtime/GfxDevice/threaded/ThreadedVBO.h"
#include "Runtime/GfxDevice/threaded/GfxDeviceClient.h"

using Bytes = GfxDeviceWorker::Bytes;
using Indices = GfxDeviceWorker::Indices;

template <class Command, class... Arguments> void ThreadedVBO::Send(const Arguments&... arguments) {
    m_ClientDevice.GetCommands().Send<Command>(m_HandleCell, arguments...);
}

ThreadedVBO::ThreadedVBO(GfxDeviceClient& client) : m_ClientDevice(client) {
    Send<GfxCommand::CreateVBO>();
    if (!client.IsThreaded()) m_DirectVBO = m_HandleCell->real;
}

ThreadedVBO::~ThreadedVBO() { Send<GfxCommand::DeleteVBO>(); }

/// The vertex data up to the end of the last stream in use.
static Bytes GetVertexBytes(const VertexBufferData& data) {
    size_t end = 0;
    for (const StreamInfo& stream : data.streams)
        if (stream.channelMask) end = std::max(end, stream.offset + size_t(stream.stride) * size_t(data.vertexCount));
    return {static_cast<const uint8_t*>(data.data), data.data ? end : 0};
}

void ThreadedVBO::UpdateVertexData(const VertexBufferData& data) {
    m_Layout = data;
    m_Layout.data = nullptr;
    Send<GfxCommand::UpdateVertexData>(m_Layout, GetVertexBytes(data));

    std::ranges::copy(data.streams, m_Streams);
    const bool isDynamic = HasStreamWithMode(kStreamDynamic) || HasStreamWithMode(kStreamDynamicEachFrame);
    if (isDynamic && !m_NoCPUCopy && !MapsDirectly())
        BufferAccessibleVertexData(data);
    else
        UnloadSourceVertices();
    m_VertexDataSize = data.dataSize;
    m_VertexDataLost = false;
}

void ThreadedVBO::UpdateIndexData(const IndexBufferData& data) {
    Send<GfxCommand::UpdateIndexData>(data, Indices(data.indices, data.indices ? size_t(data.count) : 0));
    m_IndexDataSize = data.count * int(sizeof(uint16_t));
    m_IndexDataLost = false;
}

void ThreadedVBO::DrawVBO(const VertexChannelBindings& channels, uint32_t firstIndexByte, uint32_t indexCount,
                          PrimitiveTopology topology, uint32_t firstVertex, uint32_t vertexCount) {
    m_ClientDevice.BeforeDrawCall(false);
    Send<GfxCommand::DrawVBO>(channels, firstIndexByte, indexCount, topology, firstVertex, vertexCount);
}

void ThreadedVBO::DrawCustomIndexed(const VertexChannelBindings& channels, const uint16_t* indices, uint32_t indexCount,
                                    PrimitiveTopology topology, uint32_t vertexRangeBegin, uint32_t vertexRangeEnd,
                                    uint32_t drawnVertexCount) {
    m_ClientDevice.BeforeDrawCall(false);
    Send<GfxCommand::DrawCustomIndexed>(channels, Indices(indices, indices ? indexCount : 0), topology,
                                        vertexRangeBegin, vertexRangeEnd, drawnVertexCount);
}

bool ThreadedVBO::MapsDirectly() const { return m_DirectVBO && !m_ClientDevice.IsRecording(); }

bool ThreadedVBO::MapVertexStream(MappedVertexStream& out, int stream) {
    if (MapsDirectly()) {
        m_StreamMapped[stream] = m_DirectVBO->MapVertexStream(out, stream);
        return m_StreamMapped[stream];
    }
    if (m_StreamModes[stream] == kStreamStatic || !m_Layout.streams[stream].channelMask) return false;
    const bool hasCopy = m_Copy && m_CopyStreams[stream].channelMask;
    if (!hasCopy) BufferAccessibleVertexData(m_Layout); // allocates only: the caller writes the whole stream
    return BufferedVBO::MapVertexStream(out, stream);
}

void ThreadedVBO::UnmapVertexStream(int stream) {
    if (!std::exchange(m_StreamMapped[stream], false)) return;
    if (MapsDirectly()) return m_DirectVBO->UnmapVertexStream(stream);
    const size_t size = size_t(m_VertexCount) * m_CopyStreams[stream].stride;
    Send<GfxCommand::UnmapVertexStream>(stream, Bytes(GetStreamPointer(stream), size));
}

void ThreadedVBO::SetVertexStreamMode(int stream, StreamMode mode) {
    if (std::exchange(m_StreamModes[stream], mode) != mode) Send<GfxCommand::SetVertexStreamMode>(stream, mode);
}

void ThreadedVBO::SetIndicesDynamic(bool dynamic) {
    if (std::exchange(m_IndicesDynamic, dynamic) != dynamic) Send<GfxCommand::SetIndicesDynamic>(dynamic);
}

/// An estimate where the real buffer belongs to another thread.
int ThreadedVBO::GetRuntimeMemorySize() const {
    return m_DirectVBO ? m_DirectVBO->GetRuntimeMemorySize() : m_VertexDataSize + m_IndexDataSize;
}

void ThreadedVBO::Recreate() { Send<GfxCommand::Recreate>(); }
void ThreadedVBO::ReservedVBOHook() { Send<GfxCommand::ReservedVBOHook>(); }
