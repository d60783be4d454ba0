#include "Runtime/Camera/Shadows/ShadowCascades.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Shadows/CameraShadowSetup.h"
#include "Runtime/Math/Geometry/PolygonClipping.h"
#include <cassert>

CascadeSplits ComputeCascadeSplitDistances(int count, float near, float far) {
    assert(count >= 1 && count <= kMaxShadowCascades);
    constexpr float kGrowthPastLast = 1.1f;
    CascadeSplits splits;
    splits.count = count;
    for (size_t i = 0; i <= kMaxShadowCascades; ++i) {
        if (int(i) <= count) {
            splits.fractions[i] = float((1 << i) - 1) / float((1 << count) - 1);
            splits.distances[i] = int(i) == count ? far : near + (far - near) * splits.fractions[i];
        } else {
            splits.fractions[i] = splits.fractions[i - 1] * kGrowthPastLast;
            splits.distances[i] = splits.distances[i - 1] * kGrowthPastLast;
        }
    }
    return splits;
}

namespace {
/// Light space has the world's origin, and the light's right, up and forward directions as its axes.
Vector3f ToLightSpace(const Matrix4x4f& light, const Vector3f& point) {
    return {Dot(point, light.GetAxis(0)), Dot(point, light.GetAxis(1)), Dot(point, light.GetAxis(2))};
}

MinMaxAABB GetLightSpaceBounds(const Matrix4x4f& light, std::span<const Vector3f> points) {
    MinMaxAABB bounds;
    for (const Vector3f& point : points) bounds.Encapsulate(ToLightSpace(light, point));
    return bounds;
}

/// The frustum's corner rays leave the stable sphere before the shadow distance: at this fraction of it.
float GetStableFitDepthScale(const CameraShadowSetup& setup, const Matrix4x4f& clipToCamera) {
    const float q = SqrMagnitude(clipToCamera.ProjectPoint({1, 1, 1})) / (setup.projectionFar * setup.projectionFar);
    const float s = StableSphereOffsetFactor(*setup.camera);
    return (s + std::sqrt(s * s + (1 - s) * (1 - s) * q - s * s * q)) / q;
}

/// The corners of the cascade's slice of the frustum. Sets the cascade's distances. None if the shadows end before the
/// near plane.
std::optional<FrustumPoints> CutSlice(const CascadeFitInput& input, size_t index, const Matrix4x4f& fromClip,
                                      float depthScale, ShadowCascadeInfo& cascade) {
    const CameraShadowSetup& setup = input.setup;
    const float depthRange = setup.projectionFar - setup.projectionNear;
    const float coverage = (setup.shadowDistance * depthScale - setup.projectionNear) / depthRange;
    if (!(coverage > 1e-5f)) return {};
    const float start = coverage * input.splits.fractions[index], end = coverage * input.splits.fractions[index + 1];
    cascade.nearDistance = setup.projectionNear + depthRange * start;
    cascade.farDistance = setup.projectionNear + depthRange * end;
    return GetFrustumSlicePoints(GetFrustumPoints(fromClip), start, end);
}

// Both return the light-space box that the cascade must cover; it is empty if nothing receives shadows.

AABB FitStably(const CascadeFitInput& input, size_t index, ShadowCascadeInfo& cascade) {
    const CameraShadowSetup& setup = input.setup;
    // In camera space, so that the radius is the very same number wherever the camera is.
    Matrix4x4f clipToCamera;
    Matrix4x4f::Invert(setup.camera->GetProjectionMatrixForNearFar(setup.projectionNear, setup.projectionFar),
                       clipToCamera);
    const auto slice = CutSlice(input, index, clipToCamera, GetStableFitDepthScale(setup, clipToCamera), cascade);
    if (!slice) return {};
    const auto [center, radius] = CalculateFrustumBoundingSphere(*slice);
    cascade.farDistance = std::min(setup.shadowDistance, std::abs(center.z) + radius);
    cascade.sphere = {setup.camera->GetCameraToWorldMatrix().TransformPoint(center), radius};
    return {ToLightSpace(input.lightToWorld, cascade.sphere.center), {radius, radius, radius}};
}

AABB FitClosely(const CascadeFitInput& input, size_t index, ShadowCascadeInfo& cascade) {
    const auto slice = CutSlice(input, index, input.setup.clipToWorld, 1, cascade);
    if (!slice) return {};
    PointList points;
    ClipFrustumToBoxAndExtrude(*slice, input.lightToWorld.GetAxis(2), input.receiverBounds, points);
    return points.empty() ? AABB() : AABB(GetLightSpaceBounds(input.lightToWorld, points));
}

float SnapToTexel(float position, float size, int texelCount) {
    return float(position - std::fmod(double(position), double(size) / texelCount));
}
} // namespace

ShadowCascadeInfo FitShadowCascade(const CascadeFitInput& input, int index) {
    ShadowCascadeInfo cascade;
    const AABB area = (input.setup.stableSphere ? FitStably : FitClosely)(input, size_t(index), cascade);
    if (!(area.extent.x > 0 && area.extent.y > 0)) return {};

    // The depth range holds all casters and receivers, with a margin at either end.
    const MinMaxAABB everything = MinMaxAABB::Combine(input.casterBounds, input.receiverBounds);
    const AABB depths(GetLightSpaceBounds(input.lightToWorld, everything.GetVertices()));
    const float halfDepth = depths.extent.z;
    cascade.projNear = halfDepth * 0.1f;
    cascade.projFar = halfDepth * 2.2f;
    cascade.projection.SetOrtho(-area.extent.x, area.extent.x, -area.extent.y, area.extent.y, cascade.projNear,
                                cascade.projFar);

    const Vector3f eye = {SnapToTexel(area.center.x, 2 * area.extent.x, input.cellWidth),
                          SnapToTexel(area.center.y, 2 * area.extent.y, input.cellHeight),
                          depths.center.z - halfDepth * 1.1f};
    for (int axis = 0; axis < 3; ++axis) {
        const float sign = axis == 2 ? -1 : 1; // a view looks down -z
        const Vector3f direction = input.lightToWorld.GetAxis(axis);
        for (int column = 0; column < 3; ++column) cascade.view.Get(axis, column) = sign * direction[column];
        cascade.view.Get(axis, 3) = -sign * eye[axis];
    }
    cascade.valid = true;
    return cascade;
}
