#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector4.h"
#include <cstddef>
#include <string_view>

// What a vertex is made of, and how its data lies in memory.

/// A channel's bit in a mask is 1 << channel.
enum ShaderChannel : int {
    kShaderChannelVertex,
    kShaderChannelNormal,
    kShaderChannelColor,
    kShaderChannelTexCoord0,
    kShaderChannelTexCoord1,
    kShaderChannelTangent,
    kShaderChannelCount,
    kShaderChannelNone = -1,
};
constexpr uint32_t ChannelMask(ShaderChannel channel) { return 1u << channel; }
constexpr uint32_t kAllChannels = (1u << kShaderChannelCount) - 1;

/// From "Vertex", "Normal", "Color", "TexCoord", "TexCoord1" or "Tangent", in any case; otherwise kShaderChannelNone.
ShaderChannel ShaderChannelFromName(std::string_view name);

enum VertexFormat : uint8_t {
    kVertexFormatFloat,
    kVertexFormatHalf,
    kVertexFormatColor, // four bytes that count as one component
    kVertexFormatByte,
};
constexpr int GetVertexFormatSize(VertexFormat format) { // of a component
    constexpr uint8_t sizes[] = {4, 2, 4, 1};
    return sizes[format];
}

// How a channel lies in geometry that is built for one frame: packed, in order of channels.
constexpr int GetDefaultChannelByteSize(int channel) {
    constexpr uint8_t sizes[kShaderChannelCount] = {12, 12, 4, 8, 8, 16};
    return sizes[channel];
}
constexpr VertexFormat GetDefaultChannelFormat(int channel) {
    return channel == kShaderChannelColor ? kVertexFormatColor : kVertexFormatFloat;
}
constexpr int GetDefaultChannelDimension(int channel) {
    constexpr uint8_t dimensions[kShaderChannelCount] = {3, 3, 1, 2, 2, 4};
    return dimensions[channel];
}
constexpr int GetDefaultVertexSize(uint32_t channelMask) {
    int size = 0;
    for (int channel = 0; channel < kShaderChannelCount; ++channel)
        if (channelMask & 1u << channel) size += GetDefaultChannelByteSize(channel);
    return size;
}

constexpr int kVertexStreamCount = 4;

/// Where to find a channel. Meshes store these.
struct ChannelInfo {
    static constexpr const char* kTypeName = "ChannelInfo";
    uint8_t stream = 0;
    uint8_t offset = 0; // inside of a vertex of that stream
    VertexFormat format = kVertexFormatFloat;
    uint8_t dimension = 0; // components; 0 when there is no such channel

    bool IsPresent() const { return dimension != 0; }
    bool operator==(const ChannelInfo&) const = default;
};

/// Channels that lie together, vertex by vertex.
struct StreamInfo {
    static constexpr const char* kTypeName = "StreamInfo";
    uint32_t channelMask = 0;
    uint32_t offset = 0; // of the first vertex, in the mesh's data
    uint16_t frequency = 0;
    uint8_t stride = 0;
    uint8_t dividerOp = 0;

    bool operator==(const StreamInfo&) const = default;
};

/// A mesh's vertices, as a vertex buffer takes them.
struct VertexBufferData {
    ChannelInfo channels[kShaderChannelCount];
    StreamInfo streams[kVertexStreamCount];
    const void* data = nullptr; // all streams, each at its offset
    int dataSize = 0;
    int vertexCount = 0;
};

struct IndexBufferData {
    const uint16_t* indices = nullptr;
    int count = 0;
    int byteSize = 0;
};

/// Quads (a, b, c, d) become triangles (a, b, c, a, c, d), as many as fit. The end of what was written.
uint16_t* QuadsToTriangleIndices(uint16_t* out, size_t outBytes, const uint16_t* quadIndices, int quadCount);
