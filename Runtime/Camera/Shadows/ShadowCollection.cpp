/*
 * Draws the objects from the camera with their shadow-collector passes, which turns the cascades
 * into one screen-sized texture, and blurs that if soft shadows are wanted. Depth comes from the
 * camera's own target where it can be shared, else from a buffer drawn along the way. That choice
 * decides the target's size, what is cleared and whether batching is allowed. The map's texture is
 * released even when no target could be had.
 */
#include "Runtime/Camera/Shadows/ShadowCollection.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Effects/Clear.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Loops/RenderObjectData.h"
#include "Runtime/Camera/Loops/Scratch.h"
#include "Runtime/Camera/Scene/BatchRenderer.h"
#include "Runtime/Camera/Scene/CustomPropertiesScope.h"
#include "Runtime/Camera/Scene/VisibleNode.h"
#include "Runtime/Camera/Shadows/ShadowBlur.h"
#include "Runtime/Camera/Shadows/ShadowMap.h"
#include "Runtime/Camera/Shadows/ShadowReceivers.h"
#include "Runtime/Camera/Shadows/ShadowSortKey.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/RenderBufferManager.h"
#include "Runtime/Textures/RenderTexture.h"

namespace {
// The object together with its sort key, so that sorting moves both at once.
struct CollectorDraw : ShadowCollectorObject {
    ShadowSortKey key;
};

// Working memory for one collection, borrowed through Scratch. The list is cleared before it is
// filled, because an earlier user may have left entries in it.
struct CollectorMemory : ScratchMemory {
    Vector<CollectorDraw, MemLabel::Shadow> draws;
    BatchRenderer batch;
};

void BuildShadowCollectorKeys(const Camera& camera, std::span<const ShadowCollectorObject> objects,
                              CollectorMemory& memory) {
    memory.draws.clear();
    for (const ShadowCollectorObject& entry : objects) {
        const RenderObjectData& object = *entry.object;
        BaseRenderer& renderer = *object.visibleNode->renderer;
        // Objects whose renderer is gone, or whose shader has no collector pass, are left out
        // here, so the drawing loop need not test for them.
        if (renderer.isRemoved || !object.shader->GetShadowCollectorPass()) continue;
        const uint32_t hash = object.material->GetShadowCollectorHash();
        memory.draws.push_back({entry, ShadowSortKey(renderer, hash, camera.GetWorldToClipMatrix())});
    }
    // Objects of equal state become neighbours, which is what lets DrawCollectors set a pass once
    // for several of them.
    std::ranges::sort(memory.draws, {}, &CollectorDraw::key);
}

/// The camera's render texture, if its depth buffer can serve; the scene is then drawn against these very depths.
RenderTexture* FindSharedDepthBuffer(const Camera& camera) {
    RenderTexture* target = camera.GetCurrentTargetTexture();
    // A multisampled depth buffer can't be attached next to the collector's colour buffer, which
    // has one sample per pixel.
    if (!target || target->GetDepthFormat() == kDepthFormatNone || target->GetAntiAliasing() > 1) return nullptr;
    return target->EnsureCreated();
}

RenderTexture* ActivateTarget(RenderTexture* sharedDepth, bool clearDepth) {
    RenderBufferManager& pool = GetRenderBufferManager();
    // Attachments of one frame buffer must agree in size.
    const int width = sharedDepth ? sharedDepth->GetDataWidth() : pool.kCameraSize;
    const int height = sharedDepth ? sharedDepth->GetDataHeight() : pool.kCameraSize;
    // The target has a depth buffer of its own only if none is shared.
    RenderTexture* target = pool.GetTempBuffer(width, height, sharedDepth ? kDepthFormatNone : kDepthFormat24,
                                               kRTFormatRGBA8, 0, pool.kLinearColors, 1);
    if (!target || !target->EnsureCreated()) {
        pool.ReleaseTempBuffer(target);
        return nullptr;
    }
    const RenderSurfaceHandle color = target->GetColorSurface();
    const RenderSurfaceHandle depth = (sharedDepth ? sharedDepth : target)->GetDepthSurface();
    RenderTexture::SetActiveTargets({&color, 1}, depth, {&target, 1}, 0, -1, 0);

    // A depth buffer of its own is always cleared, because a pooled buffer may hold anything. A
    // shared one is cleared only on request, since the camera's target may already hold depths
    // that are still needed.
    const bool keepsDepth = sharedDepth && !clearDepth;
    // Pixels that no object covers keep this white.
    GraphicsHelper::Clear(keepsDepth ? kClearColor : kClearAll, {1, 1, 1, 0}, 1, 0);
    if (keepsDepth) GetGfxDevice().IgnoreNextUnresolveOnActiveTargets();
    return target;
}

/// Without batching where depths are shared: batched vertices are rounded differently.
void DrawCollectors(CollectorMemory& memory, bool mayBatch) {
    const CollectorDraw* active = nullptr;
    uint32_t activePropertiesHash = 0;
    const VertexChannelBindings* channels = nullptr;
    for (const CollectorDraw& draw : memory.draws) {
        const RenderObjectData& object = *draw.object;
        BaseRenderer& renderer = *object.visibleNode->renderer;
        // If batching is not allowed, this holds for each draw, so the batch is flushed before
        // every object and never holds more than one.
        if (!active || !mayBatch || draw.key.GetState() != active->key.GetState() ||
            renderer.customPropertiesHash != activePropertiesHash) {
            memory.batch.Flush();
            const CustomPropertiesScope scope(renderer, *object.material, *object.shader, draw.subShaderIndex);
            channels = object.material->SetShadowCollectorPassWithShader(object.shader, draw.subShaderIndex);
            active = &draw;
            activePropertiesHash = renderer.customPropertiesHash;
        }
        if (channels)
            memory.batch.Add(renderer, object.subMeshIndex, *channels, renderer.worldMatrix, renderer.transformType);
    }
    memory.batch.Flush();
}
} // namespace

RenderTexture* CollectScreenSpaceShadows(Camera& camera, std::span<const ShadowCollectorObject> objects,
                                         const Light& light, const ShadowMap& map,
                                         const ShadowCollectionOptions& options) {
    // The map's texture is dereferenced below, so the caller must not come here with a map that
    // has none.
    RenderTexture* sharedDepth = FindSharedDepthBuffer(camera);
    RenderTexture* target = ActivateTarget(sharedDepth, options.clearDepth);
    if (target) {
        // Rendering the shadow map left the light's view and projection on the device, so the
        // camera has to be set up again before its objects are drawn.
        camera.SetupRender(0);
        SetShadowReceiverConstants(camera, light, *map.texture, map.worldToShadow[0], options.dualLightmaps);
        SetCascadeShaderParams(map);
        light.SetLightColorAndCookie(1);
        GetGfxDevice().SetInverseScale(1);

        Scratch<CollectorMemory> memory;
        BuildShadowCollectorKeys(camera, objects, *memory);
        DrawCollectors(*memory, !sharedDepth);
    }
    // The collector passes sample the map, so it can go back to the pool only after the last of
    // them.
    GetRenderBufferManager().ReleaseTempBuffer(map.texture);

    // A missing target is returned as null. Otherwise the blur takes over the target, and its
    // result is what the caller has to release.
    if (!target || !options.soft || light.GetShadowType() != kShadowSoft) return target;
    const ShadowSettings& shadows = light.GetShadows();
    return BlurScreenShadows(*target, camera.GetProjectionFar(), shadows.softness, shadows.softnessFade);
}
