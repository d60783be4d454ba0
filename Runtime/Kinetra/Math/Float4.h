#pragma once
#include "Runtime/Math/Simd.h"
#include <bit>
#include <cmath>
#include <limits>

namespace kinetra {

/// Four floats, computed as one SIMD vector; the operators work lane by lane.
/// A position has w = 0, a scale has w = 1, and a rotation is a unit quaternion with its scalar part in w.
struct alignas(16) float4 {
    static constexpr const char* kTypeName = "float4";
    float x = 0, y = 0, z = 0, w = 0;

    constexpr float& operator[](int lane) { return lane == 0 ? x : lane == 1 ? y : lane == 2 ? z : w; }
    constexpr float operator[](int lane) const { return lane == 0 ? x : lane == 1 ? y : lane == 2 ? z : w; }
    bool operator==(const float4&) const = default;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(x, "x");
        t.Transfer(y, "y");
        t.Transfer(z, "z");
        t.Transfer(w, "w");
    }
};

inline Simd::Float4 toLanes(const float4& v) { return std::bit_cast<Simd::Float4>(v); }
inline float4 fromLanes(Simd::Float4 lanes) { return std::bit_cast<float4>(lanes); }
template <int x, int y, int z, int w> float4 swizzle(const float4& v) {
    return fromLanes(__builtin_shufflevector(toLanes(v), toLanes(v), x, y, z, w));
}

constexpr float4 float4Zero() { return {}; }
constexpr float4 float4All(float value) { return {value, value, value, value}; }

inline float4 operator+(const float4& a, const float4& b) { return fromLanes(toLanes(a) + toLanes(b)); }
inline float4 operator-(const float4& a, const float4& b) { return fromLanes(toLanes(a) - toLanes(b)); }
inline float4 operator*(const float4& a, const float4& b) { return fromLanes(toLanes(a) * toLanes(b)); }
inline float4 operator*(const float4& a, float b) { return fromLanes(toLanes(a) * b); }
inline float4 operator/(const float4& a, float b) { return fromLanes(toLanes(a) / b); }
inline float4 operator-(const float4& a) { return fromLanes(-toLanes(a)); }
inline float4& operator+=(float4& a, const float4& b) { return a = a + b; }
inline float4& operator*=(float4& a, float b) { return a = a * b; }

inline float4 float4MulAdd(const float4& a, const float4& b, const float4& c) { return a + b * c; }
inline float4 float4Sub(const float4& a, const float4& b) { return a - b; }
inline float4 float4AddScaledDiff(const float4& p, const float4& q, const float4& r, const float4& s) {
    return p + (q - r) * s;
}
inline float4 float4Lerp(const float4& a, const float4& b, float w) { return a + (b - a) * w; }

/// The dot product of all four lanes, which length and normalize use too.
inline float dot(const float4& a, const float4& b) {
    const float4 products = a * b;
    const float4 pairs = products + swizzle<2, 3, 0, 1>(products);
    return toLanes(pairs + swizzle<1, 0, 3, 2>(pairs))[0];
}
inline float length(const float4& v) { return std::sqrt(dot(v, v)); }

/// Returns zero for the zero vector.
inline float4 normalize(const float4& v) {
    const float size = length(v);
    return size > 0 ? v / size : float4Zero();
}

/// The cross product of x, y and z; its w is 0.
inline float4 cross(const float4& a, const float4& b) {
    return swizzle<1, 2, 0, 3>(a * swizzle<1, 2, 0, 3>(b) - swizzle<1, 2, 0, 3>(a) * b);
}

/// 1/v, lane by lane. A zero lane gives the largest finite float, so that 0 divided by a zero scale stays 0.
inline float4 reciprocal(const float4& v) {
    const Simd::Float4 largest = toLanes(float4All(std::numeric_limits<float>::max()));
    const Simd::Float4 inverse = 1.f / toLanes(v);
    return fromLanes(inverse > largest ? largest : inverse < -largest ? -largest : inverse);
}

/// Clamps to [0, 1]; NaN gives 0.
constexpr float saturate(float value) { return value > 0 ? (value < 1 ? value : 1) : 0; }

} // namespace kinetra
