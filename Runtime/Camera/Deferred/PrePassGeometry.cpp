/*
 * Draws the opaque objects for deferred lighting: the base pass lays down normals, depth and
 * stencil bits, the depth pass repeats the depths into a separate texture, and the final pass
 * shades the objects with the light buffer. All three walk the context's sorted list and hand
 * objects to a PrePassBatcher, which activates shader passes and joins neighbours that may share
 * one. The base pass comes first, as it also collects the receiver bounds and the fallback
 * objects. A batcher draws late, so state that a batch depends on may change only after EndBatch.
 */
#include "Runtime/Camera/Deferred/PrePassGeometry.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Effects/Clear.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Lighting/Probes/LightProbes.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/Camera/Loops/Scratch.h"
#include "Runtime/Camera/Scene/BatchRenderer.h"
#include "Runtime/Camera/Scene/CustomPropertiesScope.h"
#include "Runtime/Camera/Scene/LODGroupManager.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Camera/Scene/VisibleNode.h"
#include "Runtime/Camera/Shadows/CameraShadowSetup.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/ShaderKeywords.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Textures/BuiltinTextures.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Runtime/Textures/Texture2D.h"

using ShadeWork::LightMode;

static constinit StaticPropertyName s_LightBuffer("_LightBuffer");

namespace {
int GetShadersPrePassSubShader(const RenderObjectData& object) {
    return object.shader->GetRuntimeShader()->pathSubShader[ShadeWork::kShaderPathPrePass];
}
int GetPrePassSubShader(const RenderObjectData& object) {
    return object.subShaderIndex >= 0 ? object.subShaderIndex : GetShadersPrePassSubShader(object);
}

/// Draws objects with their passes of one light mode. Only statically batched neighbours in the same state share one
/// activation of a pass.
class PrePassBatcher {
public:
    static constexpr float kTolerance = 1e-6f;
    PrePassBatcher(LightMode lightMode, float lodFadeTolerance)
        : m_LightMode(lightMode),
          m_LODFadeTolerance(lodFadeTolerance) {}
    // Objects still waiting are drawn here, so a batcher must go out of scope while its render
    // target is still active.
    ~PrePassBatcher() { m_Memory->batch.Flush(); }

    /// setUp runs before each activation. key: what else of the device's state must be the same in a batch.
    template <class SetUp> void Draw(const RenderObjectData& object, int subShaderIndex, int key, SetUp setUp) {
        const VisibleNode& node = *object.visibleNode;
        if (!JoinsBatch(object, subShaderIndex, key)) {
            EndBatch();
            m_First = &object;
            m_SubShaderIndex = subShaderIndex;
            m_Key = key;
        }
        SetLODFadeKeyword(GetGfxDevice(), node.lodFade, node.inverseScale);
        const CustomPropertiesScope scope(*node.renderer, *object.material, *object.shader, subShaderIndex);

        const ShadeWork::SubShader& subShader = object.shader->GetRuntimeShader()->GetSubShader(subShaderIndex);
        for (int pass = 0; pass < subShader.passCount; ++pass) {
            if (subShader.GetPass(pass).lightMode != m_LightMode) continue;
            // A sub-shader with two passes of this mode switches passes within each object, so
            // nothing is joined there: for two objects, passes 0 and 2 run as 0, 2, 0, 2.
            if (pass != m_Pass) {
                EndBatch();
                m_Pass = pass;
                // Has to come before the pass is activated, so that the keywords and constants it
                // sets are in force by then.
                setUp();
                m_Channels = object.material->SetPassWithShader(pass, object.shader, subShaderIndex);
            }
            if (m_Channels)
                m_Memory->batch.Add(*node.renderer, object.subMeshIndex, *m_Channels, node.worldMatrix,
                                    node.transformType);
        }
    }

