#include "Runtime/Camera/Loops/PassSubmitter.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Lighting/LightSetup.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/Camera/Loops/RenderLoop.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/Scene/CustomPropertiesScope.h"
#include "Runtime/Camera/Scene/LODGroupManager.h"
#include "Runtime/Camera/Scene/VisibleNode.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/RenderTexture.h"
#include <cassert>

void DrawPlan::Reset(size_t objectCount, PassList::Loop loop, bool opaque) {
    objects.resize(objectCount);
    lights.Clear();
    passes.Reset(loop, opaque);
}

PassSubmitter::PassSubmitter(RenderLoop& loop, std::span<const RenderObjectData> objects, DrawPlan& plan)
    : m_Loop(loop),
      m_Objects(objects),
      m_Plan(plan),
      m_Device(GetGfxDevice()),
      m_Lightmaps(GetLightmapSettings()),
      m_Queue(loop.firstQueue) {}

void PassSubmitter::SetUpTarget(bool clear) {
    m_Device.SetViewMatrix(m_Loop.worldToCamera);
    RenderTexture::ApplySRGBWrite(m_Loop.camera.GetTargetTexture());
    if (clear) m_Loop.camera.Clear();
    GetRenderSettings().SetupAmbient();
}

void PassSubmitter::RestoreDevice() const {
    m_Device.SetSRGBWrite(false);
    m_Device.SetViewMatrix(m_Loop.worldToCamera);
}

// ---- camera renderables

void PassSubmitter::DrawRenderablesBelow(int endQueue) {
    if (m_Loop.skipCameraRenderables) return;
    const auto renderables = GetRenderManager().GetCameraRenderables();
    for (; m_NextRenderable < renderables.size(); ++m_NextRenderable) {
        const auto [queue, renderable] = renderables[m_NextRenderable];
        if (queue >= endQueue) break;
        if (queue < m_Loop.firstQueue) continue;
        renderable->RenderRenderable(*m_Loop.cullResults);
        // The renderable has activated a pass of its own, and may have set another view matrix.
        ForgetState();
        m_Device.SetViewMatrix(m_Loop.worldToCamera);
    }
}

void PassSubmitter::DrawRemainingRenderables() { DrawRenderablesBelow(m_Loop.endQueue); }

// ---- draws

PassSubmitter::DrawState PassSubmitter::GetState(const PassEntry& entry) const {
    const RenderObjectData& object = m_Objects[entry.objectIndex];
    const VisibleNode& node = *object.visibleNode;
    const BaseRenderer& renderer = *node.renderer;
    return {.material = object.material,
            .shader = object.shader,
            .lit = m_Plan.objects[entry.objectIndex],
            .rendererType = renderer.rendererType,
            .transformType = node.transformType,
            .passIndex = entry.passIndex,
            .lightmapIndex = object.lightmapIndex,
            .inverseScale = node.inverseScale,
            .lodFade = node.lodFade,
            .customPropertiesHash = renderer.customPropertiesHash,
            .lightmapTilingOffset = GetLightmapTilingOffset(object)};
}

bool PassSubmitter::IsCurrent(const DrawState& state) const {
    constexpr float kScaleTolerance = 1e-6f;
    constexpr float kLODFadeTolerance = 1 / 16.f; // one step of the dither pattern
    const DrawState& now = m_State;
    return state.material == now.material && state.shader == now.shader && state.passIndex == now.passIndex &&
           state.lit.subShaderIndex == now.lit.subShaderIndex && state.lit.receivesShadows == now.lit.receivesShadows &&
           state.rendererType == now.rendererType && state.transformType == now.transformType &&
           std::abs(state.inverseScale - now.inverseScale) < kScaleTolerance &&
           std::abs(state.lodFade - now.lodFade) < kLODFadeTolerance && state.lightmapIndex == now.lightmapIndex &&
           state.lightmapTilingOffset == now.lightmapTilingOffset &&
           state.customPropertiesHash == now.customPropertiesHash &&
           m_Plan.lights.AreLitAlike(state.lit.lights, now.lit.lights);
}

bool PassSubmitter::Begin(const PassEntry& entry, bool mayBatch) {
    m_Object = &m_Objects[entry.objectIndex];
    if (m_Object->queue > m_Queue) {
        m_Queue = m_Object->queue;
        Flush();
        DrawRenderablesBelow(m_Queue + 1);
    }
    const DrawState state = GetState(entry);
    const bool isNewState = !IsCurrent(state);
    if (isNewState || !mayBatch) Flush();
    if (isNewState) m_State = state;

    SetLODFadeKeyword(m_Device, state.lodFade, state.inverseScale);
    return isNewState;
}

void PassSubmitter::SetUpLightmap(bool alsoMatrix) const {
    SetupLightmapKeywordsAndTextures(m_Lightmaps, m_State.lightmapIndex, m_State.lightmapTilingOffset, alsoMatrix);
}

void PassSubmitter::SetUpFixedFunctionLighting() const {
    m_Device.SetWorldMatrix({});
    SetUpLightmap(true);
    SetupFixedFunctionLights(m_Plan.lights.GetVertexLights(m_Plan.lights[m_State.lit.lights]));
}

void PassSubmitter::ActivatePass() {
    assert(m_Object); // Begin comes first
    Material& material = *m_Object->material;
    const int subShaderIndex = m_State.lit.subShaderIndex;
    const CustomPropertiesScope scope(*m_Object->visibleNode->renderer, material, *m_Object->shader, subShaderIndex);
    m_Channels = material.SetPassWithShader(m_State.passIndex, m_Object->shader, subShaderIndex);
}

void PassSubmitter::Submit() {
    if (!m_Channels) return;
    const VisibleNode& node = *m_Object->visibleNode;
    m_Plan.batch.Add(*node.renderer, m_Object->subMeshIndex, *m_Channels, node.worldMatrix, node.transformType);
}

void PassSubmitter::DrawAtOnce() const {
    if (!m_Channels) return;
    const VisibleNode& node = *m_Object->visibleNode;
    m_Device.SetWorldMatrixAndType(node.worldMatrix, node.transformType);
    node.renderer->Render(m_Object->subMeshIndex, *m_Channels);
}
