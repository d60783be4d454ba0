#include "Runtime/Camera/Loops/ForwardShadows.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Loops/RenderLoop.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Shadows/ShadowKeywords.h"
#include "Runtime/Camera/Shadows/ShadowMap.h"
#include "Runtime/Camera/Shadows/ShadowReceivers.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Textures/RenderBufferManager.h"

static void Grow(MinMaxAABB& box, const AABB& other) { box = MinMaxAABB::Combine(box, MinMaxAABB(other)); }

static bool AreShadowsOn() {
    const QualitySetting& quality = GetQualitySettings().GetCurrent();
    return DeviceSupportsShadows() && quality.shadows != kShadowNone && quality.shadowDistance > 0;
}

ForwardShadows::ForwardShadows(const RenderLoop& loop, std::span<const RenderObjectData> objects,
                               const ForwardLoopOptions& options)
    : m_Loop(loop),
      m_Objects(objects),
      m_Options(options),
      m_AreOn(options.opaque && !loop.cullResults->activeLights.lights.empty() && AreShadowsOn()),
      m_AreSoft(SoftShadowsEnabled()) {
    m_Memory->pixelLights.clear();
    m_Memory->collectorObjects.clear();
}

ForwardShadows::~ForwardShadows() {
    RenderBufferManager& pool = GetRenderBufferManager();
    if (m_Main.shadowMap != m_Options.existingShadowMap) pool.ReleaseTempBuffer(m_Main.shadowMap);
    for (const ShadowedLight& shadowed : m_Memory->pixelLights) pool.ReleaseTempBuffer(shadowed.shadowMap);
}

// ---- finding the receivers

bool ForwardShadows::AddObject(uint32_t objectIndex, const LitObject& lit, const LightSelectionBuffer& lights,
                               bool pixelLightShadows) {
    const RenderObjectData& object = m_Objects[objectIndex];
    const AABB& bounds = object.visibleNode->worldAABB;
    if (!m_AreOn || !IsInShadowRange(*m_Loop.cameraShadowSetup, bounds)) return false;
    if (gGraphicsCaps.hasScreenShadowCollection) m_Memory->collectorObjects.push_back({&object, lit.subShaderIndex});
    if (!object.visibleNode->renderer->receiveShadows) return false;

    const ForwardLightSelection& selection = lights[lit.lights];
    if (selection.mainLight && selection.mainLight->light->CastsShadows()) {
        if (!m_Main.light) m_Main.light = selection.mainLight;
        if (m_Main.light == selection.mainLight) Grow(m_Main.receiverBounds, bounds);
    }
    if (pixelLightShadows)
        for (const ActiveLight* light : lights.GetPixelLights(selection))
            if (light->light->CastsShadows()) AddPixelLightReceiver(*light, bounds);
    return true;
}

ForwardShadows::ShadowedLight* ForwardShadows::FindPixelLight(const ActiveLight& light) const {
    const auto found = std::ranges::find(m_Memory->pixelLights, &light, &ShadowedLight::light);
    return found == m_Memory->pixelLights.end() ? nullptr : &*found;
}

void ForwardShadows::AddPixelLightReceiver(const ActiveLight& light, const AABB& bounds) {
    if (ShadowedLight* shadowed = FindPixelLight(light)) return Grow(shadowed->receiverBounds, bounds);
    if (light.type != kLightDirectional) {
        const float depth = -m_Loop.worldToCamera.TransformPoint(light.light->GetWorldPosition()).z;
        if (depth - light.light->GetRange() > GetQualitySettings().GetCurrentShadowDistance()) return;
    }
    m_Memory->pixelLights.push_back({&light, nullptr, {}, MinMaxAABB(bounds)});
}

// ---- rendering the maps

void ForwardShadows::RenderShadowMaps() {
    if (m_Main.light && m_Options.existingShadowMap && gGraphicsCaps.hasScreenShadowCollection)
        m_Main.shadowMap = m_Options.existingShadowMap;
    else if (m_Main.light)
        RenderShadowMapForForwardLight(m_Main, GetLightmapSettings().UseDualLightmapsInForward());
    for (ShadowedLight& shadowed : m_Memory->pixelLights) RenderShadowMapForForwardLight(shadowed, false);
    ClearShadowKeywords();
}

void ForwardShadows::RenderShadowMapForForwardLight(ShadowedLight& shadowed, bool dualLightmaps) {
    if (m_Loop.camera.IsDestroyed()) return;
    const Light& light = *shadowed.light->light;
    SelectShadowKeywords(light.GetType(), light.GetShadowType(), false, m_AreSoft);
    GetGfxDevice().SetViewMatrix(m_Loop.worldToCamera);

    const ShadowMap map = RenderLightShadowMap(*m_Loop.cameraShadowSetup, *shadowed.light, shadowed.receiverBounds);
    shadowed.shadowMap = map.texture;
    shadowed.worldToShadow = map.worldToShadow[0];
    if (map.texture && light.GetType() == kLightDirectional && gGraphicsCaps.hasScreenShadowCollection)
        shadowed.shadowMap = CollectScreenSpaceShadows(
            m_Loop.camera, m_Memory->collectorObjects, light, map,
            {.soft = m_AreSoft, .dualLightmaps = dualLightmaps, .clearDepth = m_Options.clearFirst});
}

// ---- using them

void ForwardShadows::SetUpMainLight(const ActiveLight& light) const {
    if (&light == m_Main.light) SetUpReceiver(m_Main);
}

void ForwardShadows::SetUpPixelLight(const ActiveLight& light) const {
    if (const ShadowedLight* shadowed = FindPixelLight(light)) SetUpReceiver(*shadowed);
}

void ForwardShadows::SetUpReceiver(const ShadowedLight& shadowed) const {
    if (!shadowed.shadowMap) return;
    const Light& light = *shadowed.light->light;
    SetShadowReceiverConstants(m_Loop.camera, light, *shadowed.shadowMap, shadowed.worldToShadow, false);
    SelectShadowKeywords(light.GetType(), light.GetShadowType(), light.GetType() == kLightDirectional, m_AreSoft);
}
