/*
 * Gathers the renderers that cast into one light's map and draws them, possibly several times with
 * different subsets. Collect must come first: it fills the caster list and a pass list that refers
 * to it by index. The Assign methods then rewrite each caster's cascadeMask, and DrawShadowCasters
 * walks the sorted passes, skipping casters whose bit is clear and batching neighbours of equal
 * state.
 */
#include "Runtime/Camera/Shadows/ShadowCasters.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Scene/CustomPropertiesScope.h"
#include "Runtime/Camera/Scene/RendererScene.h"
#include "Runtime/Camera/Shadows/CasterCulling.h"
#include "Runtime/Camera/Shadows/ShadowCascades.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/Shaders/Material.h"

// ---- collecting

void ShadowCasters::Collect(const Light& light, const CameraShadowSetup& setup) {
    CullLightShadowCasters(light, setup, m_Nodes);
    // This comes before the passes are listed because scripts may change or remove renderers here;
    // the pendingRemoval test below then drops the removed ones.
    GetRendererScene().NotifyVisible(m_Nodes);
    CollectShadowCasterPasses(light, setup);
    std::ranges::sort(m_Passes, {}, &ShadowCasterPass::key); // the order is the same in every cascade and cube face
}

void ShadowCasters::CollectShadowCasterPasses(const Light& light, const CameraShadowSetup& setup) {
    m_Casters.clear();
    m_Passes.clear();
    m_Bounds = {};
    for (size_t kind = 0; kind < kNodeListCount; ++kind) {
        const SceneNodeList& list = setup.cullResults->sceneCullingParameters.nodeLists[kind];
        for (int index : m_Nodes[kind]) {
            const SceneNode& node = list.nodes[size_t(index)];
            const AABB& bounds = list.bounds[size_t(index)];
            // AddPasses stores the index that this renderer is about to get, so the push below
            // must directly follow a success. On failure no pass was added, and nothing refers to
            // the missing entry.
            if (node.pendingRemoval || !AddPasses(*node.renderer, setup)) continue;
            // The mask starts at 1, so a light that never assigns its casters, such as a spot
            // light, draws them all as cascade 0.
            m_Casters.push_back({node.renderer, bounds, 1});
            // A caster outside the receivers' planes is still drawn, but does not stretch the
            // bounds from which the cascades take their depth range.
            if (light.GetType() == kLightDirectional && IntersectAABBFrustum(bounds, setup.receiverPlanes))
                m_Bounds = MinMaxAABB::Combine(m_Bounds, MinMaxAABB(bounds));
        }
    }
}

// Adds one pass for each material slot that has a usable shadow-caster pass, and returns whether
// there was at least one.
bool ShadowCasters::AddPasses(BaseRenderer& renderer, const CameraShadowSetup& setup) {
    const ShaderReplacement& replacement = setup.cullResults->replacement;
    const size_t before = m_Passes.size();
    for (int slot = 0, count = renderer.GetMaterialCount(); slot < count; ++slot) {
        Material* material = renderer.GetMaterial(slot);
        Shader* ownShader = material ? material->GetShader() : nullptr;
        if (!ownShader) continue;
        Shader* shader = replacement.shader ? replacement.shader : ownShader;
        // With a replacement shader the sub-shader is the one that matches the material's own
        // shader. A negative index means that there is no match, and the slot casts nothing.
        const int subShaderIndex =
            replacement.shader ? replacement.FindSubShaderFor(*ownShader) : ownShader->GetActiveSubShaderIndex();
        if (subShaderIndex < 0 || !shader->GetShadowCasterPass(subShaderIndex)) continue;
        // A material's hash covers only the pass of its own shader.
        const uint32_t hash =
            replacement.shader ? uint32_t(material->GetInstanceID()) : material->GetShadowCasterHash();
        m_Passes.push_back({.key = ShadowSortKey(renderer, hash, setup.shadowWorldToClip),
                            .material = material,
                            .shader = shader,
                            .casterIndex = uint32_t(m_Casters.size()),
                            .subsetIndex = renderer.GetSubsetIndex(slot),
                            .subShaderIndex = subShaderIndex});
    }
    return m_Passes.size() > before;
}

// ---- cascade masks

