#include "Runtime/Camera/Loops/ForwardLoop.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Lighting/LightScissor.h"
#include "Runtime/Camera/Lighting/LightSetup.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Lighting/Probes/LightProbes.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/Camera/Loops/ForwardShadows.h"
#include "Runtime/Camera/Loops/PassSubmitter.h"
#include "Runtime/Camera/Loops/RenderLoop.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Shadows/ShadowKeywords.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/Shader.h"

namespace {
/// One call of the loop: it plans the passes of all objects, renders the shadow maps that they need, then draws.
class ForwardLoopState {
public:
    ForwardLoopState(RenderLoop& loop, std::span<const RenderObjectData> objects, const ForwardLoopOptions& options)
        : m_Loop(loop),
          m_Objects(objects),
          m_Options(options),
          m_Shadows(loop, objects, options),
          m_Submitter(loop, objects, *m_Plan) {}

    void PlanForwardObjects();
    void RenderForwardObjects();

private:
    void PlanObject(uint32_t index, const LightSelectionSettings& settings);
    bool MayBatch(const PassEntry& entry) const;
    void DrawAdditivePass(const PassEntry& entry);
    void DrawOtherPass(const PassEntry& entry);
    void SetUpLighting(const PassEntry& entry);
    void RestoreScissor() { SetScissorRectOrDisable(m_WasScissorEnabled, m_ScissorRect, m_Device); }

