#include "Runtime/Camera/Deferred/PrePassShadows.h"
#include "Runtime/Camera/BuiltinMaterial.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Lighting/ActiveLights.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Shadows/ShadowBlur.h"
#include "Runtime/Camera/Shadows/ShadowKeywords.h"
#include "Runtime/Camera/Shadows/ShadowMap.h"
#include "Runtime/Camera/Shadows/ShadowReceivers.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/RenderTexture.h"

static constinit BuiltinMaterial s_CollectMaterial("Hidden/Internal-PrePassCollectShadows");
static constinit StaticPropertyName s_CascadesTexture("_ShadowMapTexture");

/// Each corner carries, as its normal, its point on the far plane in the camera's own space.
static void DrawFarPlaneQuad(const Camera& camera) {
    constexpr Vector2f kCorners[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    constexpr float kDepth = 0.1f;
    const Matrix4x4f worldToOwn = camera.GetGameObject()->GetTransform()->GetInverseWorldRotationTranslationMatrix();
    GfxDevice& device = GetGfxDevice();
    device.ImmediateBegin(kPrimitiveQuads);
    for (const auto [u, v] : kCorners) {
        const Vector3f far = worldToOwn.TransformPoint(camera.ViewportToWorldPoint({u, v, camera.GetFar()}));
        device.ImmediateTexCoord(0, u, v, 0);
        device.ImmediateNormal(far.x, far.y, far.z);
        device.ImmediateVertex(u, v, kDepth);
    }
    device.ImmediateEnd();
}

/// Looks each pixel of the camera's depth texture up in the cascades. Releases the map's texture.
static RenderTexture* CollectShadowsFromDepth(const Camera& camera, const Light& light, ShadowType type,
                                              const ShadowMap& map) {
    constexpr ColorRGBAf kUnshadowedAndFar = {1, 0, 1, 0};
    SetCascadeShaderParams(map);
    SelectShadowKeywords(kLightDirectional, type, false, false);
    Material* material = s_CollectMaterial.Get();
    RenderTexture* collected = material ? GetScreenBuffer(kRTFormatRGBA8) : nullptr;
    if (collected) {
        RenderTexture::SetActive(collected);
        GetGfxDevice().Clear(kClearColor, kUnshadowedAndFar, 1, 0);
        LoadFullScreenOrthoMatrix(GetGfxDevice());
        material->SetTexture(s_CascadesTexture, map.texture);
        if (material->SetPass(0)) DrawFarPlaneQuad(camera);
    }
    GetRenderBufferManager().ReleaseTempBuffer(map.texture);
    SelectShadowKeywords(kLightDirectional, type, true, true);
    if (!collected || type != kShadowSoft || !SoftShadowsEnabled()) return collected;
    return BlurScreenShadows(*collected, camera.GetFar(), light.GetShadows().softness, light.GetShadows().softnessFade);
}

RenderTexture* RenderPrePassShadows(const PrePassContext& context, const ActiveLight& active) {
    const Light& light = *active.light;
    const int quality = GetQualitySettings().GetCurrent().shadows;
    RenderTexture* shadows = nullptr;
    if (active.shadowedLightSlot && !context.receiverBounds.IsEmpty() && quality != kShadowNone) {
        const ShadowType type = quality == kShadowHard ? kShadowHard : light.GetShadowType();
        SelectShadowKeywords(light.GetType(), type, false, true);
        GfxDevice& device = GetGfxDevice();
        device.SetViewMatrix(context.loop.worldToCamera);
        device.SetStencilState(device.CreateStencilState({}), 0);
        device.IgnoreNextUnresolveOnActiveTargets();

        const ShadowMap map = RenderLightShadowMap(*context.loop.cameraShadowSetup, active, context.receiverBounds);
        shadows = map.texture;
        if (shadows && context.camera.IsDestroyed())
            GetRenderBufferManager().ReleaseTempBuffer(std::exchange(shadows, nullptr));
        if (shadows && light.GetType() == kLightDirectional) {
            SetShadowReceiverConstants(context.camera, light, *shadows, map.worldToShadow[0], true);
            shadows = CollectShadowsFromDepth(context.camera, light, type, map);
        }
        if (shadows) SetShadowReceiverConstants(context.camera, light, *shadows, map.worldToShadow[0], true);
    }
    if (!shadows) ClearShadowKeywords();
    return shadows;
}
