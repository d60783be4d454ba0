#include "Runtime/Camera/Loops/VertexLitLoop.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Loops/PassSubmitter.h"
#include "Runtime/Camera/Loops/RenderLoop.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/Shader.h"

static void PlanVertexLitObjects(const CullResults& results, std::span<const RenderObjectData> objects,
                                 DrawPlan& plan) {
    const LightmapSettings& lightmaps = GetLightmapSettings();
    const uint32_t passOptions = GetQualityPassOptions();
    for (uint32_t index = 0; index < objects.size(); ++index) {
        const RenderObjectData& object = objects[index];
        const VisibleNode& node = *object.visibleNode;
        const ShadeWork::RuntimeShader* shader = object.shader->GetRuntimeShader();
        if (!shader || node.renderer->isRemoved) continue;

        const bool hasLightmap = lightmaps.FindLightmapTextures(object.lightmapIndex);
        const int subShaderIndex =
            object.subShaderIndex >= 0 ? object.subShaderIndex : FindVertexLitSubShader(*shader, hasLightmap);
        if (subShaderIndex < 0) continue;

        const auto lights =
            plan.lights.SelectVertexLitLights(results.activeLights, results.GetObjectLights(node), node);
        plan.objects[index] = {lights, int16_t(subShaderIndex)};
        plan.passes.AddPasses(index, object, shader->GetSubShader(subShaderIndex),
                              PassFilter::ForVertexLit(passOptions, hasLightmap));
    }
    plan.passes.Sort();
}

static void RenderVertexLitObjects(RenderLoop& loop, std::span<const RenderObjectData> objects, DrawPlan& plan,
                                   bool clearFirst) {
    PassSubmitter submitter(loop, objects, plan);
    submitter.SetUpTarget(clearFirst);
    plan.passes.ForEach([&](const PassEntry& entry) {
        if (entry.isMultiPass && !objects[entry.objectIndex].staticBatchIndex) submitter.ForgetState();
        if (submitter.Begin(entry, true)) {
            submitter.SetUpFixedFunctionLighting();
            submitter.ActivatePass();
        }
        submitter.Submit();
    });
    submitter.Flush();
    submitter.RestoreDevice();
    submitter.DrawRemainingRenderables();
}

void RenderVertexLitLoop(RenderLoop& loop, std::span<const RenderObjectData> objects, bool opaque, bool clearFirst) {
    Scratch<DrawPlan> plan;
    plan->Reset(objects.size(), PassList::kVertexLitLoop, opaque);
    PlanVertexLitObjects(*loop.cullResults, objects, *plan);
    RenderVertexLitObjects(loop, objects, *plan, clearFirst);
}
