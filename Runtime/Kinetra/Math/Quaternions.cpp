#include "Runtime/Kinetra/Math/Quaternions.h"
#include <algorithm>

namespace kinetra {

float4 quatFromAxisAngle(const float4& unitAxis, float angle) {
    float4 q = unitAxis * std::sin(angle / 2);
    q.w = std::cos(angle / 2);
    return q;
}

float4 quatArc(const float4& from, const float4& to) {
    constexpr float kOppositeTolerance = 1e-6f; // for 1 + cos(angle); below it the cross product is rounding noise
    const float lengths = std::sqrt(dot(from, from) * dot(to, to));
    if (!(lengths > 0)) return quatIdentity();

    float4 arc = cross(from, to);
    arc.w = dot(from, to) + lengths;
    if (arc.w < kOppositeTolerance * lengths) arc = cross(from, std::abs(from.x) < std::abs(from.y) ? kAxisX : kAxisY);
    return quatNormalize(arc);
}

float4 quatToAngles(const float4& q) {
    constexpr float kInPlaceOfZero = 1e-6f;
    const float w = q.w == 0 ? kInPlaceOfZero : q.w;
    return {2 * std::atan(q.x / w), 2 * std::atan(q.y / w), 2 * std::atan(q.z / w), 0};
}

// A rational approximation of the tangent, whose pole lies just beyond these limits.
static float ApproximateHalfTangent(float angle) {
    constexpr float kUpperLimit = 1.5707973f;
    const float x = std::clamp(angle / 2, -kLargestHalfAngle, kUpperLimit);
    const float square = x * x;
    return x * (1 - 0.0957823f * square) / (1 - 0.4291162f * square + 0.009709937f * square * square);
}

float4 quatFromAngles(const float4& angles) {
    return quatNormalize(
        {ApproximateHalfTangent(angles.x), ApproximateHalfTangent(angles.y), ApproximateHalfTangent(angles.z), 1});
}

float halfTangent(float angle) { return std::tan(std::clamp(angle / 2, -kLargestHalfAngle, kLargestHalfAngle)); }

// Each branch is the quaternion times four times one of its components, which is large in that branch.
float4 quatFromFrame(const float4& x, const float4& y, const float4& z) {
    if (x.x < 0) {
        if (y.y > z.z) return quatNormalize({x.y + y.x, 1 - x.x + y.y - z.z, y.z + z.y, z.x - x.z});
        return quatNormalize({z.x + x.z, y.z + z.y, 1 - x.x - y.y + z.z, x.y - y.x});
    }
    if (y.y < -z.z) return quatNormalize({1 + x.x - y.y - z.z, x.y + y.x, z.x + x.z, y.z - z.y});
    return quatNormalize({y.z - z.y, z.x - x.z, x.y - y.x, 1 + x.x + y.y + z.z});
}

} // namespace kinetra
