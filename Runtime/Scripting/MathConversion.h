#pragma once
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Quaternion.h"
#include "ScriptApi/Math/Matrix4x4.h"
#include "ScriptApi/Math/Quaternion.h"
#include <bit>

// Both sides lay out their math types alike.
inline UlmarEngine::Vector3 ToScript(const Vector3f& v) { return std::bit_cast<UlmarEngine::Vector3>(v); }
inline UlmarEngine::Quaternion ToScript(const Quaternionf& q) { return std::bit_cast<UlmarEngine::Quaternion>(q); }
inline UlmarEngine::Matrix4x4 ToScript(const Matrix4x4f& m) { return std::bit_cast<UlmarEngine::Matrix4x4>(m); }
inline Vector3f ToEngine(const UlmarEngine::Vector3& v) { return std::bit_cast<Vector3f>(v); }
inline Quaternionf ToEngine(const UlmarEngine::Quaternion& q) { return std::bit_cast<Quaternionf>(q); }
