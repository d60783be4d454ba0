#include "Runtime/Meshes/VertexLayout.h"

static constexpr uint32_t kStreamAlignment = 16;

void VertexLayout::UpdateStreams(uint32_t channelMask, uint32_t count, const StreamLayout& layout,
                                 const ChannelFormats& formats) {
    *this = {};
    vertexCount = count;
    for (size_t streamIndex = 0; streamIndex < streams.size(); ++streamIndex) {
        StreamInfo& stream = streams[streamIndex];
        stream.channelMask = channelMask & layout[streamIndex];
        if (!stream.channelMask) continue;
        currentChannels |= stream.channelMask;

        for (size_t channel = 0; channel < channels.size(); ++channel) {
            if (!(stream.channelMask & 1u << channel)) continue;
            const ChannelFormat& format = formats[channel];
            channels[channel] = {uint8_t(streamIndex), stream.stride, format.format, format.dimension};
            stream.stride = uint8_t(stream.stride + format.GetByteSize());
        }
        stream.offset = (dataSize + kStreamAlignment - 1) / kStreamAlignment * kStreamAlignment;
        dataSize = stream.offset + count * stream.stride;
    }
}

bool VertexLayout::ConformsToStreamLayout(const StreamLayout& layout) const {
    for (size_t i = 0; i < streams.size(); ++i)
        if (streams[i].channelMask & ~layout[i]) return false;
    return true;
}

bool VertexLayout::MatchesChannelFormats(const ChannelFormats& formats) const {
    for (int i = 0; i < kShaderChannelCount; ++i)
        if (channels[i].IsPresent() && GetFormat(i) != formats[i]) return false;
    return true;
}

ChannelFormats VertexLayout::ExtractChannelFormats() const {
    ChannelFormats formats;
    for (int i = 0; i < kShaderChannelCount; ++i) formats[i] = GetFormat(i);
    return formats;
}
