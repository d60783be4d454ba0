#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Effects/Blit.h"
#include "Runtime/Camera/Effects/Clear.h"
#include "Runtime/Camera/Effects/FlareLayer.h"
#include "Runtime/Camera/Effects/FlareManager.h"
#include "Runtime/Camera/Effects/Skybox.h"
#include "Runtime/Camera/GUI/GUILayer.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/Camera/Loops/RenderLoop.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Scene/RendererScene.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Time.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Settings/ActiveColorSpace.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Textures/RenderBufferManager.h"
#include "Runtime/Textures/RenderTexture.h"

// A camera's render, step by step. Scripts run in between and may disable or destroy the camera; its memory lasts until
// the frame ends, its game object may not.

template <class Layer> static Layer* FindEnabled(const Camera& camera) {
    Layer* layer = camera.GetGameObject()->FindComponent<Layer>();
    return layer && layer->IsEnabled() ? layer : nullptr;
}

void Camera::Render(CullResults& results, int flags) {
    if (!IsValidToRender() || !results.isCulled) return;
    assert(GetRendererScene().IsLocked());
    if (m_IsRendering) {
        LogDiagnostic("Attempting to render from a camera that is currently rendering. Create a copy of the camera "
                      "(Camear.CopyFrom) if you wish to do this.",
                      0, __FILE__, __LINE__, kReportWarning, GetInstanceID());
        return;
    }
    m_IsRendering = true;
    m_CulledPath = results.sceneCullingParameters.renderPath;
    UpdateVelocity();
    RenderManager& manager = GetRenderManager();
    const Camera* outerCamera = manager.GetCurrentCamera();
    const RectInt outerViewport = manager.GetCurrentViewport();
    manager.SetCurrentCamera(this);

    UpdateDepthTextures(results);
    SetupRender(flags | kPrepareImageFilters);
    RenderScene(results);
    auto isStillOn = [this] { return !IsDestroyed() && IsEnabled(); };
    if (isStillOn() && !results.replacement.shader) RenderFlaresAndOnRenderObject();
    if (isStillOn()) m_RenderLoop->RenderImageEffects(m_TargetTexture, false);

    m_CurrentTarget = m_TargetTexture;
    m_IsRendering = false;
    if (GUILayer* layer = isStillOn() ? FindEnabled<GUILayer>(*this) : nullptr) layer->RenderGUIElements();
    ReleaseRenderResources();
    if (outerCamera && outerCamera->m_IsRendering) { // a callback of the outer camera rendered this one
        manager.SetCurrentCamera(outerCamera);
        manager.SetCurrentViewport(outerViewport);
    }
}

void Camera::UpdateVelocity() {
    const Vector3f position = GetPosition();
    m_Velocity = (position - m_LastPosition) * GetTimeManager().GetInverseDeltaTime();
    m_LastPosition = position;
}

void Camera::RenderScene(CullResults& results) {
    SendMessageToGameObject(kOnPreRender());
    if (IsDestroyed()) return;
    RefreshIntermediateNodeLists(results.sceneCullingParameters);
    DoRenderLoop(*m_RenderLoop, results.sceneCullingParameters.renderPath, results, false);
    if (!IsDestroyed()) SendMessageToGameObject(kOnPostRender());
    GetGfxDevice().SetNormalizationBackface(kNormalsKeep, false);
    Shader::ReleaseQueuedShaderObjects();
}

void Camera::RenderFlaresAndOnRenderObject() {
    if (FindEnabled<FlareLayer>(*this)) GetFlareManager().RenderFlares();
    GetRenderManager().InvokeOnRenderObjectCallbacks();
}

void Camera::ReleaseRenderResources() {
    m_IntermediateRenderers.Clear();
    m_RenderLoop->CleanupAfterRendering();
    GetRenderBufferManager().ReleaseTempBuffer(std::exchange(m_DepthTexture, nullptr));
    GetRenderBufferManager().ReleaseTempBuffer(std::exchange(m_DepthNormalsTexture, nullptr));
}

