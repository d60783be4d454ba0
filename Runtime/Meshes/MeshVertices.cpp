#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Meshes/CalculateNormals.h"
#include "Runtime/Meshes/IndexRange.h"
#include "Runtime/Meshes/Mesh.h"
#include <cstring>
#include <utility>

// ---- Layout

StreamLayout Mesh::GetStreamLayout() const {
    return HasSkin() || GetBlendShapeCount() ? kSplitStreamLayout : kSingleStreamLayout;
}

static const ChannelFormats& GetFormatsOf(StreamCompression mode) {
    switch (mode) {
    case StreamCompression::Half: return kHalfChannelFormats;
    case StreamCompression::Byte: return kByteChannelFormats;
    default: return kDefaultChannelFormats;
    }
}

const ChannelFormats& Mesh::GetChannelFormats() const {
    // The skinning kernels and the blend shapes work on floats.
    const bool isDeformed = HasSkin() || GetBlendShapeCount();
    return gGraphicsCaps.hasHalfFloatVertex && !isDeformed ? GetFormatsOf(m_StreamCompression) : kDefaultChannelFormats;
}

void Mesh::SetStreamCompression(StreamCompression mode) {
    WaitOnRenderThreadUse();
    m_StreamCompression = mode;
    ConvertVertices(GetFormatsOf(mode));
    SetChannelsDirty(GetAvailableChannels() & ~kPositionChannel, false);
}

/// Converts the vertices to the formats, which may be narrower, and to the mesh's current stream layout.
void Mesh::ConvertVertices(const ChannelFormats& formats) {
    const VertexLayout& layout = m_VertexData.GetLayout();
    if (!HasVertexData()) return;
    if (layout.ConformsToStreamLayout(GetStreamLayout()) && layout.MatchesChannelFormats(formats)) return;
    WaitOnRenderThreadUse();
    m_VertexData.Convert(GetStreamLayout(), formats);
}

uint32_t Mesh::ResizeVertices(uint32_t count, uint32_t channelMask, const StreamLayout& layout,
                              const ChannelFormats& formats) {
    // Added colours go with the last vertex, as those of new ones would be 0: see-through.
    if (!count && std::exchange(m_HasAddedColors, false)) channelMask &= ~kColorChannel;

    const uint32_t oldCount = GetVertexCount(), oldChannels = GetAvailableChannels();
    const VertexLayout& current = m_VertexData.GetLayout();
    if (count == oldCount && channelMask == oldChannels && current.ConformsToStreamLayout(layout) &&
        current.MatchesChannelFormats(formats))
        return 0;

    WaitOnRenderThreadUse();
    m_VertexData.Resize(count, channelMask, layout, formats);
    if (count != oldCount) {
        if (HasSkin()) m_Skin.resize(count);
        ClearSkinCaches();
    }
    if (count < oldCount) ForgetVerticesFrom(count);
    return GetAvailableChannels() & ~oldChannels;
}

uint32_t Mesh::ResizeVertexChannels(uint32_t count, uint32_t channelMask) {
    return ResizeVertices(count, channelMask, GetStreamLayout(), GetChannelFormats());
}

/// Removes all references to vertices from `end` on, as batching and blend shapes don't check indices.
void Mesh::ForgetVerticesFrom(uint32_t end) {
    for (SubMesh& subMesh : m_SubMeshes) {
        subMesh.firstVertex = std::min(subMesh.firstVertex, end);
        subMesh.vertexCount = std::min(subMesh.vertexCount, end - subMesh.firstVertex);
    }
    if (!end) return m_Shapes.Clear();
    for (BlendShapeVertex& delta : m_Shapes.vertices)
        if (delta.index >= end) delta = {};
}

