#include "Runtime/Camera/Scene/Culling.h"
#include "Runtime/Camera/Lighting/LightCulling.h"
#include "Runtime/Camera/Lighting/ObjectLights.h"
#include "Runtime/Camera/Loops/RenderObjectData.h"
#include "Runtime/Camera/Occlusion/OcclusionCulling.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Camera/Scene/RendererScene.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"

namespace {
/// Four planes side by side, to test a box against all of them at once.
class FourPlanes {
public:
    explicit FourPlanes(std::span<const Plane> planes) { // missing planes exclude nothing
        for (int i = 0; i < int(std::min<size_t>(planes.size(), 4)); ++i) {
            const Plane& plane = planes[size_t(i)];
            for (int axis = 0; axis < 3; ++axis) {
                m_Normal[axis][i] = plane.normal[axis];
                m_AbsNormal[axis][i] = std::abs(plane.normal[axis]);
            }
            m_Distance[i] = plane.distance;
        }
    }

    bool Excludes(const AABB& box) const {
        const auto distance = m_Normal[0] * box.center.x + m_Normal[1] * box.center.y + m_Normal[2] * box.center.z;
        const auto radius =
            m_AbsNormal[0] * box.extent.x + m_AbsNormal[1] * box.extent.y + m_AbsNormal[2] * box.extent.z;
        const auto behind = std::bit_cast<std::array<uint64_t, 2>>(distance + m_Distance + radius < 0);
        return behind[0] | behind[1];
    }

private:
    Simd::Float4 m_Normal[3] = {}, m_AbsNormal[3] = {}, m_Distance = {};
};

/// Transparent queues are drawn forward, whatever passes their shaders have.
bool IsDrawnDeferred(const Material* material) {
    if (!material) material = Material::GetDefaultMaterial();
    const Shader* shader = material->GetShader();
    const ShadeWork::RuntimeShader* runtime = shader ? shader->GetRuntimeShader() : nullptr;
    if (!runtime || runtime->pathSubShader[ShadeWork::kShaderPathPrePass] < 0) return false;
    const int customQueue = material->GetCustomRenderQueue();
    return (customQueue >= 0 ? customQueue : runtime->queue) <= kLastOpaqueQueue;
}

/// Marks the renderers that a deferred camera has to draw forward. Returns whether there is any.
bool MarkForwardRenderers(std::span<const VisibleNode> nodes) {
    bool any = false;
    for (const VisibleNode& node : nodes) {
        BaseRenderer& renderer = *node.renderer;
        renderer.forwardInDeferred = false;
        for (int i = 0, count = renderer.GetMaterialCount(); i < count && !renderer.forwardInDeferred; ++i)
            renderer.forwardInDeferred = !IsDrawnDeferred(renderer.GetMaterial(i));
        any |= renderer.forwardInDeferred;
    }
    return any;
}

void CollectVisibleNodes(CullResults& results, TempVector<Renderer*>& wantWillRenderObject) {
    for (int list = 0; list < kNodeListCount; ++list)
        for (int index : results.visibleIndices[size_t(list)]) {
            const SceneNode& node = results.sceneCullingParameters.nodeLists[list].nodes[size_t(index)];
            results.visibleNodes.push_back({node.renderer->GetTransformInfo(), node.renderer});
            if (node.wantsWillRenderObject) wantWillRenderObject.push_back(static_cast<Renderer*>(node.renderer));
        }
}

void CullLightsAndShadows(CullResults& results) {
    SceneCullingParameters& parameters = results.sceneCullingParameters;
    CullLights(parameters, results.shadowCullData, results.activeLights);
    if (parameters.renderPath == kRenderPathDeferred)
        parameters.needsObjectLights = MarkForwardRenderers(results.visibleNodes);
    if (parameters.needsObjectLights) CollectObjectLights(results);
    CollectShadowedLights(results);
}
} // namespace

void CullScene(CullResults& results) {
    if (results.sceneCullingParameters.useOcclusion)
        CullSceneWithOcclusion(results);
    else
        CullSceneFrustum(results.sceneCullingParameters, results.visibleIndices);
    TempVector<Renderer*> wantWillRenderObject;
    CollectVisibleNodes(results, wantWillRenderObject);
    if (results.sceneCullingParameters.cullLightsAndShadows) CullLightsAndShadows(results);

    RendererScene& scene = GetRendererScene();
    const RendererScene::ChangeLock lock(scene);
    const bool anyAppeared = scene.NotifyVisible(results.visibleIndices);
    for (Renderer* renderer : wantWillRenderObject)
        if (!renderer->isRemoved) renderer->SendMessageToGameObject(kOnWillRenderObject());

    // What those scripts moved is drawn where it is now.
    if (!anyAppeared && wantWillRenderObject.empty()) return;
    for (VisibleNode& node : results.visibleNodes)
        if (!node.renderer->isRemoved) static_cast<TransformInfo&>(node) = node.renderer->GetTransformInfo();
}

void CullSceneFrustum(const SceneCullingParameters& parameters, IndexLists& visible) {
    const std::span<const Plane> planes = parameters.GetCullingPlanes();
    auto groupAt = [&](size_t first) { return FourPlanes(planes.subspan(std::min(first, planes.size()))); };
    static_assert(SceneCullingParameters::kMaxCullingPlanes <= 12);
    const FourPlanes sides = groupAt(0), second = groupAt(4), third = groupAt(8);
    const bool hasThird = planes.size() > 8;

    for (int list = 0; list < kNodeListCount; ++list) {
        const auto [nodes, bounds] = parameters.nodeLists[list];
        IndexList& indices = visible[size_t(list)];
        indices.clear();
        for (size_t i = 0; i < bounds.size(); ++i) {
            if (sides.Excludes(bounds[i]) || second.Excludes(bounds[i])) continue;
            if (hasThird && third.Excludes(bounds[i])) continue;
            if (IsNodeVisible(nodes[i], bounds[i], parameters)) indices.push_back(int(i));
        }
    }
}

bool IsNodeVisible(const SceneNode& node, const AABB& bounds, const SceneCullingParameters& parameters) {
    const unsigned layer = unsigned(node.layer) % kLayerCount;
    if (!(parameters.cullingMask >> layer & 1) || !node.renderer || node.pendingRemoval) return false;
    if (node.lodMask) { // a group that was added during the cull has no mask yet
        const size_t group = size_t(node.lodGroupIndex);
        if (group >= parameters.lodMasks.size() || !(parameters.lodMasks[group] & node.lodMask)) return false;
    }
    const float distance = parameters.layerCullDistances[layer];
    if (parameters.layerCullMode == kLayerCullSpherical)
        return distance == 0 || SqrMagnitude(bounds.center - parameters.cameraPosition) <= distance * distance;
    if (parameters.layerCullMode == kLayerCullPlanar) {
        const Plane far = {parameters.cullingPlanes[kPlaneFar].normal, distance};
        return IntersectAABBPlanes(bounds, {&far, 1});
    }
    return true;
}

void FilterVisibleNodes(IndexList& indices, const SceneNodeList& list, const SceneCullingParameters& parameters) {
    std::erase_if(indices, [&](int index) {
        return !IsNodeVisible(list.nodes[size_t(index)], list.bounds[size_t(index)], parameters);
    });
}
