/*
 * Runs the light pre-pass path for one camera: RenderPrePass sorts the opaque objects, has the
 * base pass write normals, depth and stencil, publishes depth and normals as global textures, lets
 * the lights fill a light buffer and draws the objects again with it. The order is fixed, since
 * the lighting reads the stencil bits and receiver bounds that the base pass leaves. Textures go
 * to the render loop through Borrow, so they outlive this call. Without a normals buffer, all
 * objects go to the fallback list; if the camera or its target is lost, that list is emptied.
 */
#include "Runtime/Camera/Deferred/DeferredLoop.h"
#include "Runtime/Camera/BuiltinMaterial.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Deferred/PrePassGeometry.h"
#include "Runtime/Camera/Deferred/PrePassLighting.h"
#include "Runtime/Camera/Effects/Blit.h"
#include "Runtime/Camera/Effects/Clear.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/Camera/Loops/ReplacementLoop.h"
#include "Runtime/Camera/Loops/Scratch.h"
#include "Runtime/Camera/Scene/BaseRenderer.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Shaders/ShaderGlobals.h"
#include "Runtime/Textures/RenderTexture.h"

static constinit BuiltinMaterial s_CombineMaterial("Hidden/Internal-CombineDepthNormals");
static constinit StaticPropertyName s_CameraDepthTexture("_CameraDepthTexture"),
    s_CameraNormalsTexture("_CameraNormalsTexture"), s_CameraDepthNormalsTexture("_CameraDepthNormalsTexture");

bool ComparePrePassObjects(const RenderObjectData& a, const RenderObjectData& b) {
    // The first key that differs decides. Batch index and distance are negated so that larger
    // values come first: batches 2, 1 and 0 become -2, -1 and 0, which puts objects without a
    // batch last within the same lightmap. Equal materials then follow one another, which helps
    // PrePassBatcher, as it joins neighbours only.
    auto key = [](const RenderObjectData& object) {
        return std::tuple(GetSortingKeyLayer(object.sortingKey), GetSortingKeyOrder(object.sortingKey), object.queue,
                          object.lightmapIndex, -int64_t(object.staticBatchIndex), object.material->GetInstanceID(),
                          -object.sortDistance, -int(object.distanceSortingOrder));
    };
    return key(a) < key(b);
}

/// Leaves the buffer to the render loop, which releases it when the camera has rendered.
static RenderTexture* Borrow(RenderLoop& loop, RenderTexture* buffer) {
    if (buffer) loop.AddTempRenderTexture(buffer);
    return buffer;
}

/// Adds the depth of objects that the forward loop will draw, for shadows that are collected on the screen: those need
/// the depth of their receivers. Otherwise it is left out: this pass may close the holes of an alpha-tested object, and
/// what stands behind them would vanish.
static void AddFallbackDepth(const PrePassContext& context, const RenderObjectList& fallback, RenderTexture& colors,
                             const RenderTexture& depth) {
    const ActiveLights& lights = context.loop.cullResults->activeLights;
    // hasMainLight is tested before lights[0] is touched: the first entry is the main light only
    // if this flag is set.
    const bool hasCollectedShadows = gGraphicsCaps.hasScreenShadowCollection && lights.hasMainLight &&
                                     lights.lights[0].type == kLightDirectional &&
                                     lights.lights[0].light->CastsShadows();
    if (!gGraphicsCaps.hasNativeDepthTexture || !hasCollectedShadows || fallback.empty()) return;
    Shader* shader = Camera::GetCameraDepthTextureShader();
    if (!shader) return;

    struct Memory : ScratchMemory {
        RenderObjectList objects;
    };
    Scratch<Memory> memory;
    memory->objects.clear();
    std::ranges::copy_if(fallback, std::back_inserter(memory->objects), [](const RenderObjectData& object) {
        return object.visibleNode->renderer->receiveShadows &&
               object.shader->GetRuntimeShader()->pathSubShader[ShadeWork::kShaderPathForward] >= 0;
    });
    if (memory->objects.empty()) return;
    // No flag is passed, so the colours and depth that the base pass wrote are kept and these
    // objects are added to them.
    ActivateWithDepthOf(colors, depth, 0);
    RenderSceneShaderReplacement(memory->objects, *shader, kRenderTypeTag);
}

/// OpenGL ES can't sample the depth buffer that the lights are tested against: version 2 draws a second one, and
/// version 3 copies it.
static void ProvideDepthTexture(const PrePassContext& context, const RenderObjectList& fallback, RenderTexture& normals,
                                PrePassResults& results) {
    GfxDevice& device = GetGfxDevice();
    RenderTexture* separate = nullptr;
    // On version 2 the separate texture must exist before AddFallbackDepth, which then draws into
    // it. On version 3 the copy is taken afterwards, so that it includes the fallback depth too.
    if (device.GetRenderer() == kGfxRendererOpenGLES20) {
        separate = Borrow(context.loop, GetScreenBuffer(kRTFormatDepth, kDepthFormat24));
        if (separate) RenderPrePassDepth(context, *separate);
    }
    AddFallbackDepth(context, fallback, separate ? *separate : normals, separate ? *separate : context.target);
    if (device.GetRenderer() == kGfxRendererOpenGLES30) {
        separate = Borrow(context.loop, GetScreenBuffer(kRTFormatDepth, context.target.GetDepthFormat(),
                                                        RenderBufferManager::kDepthOption));
        if (separate) separate->GrabDepth();
    }
    results.depthTarget = separate ? separate : &normals;
    results.hasSeparateDepth = separate;

    ShadeWork::PropertySheet& globals = ShadeWork::GetGlobalPropertySheet();
    const Vector2f texel = context.target.GetTexelSize();
    if (gGraphicsCaps.hasNativeDepthTexture)
        globals.SetTextureByID(s_CameraDepthTexture,
                               separate ? separate->GetTextureID() : context.target.GetDepthTextureID(), kTexDim2D,
                               {texel.x, texel.y, float(normals.GetDataWidth()), float(normals.GetDataHeight())},
                               context.target.GetUVScale());
    globals.SetTexture(s_CameraNormalsTexture, &normals);
}

