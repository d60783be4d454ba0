#pragma once
#include "Runtime/Math/Vector3.h"
#include "Runtime/Math/Vector4.h"

/// Makes a homogeneous point (w = 1) or direction (w = 0), or a shader constant with one more number.
constexpr Vector4f WithW(const Vector3f& xyz, float w) { return {xyz.x, xyz.y, xyz.z, w}; }
