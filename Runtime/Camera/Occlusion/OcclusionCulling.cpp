#include "Runtime/Camera/Occlusion/OcclusionCulling.h"
#include "Platform/Occlusion/Query.h"
#include "Platform/Occlusion/ShadowCuller.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Scene/Culling.h"
#include "Runtime/Math/FrustumGeometry.h"

static Occlusion::Point ToPoint(const Vector3f& v) { return {v.x, v.y, v.z}; }
static Occlusion::Box ToBox(const AABB& box) { return {ToPoint(box.GetMin()), ToPoint(box.GetMax())}; }

/// False for a matrix that is no view.
static bool SetupOcclusionCamera(const SceneCullingParameters& parameters, Occlusion::Camera& camera) {
    Matrix4x4f clipToWorld;
    if (!Matrix4x4f::Invert(parameters.worldToClipMatrix, clipToWorld)) return false;
    std::ranges::copy(parameters.worldToClipMatrix.m, camera.worldToClip.begin());
    static_assert(SceneCullingParameters::kMaxCullingPlanes <= Occlusion::Camera::kMaxPlanes);
    for (const Plane& plane : parameters.GetCullingPlanes())
        camera.planes[size_t(camera.planeCount++)] = {ToPoint(plane.normal), plane.distance};

    // Where all rays meet. Taken from the matrix, since a view that was set need not start at the camera's transform.
    const Vector4f apex = clipToWorld.Transform({0, 0, 1, 0});
    camera.position = ToPoint(camera.IsOrthographic() ? parameters.cameraPosition : Vector3f{apex.x, apex.y, apex.z} / apex.w);
    camera.nearBounds = {camera.position, camera.position};
    const FrustumPoints corners = GetFrustumPoints(clipToWorld);
    for (const Vector3f& corner : std::span(corners).first(4)) camera.nearBounds.Add(ToPoint(corner));
    return true;
}

void CullSceneWithOcclusion(CullResults& results) {
    SceneCullingParameters& parameters = results.sceneCullingParameters;
    if (!results.occlusionVisibility) results.occlusionVisibility = std::make_unique<Occlusion::Visibility>();
    Occlusion::Visibility& visibility = *results.occlusionVisibility;
    Occlusion::Camera camera;
    if (!SetupOcclusionCamera(parameters, camera) || !parameters.occlusionQuery->QueryPortalVisibility(camera, visibility)) {
        parameters.useOcclusion = parameters.useOcclusionForShadows = parameters.useOcclusionForLights = false;
        CullSceneFrustum(parameters, results.visibleIndices);
        return;
    }

    for (int list = 0; list < kNodeListCount; ++list) {
        IndexList& indices = results.visibleIndices[size_t(list)];
        const SceneNodeList& nodes = parameters.nodeLists[list];
        indices.clear();
        if (list == kStaticNodes)
            indices.assign(visibility.objects.begin(), visibility.objects.end());
        else
            for (size_t i = 0; i < nodes.bounds.size(); ++i)
                if (visibility.IsBoxVisible(ToBox(nodes.bounds[i]))) indices.push_back(int(i));
        FilterVisibleNodes(indices, nodes, parameters);
    }
}

void CullShadowCastersWithOcclusion(const SceneCullingParameters& parameters, IndexLists& casters) {
    TempVector<Occlusion::Box> receivers;
    receivers.reserve(parameters.cullResults->visibleNodes.size());
    for (const VisibleNode& node : parameters.cullResults->visibleNodes) receivers.push_back(ToBox(node.worldAABB));
    const Occlusion::ShadowCuller culler(ToPoint(parameters.lightDirection), receivers);

    CullSceneFrustum(parameters, casters);
    for (int list = 0; list < kNodeListCount; ++list)
        std::erase_if(casters[size_t(list)], [&](int index) {
            return !culler.CanShadowReceivers(ToBox(parameters.nodeLists[list].bounds[size_t(index)]));
        });
}

bool IsLightVisibleWithOcclusion(const SceneCullingParameters& parameters, const Sphere& bounds) {
    return parameters.cullResults->occlusionVisibility->IsSphereVisible(ToPoint(bounds.center), bounds.radius);
}