// ---- Setting up

static bool IsBackBufferMultisampled() {
    return gGraphicsCaps.hasMultiSample && GetQualitySettings().GetCurrent().antiAliasing > 1;
}

static bool KeepsColors(uint32_t clearMode) {
    return clearMode == Camera::kClearDepthOnly || clearMode == Camera::kClearNothing;
}

bool Camera::UsesImageEffectRenderTexture() const {
    return GetRenderingPath() == kRenderPathDeferred ||
           (!IsBackBufferMultisampled() && m_RenderLoop->imageFilters.HasOpaqueFilters());
}

bool Camera::GrabsBackBufferForImageEffects() const {
    const TargetBuffers* buffers = GetLiveTargetBuffers();
    const bool drawsToScreen = !GetTargetTexture() && (!buffers || buffers->colors[0].surface->backBuffer);
    return drawsToScreen && !UsesImageEffectRenderTexture() &&
           (IsBackBufferMultisampled() || KeepsColors(m_ClearFlags));
}

void Camera::StandaloneSetup() {
    GetRenderManager().SetCurrentCamera(this);
    SetupRender(kStandalone | kSetRenderTarget);
}

void Camera::SetupRender(int flags) {
    const bool isDeferred = GetRenderingPath() == kRenderPathDeferred;
    m_UsesHDR = m_HDR && IsHDRFormatSupported() && (isDeferred || GetQualitySettings().GetCurrent().antiAliasing == 0);
    if (flags & kPrepareImageFilters) {
        const RenderTexture* target = m_TargetTexture;
        const int samples = target && gGraphicsCaps.hasMultiSample && !isDeferred ? target->GetAntiAliasing() : 1;
        m_RenderLoop->imageFilters.PrepareImageFilters(UsesImageEffectRenderTexture(), m_UsesHDR, samples);
    }
    m_CurrentTarget = ChooseRenderTarget(flags);
    GetRenderManager().SetCurrentViewport(RoundRectToPixels(GetPixelRect(false)));
    if (flags & kSetRenderTarget) ActivateRenderTarget();

    GfxDevice& device = GetGfxDevice();
    device.SetProjectionMatrix(GetProjectionMatrix());
    device.SetViewMatrix(GetWorldToCameraMatrix());
    if (!IsDestroyed()) SetCameraShaderProps();
}

/// Copies what the camera's viewport shows into its intermediate target, for the camera to draw over.
static void CopyBackground(const Camera& camera, RenderTexture& intermediate) {
    RenderTexture* const target = camera.GetTargetTexture();
    const RectInt rect = RoundRectToPixels(camera.GetPixelRect(false));
    if (target && rect == RectInt{0, 0, target->GetDataWidth(), target->GetDataHeight()})
        return Blit(target, &intermediate);
    RenderTexture::SetActive(target);
    // The copy has one sample, as pixels can't be grabbed into a multisampled texture.
    RenderTexture* copy = GetImageFilterTarget(false, camera.GetUsesHDR(), 1);
    if (!copy) return;
    copy->GrabPixels(rect.x, rect.y, rect.width, rect.height);
    Blit(copy, &intermediate);
    GetRenderBufferManager().ReleaseTempBuffer(copy);
}

/// Stacked cameras with equal settings get the same pooled target. It still has the depths of the camera before, and
/// its colours with values above 1, which the screen has clamped. Any other target has stale contents.
void Camera::FillIntermediateTarget(RenderTexture* intermediate) const {
    const RenderManager::SceneTarget now = {intermediate ? intermediate->GetInstanceID() : 0,
                                            m_TargetTexture.GetInstanceID(), RoundRectToPixels(GetPixelRect(false)),
                                            m_RenderLoop->imageFilters.HasFilters()};
    const RenderManager::SceneTarget before = GetRenderManager().ExchangeSceneTarget(now);
    const bool sharesTarget = before.target == now.target;
    const bool goesOnDrawing =
        sharesTarget && before.intermediate == now.intermediate && before.viewport == now.viewport;
    const bool hasColors = goesOnDrawing && !before.isFiltered && m_UsesHDR && !GetTargetTexture();
    if (intermediate && KeepsColors(m_ClearFlags) && !hasColors) CopyBackground(*this, *intermediate);

    // Depths aren't copied: where the last camera has drawn into another texture, the ones here are stale.
    const bool hasStaleDepths = intermediate ? !goesOnDrawing : sharesTarget && before.intermediate;
    if (m_ClearFlags != kClearNothing || !hasStaleDepths) return;
    RenderTexture::SetActive(intermediate ? intermediate : GetTargetTexture());
    GraphicsHelper::Clear(kClearDepth | kClearStencil, {}, 1, 0);
}