    RenderLoop& m_Loop;
    const std::span<const RenderObjectData> m_Objects;
    const ForwardLoopOptions& m_Options;
    GfxDevice& m_Device = GetGfxDevice();
    const bool m_WasScissorEnabled = m_Device.IsScissorEnabled();
    const RectInt m_ScissorRect = m_Device.GetScissorRect();
    const uint32_t m_PassOptions = GetQualityPassOptions();
    Scratch<DrawPlan> m_Plan;
    ForwardShadows m_Shadows;
    PassSubmitter m_Submitter;
};

// ---- planning

void ForwardLoopState::PlanForwardObjects() {
    const ColorRGBAf ambient = GetRenderSettings().GetAmbientLightInActiveColorSpace();
    const RenderingPath path = m_Loop.cullResults->sceneCullingParameters.renderPath;
    const LightSelectionSettings settings = {.activeLights = m_Loop.cullResults->activeLights,
                                             .pixelLightLimit = GetQualitySettings().GetCurrent().pixelLightCount,
                                             .ambient = {ambient.r, ambient.g, ambient.b},
                                             .dualLightmaps = GetLightmapSettings().HasDualLightmaps(),
                                             .isDeferred = path == kRenderPathDeferred,
                                             .probes = GetLightProbes()};
    m_Plan->Reset(m_Objects.size(), PassList::kForwardLoop, m_Options.opaque);
    for (uint32_t index = 0; index < m_Objects.size(); ++index) PlanObject(index, settings);
    m_Plan->passes.Sort();
}

void ForwardLoopState::PlanObject(uint32_t index, const LightSelectionSettings& settings) {
    const RenderObjectData& object = m_Objects[index];
    const VisibleNode& node = *object.visibleNode;
    const ShadeWork::RuntimeShader* shader = object.shader->GetRuntimeShader();
    if (!shader || node.renderer->isRemoved) return;

    const bool isLightmapped = node.renderer->IsLightmapped();
    int subShaderIndex = object.subShaderIndex;
    if (subShaderIndex < 0) subShaderIndex = shader->pathSubShader[ShadeWork::kShaderPathForward];
    const bool isVertexLit = subShaderIndex < 0;
    if (isVertexLit) subShaderIndex = FindVertexLitSubShader(*shader, isLightmapped);
    if (subShaderIndex < 0) return;
    const ShadeWork::SubShader& subShader = shader->GetSubShader(subShaderIndex);

    LightSelectionBuffer& lights = m_Plan->lights;
    const std::span<const int> reachingLights = m_Loop.cullResults->GetObjectLights(node);
    LitObject& lit = m_Plan->objects[index];
    lit.subShaderIndex = int16_t(subShaderIndex);
    if (!subShader.isLit && !m_Options.opaque)
        lit.lights = LightSelectionBuffer::kNoLights;
    else
        lit.lights = isVertexLit ? lights.SelectVertexLitLights(settings.activeLights, reachingLights, node)
                                 : lights.SelectForwardLights(settings, reachingLights, node, subShader.hasForwardAdd);
    lit.receivesShadows = m_Shadows.AddObject(index, lit, lights, subShader.forwardAddShadows);

    const bool hasPixelLights = lights[lit.lights].pixelLightCount > 0;
    m_Plan->passes.AddPasses(index, object, subShader,
                             isVertexLit ? PassFilter::ForVertexLit(m_PassOptions, isLightmapped)
                                         : PassFilter::ForForward(m_PassOptions, hasPixelLights));
}

// ---- drawing

void ForwardLoopState::RenderForwardObjects() {
    ClearShadowKeywords();
    if (m_Shadows.HasShadowedLights()) {
        m_Shadows.RenderShadowMaps();
        if (m_Loop.camera.IsDestroyed()) return; // scripts run as shadow casters become visible
        m_Loop.camera.SetupRender(Camera::kSetRenderTarget);
    } else
        for (LitObject& lit : m_Plan->objects) lit.receivesShadows = false; // a difference would only split batches

    m_Submitter.SetUpTarget(m_Options.clearFirst);
    if (!m_Options.clearFirst) m_Device.IgnoreNextUnresolveOnActiveTargets();
    m_Plan->passes.ForEach([&](const PassEntry& entry) {
        if (m_Objects[entry.objectIndex].visibleNode->renderer->isRemoved) return;
        if (entry.lightMode == ShadeWork::kLightModeForwardAdd)
            DrawAdditivePass(entry);
        else
            DrawOtherPass(entry);
    });
    m_Submitter.Flush();
    RestoreScissor();
    m_Submitter.DrawRemainingRenderables();
    m_Submitter.RestoreDevice();
}

/// Dynamic batching transforms vertices on the CPU, so their depths differ by a rounding from those of the same object
/// in another pass, in the deferred loop or in a shadow map.
bool ForwardLoopState::MayBatch(const PassEntry& entry) const {
    const RenderObjectData& object = m_Objects[entry.objectIndex];
    if (object.staticBatchIndex) return true;
    const bool isInShadowMap = object.visibleNode->renderer->castShadows && m_Shadows.HasMainShadowMap();
    return !entry.isMultiPass && !m_Options.noBatching && !isInShadowMap;
}

void ForwardLoopState::DrawOtherPass(const PassEntry& entry) {
    if (m_Submitter.Begin(entry, MayBatch(entry))) {
        SetUpLighting(entry);
        m_Submitter.ActivatePass();
        ClearShadowKeywords();
    }
    m_Submitter.Submit();
}

void ForwardLoopState::SetUpLighting(const PassEntry& entry) {
    const LitObject& lit = m_Plan->objects[entry.objectIndex];
    const ForwardLightSelection& selection = m_Plan->lights[lit.lights];
    switch (entry.lightMode) {
    case ShadeWork::kLightModeAlways:
        m_Device.DisableLights(0);
        SetSHShaderConstants({}, m_Device.GetBuiltinParamValues());
        m_Submitter.SetUpLightmap(false);
        break;
    case ShadeWork::kLightModeForwardBase:
        m_Device.SetWorldMatrix({});
        SetupForwardBaseLights(m_Plan->lights, selection);
        m_Submitter.SetUpLightmap(false);
        if (lit.receivesShadows && selection.mainLight) m_Shadows.SetUpMainLight(*selection.mainLight);
        break;
    default: m_Submitter.SetUpFixedFunctionLighting();
    }
}

void ForwardLoopState::DrawAdditivePass(const PassEntry& entry) {
    m_Submitter.Begin(entry, false);
    const LitObject& lit = m_Plan->objects[entry.objectIndex];
    const ForwardLightSelection& selection = m_Plan->lights[lit.lights];
    const LightSelectionBuffer::Lights lights = m_Plan->lights.GetPixelLights(selection);
    for (const ActiveLight* light : lights) {
        const bool isScissored = light->type != kLightDirectional;
        SetupForwardAddLight(*light->light, light == lights.back() ? selection.lastPixelLightFade : 1);
        if (isScissored) SetLightScissorRect(light->screenRect, m_Loop.renderRectangle, false, m_Device);
        if (lit.receivesShadows) m_Shadows.SetUpPixelLight(*light);
        m_Submitter.ActivatePass();
        m_Submitter.DrawAtOnce();
        ClearShadowKeywords();
        if (isScissored) RestoreScissor();
    }
}
} // namespace

void RenderForwardLoop(RenderLoop& loop, std::span<const RenderObjectData> objects, const ForwardLoopOptions& options) {
    ForwardLoopState state(loop, objects, options);
    state.PlanForwardObjects();
    state.RenderForwardObjects();
}
