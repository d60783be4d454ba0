// Render surfaces and targets.
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/threaded/GfxDeviceClient.h"

static ClientRenderSurface* NewSurfaceRecord(int width, int height, bool isColor) {
    auto* record = new ClientRenderSurface;
    record->width = width;
    record->height = height;
    record->colorSurface = isColor;
    return record;
}

RenderSurfaceHandle GfxDeviceClient::CreateRenderColorSurface(TextureID texture, int width, int height, int samples,
                                                              int depth, TextureDimension dimension,
                                                              RenderTextureFormat format, uint32_t createFlags) {
    ClientRenderSurface* record = NewSurfaceRecord(width, height, true);
    Send<GfxCommand::CreateRenderColorSurface>(record, texture, samples, depth, dimension, format, createFlags);
    return record;
}

RenderSurfaceHandle GfxDeviceClient::CreateRenderDepthSurface(TextureID texture, int width, int height, int samples,
                                                              TextureDimension dimension, DepthBufferFormat format,
                                                              uint32_t createFlags) {
    ClientRenderSurface* record = NewSurfaceRecord(width, height, false);
    Send<GfxCommand::CreateRenderDepthSurface>(record, texture, samples, dimension, format, createFlags);
    return record;
}

void GfxDeviceClient::DestroyRenderSurface(RenderSurfaceHandle& surface) {
    if (!surface || surface->backBuffer) return;
    ClientRenderSurface* record = ToRef(std::exchange(surface, nullptr)).record;
    if (record == m_ActiveDepthSurface || std::ranges::count(m_ActiveColorSurfaces, record)) NoteBackBufferAsTarget();
    Send<GfxCommand::DestroyRenderSurface>(record);
}

SurfaceRef GfxDeviceClient::ToRef(RenderSurfaceHandle surface) const {
    const bool isShells =
        surface && surface->backBuffer && surface != &m_BackBufferColorRecord && surface != &m_BackBufferDepthRecord;
    return isShells ? SurfaceRef{nullptr, surface} : SurfaceRef{static_cast<ClientRenderSurface*>(surface), nullptr};
}

// The shell creates these surfaces on the real device.

void GfxDeviceClient::SetBackBufferColorSurface(RenderSurfaceHandle shells) {
    if (m_ActiveColorSurfaces[0] == GetBackBufferColorSurface()) m_ActiveColorSurfaces[0] = shells;
    GfxDevice::SetBackBufferColorSurface(shells);
    m_BackBufferColorRecord.defaultFormats.reset();
    Send<GfxCommand::SetBackBufferColorSurface>(shells);
}

void GfxDeviceClient::SetBackBufferDepthSurface(RenderSurfaceHandle shells) {
    if (m_ActiveDepthSurface == GetBackBufferDepthSurface()) m_ActiveDepthSurface = shells;
    GfxDevice::SetBackBufferDepthSurface(shells);
    Send<GfxCommand::SetBackBufferDepthSurface>(shells);
}

// Targets

GfxDeviceWorker::RenderTargets GfxDeviceClient::NoteTargets(int count, const RenderSurfaceHandle colors[],
                                                            RenderSurfaceHandle depth, int mipLevel, int cubeFace) {
    const auto bind = [this](RenderSurfaceHandle& active, RenderSurfaceHandle surface) {
        ClientRenderSurface* left = active != surface ? ToRef(active).record : nullptr;
        if (left && left->contents != SurfaceContents::Nothing) left->contents = SurfaceContents::UnboundWithContents;
        active = surface;
        return ToRef(surface);
    };
    GfxDeviceWorker::RenderTargets targets = {
        {}, bind(m_ActiveDepthSurface, depth), std::min(count, kMaxRenderTargets), mipLevel, cubeFace};
    for (int i = 0; i < kMaxRenderTargets; ++i)
        targets.colors[i] = bind(m_ActiveColorSurfaces[i], i < count ? colors[i] : nullptr);
    m_ActiveMipLevel = mipLevel;
    m_AreTargetsRenderedTo = false;

    const RenderSurfaceHandle color = m_ActiveColorSurfaces[0];
    if (color && !color->backBuffer && depth && (color->width != depth->width || color->height != depth->height))
        ReportError("Dimensions of color surface does not match dimensions of depth surface");
    return targets;
}

void GfxDeviceClient::NoteBackBufferAsTarget() {
    std::ranges::fill(m_ActiveColorSurfaces, nullptr);
    m_ActiveColorSurfaces[0] = GetBackBufferColorSurface();
    m_ActiveDepthSurface = GetBackBufferDepthSurface();
    m_ActiveMipLevel = 0;
    m_AreTargetsRenderedTo = false;
}

RenderSurfaceHandle GfxDeviceClient::GetActiveRenderColorSurface(int index) {
    return index >= 0 && index < kMaxRenderTargets ? m_ActiveColorSurfaces[index] : nullptr;
}

int GfxDeviceClient::GetActiveTargetExtent(int RenderSurfaceBase::*extent) const {
    const RenderSurfaceBase* surface = m_ActiveColorSurfaces[0];
    if (!surface || m_UsesOpenGLTextureCoords) return 0; // OpenGL devices report no size
    return std::max(surface->*extent >> m_ActiveMipLevel, 1);
}

bool GfxDeviceClient::IsRenderTargetSizeSupported(int width, int height) {
    return m_RealDevice ? m_RealDevice->IsRenderTargetSizeSupported(width, height)
                        : GfxDevice::IsRenderTargetSizeSupported(width, height);
}

/// Asks the worker once and keeps the answer. On OpenGL ES 2 it depends on the target, so there each target keeps one.
DefaultRenderTextureFormats GfxDeviceClient::GetDefaultFormats() {
    ClientRenderSurface* target =
        m_Renderer == kGfxRendererOpenGLES20 ? ToRef(m_ActiveColorSurfaces[0]).record : nullptr;
    auto& formats = (target ? target : &m_BackBufferColorRecord)->defaultFormats;
    if (!formats) formats = Send<GfxCommand::GetDefaultFormats>();
    return *formats;
}

// Contents of the surfaces

void GfxDeviceClient::SetContents(RenderSurfaceHandle surface, SurfaceContents contents) {
    m_AreTargetsRenderedTo = false;
    if (ClientRenderSurface* record = ToRef(surface).record; record && m_TracksSurfaceContents)
        record->contents = contents;
}

void GfxDeviceClient::SetContentsOfTargets(uint32_t clearFlags, SurfaceContents contents) {
    if (clearFlags & kClearColor)
        for (RenderSurfaceHandle color : m_ActiveColorSurfaces) SetContents(color, contents);
    if (clearFlags & (kClearDepth | kClearStencil)) SetContents(m_ActiveDepthSurface, contents);
}

void GfxDeviceClient::ForgetBackBufferContents() {
    SetContents(&m_BackBufferColorRecord, SurfaceContents::Nothing);
    SetContents(&m_BackBufferDepthRecord, SurfaceContents::Nothing);
}

void GfxDeviceClient::NoteRendering() {
    SetContentsOfTargets(kClearAll, SurfaceContents::Rendered);
    m_AreTargetsRenderedTo = true;
}

void GfxDeviceClient::Clear(uint32_t clearFlags, const ColorRGBAf& color, float depth, int stencil) {
    SetContentsOfTargets(clearFlags, SurfaceContents::Cleared);
    Send<GfxCommand::Clear>(clearFlags, color, depth, stencil);
}
