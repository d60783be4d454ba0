#pragma once
#include "Runtime/GfxDevice/Geometry/VertexChannels.h"
#include <array>

// The choices that decide how a mesh's vertices lie in memory: a format for each channel, and the channels of each
// stream.

constexpr uint32_t kPositionChannel = ChannelMask(kShaderChannelVertex);
constexpr uint32_t kNormalChannel = ChannelMask(kShaderChannelNormal);
constexpr uint32_t kColorChannel = ChannelMask(kShaderChannelColor);
constexpr uint32_t kUv0Channel = ChannelMask(kShaderChannelTexCoord0);
constexpr uint32_t kUv1Channel = ChannelMask(kShaderChannelTexCoord1);
constexpr uint32_t kTangentChannel = ChannelMask(kShaderChannelTangent);
/// The channels that skinning and blend shapes rewrite in each frame.
constexpr uint32_t kDeformedChannels = kPositionChannel | kNormalChannel | kTangentChannel;

/// A channel mask for each stream.
using StreamLayout = std::array<uint32_t, kVertexStreamCount>;
constexpr StreamLayout kSingleStreamLayout = {kAllChannels};
constexpr StreamLayout kSplitStreamLayout = {kDeformedChannels, kAllChannels & ~kDeformedChannels};

struct ChannelFormat {
    VertexFormat format = kVertexFormatFloat;
    uint8_t dimension = 0;

    constexpr size_t GetByteSize() const { return size_t(GetVertexFormatSize(format)) * dimension; }
    bool operator==(const ChannelFormat&) const = default;
};
using ChannelFormats = std::array<ChannelFormat, kShaderChannelCount>;

constexpr ChannelFormats MakeChannelFormats(ChannelFormat normal, ChannelFormat uv, ChannelFormat tangent) {
    return {{{kVertexFormatFloat, 3}, normal, {kVertexFormatColor, 1}, uv, uv, tangent}};
}
constexpr ChannelFormats kDefaultChannelFormats =
    MakeChannelFormats({kVertexFormatFloat, 3}, {kVertexFormatFloat, 2}, {kVertexFormatFloat, 4});
constexpr ChannelFormats kHalfChannelFormats =
    MakeChannelFormats({kVertexFormatHalf, 4}, {kVertexFormatHalf, 2}, {kVertexFormatHalf, 4});
constexpr ChannelFormats kByteChannelFormats =
    MakeChannelFormats({kVertexFormatByte, 4}, {kVertexFormatHalf, 2}, {kVertexFormatByte, 4});

/// Where each channel of each vertex lies in a block of memory. Plain data: VertexData adds the block.
struct VertexLayout {
    std::array<ChannelInfo, kShaderChannelCount> channels;
    std::array<StreamInfo, kVertexStreamCount> streams;
    uint32_t currentChannels = 0;
    uint32_t vertexCount = 0;
    uint32_t dataSize = 0; // in bytes, to the end of the last stream

    /// Channels are packed in their order; streams follow each other at multiples of 16 bytes.
    void UpdateStreams(uint32_t channelMask, uint32_t count, const StreamLayout& layout, const ChannelFormats& formats);

    bool ConformsToStreamLayout(const StreamLayout& layout) const;
    bool MatchesChannelFormats(const ChannelFormats& formats) const; // absent channels match anything
    ChannelFormats ExtractChannelFormats() const;

    ChannelFormat GetFormat(int channel) const { return {channels[channel].format, channels[channel].dimension}; }
    size_t GetOffset(int channel) const { return streams[channels[channel].stream].offset + channels[channel].offset; }
    size_t GetStride(int channel) const { return streams[channels[channel].stream].stride; }
};
