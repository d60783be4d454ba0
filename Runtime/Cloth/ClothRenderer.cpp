#include "Runtime/Cloth/ClothRenderer.h"
#include "Runtime/Cloth/InteractiveCloth.h"
#include "Runtime/GfxDevice/Geometry/VBO.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Meshes/VertexLayout.h"
#include "Runtime/Physics/KitConversion.h"
#include "Runtime/Transfer/Transfer.h"
#include <cstring>

template <class Kind> void ClothRenderer::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_PauseWhenNotVisible, "m_PauseWhenNotVisible");
}
IMPLEMENT_TRANSFER(ClothRenderer)

void ClothRenderer::ResetToDefaults() {
    Super::ResetToDefaults();
    m_PauseWhenNotVisible = true;
}

// A destroyed renderer never becomes visible again, so it has to resume its cloth here.
void ClothRenderer::Deactivate(DeactivateMode mode) {
    Super::Deactivate(mode);
    SetSuspending(false);
}

void ClothRenderer::ReleaseMainThreadResources() {
    if (m_VBO) GetGfxDevice().DeleteVBO(std::exchange(m_VBO, nullptr));
    Super::ReleaseMainThreadResources();
}

Ulmar::InteractiveCloth* ClothRenderer::FindCloth() const {
    return GetGameObject() ? GetGameObject()->FindComponent<Ulmar::InteractiveCloth>() : nullptr;
}

// ---- Visibility

void ClothRenderer::SetSuspending(bool suspends) {
    if (suspends == std::exchange(m_SuspendsCloth, suspends)) return;
    if (Ulmar::InteractiveCloth* cloth = FindCloth()) cloth->SetSuspended(suspends);
}

void ClothRenderer::RendererBecameVisible() {
    Super::RendererBecameVisible();
    SetSuspending(false);
}

void ClothRenderer::RendererBecameInvisible() {
    Super::RendererBecameInvisible();
    if (m_PauseWhenNotVisible && !IsDestroyed() && IsActive()) SetSuspending(true);
}

// ---- Following the cloth

// Cloth moves without a message, and may be blown into view, so its bounds are updated in every frame.
void ClothRenderer::UpdateRenderer() {
    if (ShouldBeInScene()) {
        SetPendingSceneUpdate(true);
        if (UpdateFromSimulation()) BoundsChanged();
    }
    Super::UpdateRenderer();
}

bool ClothRenderer::UpdateFromSimulation() {
    Ulmar::InteractiveCloth* cloth = FindCloth();
    if (!cloth || !cloth->HasNewSimulationData()) return false;
    cloth->UpdateMeshFromSimulation();
    ComputeBounds(cloth->GetBuffers());
    m_UploadedChannels = 0;
    return true;
}

void ClothRenderer::ComputeBounds(const ClothBuffers& buffers) {
    MinMaxAABB box;
    for (size_t i = 0; i < buffers.particleCount; ++i) box.Encapsulate(FromKit(buffers.positions[i]));
    m_Bounds = AABB(box);
}

void ClothRenderer::UpdateTransformInfo() {
    UpdateFromSimulation();
    worldMatrix = Matrix4x4f();
    inverseScale = 1;
    transformType = 0;
    localAABB = worldAABB = m_Bounds;
}

// ---- Drawing

static uint32_t GetAvailableChannels(const ClothBuffers& buffers) {
    return kPositionChannel | kNormalChannel | kColorChannel | (buffers.uv[0].empty() ? 0 : kUv0Channel) |
           (buffers.uv[1].empty() ? 0 : kUv1Channel) | (buffers.tangents.empty() ? 0 : kTangentChannel);
}

static void FillVertices(const ClothBuffers& buffers, const VertexLayout& layout, uint8_t* vertices) {
    constexpr ColorRGBA32 kWhite{255, 255, 255, 255};
    auto fill = [&](ShaderChannel channel, auto getValue) {
        if (!layout.channels[channel].IsPresent()) return;
        uint8_t* out = vertices + layout.GetOffset(channel);
        const size_t stride = layout.GetStride(channel);
        for (size_t vertex = 0; vertex < layout.vertexCount; ++vertex) {
            const auto value = getValue(vertex);
            memcpy(out + vertex * stride, &value, sizeof value);
        }
    };
    fill(kShaderChannelVertex, [&](size_t i) { return buffers.positions[buffers.remap[i]]; });
    fill(kShaderChannelNormal, [&](size_t i) { return buffers.normals[buffers.remap[i]]; });
    fill(kShaderChannelColor, [&](size_t i) { return buffers.colors.empty() ? kWhite : buffers.colors[i]; });
    fill(kShaderChannelTexCoord0, [&](size_t i) { return buffers.uv[0][i]; });
    fill(kShaderChannelTexCoord1, [&](size_t i) { return buffers.uv[1][i]; });
    fill(kShaderChannelTangent, [&](size_t i) { return buffers.tangents[i]; });
}

void ClothRenderer::UploadMesh(const ClothBuffers& buffers, uint32_t channelMask) {
    if (!m_VBO) {
        m_VBO = GetGfxDevice().CreateVBO();
        m_VBO->SetVertexStreamMode(0, kStreamDynamic);
        m_VBO->SetIndicesDynamic(true);
    }
    VertexLayout layout;
    layout.UpdateStreams(channelMask, uint32_t(buffers.remap.size()), kSingleStreamLayout, kDefaultChannelFormats);
    TempVector<uint8_t> vertices(layout.dataSize);
    FillVertices(buffers, layout, vertices.data());

    VertexBufferData data;
    std::ranges::copy(layout.channels, data.channels);
    std::ranges::copy(layout.streams, data.streams);
    data.data = vertices.data();
    data.dataSize = int(layout.dataSize);
    data.vertexCount = int(layout.vertexCount);
    m_VBO->UpdateVertexData(data);
    const std::span<const uint16_t> indices = buffers.indices;
    m_VBO->UpdateIndexData({indices.data(), int(indices.size()), int(indices.size_bytes())});
    m_UploadedChannels = channelMask;
}

void ClothRenderer::Render(int, const VertexChannelBindings& channels) {
    const Ulmar::InteractiveCloth* cloth = FindCloth();
    if (!cloth || cloth->GetBuffers().particleCount == 0) return;
    if (UpdateFromSimulation()) BoundsChanged();

    const ClothBuffers& buffers = cloth->GetBuffers();
    const uint32_t needed = (channels.GetSourceMask() | kPositionChannel) & GetAvailableChannels(buffers);
    if (needed & ~m_UploadedChannels || m_VBO->IsVertexBufferLost()) UploadMesh(buffers, needed | m_UploadedChannels);
    SendCustomPropertiesToDevice();
    m_VBO->DrawVBO(channels, 0, uint32_t(buffers.indices.size()), kPrimitiveTriangles, 0,
                   uint32_t(buffers.remap.size()));
}