RenderTexture* Camera::ChooseRenderTarget(int flags) {
    const ImageFilters& filters = m_RenderLoop->imageFilters;
    RenderTexture* intermediate =
        flags & kAfterOpaqueFilters ? filters.GetImageFilterResultTarget() : filters.GetImageFilterSourceTarget();
    if (GrabsBackBufferForImageEffects()) intermediate = nullptr;
    // Only at the start of a render: a later set-up would copy over what the camera has drawn since.
    if (flags & kPrepareImageFilters) FillIntermediateTarget(intermediate);
    return intermediate ? intermediate : m_TargetTexture.Deref();
}

void Camera::ActivateRenderTarget() {
    GfxDevice& device = GetGfxDevice();
    const TargetBuffers* buffers = GetLiveTargetBuffers();
    if (RenderTexture* texture = m_CurrentTarget; texture || !buffers) {
        const int face = texture && texture->GetDimension() == kTexDimCube ? m_CubeMapFace : -1;
        RenderTexture::SetActive(texture, 0, face, RenderTexture::kKeepViewport);
    } else {
        RenderSurfaceHandle colors[kMaxTargetBuffers];
        RenderTexture* owners[kMaxTargetBuffers];
        const size_t count = size_t(buffers->count);
        for (size_t i = 0; i < count; ++i) {
            colors[i] = buffers->colors[i].surface;
            owners[i] = PPtr<RenderTexture>(buffers->colors[i].owner);
        }
        RenderTexture::SetActiveTargets({colors, count}, buffers->depth.surface, {owners, count}, 0, -1,
                                        RenderTexture::kKeepViewport);
        m_CurrentTarget = PPtr<RenderTexture>(buffers->colors[0].owner);
    }
    if (m_TargetDisplay != 0) return;
    const RectInt viewport =
        GetActiveRenderTexture() ? RoundRectToPixels(GetRenderRectangle()) : GetRenderManager().GetCurrentViewport();
    device.SetViewport(FlipRectYForCurrentTarget(device, viewport));
}

// ---- The background

void Camera::Clear(bool colorOnly) {
    uint32_t mask = kClearAll;
    if (m_ClearFlags == kClearDepthOnly) mask = kClearDepth | kClearStencil;
    if (m_ClearFlags == kClearNothing) mask = 0;
    if (colorOnly) mask &= kClearColor;
    if (!mask) return;

    GfxDevice& device = GetGfxDevice();
    device.SetScissorRect(FlipRectYForCurrentTarget(device, RoundRectToPixels(GetRenderRectangle())));
    const uint64_t start = GetTicks();
    GraphicsHelper::Clear(mask, GammaToActiveColorSpace(m_BackGroundColor), 1, 0);
    device.GetLiveStats().clearTicks += GetTicks() - start;
    device.DisableScissor();
}

Material* Camera::GetSkyboxMaterial() const {
    const Skybox* own = GetGameObject()->FindComponent<Skybox>();
    Material* material = own && own->IsEnabled() ? own->GetMaterial() : nullptr;
    return material ? material : GetRenderSettings().GetSkyboxMaterial();
}

void Camera::RenderSkybox() {
    if (m_ClearFlags == kClearSkybox) DrawSkybox(GetSkyboxMaterial(), *this);
}
