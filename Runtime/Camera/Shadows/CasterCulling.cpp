#include "Runtime/Camera/Shadows/CasterCulling.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Lighting/ObjectLights.h"
#include "Runtime/Camera/Occlusion/OcclusionCulling.h"
#include "Runtime/Camera/Scene/BaseRenderer.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Scene/Culling.h"
#include "Runtime/Math/Geometry/Intersection.h"

namespace {
bool IsWithinLayerCullDistance(const CameraShadowSetup& setup, int layer, const AABB& bounds) {
    const float distance = setup.layerCullDistances[size_t(layer & (kLayerCount - 1))];
    if (distance == 0) return true;
    if (setup.layerCullSpherical) return SqrMagnitude(bounds.center - setup.cameraPosition) <= distance * distance;
    const Plane limit = {setup.receiverPlanes[kPlaneFar].normal, setup.farPlaneOrigin + distance};
    return IntersectAABBPlanes(bounds, {&limit, 1});
}

bool CasterPassesLightFilter(const Light& light, const CameraShadowSetup& setup, const SceneNode& node,
                             const AABB& bounds) {
    const bool excludeLightmapped = setup.cullResults->sceneCullingParameters.excludeLightmappedCasters &&
                                    light.GetLightmapMode() != kLightmappingRealtimeOnly;
    if (!node.renderer->castShadows || (excludeLightmapped && node.renderer->HasLightmapIndex())) return false;
    return IsWithinLayerCullDistance(setup, node.layer, bounds);
}

template <class IsLit>
void FilterCasters(const Light& light, const CameraShadowSetup& setup, IndexLists& casters, IsLit isLit) {
    for (size_t kind = 0; kind < kNodeListCount; ++kind) {
        const SceneNodeList& list = setup.cullResults->sceneCullingParameters.nodeLists[kind];
        std::erase_if(casters[kind], [&](int index) {
            const SceneNode& node = list.nodes[size_t(index)];
            const AABB& bounds = list.bounds[size_t(index)];
            return !CasterPassesLightFilter(light, setup, node, bounds) || !isLit(*node.renderer, bounds);
        });
    }
}

SceneCullingParameters MakeCasterCullingParameters(const Light& light, const CameraShadowSetup& setup) {
    const bool isDirectional = light.GetType() == kLightDirectional;
    const CasterPlanes planes =
        BuildShadowCasterPlanes(GetReceiverFrustum(setup, setup.projectionNear, setup.shadowDistance), isDirectional,
                                isDirectional ? light.GetForward() : light.GetWorldPosition());
    static_assert(CasterPlanes::kCapacity <= SceneCullingParameters::kMaxCullingPlanes);

    SceneCullingParameters parameters = setup.cullResults->sceneCullingParameters;
    std::ranges::copy(planes.Get(), parameters.cullingPlanes);
    parameters.cullingPlaneCount = int(planes.count);
    parameters.cullingMask &= light.GetCullingMask();
    parameters.layerCullMode = kLayerCullNone; // planar distances need the far plane, which is not among these planes
    parameters.lightDirection = light.GetForward();
    return parameters;
}
} // namespace

ReceiverFrustum GetReceiverFrustum(const CameraShadowSetup& setup, float nearDistance, float farDistance) {
    auto toFraction = [&](float distance) {
        return (distance - setup.projectionNear) / (setup.projectionFar - setup.projectionNear);
    };
    ReceiverFrustum frustum = {
        setup.receiverPlanes,
        GetFrustumSlicePoints(GetFrustumPoints(setup.clipToWorld), toFraction(nearDistance), toFraction(farDistance))};
    frustum.planes[kPlaneNear].distance -= nearDistance - setup.projectionNear;
    frustum.planes[kPlaneFar].distance += farDistance - setup.shadowDistance;
    return frustum;
}

void CullLightShadowCasters(const Light& light, const CameraShadowSetup& setup, IndexLists& casters) {
    const SceneCullingParameters parameters = MakeCasterCullingParameters(light, setup);
    if (light.GetType() == kLightDirectional && parameters.useOcclusionForShadows)
        CullShadowCastersWithOcclusion(parameters, casters);
    else
        CullSceneFrustum(parameters, casters);

    if (light.GetType() == kLightPoint) {
        const Sphere range = {light.GetWorldPosition(), light.GetRange()};
        FilterCasters(light, setup, casters,
                      [&](BaseRenderer&, const AABB& bounds) { return IntersectAABBSphere(bounds, range); });
    } else if (light.GetType() == kLightSpot) {
        constexpr float kNear = 1e-4f;
        const Vector3f apex = light.GetWorldPosition(); // the planes are relative to it, to be exact in a wide world
        Matrix4x4f apexToClip = light.GetSpotViewMatrix();
        apexToClip.Translate(apex);
        apexToClip = light.GetSpotProjectionMatrix(kNear) * apexToClip;
        Plane cone[kFrustumPlaneCount];
        ExtractProjectionPlanes(apexToClip, cone);
        FilterCasters(light, setup, casters, [&](BaseRenderer& renderer, const AABB& bounds) {
            return IntersectAABBFrustum(AABB{bounds.center - apex, bounds.extent}, cone) &&
                   IsLocalBoxInCone(renderer.GetTransformInfo(), light, kNear);
        });
    } else
        FilterCasters(light, setup, casters, [](BaseRenderer&, const AABB&) { return true; });
}