    // m_First stays, so the next object may still count as joining, but without an active pass it
    // gets a new activation and a new setUp. RenderPrePassFinal relies on this for probe light.
    void EndBatch() {
        m_Memory->batch.Flush();
        m_Pass = kNoPass;
    }

private:
    // Compares with the batch's first object, not the previous one, so that small differences
    // can't add up: with a tolerance of 1/16, fades of 0.50 and 0.55 join, but 0.60 starts a new
    // batch. The static batch indices have to be nonzero, not equal.
    bool JoinsBatch(const RenderObjectData& object, int subShaderIndex, int key) const {
        if (!m_First || !object.staticBatchIndex || !m_First->staticBatchIndex) return false;
        const VisibleNode &node = *object.visibleNode, &first = *m_First->visibleNode;
        return object.material == m_First->material && object.shader == m_First->shader &&
               subShaderIndex == m_SubShaderIndex && key == m_Key && node.transformType == first.transformType &&
               std::abs(node.inverseScale - first.inverseScale) <= kTolerance &&
               std::abs(node.lodFade - first.lodFade) <= m_LODFadeTolerance &&
               node.renderer->customPropertiesHash == first.renderer->customPropertiesHash;
    }

    struct Memory : ScratchMemory {
        BatchRenderer batch;
    };
    static constexpr int kNoPass = -1;

    const LightMode m_LightMode;
    const float m_LODFadeTolerance;
    Scratch<Memory> m_Memory;
    const RenderObjectData* m_First = nullptr; // first object of the batch
    int m_SubShaderIndex = 0, m_Key = 0, m_Pass = kNoPass;
    const VertexChannelBindings* m_Channels = nullptr;
};

// Projects the half extents of the world box onto the view axis and tests the box's nearest depth.
// At depth 50 with a projected extent of 8, that is 42, which lies beyond a shadow distance of 40.
bool IsBeyondShadowDistance(const RenderLoop& loop, const RenderObjectData& object) {
    const Vector3f& extent = object.visibleNode->worldAABB.extent;
    const Matrix4x4f& view = loop.worldToCamera;
    const float depthExtent =
        std::abs(view.Get(2, 0)) * extent.x + std::abs(view.Get(2, 1)) * extent.y + std::abs(view.Get(2, 2)) * extent.z;
    return object.viewDepth - depthExtent > loop.cameraShadowSetup->shadowDistance;
}
} // namespace

void RenderPrePassBase(PrePassContext& context, RenderTexture& normals, RenderObjectList& fallback) {
    using namespace PrePassStencil;
    constexpr float kLODFadeTolerance = 1 / 16.f; // one step of the dither pattern
    GfxDevice& device = GetGfxDevice();
    device.SetNormalizationBackface(kNormalsKeep, false);
    // Where an object passes the depth test, its reference replaces the bits of what was drawn
    // there before, so the stencil describes the nearest surface. The inside bit is kept out of
    // the write mask because it belongs to the lights.
    const DeviceStencilState* stencil = device.CreateStencilState(MakeStencilState(
        CompareFunction::Always, 0xFF, ~kInsideLightVolume, StencilOp::Replace, StencilOp::Keep, StencilOp::Keep));

    // A camera that clears nothing draws over the depth it finds, which then has to be restored
    // and left uncleared.
    const bool keepsDepth = context.camera.GetClearFlags() == Camera::kClearNothing;
    uint32_t flags = RenderTexture::kDontRestoreColor;
    if (!keepsDepth) flags |= RenderTexture::kDontRestoreDepth;
    ActivateWithDepthOf(normals, context.target, flags);
    GraphicsHelper::Clear(keepsDepth ? kClearColor : kClearAll, {0, 0, 0, 0}, 1, 0);
    device.SetViewMatrix(context.loop.worldToCamera);

    const bool probesAreBakedLight = GetLightProbes() && !GetLightmapSettings().HasDualLightmaps();
    PrePassBatcher batcher(ShadeWork::kLightModePrePassBase, kLODFadeTolerance);
    for (const RenderObjectData& object : context.objects) {
        BaseRenderer& renderer = *object.visibleNode->renderer;
        const bool isBeyond = IsBeyondShadowDistance(context.loop, object);
        // Done before the sub-shader is looked up, so that objects left to the forward loop count
        // as shadow receivers too.
        if (!isBeyond && renderer.receiveShadows)
            context.receiverBounds =
                MinMaxAABB::Combine(context.receiverBounds, MinMaxAABB(object.visibleNode->worldAABB));
        const int subShaderIndex = GetPrePassSubShader(object);
        if (subShaderIndex < 0) {
            fallback.push_back(object);
            continue;
        }
        const bool hasBakedLight = renderer.IsLightmapped() || (probesAreBakedLight && AsLightProbeUser(renderer));
        // LightPass::DrawLight tests these bits. An object without baked light, within the shadow
        // distance and on a layer without a bit gets kDrawn | kWithoutBakedLight. The value is
        // also the batch key, as one activation has one stencil reference.
        const int reference = kDrawn | (hasBakedLight ? 0 : kWithoutBakedLight) |
                              (isBeyond ? kBeyondShadowDistance : 0) |
                              context.layerBits.bitOfLayer[size_t(renderer.GetLayer() & (kLayerCount - 1))];
        // The stencil state is set before the pass is activated, and lasts because RenderPrePass
        // has switched the shaders' own stencil off.
        batcher.Draw(object, subShaderIndex, reference, [&] { device.SetStencilState(stencil, reference); });
    }
}

