#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector4.h"
#include <cstddef>
#include <string_view>

// The channels of vertices, and their layout in memory.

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

/// Knows "Vertex", "Normal", "Color", "TexCoord", "TexCoord1" and "Tangent", in any case. Returns kShaderChannelNone
/// for other names.
ShaderChannel ShaderChannelFromName(std::string_view name);

enum VertexFormat : uint8_t {
    kVertexFormatFloat,
    kVertexFormatHalf,
    kVertexFormatColor, // four bytes, which count as one component
    kVertexFormatByte,
};
/// Bytes per component.
constexpr int GetVertexFormatSize(VertexFormat format) {
    constexpr uint8_t sizes[] = {4, 2, 4, 1};
    return sizes[format];
}

// The layout of batched and dynamic geometry: channels are packed in order, each in one fixed format.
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

/// The place and format of a vertex channel. Serialized with meshes.
struct ChannelInfo {
    static constexpr const char* kTypeName = "ChannelInfo";
    uint8_t stream = 0;
    uint8_t offset = 0; // in bytes, from the start of the stream's vertex
    VertexFormat format = kVertexFormatFloat;
    uint8_t dimension = 0; // number of components; 0 means that the mesh lacks the channel

    bool IsPresent() const { return dimension != 0; }
    bool operator==(const ChannelInfo&) const = default;
};

/// A vertex stream: one or more channels, interleaved. Serialized with meshes.
struct StreamInfo {
    static constexpr const char* kTypeName = "StreamInfo";
    uint32_t channelMask = 0;
    uint32_t offset = 0; // in bytes, from the start of the mesh's data to the stream's first vertex
    uint16_t frequency = 0;
    uint8_t stride = 0;
    uint8_t dividerOp = 0;

    bool operator==(const StreamInfo&) const = default;
};

/// The vertices of a mesh, for VBO::UpdateVertexData. The caller owns the data.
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

/// Quads that one draw call can take from a vertex buffer: the reach of 16-bit indices, but for a few.
constexpr int kMaxQuadsPerDraw = 16380;
constexpr int kIndicesPerQuad = 6;

/// Writes the indices of kMaxQuadsPerDraw quads, each of four successive vertices, as triangles.
void WriteSuccessiveQuads(uint16_t* indices);

/// Turns each quad (a, b, c, d) into the triangles (a, b, c) and (a, c, d), for as many quads as fit. Returns the end
/// of the output.
uint16_t* QuadsToTriangleIndices(uint16_t* out, size_t outBytes, const uint16_t* quadIndices, int quadCount);
