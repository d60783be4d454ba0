#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Meshes/Mesh.h"

/// A mesh holds byte directions with a bias (0 stands for -1, 255 for 1), and the GPU reads them as signed bytes.
static void UploadVertices(VertexBufferData vertices, VBO& buffer) {
    constexpr uint8_t kSignBit = 0x80;
    TempVector<uint8_t> converted;
    for (const ChannelInfo& channel : vertices.channels) {
        if (channel.format != kVertexFormatByte || !vertices.dataSize) continue;
        if (converted.empty()) {
            const auto* bytes = static_cast<const uint8_t*>(vertices.data);
            converted.assign(bytes, bytes + vertices.dataSize);
            vertices.data = converted.data();
        }
        const StreamInfo& stream = vertices.streams[channel.stream];
        for (size_t vertex = 0; vertex < size_t(vertices.vertexCount); ++vertex) {
            uint8_t* element = &converted[stream.offset + channel.offset + vertex * stream.stride];
            for (uint8_t& component : std::span(element, channel.dimension)) component ^= kSignBit;
        }
    }
    buffer.UpdateVertexData(vertices);
}

void Mesh::WaitOnRenderThreadUse() {
    if (std::exchange(m_WaitOnCPUFence, false)) GetGfxDevice().WaitOnCPUFence(m_CurrentCPUFence);
}

VertexBufferData Mesh::GetVertexBufferData(uint32_t channelMask) {
    AddColorChannelIfRequested(channelMask);
    const VertexLayout& layout = m_VertexData.GetLayout();
    VertexBufferData data;
    std::copy(layout.channels.begin(), layout.channels.end(), data.channels);
    std::copy(layout.streams.begin(), layout.streams.end(), data.streams);
    if (HasChannel(kShaderChannelTexCoord0) && !HasChannel(kShaderChannelTexCoord1)) {
        const ChannelInfo& uv0 = data.channels[kShaderChannelTexCoord0];
        data.channels[kShaderChannelTexCoord1] = uv0;
        data.streams[uv0.stream].channelMask |= kUv1Channel;
    }
    data.data = m_VertexData.GetData();
    data.dataSize = int(layout.dataSize);
    data.vertexCount = int(layout.vertexCount);
    return data;
}

IndexBufferData Mesh::GetIndexBufferData() const {
    const std::span<const uint16_t> indices = GetIndexBuffer();
    return {indices.empty() ? nullptr : indices.data(), int(indices.size()), int(indices.size_bytes())};
}

bool Mesh::UploadToVertexBuffer(uint32_t channelMask, VBO& buffer) {
    if (!HasIndexData() || HasDroppedVertices()) return false;
    UploadVertices(GetVertexBufferData(channelMask), buffer);
    buffer.UpdateIndexData(GetIndexBufferData());
    return true;
}

VBO* Mesh::PrepareVertexBuffer(uint32_t channelMask) {
    if (m_VBO) {
        if (HasDroppedVertices() && !m_IndicesDirty) return m_VBO;
        if (m_VBO->IsVertexBufferLost()) m_VerticesDirty = m_IndicesDirty = true;
    }
    if (!channelMask) channelMask = kPositionChannel;
    if (channelMask & ~m_ChannelsInVBO || m_VerticesDirty || m_IndicesDirty) UpdateVertexBufferObject(channelMask);
    return m_VBO;
}

void Mesh::UpdateVertexBufferObject(uint32_t channelMask) {
    if (!HasIndexData() && !m_IndicesDropped) return DeleteVertexBuffer();
    if (!m_VBO) {
        if (HasDroppedVertices() || m_IndicesDropped) return;
        m_VBO = GetGfxDevice().CreateVBO();
    }
    const uint32_t channels = channelMask | m_ChannelsInVBO;
    if ((m_VerticesDirty || channels != m_ChannelsInVBO) && !HasDroppedVertices()) {
        if (m_IsDynamic) m_VBO->SetVertexStreamMode(0, kStreamDynamicEachFrame);
        UploadVertices(GetVertexBufferData(channels), *m_VBO);
    }
    if (m_IndicesDirty && !m_IndicesDropped) {
        if (m_IsDynamic) m_VBO->SetIndicesDynamic(true);
        m_VBO->UpdateIndexData(GetIndexBufferData());
    }
    m_VerticesDirty = m_IndicesDirty = false;
    m_ChannelsInVBO = channels;
}

void Mesh::DeleteVertexBuffer() {
    if (m_VBO) GetGfxDevice().DeleteVBO(std::exchange(m_VBO, nullptr));
    m_VerticesDirty = m_IndicesDirty = true;
}

void Mesh::UploadAfterLoad() {
    ClearSkinCaches();
    ConvertVertices(GetChannelFormats());
    if (HasSkin() || !HasGfxDevice()) return; // skinned renderers have buffers of their own; tools have no device

    // White colours, which some shaders need, can't be added once the CPU copy is dropped.
    const bool dropsVertices = !m_IsReadable && !m_KeepVertices;
    UpdateVertexBufferObject(GetAvailableChannels() | (dropsVertices ? kColorChannel : 0));
    if (m_VBO && !m_IsReadable && !GetBlendShapeCount()) DropUploadedData();
}

void Mesh::DropUploadedData() {
    WaitOnRenderThreadUse();
    if (!m_KeepVertices && !m_VBO->UsesClientVertexArray()) {
        m_VertexData.Deallocate();
        m_VBO->UnloadSourceVertices();
    }
    // OpenGL ES has no quads: they are split at each draw, from the mesh's own indices.
    const bool hasQuads = std::ranges::count(m_SubMeshes, kPrimitiveQuads, &SubMesh::topology);
    if (!m_KeepIndices && !m_VBO->UsesClientIndexArray() && !hasQuads) {
        m_IndexBuffer = Array<uint16_t>();
        m_IndicesDropped = true;
    }
}