// Returns null, and leaves the global texture as it was, when the material or a buffer can't be
// had. Otherwise the blit needs the buffer to be active, so the camera's target is activated again
// for whatever draws next.
static RenderTexture* CombineDepthAndNormals(const PrePassContext& context) {
    constexpr ColorRGBAf kFacingAndFar = {0.5f, 0.5f, 1, 1};
    Material* material = s_CombineMaterial.Get();
    RenderTexture* combined = material ? Borrow(context.loop, GetScreenBuffer(kRTFormatRGBA8)) : nullptr;
    if (!combined) return nullptr;
    RenderTexture::SetActive(combined);
    GraphicsHelper::Clear(kClearColor, kFacingAndFar, 1, 0);
    BlitWithMaterial(nullptr, combined, *material, 0, false);
    ShadeWork::GetGlobalPropertySheet().SetTexture(s_CameraDepthNormalsTexture, combined);
    RenderTexture::SetActive(&context.target);
    return combined;
}

// _LightBuffer still refers to the texture after the final pass, so it goes to the render loop
// instead of straight back to the pool.
static void ReleaseLightBufferLater(RenderLoop& loop, RenderTexture* lightBuffer) {
    if (Borrow(loop, lightBuffer)) lightBuffer->SetRestoring(RenderTexture::Restoring::AsActivationSays);
}

/// The stencil has room for few layers, so those of which nothing is drawn get none.
static LayerStencilBits ChooseLayerBits(const RenderObjectList& objects) {
    // A layer needs a bit if some light leaves it out and an object on it is drawn. With layers 8
    // and 9 excluded and layers 0 and 9 drawn, 0x300 & 0x201 leaves 0x200, so layer 9 alone asks
    // for a bit. The shift below relies on layer numbers from 0 to 31.
    const uint32_t excluded = FindLayersThatSomeLightExcludes();
    uint32_t drawn = 0;
    if (excluded)
        for (const RenderObjectData& object : objects) drawn |= 1u << object.visibleNode->renderer->GetLayer();
    return BuildLayerStencilBits(excluded & drawn);
}

PrePassResults RenderPrePass(RenderLoop& loop, RenderObjectList& opaque, RenderObjectList& fallback) {
    Camera& camera = loop.camera;
    RenderTexture* target = camera.GetCurrentTargetTexture();
    RenderTexture* normals =
        target && target->EnsureCreated() ? Borrow(loop, GetScreenBuffer(kRTFormatRGBA8)) : nullptr;
    if (!normals) { // without the buffers, the forward loop draws everything
        // Normally RenderPrePassFinal clears the camera's target, but it doesn't run on this way
        // out.
        camera.Clear();
        fallback = opaque;
        return {};
    }
    std::ranges::sort(opaque, ComparePrePassObjects);

    GfxDevice& device = GetGfxDevice();
    const ShadowFade fade = ComputeShadowFadeParams(camera, 1);
    // LightPass overwrites ulmar_LightmapFade for the lights it draws and sets it again in Finish,
    // before the final pass.
    auto& vectors = device.GetBuiltinParamValues().vectors;
    vectors[BuiltinVector("ulmar_LightmapFade")] = fade.shadowData;
    vectors[BuiltinVector("ulmar_ShadowFadeCenterAndType")] = fade.centerAndType;
    vectors[BuiltinVector("ulmar_Ambient")] = ToVector(GetRenderSettings().GetAmbientLightInActiveColorSpace());

    PrePassResults results;
    PrePassContext context = {.loop = loop,
                              .camera = camera,
                              .target = *target,
                              .objects = opaque,
                              .layerBits = ChooseLayerBits(opaque),
                              .receiverBounds = {}};
    // A shader's own stencil settings would disturb the bits that the base pass writes and the
    // lights test, so they stay off until the lighting is done.
    ShaderStencilEnabled = false;
    // Fills context.receiverBounds and the depth, so it has to precede both the depth texture and
    // the shadows.
    RenderPrePassBase(context, *normals, fallback);
    ProvideDepthTexture(context, fallback, *normals, results);
    const auto [lightBuffer, mainShadowMap] = RenderPrePassLighting(context, fade.shadowData);
    ShaderStencilEnabled = true;
    // Handed over before the check below, so that it is released even if the render is given up.
    results.mainShadowMap = Borrow(loop, mainShadowMap);

    const bool canGoOn = !camera.IsDestroyed() && target->IsCreated(); // scripts run as shadow casters become visible
    if (canGoOn) RenderPrePassFinal(context, lightBuffer);
    ReleaseLightBufferLater(loop, lightBuffer);
    if (!canGoOn) {
        // The list may refer to objects that the scripts have destroyed, so nothing is left for
        // the forward loop to draw.
        fallback.clear();
        return {};
    }
    if (camera.GetDepthTextureMode() & Camera::kDepthNormalsTexture)
        results.depthNormals = CombineDepthAndNormals(context);
    device.SetViewMatrix(loop.worldToCamera);
    device.SetNormalizationBackface(kNormalsKeep, false);
    return results;
}
