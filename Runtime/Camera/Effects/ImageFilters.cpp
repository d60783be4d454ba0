#include "Runtime/Camera/Effects/ImageFilters.h"
#include "Runtime/Camera/Effects/Blit.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Objects/Component.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Textures/RenderBufferManager.h"
#include "Runtime/Textures/RenderTexture.h"

namespace {
/// The chain that is running. Chains nest when a filter renders another camera.
struct RunningChain {
    RunningChain(RenderTexture* chainSource, RenderTexture* chainDestination, RenderTexture* finalTarget)
        : source(chainSource),
          destination(chainDestination),
          cameraTarget(finalTarget),
          outer(std::exchange(innermost, this)) {}
    ~RunningChain() { innermost = outer; }
    RunningChain(const RunningChain&) = delete;

    RenderTexture* const source;
    RenderTexture* const destination;
    RenderTexture* const cameraTarget;
    RunningChain* const outer;
    static inline RunningChain* innermost = nullptr;
};

int GetComponentPosition(const Component& component) {
    if (!component.GetGameObject()) return -1;
    const auto entries = component.GetGameObject()->GetComponents();
    for (size_t i = 0; i < entries.size(); ++i)
        if (entries[i].component == &component) return int(i);
    return -1;
}

bool IsLive(const ImageFilter& filter) { return filter.component; }

bool CoversViewportOnly(const RenderTexture* target) {
    return target && IsSharedWithOtherCameras(target) &&
           GetRenderManager().GetCurrentViewport() != RectInt{0, 0, target->GetDataWidth(), target->GetDataHeight()};
}

/// A filter writes every pixel: tile-based GPUs need not load what was there.
void DiscardBeforeOverwriting(RenderTexture* destination, const RenderTexture& chainSource) {
    if (CoversViewportOnly(destination)) return;
    GfxDevice& device = GetGfxDevice();
    auto [color, depth] = GetSurfacesForBlit(destination);
    if (color && !color->backBuffer) device.DiscardContents(color);
    if (!depth) return;
    if (depth == chainSource.GetDepthSurface() || depth->backBuffer)
        device.IgnoreNextUnresolveOnSurface(depth);
    else
        device.DiscardContents(depth);
}
} // namespace

bool IsSharedWithOtherCameras(const RenderTexture* target) {
    const RunningChain* chain = RunningChain::innermost;
    return chain && (!target || target == chain->cameraTarget);
}

TargetSurfaces GetSurfacesForBlit(RenderTexture* target) {
    GfxDevice& device = GetGfxDevice();
    if (!target || target->IsDestroyed() || !target->EnsureCreated())
        return {device.GetBackBufferColorSurface(), device.GetBackBufferDepthSurface()};
    const RunningChain* chain = RunningChain::innermost;
    const bool keepsSceneDepth =
        chain && target == chain->destination && target->GetDataWidth() == chain->source->GetDataWidth() &&
        target->GetDataHeight() == chain->source->GetDataHeight() &&
        target->GetAntiAliasing() == chain->source->GetAntiAliasing() && chain->source->EnsureCreated();
    return {target->GetColorSurface(), (keepsSceneDepth ? chain->source : target)->GetDepthSurface()};
}

RenderTexture* GetImageFilterTarget(bool withDepth, bool hdr, int antiAliasing) {
    using Pool = RenderBufferManager;
    const bool isSRGB = GetActiveColorSpace() == kLinearColorSpace && !hdr;
    RenderTexture* target = GetRenderBufferManager().GetTempBuffer(
        Pool::kCameraSize, Pool::kCameraSize, withDepth ? kDepthFormat24 : kDepthFormatNone,
        hdr ? kRTFormatDefaultHDR : kRTFormatDefault, 0, isSRGB ? Pool::kSRGBColors : Pool::kLinearColors,
        antiAliasing);
    return target;
}

void ImageFilters::AddImageFilter(const ImageFilter& filter) {
    FilterList& filters = filter.afterOpaque ? m_Registered.opaqueFilters : m_Registered.finalFilters;
    const int position = GetComponentPosition(*filter.component);
    auto place = filters.end();
    while (place != filters.begin() && GetComponentPosition(*place[-1].component) > position) --place;
    filters.insert(place, filter);
}

