#include "Runtime/GfxDevice/Geometry/BatchGeometry.h"
#include <cmath>
#include <cstring>

using Indices8 = uint16_t __attribute__((vector_size(16)));

uint16_t* CopyIndicesWithOffset(uint16_t* out, const uint16_t* indices, size_t count, int offset) {
    size_t i = 0;
    for (; i + 8 <= count; i += 8) {
        Indices8 eight;
        memcpy(&eight, indices + i, sizeof eight);
        eight += uint16_t(offset);
        memcpy(out + i, &eight, sizeof eight);
    }
    for (; i < count; ++i) out[i] = uint16_t(indices[i] + offset);
    return out + count;
}

PrimitiveTopology BatchIndices::GetTopology() const {
    if (m_Topology == kPrimitiveLineStrip) return kPrimitiveLines;
    return m_Topology == kPrimitiveQuads && m_SplitQuads ? kPrimitiveTriangles : m_Topology;
}

uint32_t BatchIndices::GetSizeOf(uint32_t count) const {
    if (!count) return 0;
    if (m_Topology == kPrimitiveTriangleStrip) return count + count % 2 + (m_Count ? 2 : 0);
    if (m_Topology == kPrimitiveLineStrip) return (count - 1) * 2;
    return m_Topology == kPrimitiveQuads && m_SplitQuads ? count / 4 * 6 : count;
}

uint32_t BatchIndices::Append(uint16_t* end, const uint16_t* indices, uint32_t count, int offset) {
    if (!count) return 0;
    uint16_t* out = end;
    auto put = [&](uint16_t index) { *out++ = uint16_t(index + offset); };
    if (m_Topology == kPrimitiveLineStrip) {
        for (uint32_t i = 1; i < count; ++i) {
            put(indices[i - 1]);
            put(indices[i]);
        }
    } else if (m_Topology == kPrimitiveQuads && m_SplitQuads) {
        for (uint32_t i = 0; i + 4 <= count; i += 4)
            for (int corner : {0, 1, 2, 0, 2, 3}) put(indices[i + corner]);
    } else if (m_Topology == kPrimitiveTriangleStrip) {
        if (m_Count) {
            *out++ = m_Last;
            put(indices[0]);
        }
        out = CopyIndicesWithOffset(out, indices, count, offset);
        m_Last = uint16_t(indices[count - 1] + offset);
        if (count % 2) *out++ = m_Last; // keeps the winding of the next strip
    } else {
        out = CopyIndicesWithOffset(out, indices, count, offset);
    }
    m_Count += uint32_t(out - end);
    return uint32_t(out - end);
}

/// Uses the fast kernels. Returns false where they can't read the layout: they need normals right after positions, and
/// colours and texture coordinates without gaps.
static bool TransformInterleaved(const VertexChannelSources& s, size_t count, const Matrix4x4f& matrix, void* out) {
    const uint8_t* positions = s.data[kShaderChannelVertex];
    const uint8_t* normals = s.data[kShaderChannelNormal];
    const uint8_t* tangents = s.data[kShaderChannelTangent];
    if (!positions || (normals && normals != positions + 12) || (tangents && !normals)) return false;
    const uint8_t *extra = nullptr, *extraEnd = nullptr;
    for (int channel = 0; channel < kShaderChannelCount; ++channel) {
        const uint8_t* data = s.data[channel];
        if (!data) continue;
        if (s.strides[channel] != s.strides[kShaderChannelVertex]) return false;
        if (channel < kShaderChannelColor || channel > kShaderChannelTexCoord1) continue;
        if (!extra) extra = extraEnd = data;
        if (data != extraEnd) return false;
        extraEnd += GetDefaultChannelByteSize(channel);
    }
    VertexChannels channels = tangents  ? VertexChannels::PositionNormalTangent
                              : normals ? VertexChannels::PositionNormal
                                        : VertexChannels::Position;
    TransformVerticesStrided(channels, size_t(extraEnd - extra),
                             {s.strides[kShaderChannelVertex], count, positions, extra, tangents}, matrix, out);
    return true;
}

void TransformVertices(const VertexChannelSources& sources, size_t count, const Matrix4x4f& matrix, void* out) {
    if (TransformInterleaved(sources, count, matrix, out)) return;
    float length = Magnitude(matrix.GetAxis(0));
    float normalScale = length > 1e-6f ? 1 / length : 1;
    size_t offset = 0, size = 0;
    for (int channel = 0; channel < kShaderChannelCount; ++channel)
        if (sources.data[channel]) size += GetDefaultChannelByteSize(channel);
    for (int channel = 0; channel < kShaderChannelCount; ++channel) {
        const uint8_t* from = sources.data[channel];
        if (!from) continue;
        size_t channelSize = GetDefaultChannelByteSize(channel);
        uint8_t* to = static_cast<uint8_t*>(out) + offset;
        for (size_t i = 0; i < count; ++i, from += sources.strides[channel], to += size) {
            memcpy(to, from, channelSize);
            if (channel >= kShaderChannelColor && channel <= kShaderChannelTexCoord1) continue;
            Vector3f v;
            memcpy(&v, from, sizeof v);
            v = channel == kShaderChannelVertex ? matrix.TransformPoint(v) : matrix.TransformVector(v) * normalScale;
            memcpy(to, &v, sizeof v);
        }
        offset += channelSize;
    }
}

void TransformVerticesForBatch(void* out, const Matrix4x4f& matrix, const VertexBufferData& vertices,
                               uint32_t firstVertex, uint32_t vertexCount, uint32_t channelMask) {
    VertexChannelSources sources;
    for (int i = 0; i < kShaderChannelCount; ++i) {
        const ChannelInfo& channel = vertices.channels[i];
        if (!(channelMask & 1u << i) || !channel.IsPresent()) continue;
        const StreamInfo& stream = vertices.streams[channel.stream];
        sources.strides[i] = stream.stride;
        sources.data[i] = static_cast<const uint8_t*>(vertices.data) + stream.offset + channel.offset +
                          size_t(firstVertex) * stream.stride;
    }
    TransformVertices(sources, vertexCount, matrix, out);
}

void TransformSpriteVerticesForBatch(void* out, const Matrix4x4f& matrix, const SpriteVertex* vertices,
                                     uint32_t vertexCount, ColorRGBA32 color, uint32_t channelMask) {
    bool hasNormals = channelMask & ChannelMask(kShaderChannelNormal);
    bool hasTangents = channelMask & ChannelMask(kShaderChannelTangent);
    VertexChannels channels = !hasNormals   ? VertexChannels::Position
                              : hasTangents ? VertexChannels::PositionNormalTangent
                                            : VertexChannels::PositionNormal;
    TransformSpriteVertices(channels, vertices, vertexCount, matrix, color, out);
}
