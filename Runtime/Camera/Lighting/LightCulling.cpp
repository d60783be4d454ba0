#include "Runtime/Camera/Lighting/LightCulling.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Lighting/SceneLightList.h"
#include "Runtime/Camera/Occlusion/OcclusionCulling.h"
#include "Runtime/Camera/Shadows/CameraShadowSetup.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/Math/Geometry/PolygonClipping.h"

namespace {
constexpr float kLowestIntensity = 0.01f;
constexpr float kSmallestScreenSize = 1e-5f; // in fractions of the viewport
/// The mesh that the deferred loop draws for a point light reaches this many ranges from its centre.
constexpr float kPointLightMeshScale = 1.27f;
constexpr float kNearPlaneMargin = 1.001f, kFarPlaneMargin = 0.999f;

/// A spot or a point light.
struct LocalLight {
    Light* light;
    Sphere sphere;
    float fade = 1;
};

struct CulledLights {
    TempVector<Light*> directional;
    TempVector<LocalLight> visible;
    TempVector<LocalLight> fading; // outside the view, but near enough to light vertices in it
};

bool IsLitInRealTime(const Light& light, uint32_t cameraMask) {
    return light.GetLightmapMode() != kLightmappingBakedOnly && light.GetCullingMask() & cameraMask &&
           light.GetIntensity() >= kLowestIntensity && light.IsValidForRendering();
}

void CullLocalLight(Light& light, const SceneCullingParameters& parameters, CulledLights& out) {
    const float radius = light.GetRange() * (light.GetType() == kLightSpot ? light.GetInvCosHalfSpotAngle() : 1);
    const Sphere sphere{light.GetWorldPosition(), radius};
    const float outside = DistanceBehindNearestPlane(sphere.center, parameters.GetCullingPlanes());
    if (outside < radius) {
        if (!parameters.useOcclusionForLights || IsLightVisibleWithOcclusion(parameters, sphere))
            out.visible.push_back({&light, sphere});
    } else if (outside < 2 * radius)
        out.fading.push_back({&light, sphere, 1 - (outside - radius) / radius});
}

void CullSceneLights(const SceneCullingParameters& parameters, uint32_t cameraMask, CulledLights& out) {
    GetSceneLightList().ForEach([&](Light& light) {
        if (!IsLitInRealTime(light, cameraMask)) return;
        if (light.GetType() == kLightDirectional)
            out.directional.push_back(&light);
        else if (light.GetType() == kLightSpot || light.GetType() == kLightPoint)
            CullLocalLight(light, parameters, out);
        else
            ReportErrorAbout(light.GetInstanceID(), "Unsupported light type");
    });
}

ActiveLight DescribeLight(Light& light) {
    ActiveLight active;
    active.light = &light;
    active.hasCookie = light.GetCookie();
    active.type = light.GetType();
    active.renderMode = light.GetRenderMode();
    active.lightmapMode = light.GetLightmapMode();
    active.cullingMask = light.GetCullingMask();
    return active;
}

// ---- directional lights

ActiveLight SetupDirectionalActiveLight(Light& light) {
    constexpr float kInfinity = MinMaxAABB::kInfinity;
    ActiveLight active = DescribeLight(light);
    active.hasShadows = active.onScreen = true;
    active.bounds.extent = {kInfinity, kInfinity, kInfinity};
    active.screenRect = {0, 0, 1, 1};
    return active;
}

Light* FindMainLight(std::span<Light* const> lights) {
    Light* mainLight = nullptr;
    float highest = 0;
    for (Light* light : lights) {
        if (light->GetRenderMode() == kRenderModeNotImportant) continue;
        const float importance = light->GetDirectionalImportance();
        if (importance > highest) {
            highest = importance;
            mainLight = light;
        }
    }
    return mainLight;
}

void AddDirectionalLights(std::span<Light* const> lights, ActiveLights& out) {
    Light* mainLight = FindMainLight(lights);
    out.hasMainLight = mainLight;
    if (mainLight) out.lights.push_back(SetupDirectionalActiveLight(*mainLight));
    for (Light* light : lights)
        if (light != mainLight) out.lights.push_back(SetupDirectionalActiveLight(*light));
    out.numDirLights = out.lights.size();
}

// ---- spot and point lights

std::array<Vector3f, 5> GetPyramid(const Light& spot) {
    return GetSpotLightPyramidPoints(spot.GetLightToWorldMatrix(), spot.GetRange(), spot.GetCotanHalfSpotAngle());
}

/// Bounds of the light's cube or pyramid, in fractions of the viewport. None if that lies behind the near plane.
std::optional<Rectf> ComputeLightScreenRect(const Light& light, const CameraShadowSetup& setup) {
    const float nearDepth = Dot(setup.cameraPosition + setup.viewDirection * setup.projectionNear, setup.viewDirection);
    const float roundingMargin = (light.GetRange() + std::abs(nearDepth)) * 0.0001f;
    const Plane nearPlane{setup.viewDirection, -nearDepth - roundingMargin};

    MinMaxAABB bounds;
    if (light.GetType() == kLightPoint) {
        const Vector3f extent = Vector3f{1, 1, 1} * light.GetRange();
        const auto p = AABB{light.GetWorldPosition(), extent}.GetVertices();
        const Vector3f faces[] = {p[0], p[1], p[3], p[2], p[4], p[5], p[7], p[6], p[0], p[1], p[5], p[4],
                                  p[2], p[3], p[7], p[6], p[0], p[2], p[6], p[4], p[1], p[3], p[7], p[5]};
        constexpr uint8_t kCounts[] = {4, 4, 4, 4, 4, 4};
        CalculateClippedScreenBounds(faces, kCounts, nearPlane, setup.cameraWorldToClip, bounds);
    } else {
        const auto p = GetPyramid(light);
        const Vector3f faces[] = {p[1], p[2], p[3], p[4], p[0], p[1], p[2], p[0],
                                  p[2], p[3], p[0], p[3], p[4], p[0], p[4], p[1]};
        constexpr uint8_t kCounts[] = {4, 3, 3, 3, 3};
        CalculateClippedScreenBounds(faces, kCounts, nearPlane, setup.cameraWorldToClip, bounds);
    }
    const Vector3f size = bounds.max - bounds.min;
    if (!(size.x > 0 || size.y > 0)) return {};
    return Rectf{(bounds.min.x + 1) / 2, (bounds.min.y + 1) / 2, size.x / 2, size.y / 2};
}

bool CanShadowsReachView(const LocalLight& local, const AABB& bounds, float nearestDepth,
                         const CameraShadowSetup& setup) {
    if (!(nearestDepth < setup.shadowDistance && setup.shadowDistance > setup.camera->GetNear())) return false;
    if (!setup.stableSphere) return true;
    const float distance = Magnitude(local.sphere.center - setup.stableSphere->center);
    return distance <= local.sphere.radius + setup.stableSphere->radius && IsInShadowRange(setup, bounds);
}

ActiveLight SetupActiveLight(const LocalLight& local, const std::optional<Rectf>& screenRect,
                             const CameraShadowSetup& setup) {
    const auto [center, radius] = local.sphere;
    const Plane viewPlane{setup.viewDirection, -Dot(setup.viewDirection, setup.cameraPosition)};
    const float depth = viewPlane.GetDistance(center);
    const float far = setup.camera->GetFar();

    ActiveLight active = DescribeLight(*local.light);
    active.fade = local.fade;
    active.onScreen = screenRect.has_value();
    active.offScreen = !active.onScreen;

    float nearestDepth = depth - radius;
    float meshStart = depth - kPointLightMeshScale * radius, meshEnd = depth + kPointLightMeshScale * radius;
    active.bounds = {center, {radius, radius, radius}};
    if (active.type == kLightSpot) {
        MinMaxAABB bounds;
        meshStart = meshEnd = depth;
        for (const Vector3f& point : GetPyramid(*local.light)) {
            bounds.Encapsulate(point);
            meshStart = std::min(meshStart, viewPlane.GetDistance(point));
            meshEnd = std::max(meshEnd, viewPlane.GetDistance(point));
        }
        active.bounds = AABB(bounds);
        nearestDepth = std::max(nearestDepth, meshStart);
        if (nearestDepth > far) active.onScreen = false;
    }
    active.intersectsNear = meshStart <= setup.camera->GetNear() * kNearPlaneMargin;
    active.intersectsFar = meshEnd >= far * kFarPlaneMargin;

    active.hasShadows = CanShadowsReachView(local, active.bounds, nearestDepth, setup);
    if (active.onScreen) active.screenRect = *screenRect;
    return active;
}

size_t AddOnScreenLights(LightType type, const CameraShadowSetup& setup, CulledLights& culled, ActiveLights& out) {
    const size_t before = out.lights.size();
    for (const LocalLight& local : culled.visible) {
        if (local.light->GetType() != type) continue;
        const std::optional<Rectf> rect = ComputeLightScreenRect(*local.light, setup);
        if (!rect)
            culled.fading.push_back(local);
        else if (rect->width > kSmallestScreenSize && rect->height > kSmallestScreenSize)
            out.lights.push_back(SetupActiveLight(local, rect, setup));
    }
    return out.lights.size() - before;
}

size_t AddOffScreenLights(LightType type, const CameraShadowSetup& setup, CulledLights& culled, ActiveLights& out) {
    const size_t before = out.lights.size();
    for (const LocalLight& local : culled.fading)
        if (local.light->GetType() == type) out.lights.push_back(SetupActiveLight(local, {}, setup));
    return out.lights.size() - before;
}
} // namespace

void CullLights(const SceneCullingParameters& parameters, const CameraShadowSetup& setup, ActiveLights& out) {
    CulledLights culled;
    CullSceneLights(parameters, setup.camera->GetCullingMask(), culled);

    out.Clear();
    AddDirectionalLights(culled.directional, out);
    out.numOnScreenSpotLights = AddOnScreenLights(kLightSpot, setup, culled, out);
    out.numOnScreenPointLights = AddOnScreenLights(kLightPoint, setup, culled, out);
    out.numOffScreenSpotLights = AddOffScreenLights(kLightSpot, setup, culled, out);
    out.numOffScreenPointLights = AddOffScreenLights(kLightPoint, setup, culled, out);
}