void Mesh::InitChannelsToDefault(uint32_t firstVertex, uint32_t count, uint32_t channelMask) {
    constexpr int kOpaqueWhiteByte = 0xFF;
    if (!HasVertexData()) return;
    const VertexLayout& layout = m_VertexData.GetLayout();
    auto element = [&](int channel, uint32_t vertex) {
        return m_VertexData.GetData() + layout.GetOffset(channel) + vertex * layout.GetStride(channel);
    };
    for (int channel = 0; channel < kShaderChannelCount; ++channel) {
        if (!(channelMask & GetAvailableChannels() & 1u << channel)) continue;
        const size_t size = layout.GetFormat(channel).GetByteSize();
        const bool copiesUv0 = channel == kShaderChannelTexCoord1 && HasChannel(kShaderChannelTexCoord0);
        for (uint32_t vertex = firstVertex; vertex < firstVertex + count; ++vertex) {
            if (copiesUv0)
                memcpy(element(channel, vertex), element(kShaderChannelTexCoord0, vertex), size);
            else
                memset(element(channel, vertex), channel == kShaderChannelColor ? kOpaqueWhiteByte : 0, size);
        }
    }
}

void Mesh::AddColorChannelIfRequested(uint32_t channelMask) {
    if (!(channelMask & kColorChannel) || HasChannel(kShaderChannelColor) || !HasVertexData()) return;
    ResizeVertexChannels(GetVertexCount(), GetAvailableChannels() | kColorChannel);
    InitChannelsToDefault(0, GetVertexCount(), kColorChannel);
    m_HasAddedColors = true;
}

// ---- Setters

void Mesh::SetVertices(std::span<const Vector3f> positions) {
    if (IsFrozen()) return;
    if (positions.size() > VertexData::kMaxVertexCount)
        return ReportError("Mesh.vertices is too large. A mesh may not have more than 65000 vertices.");
    const uint32_t count = uint32_t(positions.size()), oldCount = GetVertexCount();
    if (count < oldCount && FindIndexRange(GetIndexBuffer()).end > count)
        return ReportError("Mesh.vertices is too small. The supplied vertex array has less vertices than are "
                           "referenced by the triangles array.");

    WaitOnRenderThreadUse();
    if (count != oldCount) {
        ResizeVertexChannels(count, GetAvailableChannels() | kPositionChannel);
        if (oldCount && count > oldCount) InitChannelsToDefault(oldCount, count - oldCount, ~kPositionChannel);
    }
    m_VertexData.WriteChannel(kShaderChannelVertex, positions.data());
    SetChannelsDirty(kPositionChannel, false);
    if (count != oldCount) RecalculateBounds();
}

void Mesh::SetChannel(ShaderChannel channel, const char* scriptName, const void* elements, size_t count) {
    if (IsFrozen()) return;
    if (count && count != GetVertexCount())
        return ReportError("Mesh.%s is out of bounds. The supplied array needs to be the same size as the "
                           "Mesh.vertices array.",
                           scriptName);
    WaitOnRenderThreadUse();
    const uint32_t bit = ChannelMask(channel);
    ResizeVertexChannels(GetVertexCount(), count ? GetAvailableChannels() | bit : GetAvailableChannels() & ~bit);
    m_VertexData.WriteChannel(channel, elements);
    if (channel == kShaderChannelColor) m_HasAddedColors = false;
    SetChannelsDirty(bit, false);
}

void Mesh::SetNormals(std::span<const Vector3f> normals) {
    SetChannel(kShaderChannelNormal, "normals", normals.data(), normals.size());
}
void Mesh::SetTangents(std::span<const Vector4f> tangents) {
    SetChannel(kShaderChannelTangent, "tangents", tangents.data(), tangents.size());
}
void Mesh::SetColors32(std::span<const ColorRGBA32> colors) {
    SetChannel(kShaderChannelColor, "colors", colors.data(), colors.size());
}
void Mesh::SetUv(int set, std::span<const Vector2f> uv) {
    SetChannel(GetUvChannel(set), set ? "uv2" : "uv", uv.data(), uv.size());
}

void Mesh::RecalculateNormals() {
    if (IsFrozen()) return;
    WaitOnRenderThreadUse();
    if (GetVertexCount() && GetPositions()) {
        ResizeVertexChannels(GetVertexCount(), GetAvailableChannels() | kNormalChannel);
        Triangles triangles;
        GetTriangles(triangles);
        CalculateNormalsFromTriangles(GetPositions(), triangles, GetVertexCount(),
                                      GetChannel<Vector3f>(kShaderChannelNormal));
    }
    SetChannelsDirty(kNormalChannel, false);
}
