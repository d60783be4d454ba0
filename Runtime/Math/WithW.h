#pragma once
#include "Runtime/Math/Vector3.h"
#include "Runtime/Math/Vector4.h"

/// A point (w is 1), a direction (0), or a shader constant that carries one more number.
constexpr Vector4f WithW(const Vector3f& xyz, float w) { return {xyz.x, xyz.y, xyz.z, w}; }
