#include "Runtime/Camera/Shadows/CameraShadowSetup.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Scene/SceneCullingParameters.h"
#include "Runtime/Camera/Shadows/ShadowKeywords.h"
#include "Runtime/Math/Direction.h"
#include "Runtime/Math/Geometry/FrustumGeometry.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/Settings/QualitySettings.h"

static float GetShadowDistance(const Camera& camera) {
    return std::min(camera.GetFar(), GetQualitySettings().GetCurrentShadowDistance());
}

static Vector3f GetViewDirection(const Camera& camera) {
    return GetDirectionOr(-camera.GetCameraToWorldMatrix().GetAxis(2));
}

float StableSphereOffsetFactor(const Camera& camera) { return 0.4f * std::clamp(1 - camera.GetFov() / 180, 0.f, 1.f); }

static std::optional<Sphere> ComputeStableShadowSphere(const Camera& camera) {
    if (!UsesStableFitShadows()) return {};
    const float offset = StableSphereOffsetFactor(camera), distance = GetShadowDistance(camera);
    return Sphere{camera.GetPosition() + GetViewDirection(camera) * (offset * distance), (1 - offset) * distance};
}

/// Whether the frustum's edges run from the camera through the near corners to a far plane that is parallel to the near
/// one. Those of an oblique projection don't.
static bool IsOrdinaryProjection(const CameraShadowSetup& setup) {
    constexpr float kTolerance = 0.1f; // as a fraction of an edge's length
    const FrustumPoints corners = GetFrustumPoints(setup.clipToWorld);
    for (size_t i = 0; i < 4; ++i) {
        const Vector3f &near = corners[i], &far = corners[i + 4];
        const Vector3f expected =
            setup.cameraPosition + (near - setup.cameraPosition) * (setup.projectionFar / setup.projectionNear);
        if (!(SqrMagnitude(expected - far) <= kTolerance * kTolerance * SqrMagnitude(far - near))) return false;
    }
    return true;
}

void PrepareCameraShadowSetup(Camera& camera, const Vector3f& cameraPosition, const CullResults& cullResults,
                              CameraShadowSetup& out) {
    const Rectf pixels = camera.GetPixelRect();
    out.camera = &camera;
    out.cullResults = &cullResults;
    out.cameraPosition = cameraPosition;
    out.viewDirection = GetViewDirection(camera);
    out.viewWidth = pixels.width;
    out.viewHeight = pixels.height;
    out.projectionNear = camera.GetProjectionNear();
    out.projectionFar = camera.GetProjectionFar();
    out.shadowDistance = GetShadowDistance(camera);

    out.shadowWorldToClip = out.cameraWorldToClip = camera.GetWorldToClipMatrix();
    Matrix4x4f::Invert(out.shadowWorldToClip, out.clipToWorld);
    if (!IsOrdinaryProjection(out)) {
        out.shadowWorldToClip =
            camera.GetProjectionMatrixForNearFar(camera.GetNear(), camera.GetFar()) * camera.GetWorldToCameraMatrix();
        Matrix4x4f::Invert(out.shadowWorldToClip, out.clipToWorld);
    }

    out.farPlaneOrigin = camera.CalculateFrustumPlanes(out.receiverPlanes, out.shadowWorldToClip, camera.GetFar());
    out.receiverPlanes[kPlaneFar].distance = out.farPlaneOrigin + out.shadowDistance;
    out.stableSphere = ComputeStableShadowSphere(camera);
    std::ranges::copy(camera.GetLayerCullDistances(), out.layerCullDistances.begin());
    out.layerCullSpherical = camera.GetLayerCullSpherical();
}

bool IsInShadowRange(const CameraShadowSetup& setup, const AABB& worldBounds) {
    if (!setup.stableSphere) return IntersectAABBPlanes(worldBounds, {&setup.receiverPlanes[kPlaneFar], 1});
    const Sphere& sphere = *setup.stableSphere;
    return SqrMagnitude(worldBounds.center - sphere.center) < sphere.radius * sphere.radius ||
           IntersectAABBSphere(worldBounds, sphere);
}

ShadowFade ComputeShadowFadeParams(const Camera& camera, float shadowStrength) {
    constexpr float kFadeLength = 0.2f; // as a fraction of the shadow distance
    const float distance = GetShadowDistance(camera);
    const std::optional<Sphere> stableSphere = ComputeStableShadowSphere(camera);
    const auto [center, radius] = stableSphere.value_or(Sphere{camera.GetPosition(), distance});

    ShadowFade fade;
    fade.centerAndType = {center.x, center.y, center.z, stableSphere ? 1.f : 0.f};
    fade.shadowData = {1 - shadowStrength, MinMaxAABB::kInfinity, 0, 1};
    if (radius > 0) {
        const float fadeStart = radius - kFadeLength * distance;
        const float scale = 1 / (radius - fadeStart);
        fade.shadowData = {1 - shadowStrength, camera.GetFar() / distance, scale, -fadeStart * scale};
    }
    return fade;
}
