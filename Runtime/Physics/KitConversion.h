#pragma once
#include "Platform/Physics/Pose.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Quaternion.h"

// Conversions between the engine's math types and those of the physics kit, which knows nothing of the engine.

inline PhysicsKit::Vec3 ToKit(const Vector3f& v) { return {v.x, v.y, v.z}; }
inline PhysicsKit::Quat ToKit(const Quaternionf& q) { return {q.x, q.y, q.z, q.w}; }
inline PhysicsKit::Pose ToKit(const Vector3f& position, const Quaternionf& rotation) {
    return {ToKit(position), ToKit(rotation)};
}
inline PhysicsKit::Bounds ToKit(const MinMaxAABB& box) { return {ToKit(box.min), ToKit(box.max)}; }

inline Vector3f FromKit(const PhysicsKit::Vec3& v) { return {v.x, v.y, v.z}; }
inline Quaternionf FromKit(const PhysicsKit::Quat& q) { return {q.x, q.y, q.z, q.w}; }
inline MinMaxAABB FromKit(const PhysicsKit::Bounds& box) { return {FromKit(box.min), FromKit(box.max)}; }

inline float ToKitAngle(float degrees) { return degrees / 360 * 2 * 3.1415927f; }
/// Converts distances and strengths for which infinity means no limit. NaN stays, so that the kit reports it.
inline float ToKitLimit(float value) { return std::min(value, PhysicsKit::kUnlimited); }

/// Returns false, with a report, for a pose that is infinite or NaN.
bool RequireFinitePose(const PhysicsKit::Pose& pose);
