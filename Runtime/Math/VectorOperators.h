#pragma once
#include "Runtime/Core/MetaFlags.h"
#include <algorithm>
#include <cmath>
#include <cstdint>

/// Arithmetic for every type that consists of floats: vectors, quaternions and colours. Such a type lists its fields in
/// Build: Build(f) sets each field to f(field), where `field` is a pointer to member.
/// Scale multiplies two of them component by component, since * means something else for some types.
template <class V>
concept FloatVector = requires {
    V::Build([](float V::*) { return 0.f; });
};

template <FloatVector V> constexpr V operator+(const V& a, const V& b) {
    return V::Build([&](auto field) { return a.*field + b.*field; });
}
template <FloatVector V> constexpr V operator-(const V& a, const V& b) {
    return V::Build([&](auto field) { return a.*field - b.*field; });
}
template <FloatVector V> constexpr V operator-(const V& a) {
    return V::Build([&](auto field) { return -(a.*field); });
}
template <FloatVector V> constexpr V operator*(const V& a, float factor) {
    return V::Build([&](auto field) { return a.*field * factor; });
}
template <FloatVector V> constexpr V operator*(float factor, const V& a) { return a * factor; }
template <FloatVector V> constexpr V operator/(const V& a, float divisor) {
    return V::Build([&](auto field) { return a.*field / divisor; });
}
template <FloatVector V> constexpr V& operator+=(V& a, const V& b) { return a = a + b; }
template <FloatVector V> constexpr V& operator-=(V& a, const V& b) { return a = a - b; }
template <FloatVector V> constexpr V& operator*=(V& a, float factor) { return a = a * factor; }
template <FloatVector V> constexpr V& operator/=(V& a, float divisor) { return a = a / divisor; }

template <FloatVector V> constexpr V Scale(const V& a, const V& b) {
    return V::Build([&](auto field) { return a.*field * b.*field; });
}
template <FloatVector V> constexpr V Min(const V& a, const V& b) {
    return V::Build([&](auto field) { return std::min(a.*field, b.*field); });
}
template <FloatVector V> constexpr V Max(const V& a, const V& b) {
    return V::Build([&](auto field) { return std::max(a.*field, b.*field); });
}
template <FloatVector V> V Abs(const V& a) {
    return V::Build([&](auto field) { return std::abs(a.*field); });
}
/// Returns exactly a at t = 0 and exactly b at t = 1. t is not clamped.
template <FloatVector V> constexpr V Lerp(const V& a, const V& b, float t) { return b * t + a * (1 - t); }

template <FloatVector V> constexpr float SqrMagnitude(const V& a) { return Dot(a, a); }
template <FloatVector V> float Magnitude(const V& a) { return std::sqrt(Dot(a, a)); }
/// The vector must have a length. NormalizeRobust (Rotations.h) takes any.
template <FloatVector V> V Normalize(const V& a) { return a / Magnitude(a); }
