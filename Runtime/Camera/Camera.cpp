#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Loops/RenderLoop.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Screen/Shell.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Runtime/Transfer/Transfer.h"

// A camera's life, its stored fields and its target.

static constexpr float kMinClipDistance = 0.01f; // from the eye to the near plane, and from there to the far plane

Camera::Camera() : m_RenderLoop(std::make_unique<RenderLoop>(*this)) { ResetToDefaults(); }
Camera::~Camera() = default;

template <class Kind> void Camera::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_ClearFlags, "m_ClearFlags", kBasicField);
    transfer.Transfer(m_BackGroundColor, "m_BackGroundColor", kBasicField);
    transfer.Transfer(m_NormalizedViewPortRect, "m_NormalizedViewPortRect");
    transfer.Transfer(m_NearClip, "near clip plane");
    transfer.Transfer(m_FarClip, "far clip plane");
    transfer.Transfer(m_FieldOfView, "field of view", kBasicField);
    transfer.Transfer(m_Orthographic, "orthographic");
    transfer.Align();
    transfer.Transfer(m_OrthographicSize, "orthographic size");
    transfer.Transfer(m_Depth, "m_Depth");
    transfer.Transfer(m_CullingMask, "m_CullingMask");
    transfer.Transfer(m_RenderingPath, "m_RenderingPath");
    transfer.Transfer(m_TargetTexture, "m_TargetTexture");
    transfer.Transfer(m_TargetDisplay, "m_TargetDisplay");
    transfer.Transfer(m_HDR, "m_HDR");
    transfer.Transfer(m_OcclusionCulling, "m_OcclusionCulling");
    transfer.Align();
    transfer.Transfer(m_StereoConvergence, "m_StereoConvergence");
    transfer.Transfer(m_StereoSeparation, "m_StereoSeparation");
}
IMPLEMENT_TRANSFER(Camera)

void Camera::ResetToDefaults() {
    Super::ResetToDefaults();
    m_ClearFlags = kClearSkybox;
    m_BackGroundColor = ColorRGBA32{49, 77, 121, 5}.ToColorRGBAf();
    m_NormalizedViewPortRect = {0, 0, 1, 1};
    m_NearClip = 0.3f;
    m_FarClip = 1000;
    m_FieldOfView = 60;
    m_Orthographic = false;
    m_OrthographicSize = 5;
    m_Depth = 0;
    m_CullingMask.m_Bits = ~0u;
    m_RenderingPath = kRenderPathFromPlayerSettings;
    m_TargetTexture = nullptr;
    m_TargetDisplay = 0;
    m_HDR = false;
    m_OcclusionCulling = true;
    m_StereoConvergence = 10;
    m_StereoSeparation = 0.022f;
    m_Aspect = 1;
    m_TransparencySortMode = kSortDefault;
    m_WorldToCameraDirty = m_ProjectionDirty = m_WorldToClipDirty = true;
}

void Camera::CheckConsistency() {
    Super::CheckConsistency();
    m_RenderingPath = std::clamp<int>(m_RenderingPath, kRenderPathFromPlayerSettings, kRenderPathDeferred);
    if (!m_Orthographic) m_NearClip = std::max(m_NearClip, kMinClipDistance);
    m_FarClip = std::max(m_FarClip, m_NearClip + kMinClipDistance);
}

void Camera::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (IsActiveAndEnabled() && !(mode & kAwakeFromFile)) Reregister();
    m_WorldToCameraDirty = m_ProjectionDirty = m_WorldToClipDirty = true;
    RefreshImplicitAspect();
    if (m_HDR) WarnAboutUnsupportedHDR();
}

void Camera::WarnAboutUnsupportedHDR() const {
    auto warn = [this](const char* text) {
        LogDiagnostic(text, 0, __FILE__, __LINE__, kReportWarning, GetInstanceID());
    };
    if (GetQualitySettings().GetCurrent().antiAliasing > 0 && GetRenderingPath() == kRenderPathForward)
        warn("HDR and MultisampleAntiAliasing (in Forward Rendering Path) is not supported. This camera will render "
             "without HDR buffers. Disable Antialiasing in the Quality settings if you want to use HDR.");
    if (!IsHDRFormatSupported())
        warn(
            "HDR RenderTexture format is not supported on this platform. This camera will render without HDR buffers.");
}

