#pragma once
#include "Platform/Physics/Pose.h"
#include <cmath>

// The range of numbers that the kit computes with.
namespace PhysicsKit {

/// Vectors shorter than this are taken to have no direction.
constexpr float kTinyLength = 1e-6f;

/// The largest coordinate or size: a product of three still fits a float.
constexpr float kMaxMagnitude = 1e12f;

inline bool IsUsable(float value) { return std::abs(value) <= kMaxMagnitude; }
inline bool IsUsableSize(float value) { return value >= 0 && value <= kMaxMagnitude; }
inline bool IsUsable(const Vec3& v) { return IsUsable(v.x) && IsUsable(v.y) && IsUsable(v.z); }

} // namespace PhysicsKit
