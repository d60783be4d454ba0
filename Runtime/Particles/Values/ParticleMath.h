#pragma once
#include "Runtime/Math/Direction.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Vector2.h"
#include <span>

constexpr float kNegligibleTime = 1e-4f; // seconds

/// Clamps a stored value. NaN becomes the lower limit.
constexpr float ClampOrLowest(float value, float lowest, float highest = MinMaxAABB::kInfinity) {
    return value > lowest ? (value < highest ? value : highest) : lowest;
}

constexpr float MixByFraction(float atZero, float atOne, float fraction) {
    return (1 - fraction) * atZero + fraction * atOne;
}

constexpr Vector3f MirrorAbout(const Vector3f& vector, const Vector3f& unitNormal) {
    return vector - unitNormal * (2 * Dot(vector, unitNormal));
}

/// Maps a range of speeds onto the times 0 to 1 of a curve or a gradient.
struct RangeScaleOffset {
    float scale, offset;
    float Map(float speed) const { return ClampOrLowest(speed * scale + offset, 0, 1); }
};
constexpr RangeScaleOffset GetRangeScaleOffset(const Vector2f& range) {
    const float scale = 1 / (range.y - range.x);
    return {scale, -range.x * scale};
}
constexpr float kNarrowestSpeedRange = 0.001f;

// Whole arrays, four floats at a time.

void AddToEachVector(std::span<Vector3f> vectors, const Vector3f& addend);
/// position += (velocity + animatedVelocity) * dt
void AdvancePositions(std::span<Vector3f> positions, const Vector3f* velocities, const Vector3f* animatedVelocities,
                      float dt);
/// Subtracts dt from each lifetime. Returns true if any is below 0 afterwards.
bool ShortenLifetimes(std::span<float> lifetimes, float dt);
MinMaxAABB GetBoxAroundPoints(std::span<const Vector3f> points);