// Without half floats, the device's default HDR format is an ordinary one, which would clip bright light.
bool Camera::IsHDRFormatSupported() {
    return HasGfxDevice() && gGraphicsCaps.supportsRenderTextureFormat[kRTFormatRGBAHalf];
}

void Camera::JoinManager() {
    GetRenderManager().AddCamera(*this);
    FinishJoining();
}

void Camera::FinishJoining() {
    RefreshImplicitAspect();
    m_LastPosition = GetPosition();
    m_Velocity = {};
    const int displayCount = std::max(UlmarGetDisplayCount(), 1); // the main display exists even without a shell
    if (m_TargetDisplay >= uint32_t(displayCount)) SetEnabled(false);
}

void Camera::LeaveManager() { GetRenderManager().RemoveCamera(GetInstanceID()); }

void Camera::Reregister() {
    RenderManager& manager = GetRenderManager();
    const bool staysCurrent = m_IsRendering && manager.GetCurrentCamera() == this; // pooled buffers take its size
    manager.RemoveCamera(GetInstanceID());
    manager.AddCamera(*this);
    if (staysCurrent) manager.SetCurrentCamera(this);
}

void Camera::TransformChanged(int) { m_WorldToCameraDirty = m_WorldToClipDirty = true; }

void Camera::SetDepth(float depth) {
    m_Depth = depth;
    if (!IsActiveAndEnabled()) return;
    Reregister();
    FinishJoining();
}

void Camera::SetReplacementShader(Shader* shader, const char* tag) {
    m_ReplacementShader = shader;
    m_ReplacementTag = tag;
}

void Camera::AddImageFilter(const ImageFilter& filter) { m_RenderLoop->imageFilters.AddImageFilter(filter); }
void Camera::RemoveImageFilter(const ImageFilter& filter) { m_RenderLoop->imageFilters.RemoveImageFilters(filter); }

static bool HasDeferredPasses(const Shader& shader) {
    const ShadeWork::RuntimeShader* runtime = shader.GetRuntimeShader();
    return runtime && runtime->pathSubShader[ShadeWork::kShaderPathPrePass] >= 0;
}

RenderingPath Camera::GetRenderingPath() const {
    if (m_IsRendering) return m_CulledPath;
    int path = m_RenderingPath;
    if (path == kRenderPathFromPlayerSettings) path = GetPlayerSettings().GetMobileRenderingPath();
    path = std::clamp<int>(path, kRenderPathVertexLit, kRenderPathDeferred);
    const Shader* replacement = m_ReplacementShader;
    const bool canDefer = gGraphicsCaps.hasDeferredLighting && !m_Orthographic && RenderTexturesAvailable() &&
                          (!replacement || HasDeferredPasses(*replacement));
    if (path == kRenderPathDeferred && !canDefer) path = kRenderPathForward;
    if (path == kRenderPathForward && gGraphicsCaps.shaderLevel < kShaderModel2) path = kRenderPathVertexLit;
    return RenderingPath(path);
}

bool Camera::IsValidToRender() const {
    constexpr float kMinViewportSize = 1e-5f, kMinLensSize = 1e-6f;
    const Rectf& rect = m_NormalizedViewPortRect;
    const bool hasViewport = rect.width > kMinViewportSize && rect.height > kMinViewportSize && rect.x < 1 &&
                             rect.GetXMax() > 0 && rect.y < 1 && rect.GetYMax() > 0;
    if (!hasViewport || !(m_FarClip > m_NearClip)) return false;
    if (m_Orthographic) return std::abs(m_OrthographicSize) >= kMinLensSize;
    return m_NearClip > 0 && std::abs(m_FieldOfView) >= kMinLensSize;
}

// ---- The target

RenderTexture* Camera::GetTargetTexture() const { return m_TargetTexture; }
RenderTexture* Camera::GetCurrentTargetTexture() const { return m_CurrentTarget; }
void Camera::SetCurrentTargetTexture(RenderTexture* texture) { m_CurrentTarget = texture; }