void ImageFilters::RemoveImageFilters(const ImageFilter& filter) {
    for (FilterList* filters : {&m_Registered.opaqueFilters, &m_Registered.finalFilters})
        std::erase_if(*filters, [&](const ImageFilter& other) { return other.IsSameAs(filter); });
    for (FilterList* filters : {&m_Prepared.opaqueFilters, &m_Prepared.finalFilters})
        for (ImageFilter& other : *filters)
            if (other.IsSameAs(filter)) other.component = nullptr;
}

void ImageFilters::PrepareImageFilters(bool force, bool hdr, int antiAliasing) {
    ReleaseTargets();
    m_Prepared = m_Registered;
    m_IsPrepared = true;
    if (!force && !HasFilters()) return;
    if (!RenderTexturesAvailable() || gGraphicsCaps.npotRenderTextureSupport == NPOTSupport::None) {
        static bool s_WasReported = false; // reported once a process, not for each render
        if (!std::exchange(s_WasReported, true))
            ReportError("can't use image filters (npot-RT are not supported or RT are disabled completely)");
        return;
    }
    const bool staysHDR = hdr && std::ranges::none_of(m_Prepared.opaqueFilters, &ImageFilter::transformsToLDR);
    m_TargetA = GetImageFilterTarget(true, hdr, antiAliasing);
    m_TargetB = GetImageFilterTarget(false, staysHDR, antiAliasing);
    if (!m_TargetA || !m_TargetB) ReleaseTargets();
}

void ImageFilters::ReleaseTargets() {
    GetRenderBufferManager().ReleaseTempBuffer(std::exchange(m_TargetA, nullptr));
    GetRenderBufferManager().ReleaseTempBuffer(std::exchange(m_TargetB, nullptr));
    m_ResultTarget = nullptr;
    m_IsPrepared = false;
}

RenderTexture* ImageFilters::GetImageFilterRenderTarget(bool intermediate, bool forGrab) const {
    const bool goesOnInB = intermediate || (!m_Prepared.finalFilters.empty() && !forGrab);
    return HasOpaqueFilters() && goesOnInB ? m_TargetB : m_TargetA;
}

void ImageFilters::DoImageFilters(const Chain& chain) {
    m_ResultTarget = GetActiveRenderTexture();
    if (!m_TargetA) return;

    // The opaque chain hands over to the final one in targetB, unless it can write the camera's target itself.
    const bool handsOver = chain.intermediate || (!m_Prepared.finalFilters.empty() && !chain.grabbed);
    const FilterList& filters = chain.afterOpaque ? m_Prepared.opaqueFilters : m_Prepared.finalFilters;
    RenderTexture* source = !chain.afterOpaque && HasOpaqueFilters() && handsOver ? m_TargetB : m_TargetA;
    RenderTexture* destination = chain.afterOpaque && handsOver ? m_TargetB : chain.finalTarget;
    if (!filters.empty() || (!chain.afterOpaque && chain.intermediate)) {
        RunFilters(filters, source, destination, chain);
        m_ResultTarget = destination;
    }
    GetGfxDevice().SetSRGBWrite(false);
}

/// The image ends in the destination even if filters remove each other as they run.
void ImageFilters::RunFilters(const FilterList& filters, RenderTexture* source, RenderTexture* destination,
                              const Chain& settings) {
    const RunningChain chain(source, destination, settings.finalTarget);
    bool hdr = settings.hdr;
    RenderTexture* spare = nullptr;
    bool isDelivered = false;
    for (auto next = filters.begin(); next != filters.end() && !isDelivered;) {
        const ImageFilter filter = *next++;
        if (!IsLive(filter)) continue;
        const bool isLast = std::none_of(next, filters.end(), IsLive);
        const bool endsHDR = hdr && filter.transformsToLDR;
        if (endsHDR) {
            ReleaseSpare(std::exchange(spare, nullptr));
            hdr = false;
        }
        if (!isLast && !spare) spare = GetImageFilterTarget(false, hdr, 1);
        isDelivered = isLast || !spare;

        RenderTexture* output = isDelivered ? destination : spare;
        DiscardBeforeOverwriting(output, *chain.source);
        filter.callback(*filter.component, source, output);
        if (isDelivered) break;

        std::swap(source, spare);
        if (endsHDR) ReleaseSpare(std::exchange(spare, nullptr));
    }
    if (!isDelivered) Blit(source, destination);
    ReleaseSpare(source);
    ReleaseSpare(spare);
}

/// The two prepared targets stay to the end of the render: the destination is still tested against their depth.
void ImageFilters::ReleaseSpare(RenderTexture* target) {
    if (target != m_TargetA && target != m_TargetB) GetRenderBufferManager().ReleaseTempBuffer(target);
}
