#pragma once
#include "Runtime/Kinetra/Math/Float4.h"

// Rotations as float4 unit quaternions, combined by the Hamilton product with the parent on the left. Blends are
// normalised linear interpolations in one hemisphere (nlerp); nothing interpolates spherically. Angles are in radians.
// The hot operations are forced inline: a call would pass each float4 in two halves, and stall on joining them.
namespace kinetra {

inline constexpr float kPi = 3.14159265f;
inline constexpr float kRadiansPerDegree = 0.017453292f;
inline constexpr float kLargestHalfAngle = 1.5707954f; // just below a quarter turn, where the tangent is still finite

inline constexpr float4 kAxisX{1, 0, 0, 0}, kAxisY{0, 1, 0, 0}, kAxisZ{0, 0, 1, 0};

constexpr float4 quatIdentity() { return {0, 0, 0, 1}; }
inline float4 quatConj(const float4& q) { return q * float4{-1, -1, -1, 1}; }

/// Applies b first, then a.
[[gnu::always_inline]] inline float4 quatMul(const float4& a, const float4& b) {
    return swizzle<3, 3, 3, 3>(a) * b + swizzle<0, 0, 0, 0>(a) * swizzle<3, 2, 1, 0>(b) * float4{1, -1, 1, -1} +
           swizzle<1, 1, 1, 1>(a) * swizzle<2, 3, 0, 1>(b) * float4{1, 1, -1, -1} +
           swizzle<2, 2, 2, 2>(a) * swizzle<1, 0, 3, 2>(b) * float4{-1, 1, 1, -1};
}

/// Rotates x, y and z, and keeps w.
[[gnu::always_inline]] inline float4 quatMulVec(const float4& q, const float4& v) {
    const float4 t = cross(q, v) * 2;
    return v + t * swizzle<3, 3, 3, 3>(q) + cross(q, t);
}

/// Returns the identity for a quaternion of length 0.
[[gnu::always_inline]] inline float4 quatNormalize(const float4& q) {
    const float squaredLength = dot(q, q);
    return squaredLength > 0 ? q / std::sqrt(squaredLength) : quatIdentity();
}

/// Adds a weighted rotation to a sum that starts at zero. q and -q count as the same rotation.
inline float4 quatAccumulate(const float4& sum, const float4& q, float weight) {
    return sum + q * (dot(sum, q) < 0 ? -weight : weight);
}

inline float4 quatLerp(const float4& a, const float4& b, float w) {
    return quatNormalize(float4Lerp(a, dot(a, b) < 0 ? -b : b, w));
}

/// Scales a rotation: the identity at 0, q at 1.
inline float4 quatWeight(const float4& q, float w) { return quatNormalize(q * float4{w, w, w, 1}); }

/// The heading: the rotation about Y that q contains. The identity when q turns the up axis upside down.
inline float4 quatYaw(const float4& q) { return quatNormalize({0, q.y, 0, q.w}); }

float4 quatFromAxisAngle(const float4& unitAxis, float angle);

/// The shortest arc that turns one direction onto another; their lengths don't matter. Opposite directions turn about
/// some perpendicular, and a zero vector gives the identity.
float4 quatArc(const float4& from, const float4& to);

/// A rotation as a vector of angles, 2 atan(q.xyz / q.w), which linear operations can limit or scale.
float4 quatToAngles(const float4& q);
float4 quatFromAngles(const float4& angles);

/// tan(angle / 2). An angle beyond a half turn acts as a half turn.
float halfTangent(float angle);

/// The rotation that takes the X, Y and Z axes onto an orthonormal frame.
float4 quatFromFrame(const float4& x, const float4& y, const float4& z);

} // namespace kinetra