void Camera::SetTargetTexture(RenderTexture* texture) { ChangeTarget(texture, {}); }

void Camera::SetTargetBuffers(std::span<const TargetBuffer> colors, TargetBuffer depth) {
    TargetBuffers buffers;
    buffers.count = std::min(int(colors.size()), kMaxTargetBuffers);
    std::copy_n(colors.begin(), buffers.count, buffers.colors);
    buffers.depth = depth;
    ChangeTarget(nullptr, buffers);
}

void Camera::ChangeTarget(RenderTexture* texture, const TargetBuffers& buffers) {
    const PPtr<RenderTexture> target = texture;
    if (target.GetInstanceID() == m_TargetTexture.GetInstanceID() && buffers == m_TargetBuffers) return;
    m_TargetTexture = target;
    m_TargetBuffers = buffers;
    RefreshImplicitAspect();
    if (IsActiveAndEnabled()) Reregister();
}

/// Compares the surface with the owner's current one of the same kind, since a texture that was made again may have its
/// new colours where its old depth was in memory.
static bool IsAlive(const Camera::TargetBuffer& buffer, RenderSurfaceHandle (RenderTexture::*getSurface)() const) {
    if (!buffer.owner) return buffer.surface;
    const RenderTexture* owner = PPtr<RenderTexture>(buffer.owner);
    return owner && buffer.surface && buffer.surface == (owner->*getSurface)();
}

const Camera::TargetBuffers* Camera::GetLiveTargetBuffers() const {
    const TargetBuffers& buffers = m_TargetBuffers;
    if (!buffers.count || !IsAlive(buffers.depth, &RenderTexture::GetDepthSurface)) return nullptr;
    for (int i = 0; i < buffers.count; ++i)
        if (!IsAlive(buffers.colors[i], &RenderTexture::GetColorSurface)) return nullptr;
    return &buffers;
}

bool Camera::DrawsInto(RenderSurfaceHandle color, RenderSurfaceHandle depth) const {
    const TargetBuffers& buffers = m_TargetBuffers;
    for (int i = 0; i < buffers.count; ++i)
        if (buffers.colors[i].surface == color) return true;
    return buffers.count > 0 && buffers.depth.surface == depth;
}

void Camera::SetNormalizedViewportRect(const Rectf& rect) {
    m_NormalizedViewPortRect = rect;
    RefreshImplicitAspect();
}

Rectf Camera::GetPixelRect(bool zeroOrigin) const {
    Rectf target = GetRenderManager().GetWindowRect();
    if (const RenderTexture* texture = m_TargetTexture)
        target = {0, 0, float(texture->GetDataWidth()), float(texture->GetDataHeight())};
    else if (const TargetBuffers* buffers = GetLiveTargetBuffers())
        target = {0, 0, float(buffers->colors[0].surface->width), float(buffers->colors[0].surface->height)};
    else if (zeroOrigin)
        target.x = target.y = 0;

    const Rectf& part = m_NormalizedViewPortRect;
    const Rectf rect = {target.x + part.x * target.width, target.y + part.y * target.height, part.width * target.width,
                        part.height * target.height};
    const float left = std::max(rect.x, target.x), right = std::min(rect.GetXMax(), target.GetXMax());
    const float bottom = std::max(rect.y, target.y), top = std::min(rect.GetYMax(), target.GetYMax());
    return {left, bottom, std::max(right - left, 0.f), std::max(top - bottom, 0.f)};
}

Rectf Camera::GetRenderRectangle() const {
    const RenderTexture* current = m_CurrentTarget;
    if (!current || current == GetTargetTexture()) return GetPixelRect(false);
    return {0, 0, float(current->GetDataWidth()), float(current->GetDataHeight())};
}

void Camera::SetAspect(float aspect) {
    m_ImplicitAspect = false;
    ChangeLens(m_Aspect, aspect);
}

void Camera::ComputeAspect() {
    const Rectf rect = GetPixelRect();
    m_ImplicitAspect = true;
    ChangeLens(m_Aspect, rect.height != 0 ? rect.width / rect.height : 1);
}

void Camera::RefreshImplicitAspect() {
    if (m_ImplicitAspect) ComputeAspect();
}
