#include "Runtime/Camera/Occlusion/OcclusionCamera.h"
#include "Runtime/Camera/Scene/SceneCullingParameters.h"
#include "Runtime/Math/Geometry/FrustumGeometry.h"

bool SetupOcclusionCamera(const SceneCullingParameters& parameters, Occlusion::Camera& camera) {
    Matrix4x4f clipToWorld;
    if (!Matrix4x4f::Invert(parameters.worldToClipMatrix, clipToWorld)) return false;
    std::ranges::copy(parameters.worldToClipMatrix.m, camera.worldToClip.begin());
    static_assert(SceneCullingParameters::kMaxCullingPlanes <= Occlusion::Camera::kMaxPlanes);
    for (const Plane& plane : parameters.GetCullingPlanes())
        camera.planes[size_t(camera.planeCount++)] = {ToOcclusionPoint(plane.normal), plane.distance};

    // The eye, where all rays meet, need not be at the camera's transform if a script has set the projection.
    const Vector4f apex = clipToWorld.Transform({0, 0, 1, 0});
    camera.position = ToOcclusionPoint(camera.IsOrthographic() ? parameters.cameraPosition
                                                               : Vector3f{apex.x, apex.y, apex.z} / apex.w);
    camera.nearBounds = {camera.position, camera.position};
    const FrustumPoints corners = GetFrustumPoints(clipToWorld);
    for (const Vector3f& corner : std::span(corners).first(4)) camera.nearBounds.Add(ToOcclusionPoint(corner));
    return true;
}