/// Whether the box may overlap the cascade's sphere, as seen along the light.
static bool OverlapsSphere(const AABB& bounds, const Sphere& sphere, const Matrix4x4f& lightToWorld) {
    // The offset along the light's forward axis is left out, so a caster at whatever distance
    // towards the light can pass. The box counts as its enclosing sphere, which errs towards
    // drawing: an extent of (1, 2, 2) has magnitude 3, and with a sphere radius of 10 the reach is
    // 13, so an offset of (5, 12) just passes.
    const Vector3f offset = bounds.center - sphere.center;
    const float x = Dot(offset, lightToWorld.GetAxis(0)), y = Dot(offset, lightToWorld.GetAxis(1));
    const float reach = Magnitude(bounds.extent) + sphere.radius;
    return x * x + y * y <= reach * reach;
}

/// The planes that part a cascade from its neighbours. All casters have passed the others already.
static CasterPlanes BuildCascadePlanes(std::span<const ShadowCascadeInfo> cascades, size_t index, const Light& light,
                                       const CameraShadowSetup& setup) {
    // Of four cascades, the first keeps only its far plane, the last only its near plane, and the
    // two between keep both.
    unsigned skipMask = 1 << kPlaneLeft | 1 << kPlaneRight | 1 << kPlaneBottom | 1 << kPlaneTop;
    if (index == 0) skipMask |= 1 << kPlaneNear;
    if (index == cascades.size() - 1) skipMask |= 1 << kPlaneFar;
    const ReceiverFrustum slice = GetReceiverFrustum(setup, cascades[index].nearDistance, cascades[index].farDistance);
    return BuildShadowCasterPlanes(slice, true, light.GetForward(), skipMask);
}

void ShadowCasters::AssignCastersToCascades(std::span<const ShadowCascadeInfo> cascades, const Light& light,
                                            const CameraShadowSetup& setup) {
    // Collect left the masks at 1 and the bits below are only added, so they must be cleared
    // first. An invalid cascade then keeps its bit clear for every caster.
    for (ShadowCaster& caster : m_Casters) caster.cascadeMask = 0;
    for (size_t index = 0; index < cascades.size(); ++index) {
        if (!cascades[index].valid) continue;
        const CasterPlanes planes = BuildCascadePlanes(cascades, index, light, setup);
        for (ShadowCaster& caster : m_Casters) {
            if (setup.stableSphere &&
                !OverlapsSphere(caster.bounds, cascades[index].sphere, light.GetLightToWorldMatrix()))
                continue;
            if (IntersectAABBPlanes(caster.bounds, planes.Get())) caster.cascadeMask |= 1 << index;
        }
    }
}

void ShadowCasters::AssignCastersToVolume(std::span<const Plane> planes) {
    // The test's true becomes 1, which is the bit of cascade 0. The mask is replaced, not added
    // to, so each cube face starts afresh.
    for (ShadowCaster& caster : m_Casters) caster.cascadeMask = IntersectAABBPlanes(caster.bounds, planes);
}

// ---- drawing

void ShadowCasters::DrawShadowCasters(int cascadeIndex) {
    GfxDevice& device = GetGfxDevice();
    const Matrix4x4f world = device.GetWorldMatrix(), view = device.GetViewMatrix();
    device.SetInverseScale(1);

    const ShadowCasterPass* active = nullptr;
    uint32_t activePropertiesHash = 0;
    const VertexChannelBindings* channels = nullptr;
    for (const ShadowCasterPass& pass : m_Passes) {
        const ShadowCaster& caster = m_Casters[pass.casterIndex];
        if (!(caster.cascadeMask >> cascadeIndex & 1)) continue;
        BaseRenderer& renderer = *caster.renderer;
        ++device.GetLiveStats().shadowCasters;
        // Passes of equal state are neighbours after the sort. When the state or the custom
        // properties change, what is pending must be flushed before the new pass is set, or it
        // would be drawn with the wrong one.
        if (!active || pass.key.GetState() != active->key.GetState() ||
            renderer.customPropertiesHash != activePropertiesHash) {
            m_Batch.Flush();
            const CustomPropertiesScope scope(renderer, *pass.material, *pass.shader, pass.subShaderIndex);
            channels = pass.material->SetShadowCasterPassWithShader(pass.shader, pass.subShaderIndex);
            active = &pass;
            activePropertiesHash = renderer.customPropertiesHash;
        }
        // Without channels the pass could not be set; its casters are skipped until the next
        // change of state.
        if (channels) m_Batch.Add(renderer, pass.subsetIndex, *channels, renderer.worldMatrix, renderer.transformType);
    }
    m_Batch.Flush();

    device.SetViewMatrix(view);
    device.SetWorldMatrix(world);
}
