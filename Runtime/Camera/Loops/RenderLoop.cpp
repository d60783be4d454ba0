#include "Runtime/Camera/Loops/RenderLoop.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Deferred/DeferredLoop.h"
#include "Runtime/Camera/Loops/ForwardLoop.h"
#include "Runtime/Camera/Loops/ReplacementLoop.h"
#include "Runtime/Camera/Loops/VertexLitLoop.h"
#include "Runtime/Camera/Scene/BaseRenderer.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/GrabPass.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Textures/RenderBufferManager.h"
#include "Runtime/Textures/RenderTexture.h"

void RenderLoop::PrepareFrame(bool skipRenderables, bool hasReplacement) {
    worldToCamera = camera.GetWorldToCameraMatrix();
    renderRectangle = camera.GetRenderRectangle();
    cameraPosition = camera.GetPosition();
    const Camera::TransparencySortMode mode = camera.GetTransparencySortMode();
    sortOrthographic = mode == Camera::kSortDefault ? camera.IsOrthographic() : mode == Camera::kSortOrthographic;
    skipCameraRenderables = skipRenderables;
    hasReplacementShader = hasReplacement;
    opaqueObjects.clear();
    transparentObjects.clear();
    forwardFallbackObjects.clear();
}

void RenderLoop::AddTempRenderTexture(RenderTexture* texture) { m_TempRenderTextures.push_back(texture); }

void RenderLoop::CleanupAfterRendering() {
    for (RenderTexture* texture : m_TempRenderTextures) GetRenderBufferManager().ReleaseTempBuffer(texture);
    m_TempRenderTextures.clear();
    imageFilters.ReleaseTargets();
    ReleaseGrabTextures();
}

static void GrabBackBuffer(const Camera& camera, RenderTexture& texture) {
    const RectInt rect = RoundRectToPixels(camera.GetPixelRect(false));
    GetGfxDevice().IgnoreNextUnresolveOnActiveTargets();
    texture.GrabPixels(rect.x, rect.y, std::min(rect.width, texture.GetDataWidth()),
                       std::min(rect.height, texture.GetDataHeight()));
}

void RenderLoop::RenderImageEffects(RenderTexture* target, bool opaqueOnly) {
    const bool intermediate = camera.UsesImageEffectRenderTexture();
    const bool grab = imageFilters.HasFilters() && camera.GrabsBackBufferForImageEffects();
    if (grab && (!opaqueOnly || imageFilters.HasOpaqueFilters())) {
        RenderTexture* texture = opaqueOnly ? imageFilters.GetImageFilterSourceTarget()
                                            : imageFilters.GetImageFilterRenderTarget(intermediate, true);
        if (texture) GrabBackBuffer(camera, *texture);
    }
    imageFilters.DoImageFilters({.finalTarget = target,
                                 .intermediate = intermediate,
                                 .afterOpaque = opaqueOnly,
                                 .grabbed = grab,
                                 .hdr = camera.GetUsesHDR()});
    if (grab || !opaqueOnly) return;
    if (RenderTexture* next = imageFilters.GetImageFilterRenderTarget(intermediate, false))
        camera.SetCurrentTargetTexture(next);
}

namespace {
/// How a material is drawn in this render. A scene has few materials and many renderers, so the choice is cached.
struct MaterialChoice {
    InstanceID id = 0;
    Material* material = nullptr; // null if nothing is cached
    Shader* shader = nullptr;     // null if the material isn't drawn
    int16_t queue = 0;
    int16_t subShaderIndex = -1;
};

class MaterialChoices {
public:
    explicit MaterialChoices(const ShaderReplacement& replacement) : m_Replacement(replacement) {}

    const MaterialChoice& Get(PPtr<Material> material) {
        const InstanceID id = material.GetInstanceID();
        MaterialChoice& cached = m_Cache[uint32_t(id) * kFibonacciMultiplier >> (32 - kCacheBits)];
        if (cached.id != id || !cached.material) cached = Choose(material);
        return cached;
    }

private:
    static constexpr int kCacheBits = 7;
    static constexpr uint32_t kFibonacciMultiplier = 0x9E3779B1;

