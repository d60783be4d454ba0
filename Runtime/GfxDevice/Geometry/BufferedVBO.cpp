#include "Runtime/GfxDevice/Geometry/BufferedVBO.h"
#include <algorithm>
#include <cstring>

static size_t AlignTo16(size_t size) { return (size + 15) & ~size_t(15); }

static constexpr size_t kPadding = 16; // bytes, since vector code may read past the last vertex

void BufferedVBO::BufferVertexData(const VertexBufferData& data, bool staticStreamsToo) {
    std::copy(std::begin(data.channels), std::end(data.channels), m_CopyChannels);
    std::copy(std::begin(data.streams), std::end(data.streams), m_Streams);
    size_t size = 0;
    for (int i = 0; i < kVertexStreamCount; ++i) {
        StreamInfo& stream = m_CopyStreams[i];
        stream = {};
        if (!data.streams[i].channelMask || (m_StreamModes[i] == kStreamStatic && !staticStreamsToo)) continue;
        stream = data.streams[i];
        stream.offset = uint32_t(size);
        size = AlignTo16(size + size_t(data.vertexCount) * stream.stride);
    }
    if (size + kPadding != m_AllocatedSize) {
        BufferedVBO::UnloadSourceVertices();
        m_Copy = static_cast<uint8_t*>(LabeledMalloc(size + kPadding, 32, MemLabel::VertexData));
        m_AllocatedSize = size + kPadding;
    }
    m_CopySize = int(size);
    m_VertexCount = data.vertexCount;
    for (int i = 0; i < kVertexStreamCount && data.data; ++i)
        if (m_CopyStreams[i].channelMask)
            memcpy(GetStreamPointer(i), static_cast<const uint8_t*>(data.data) + data.streams[i].offset,
                   size_t(m_VertexCount) * m_CopyStreams[i].stride);
}

void BufferedVBO::UnloadSourceVertices() {
    LabeledFree(m_Copy, MemLabel::VertexData);
    m_Copy = nullptr;
    m_AllocatedSize = 0;
}

bool BufferedVBO::MapVertexStream(MappedVertexStream& out, int stream) {
    if (m_StreamModes[stream] == kStreamStatic || !m_Copy) return false;
    out = {GetStreamPointer(stream), m_CopyStreams[stream].channelMask, m_CopyStreams[stream].stride, m_VertexCount};
    m_StreamMapped[stream] = true;
    return true;
}

const uint8_t* BufferedVBO::GetChannelDataAndStride(int channel, int& stride) const {
    const ChannelInfo& info = m_CopyChannels[channel];
    stride = 0;
    if (!info.IsPresent()) return nullptr;
    stride = m_CopyStreams[info.stream].stride;
    return m_Copy + m_CopyStreams[info.stream].offset + info.offset;
}
void BufferedVBO::GetChannelDataAndStrides(const uint8_t* pointers[], int strides[]) const {
    for (int channel = 0; channel < kShaderChannelCount; ++channel)
        pointers[channel] = GetChannelDataAndStride(channel, strides[channel]);
}
void BufferedVBO::GetChannelOffsetsAndStrides(size_t offsets[], uint32_t strides[]) const {
    for (int channel = 0; channel < kShaderChannelCount; ++channel) {
        const ChannelInfo& info = m_CopyChannels[channel];
        offsets[channel] = m_CopyStreams[info.stream].offset + info.offset;
        strides[channel] = m_CopyStreams[info.stream].stride;
    }
}
bool BufferedVBO::HasStreamWithMode(StreamMode mode) const {
    for (int i = 0; i < kVertexStreamCount; ++i)
        if (m_StreamModes[i] == mode && m_Streams[i].channelMask) return true;
    return false;
}
