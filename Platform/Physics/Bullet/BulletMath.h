#pragma once
#include "Platform/Physics/Usable.h"
#include <LinearMath/btTransform.h>
#include <algorithm>
#include <cmath>
#include <utility>

// Conversions to Bullet, which no file outside this folder includes. The kit uses Bullet's bounding-volume trees and
// narrow phase, but not its world, in which group, material and trigger flag belong to a body and not to each shape.
namespace PhysicsKit {

inline btVector3 ToBullet(const Vec3& v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(const Quat& q) { return {q.x, q.y, q.z, q.w}; }
inline btTransform ToBullet(const Pose& pose) { return btTransform(ToBullet(pose.rotation), ToBullet(pose.position)); }
inline Vec3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quat FromBullet(const btQuaternion& q) { return {q.x(), q.y(), q.z(), q.w()}; }
inline Pose FromBullet(const btTransform& t) { return {FromBullet(t.getOrigin()), FromBullet(t.getRotation())}; }

inline btVector3 ZeroVector() { return {0, 0, 0}; }
inline btVector3 UniformVector(float value) { return {value, value, value}; }

/// Shortens a vector to this length if it is longer. One that is too long for a float becomes 0.
inline btVector3 LimitLength(const btVector3& v, float limit) {
    float squared = v.length2();
    if (squared <= limit * limit) return v;
    return std::isfinite(squared) ? v * (limit / std::sqrt(squared)) : ZeroVector();
}

/// Returns the point of a box that is nearest to another point, in the box's space.
inline btVector3 ClampToBox(btVector3 point, const btVector3& halfExtents) {
    point.setMax(-halfExtents);
    point.setMin(halfExtents);
    return point;
}

inline bool IsUsable(const btVector3& v) { return IsUsable(FromBullet(v)); }
inline bool IsUsable(const Quat& q) {
    float length = ToBullet(q).length();
    return length > kTinyLength && IsUsable(length);
}
inline bool IsUsable(const Pose& pose) { return IsUsable(pose.position) && IsUsable(pose.rotation); }

/// Normalises the rotation. One whose length is 1 but for rounding stays as it is, so that it reads back bit for bit.
inline Pose WithUnitRotation(const Pose& pose) {
    constexpr float kRounding = 1e-6f;
    btQuaternion rotation = ToBullet(pose.rotation);
    if (std::abs(rotation.length2() - 1) < kRounding) return pose;
    return {pose.position, FromBullet(rotation.normalized())};
}

/// Returns the axis of a rotation times its angle, which is at most half a turn.
inline btVector3 ToRotationVector(const btQuaternion& rotation) {
    btVector3 axis(rotation.x(), rotation.y(), rotation.z());
    if (rotation.w() < 0) axis = -axis;
    float sine = axis.length();
    if (sine < kTinyLength) return axis * 2;
    return axis * (2 * std::atan2(sine, std::abs(rotation.w())) / sine);
}

} // namespace PhysicsKit
