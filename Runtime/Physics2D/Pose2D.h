#pragma once
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Vector2.h"

// What the solver sees of a pose in space: x, y, and the angle about z. Depth and tilt play no part there.

inline Vector2f ToPlane(const Vector3f& v) { return {v.x, v.y}; }
inline float GetAngleAboutZ(const Quaternionf& rotation) { return 2 * std::atan2(rotation.z, rotation.w); }
inline Quaternionf MakeRotationAboutZ(float angle) { return {0, 0, std::sin(angle / 2), std::cos(angle / 2)}; }
