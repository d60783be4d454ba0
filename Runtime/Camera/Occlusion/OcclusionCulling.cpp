#include "Runtime/Camera/Occlusion/OcclusionCulling.h"
#include "Platform/Occlusion/Query.h"
#include "Platform/Occlusion/ShadowCuller.h"
#include "Runtime/Camera/Occlusion/OcclusionCamera.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Scene/Culling.h"
#include "Runtime/Math/Geometry/Sphere.h"

void CullSceneWithOcclusion(CullResults& results) {
    SceneCullingParameters& parameters = results.sceneCullingParameters;
    if (!results.occlusionVisibility) results.occlusionVisibility = std::make_unique<Occlusion::Visibility>();
    Occlusion::Visibility& visibility = *results.occlusionVisibility;
    Occlusion::Camera camera;
    if (!SetupOcclusionCamera(parameters, camera) ||
        !parameters.occlusionQuery->QueryPortalVisibility(camera, visibility)) {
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
                if (visibility.IsBoxVisible(ToOcclusionBox(nodes.bounds[i]))) indices.push_back(int(i));
        FilterVisibleNodes(indices, nodes, parameters);
    }
}

void CullShadowCastersWithOcclusion(const SceneCullingParameters& parameters, IndexLists& casters) {
    TempVector<Occlusion::Box> receivers;
    receivers.reserve(parameters.cullResults->visibleNodes.size());
    for (const VisibleNode& node : parameters.cullResults->visibleNodes)
        receivers.push_back(ToOcclusionBox(node.worldAABB));
    const Occlusion::ShadowCuller culler(ToOcclusionPoint(parameters.lightDirection), receivers);

    CullSceneFrustum(parameters, casters);
    for (int list = 0; list < kNodeListCount; ++list)
        std::erase_if(casters[size_t(list)], [&](int index) {
            return !culler.CanShadowReceivers(ToOcclusionBox(parameters.nodeLists[list].bounds[size_t(index)]));
        });
}

bool IsLightVisibleWithOcclusion(const SceneCullingParameters& parameters, const Sphere& bounds) {
    return parameters.cullResults->occlusionVisibility->IsSphereVisible(ToOcclusionPoint(bounds.center), bounds.radius);
}