void RenderPrePassDepth(const PrePassContext& context, RenderTexture& depth) {
    RenderTexture::SetActive(&depth);
    GraphicsHelper::Clear(kClearAll, {0, 0, 0, 0}, 1, 0);
    GetGfxDevice().SetViewMatrix(context.loop.worldToCamera);
    PrePassBatcher batcher(ShadeWork::kLightModePrePassBase, 0);
    for (const RenderObjectData& object : context.objects)
        if (const int subShaderIndex = GetShadersPrePassSubShader(object); subShaderIndex >= 0) {
            batcher.Draw(object, subShaderIndex, 0, [] {});
            batcher.EndBatch();
        }
}

static void SetUpAmbientAndProbeLight(const VisibleNode& node, const ProbeMesh* probes) {
    SphericalHarmonics light;
    if (Renderer* user = probes ? AsLightProbeUser(*node.renderer) : nullptr)
        light = InterpolateLightProbes(*probes, user->GetLightProbeAnchorPosition(node.worldAABB.center),
                                       user->lightProbeTetrahedronHint);
    const ColorRGBAf ambient = GetRenderSettings().GetAmbientLightInActiveColorSpace();
    light.AddAmbientLight({ambient.r, ambient.g, ambient.b});
    SetSHShaderConstants(light, GetGfxDevice().GetBuiltinParamValues());
}

void RenderPrePassFinal(const PrePassContext& context, RenderTexture* lightBuffer) {
    GfxDevice& device = GetGfxDevice();
    const bool isHDR = context.camera.GetUsesHDR();
    device.SetNormalizationBackface(kNormalsKeep, false);
    RenderTexture::SetActive(&context.target);
    if (isHDR)
        device.SetSRGBWrite(false);
    else
        RenderTexture::ApplySRGBWrite(&context.target);
    context.camera.Clear(true);
    device.SetViewMatrix(context.loop.worldToCamera);

    // The absence of light is black in HDR and white otherwise, matching the colour with which
    // LightPass clears the light buffer.
    Texture* const noLight = isHDR ? GetBlackTexture() : GetWhiteTexture();
    ShadeWork::GetGlobalPropertySheet().SetTexture(s_LightBuffer, lightBuffer ? lightBuffer : noLight);
    gShaderKeywords.Set(ShaderKeyword::kHDRLightPrePassOn, isHDR);

    const ProbeMesh* probes = GetLightProbes();
    PrePassBatcher batcher(ShadeWork::kLightModePrePassFinal, PrePassBatcher::kTolerance);
    for (const RenderObjectData& object : context.objects) {
        // Scripts may have run during the lighting and removed objects since the base pass, so
        // this is asked before the node is used.
        const int subShaderIndex = IsStillThere(object) ? GetPrePassSubShader(object) : -1;
        if (subShaderIndex < 0) continue;
        const VisibleNode& node = *object.visibleNode;
        const bool hasProbeLight = probes && !node.renderer->IsLightmapped() && AsLightProbeUser(*node.renderer);
        if (hasProbeLight) batcher.EndBatch(); // probe light differs from object to object
        // The low bit of the key keeps an object without probe light from joining a batch that has
        // it: with lightmap index 3, the keys are 7 with probe light and 6 without.
        batcher.Draw(object, subShaderIndex, object.lightmapIndex << 1 | hasProbeLight, [&] {
            SetupLightmapKeywordsAndTextures(GetLightmapSettings(), object.lightmapIndex,
                                             GetLightmapTilingOffset(object), false);
            SetUpAmbientAndProbeLight(node, probes);
        });
    }
    // The last batch must be drawn before the sRGB setting changes; the destructor would come too
    // late.
    batcher.EndBatch();
    device.SetSRGBWrite(false);
}
