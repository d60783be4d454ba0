#include "Runtime/Camera/Effects/HaloManager.h"
#include "Runtime/Camera/BuiltinMaterial.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Effects/ColoredVertex.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/GfxDevice/Geometry/DynamicVBO.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Transfer/Transfer.h"

constexpr int kHaloQueue = 3000;
constexpr uint32_t kVerticesPerHalo = 21;
constexpr size_t kMostHalos = 3120; // their vertices stay below 65536

static constinit BuiltinMaterial s_HaloMaterial("Hidden/Internal-Halo");

template <class Kind> void HaloManager::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(HaloManager)

void HaloManager::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    GetRenderManager().RemoveCameraRenderable(*this); // it may wake more than once
    GetRenderManager().AddCameraRenderable(*this, kHaloQueue);
}

void HaloManager::ReleaseMainThreadResources() {
    GetRenderManager().RemoveCameraRenderable(*this);
    Super::ReleaseMainThreadResources();
}

int HaloManager::AddHalo() {
    const int handle = m_Halos.empty() ? 1 : m_Halos.back().handle + 1;
    m_Halos.emplace_back().handle = handle;
    return handle;
}

void HaloManager::UpdateHalo(int handle, ColorRGBA32 color, uint32_t layers, const Vector3f& position, float size) {
    const auto halo = std::ranges::lower_bound(m_Halos, handle, {}, &Halo::handle);
    if (halo != m_Halos.end() && halo->handle == handle) *halo = {position, color, size, handle, layers};
}

void HaloManager::DeleteHalo(int handle) {
    std::erase_if(m_Halos, [=](const Halo& halo) { return halo.handle == handle; });
}

/// Fades a halo as it comes near: full colour from a depth of twice its size on, almost none at a depth of its size.
static ColorRGBA32 FadeNearCamera(ColorRGBA32 color, float viewZ, float size) {
    if (viewZ <= -2 * size) return color;
    const int factor = int(std::floor(-255 * viewZ / size - 255 + 0.5f)) + 1;
    auto scale = [=](uint8_t channel) { return uint8_t(channel * factor >> 8); };
    return {scale(color.r), scale(color.g), scale(color.b), scale(color.a)};
}

/// A fan of eight triangles around a raised centre, as a strip with degenerate triangles at both ends.
static ColoredVertex* WriteHalo(ColoredVertex* out, const Vector3f& center, float size, ColorRGBA32 color) {
    constexpr float kCenterRise = 0.333f;
    constexpr Vector2f kRing[] = {{-1, 0}, {-1, -1}, {0, -1}, {1, -1}, {1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}};
    static_assert(2 * std::size(kRing) + 3 == kVerticesPerHalo);
    const ColoredVertex middle = {center + Vector3f{0, 0, kCenterRise * size}, color, {0.5f, 0.5f}};
    out = std::fill_n(out, 2, middle);
    for (const auto [x, y] : kRing) {
        *out++ = {center + Vector3f{x * size, y * size, 0}, color, {(x + 1) / 2, (y + 1) / 2}};
        *out++ = middle;
    }
    return std::fill_n(out, 1, middle);
}

void HaloManager::RenderRenderable(const CullResults& results) {
    const Camera* camera = GetRenderManager().GetCurrentCamera();
    Material* material = m_Halos.empty() || results.replacement.shader ? nullptr : s_HaloMaterial.Get();
    if (!material || !camera) return;

    const auto halos = std::span(m_Halos).first(std::min(m_Halos.size(), kMostHalos));
    DynamicVBO& buffer = GetGfxDevice().GetDynamicVBO();
    void* memory;
    uint16_t* noIndices;
    if (!buffer.GetChunk(ColoredVertex::kChannels, uint32_t(halos.size()) * kVerticesPerHalo, 0,
                         DynamicVBO::kChunkTriangleStrip, memory, noIndices))
        return;
    auto *const first = static_cast<ColoredVertex*>(memory), *end = first;
    for (const Halo& halo : halos) {
        const Vector3f center = camera->GetWorldToCameraMatrix().TransformPoint(halo.position);
        if (center.z <= -halo.size && halo.layers & camera->GetCullingMask())
            end = WriteHalo(end, center, halo.size, FadeNearCamera(halo.color, center.z, halo.size));
    }
    buffer.ReleaseChunk(uint32_t(end - first), 0);
    if (end == first) return;

    DeviceMVPMatricesState matrices;
    GetGfxDevice().SetViewMatrix({});
    if (const VertexChannelBindings* channels = material->SetPass(0)) buffer.DrawChunk(*channels);
}
