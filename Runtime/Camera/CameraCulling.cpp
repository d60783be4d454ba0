#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Scene/Culling.h"
#include "Runtime/Camera/Scene/LODGroupManager.h"
#include "Runtime/Camera/Scene/RendererScene.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Modules/ITerrainManager.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Shaders/Shader.h"

// A camera's part of culling: it describes its view, and CullScene does the rest.

bool Camera::AnnounceCull() {
    if (m_IsCulling) {
        ReportErrorAbout(GetInstanceID(), "Recursive culling with the same camera is not possible.");
        return false;
    }
    if (!IsValidToRender()) return false;
    SendMessageToGameObject(kOnPreCull());
    return !IsDestroyed() && IsActive() && IsEnabled();
}

void Camera::CustomCull(const CullRequest& request, CullResults& results) {
    m_IsCulling = true;
    if (ITerrainManager* terrains = GetITerrainManager(); terrains && GetCullingMask())
        terrains->RenderTerrainsForCamera(GetCullingMask());
    GetRendererScene().UpdateDirtyBounds();
    PrepareCullingParameters(request, results);
    if (Shader* shader = m_ReplacementShader) results.replacement = ShaderReplacement(shader, m_ReplacementTag.c_str());
    if (request.cullShadowCasters) PrepareCameraShadowSetup(*this, GetPosition(), results, results.shadowCullData);
    CullScene(results);
    results.isCulled = true;
    m_IsCulling = false;
}

static void SelectLODs(CullResults& results) {
    const LODGroupManager& groups = GetLODGroupManager();
    results.lodMasks.resize(groups.GetGroupCount());
    results.lodFades.resize(groups.GetGroupCount());
    groups.SelectLODs(results.sceneCullingParameters, results.lodMasks, results.lodFades);
    results.sceneCullingParameters.lodMasks = results.lodMasks;
}

void Camera::PrepareCullingParameters(const CullRequest& request, CullResults& results) {
    RendererScene& scene = GetRendererScene();
    SceneCullingParameters& parameters = results.sceneCullingParameters;
    CalculateCullingParameters(parameters);
    parameters.cullResults = &results;

    if (ITerrainManager* terrains = GetITerrainManager())
        terrains->CollectTreeMeshRenderers(results.terrainNodes, results.terrainBounds);
    parameters.nodeLists[kStaticNodes] = scene.GetStaticNodes();
    parameters.nodeLists[kDynamicNodes] = scene.GetDynamicNodes();
    parameters.nodeLists[kTerrainNodes] = {results.terrainNodes, results.terrainBounds};
    RefreshIntermediateNodeLists(parameters);

    parameters.occlusionQuery = request.useOcclusionCulling ? scene.PrepareOcclusionQuery() : nullptr;
    parameters.useOcclusion = parameters.occlusionQuery;
    parameters.useOcclusionForShadows = parameters.useOcclusionForLights = parameters.useOcclusion;

    parameters.cullLightsAndShadows = request.cullShadowCasters;
    parameters.renderPath = GetRenderingPath();
    parameters.excludeLightmappedCasters =
        parameters.renderPath == kRenderPathForward && !GetLightmapSettings().UseDualLightmapsInForward();
    parameters.needsObjectLights = parameters.renderPath != kRenderPathDeferred; // else CullScene decides
    SelectLODs(results);
}

/// These lists may move in memory whenever a callback asks for one more mesh to be drawn.
void Camera::RefreshIntermediateNodeLists(SceneCullingParameters& parameters) const {
    parameters.nodeLists[kSceneIntermediateNodes] = GetRendererScene().GetIntermediateRenderers().GetNodeList();
    parameters.nodeLists[kCameraIntermediateNodes] = m_IntermediateRenderers.GetNodeList();
}

float Camera::CalculateFrustumPlanes(std::span<Plane, 6> planes, const Matrix4x4f& worldToClip, float far) const {
    ExtractProjectionPlanes(worldToClip, planes);
    if (!m_ImplicitWorldToCamera) return planes[kPlaneFar].distance - far;

    // A far plane that is extracted from a matrix has lost most of its precision.
    const Matrix4x4f& view = GetWorldToCameraMatrix();
    const Vector3f forward = Normalize(-Vector3f{view.Get(2, 0), view.Get(2, 1), view.Get(2, 2)});
    const float origin = Dot(forward, GetPosition());
    planes[kPlaneNear] = {forward, -(origin + m_NearClip)};
    planes[kPlaneFar] = {-forward, origin + far};
    return origin;
}

void Camera::CalculateCullingParameters(SceneCullingParameters& parameters) const {
    parameters.worldToClipMatrix = GetWorldToClipMatrix();
    parameters.cullingPlaneCount = kFrustumPlaneCount;
    const auto planes = std::span(parameters.cullingPlanes).first<kFrustumPlaneCount>();
    SetupCullingCamera(parameters, CalculateFrustumPlanes(planes, parameters.worldToClipMatrix, m_FarClip));
}

void Camera::SetupCullingCamera(SceneCullingParameters& parameters, float farPlaneOrigin) const {
    parameters.cameraPosition = parameters.lodCameraPosition = GetPosition();
    parameters.fieldOfView = m_FieldOfView;
    parameters.orthographicSize = m_OrthographicSize;
    parameters.cameraPixelHeight = FloatToInt(GetPixelRect().height);
    parameters.isOrthographic = m_Orthographic;
    parameters.cullingMask = GetCullingMask();
    parameters.layerCullMode = m_LayerCullSpherical ? kLayerCullSpherical : kLayerCullPlanar;
    for (int layer = 0; layer < kLayerCount; ++layer) {
        const float distance = m_LayerCullDistances[layer];
        parameters.layerCullDistances[layer] =
            m_LayerCullSpherical ? distance : farPlaneOrigin + (distance != 0 ? distance : m_FarClip);
    }
}