    MaterialChoice Choose(PPtr<Material> slot) const {
        MaterialChoice choice = {slot.GetInstanceID(), slot};
        if (!choice.material) choice.material = Material::GetDefaultMaterial();
        Shader* shader = choice.material->GetShader();
        if (!shader || !shader->GetRuntimeShader()) return choice;

        int queue = shader->GetRuntimeShader()->queue;
        if (m_Replacement.shader) {
            choice.subShaderIndex = int16_t(m_Replacement.FindSubShaderFor(*shader));
            if (choice.subShaderIndex < 0) return choice;
            shader = m_Replacement.shader;
            queue = shader->GetRuntimeShader()->GetSubShaderQueue(choice.subShaderIndex);
        }
        if (choice.material->GetCustomRenderQueue() >= 0) queue = choice.material->GetCustomRenderQueue();
        choice.queue = int16_t(std::clamp<int>(queue, INT16_MIN, INT16_MAX));
        choice.shader = shader;
        return choice;
    }

    const ShaderReplacement& m_Replacement;
    MaterialChoice m_Cache[1 << kCacheBits]; // direct-mapped
};

void CollectRenderObjects(RenderLoop& loop, const CullResults& results) {
    MaterialChoices choices(results.replacement);
    for (const VisibleNode& node : results.visibleNodes) {
        const BaseRenderer& renderer = *node.renderer;
        if (renderer.isRemoved || !std::isfinite(node.inverseScale)) continue;
        const Vector3f& center = node.worldAABB.center;
        const float viewZ = loop.worldToCamera.TransformPoint(center).z;
        const float sortDistance = loop.GetNearness(center) - renderer.GetSortingFudge();
        if (std::isnan(sortDistance) || std::isnan(viewZ)) continue; // NaNs would break the sorts

        for (int slot = 0, count = renderer.GetMaterialCount(); slot < count; ++slot) {
            const MaterialChoice& choice = choices.Get(renderer.GetMaterial(slot));
            if (!choice.shader) continue;
            (choice.queue > kLastOpaqueQueue ? loop.transparentObjects : loop.opaqueObjects)
                .push_back({.material = choice.material,
                            .shader = choice.shader,
                            .visibleNode = &node,
                            .queue = choice.queue,
                            .subShaderIndex = choice.subShaderIndex,
                            .subMeshIndex = uint16_t(renderer.GetSubsetIndex(slot)),
                            .materialIndex = uint16_t(slot),
                            .lightmapIndex = renderer.lightmapIndex,
                            .distanceSortingOrder = renderer.GetDistanceSortingOrder(),
                            .staticBatchIndex = renderer.GetStaticBatchIndex(),
                            .sortDistance = sortDistance,
                            .viewDepth = -viewZ,
                            .sortingKey = renderer.sortingKey});
        }
    }
}

void DropRemovedObjects(RenderObjectList& objects) {
    std::erase_if(objects, [](const RenderObjectData& object) { return !IsStillThere(object); });
}

/// Draws into the colours of a texture, tested against the depth of what the camera has drawn.
void ActivateWithCameraDepth(const Camera& camera, RenderTexture* texture) {
    const RenderTexture* target = camera.GetCurrentTargetTexture();
    const RenderSurfaceHandle color = texture->GetColorSurface();
    const RenderSurfaceHandle depth = target ? target->GetDepthSurface() : GetGfxDevice().GetBackBufferDepthSurface();
    RenderTexture::SetActiveTargets({&color, 1}, depth, {&texture, 1}, 0, -1, 0);
}

/// Adds to the deferred loop's depth textures what it did not draw itself.
void RenderDepthTexturesForRemaining(Camera& camera, const PrePassResults& prePass, const RenderObjectList& objects,
                                     bool opaquePart) {
    if (!prePass.depthTarget || objects.empty()) return;
    auto drawWith = [&](Shader& shader) {
        RenderSceneShaderReplacement(objects, shader, kRenderTypeTag);
        camera.SetupRender(Camera::kSetRenderTarget | (opaquePart ? 0 : Camera::kAfterOpaqueFilters));
    };
    const int mode = camera.GetDepthTextureMode();
    // Where the depth buffer itself is the texture, it has the depth of opaque objects already.
    const bool lacksDepth = !opaquePart || prePass.hasSeparateDepth;
    if (gGraphicsCaps.hasNativeDepthTexture && lacksDepth && mode & Camera::kDepthTexture)
        if (Shader* shader = Camera::GetCameraDepthTextureShader()) {
            if (prePass.hasSeparateDepth)
                RenderTexture::SetActive(prePass.depthTarget);
            else
                ActivateWithCameraDepth(camera, prePass.depthTarget);
            drawWith(*shader);
        }
    if (prePass.depthNormals && mode & Camera::kDepthNormalsTexture)
        if (Shader* shader = Camera::GetCameraDepthNormalsTextureShader()) {
            ActivateWithCameraDepth(camera, prePass.depthNormals);
            drawWith(*shader);
        }
}

PrePassResults RenderOpaqueObjects(RenderLoop& loop, RenderingPath path) {
    loop.firstQueue = 0;
    loop.endQueue = kLastOpaqueQueue + 1;
    PrePassResults prePass;
    if (path == kRenderPathVertexLit)
        RenderVertexLitLoop(loop, loop.opaqueObjects, true, true);
    else if (path == kRenderPathForward)
        RenderForwardLoop(loop, loop.opaqueObjects, {.clearFirst = true});
    else {
        RenderObjectList& fallback = loop.forwardFallbackObjects;
        prePass = RenderPrePass(loop, loop.opaqueObjects, fallback);
        DropRemovedObjects(fallback);
        if (!fallback.empty())
            RenderForwardLoop(loop, fallback, {.noBatching = true, .existingShadowMap = prePass.mainShadowMap});
        RenderDepthTexturesForRemaining(loop.camera, prePass, fallback, true);
    }
    return prePass;
}

void RenderSky(Camera& camera) {
    GfxDevice& device = GetGfxDevice();
    device.SetSRGBWrite(GetActiveColorSpace() == kLinearColorSpace);
    camera.RenderSkybox();
    device.SetSRGBWrite(false);
}

void RenderTransparentObjects(RenderLoop& loop, RenderingPath path, const PrePassResults& prePass) {
    loop.firstQueue = kLastOpaqueQueue + 1;
    loop.endQueue = kRenderQueueEnd;
    DropRemovedObjects(loop.transparentObjects);
    if (path == kRenderPathVertexLit)
        RenderVertexLitLoop(loop, loop.transparentObjects, false, false);
    else
        RenderForwardLoop(loop, loop.transparentObjects, {.opaque = false});
    RenderDepthTexturesForRemaining(loop.camera, prePass, loop.transparentObjects, false);
}
} // namespace

void DoRenderLoop(RenderLoop& loop, RenderingPath path, CullResults& results, bool skipCameraRenderables) {
    Camera& camera = loop.camera;
    const bool wasWireframe = GetGfxDevice().GetWireframe();
    loop.cullResults = &results;
    loop.cameraShadowSetup = &results.shadowCullData;
    loop.PrepareFrame(skipCameraRenderables, results.replacement.shader);
    CollectRenderObjects(loop, results);

    // Shadow casters that become visible and image filters run scripts, which may destroy the camera.
    const PrePassResults prePass = RenderOpaqueObjects(loop, path);
    if (!camera.IsDestroyed()) {
        RenderSky(camera);
        loop.RenderImageEffects(camera.GetTargetTexture(), true);
    }
    if (!camera.IsDestroyed()) RenderTransparentObjects(loop, path, prePass);

    loop.cullResults = nullptr;
    loop.cameraShadowSetup = nullptr;
    GetGfxDevice().SetWireframe(wasWireframe);
}
