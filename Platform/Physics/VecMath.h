/*
 * Does vector arithmetic, grows and tests boxes, and carries points between a pose's space and the
 * world. ToWorld and ToLocal both build on Rotate and undo each other, provided that the
 * quaternion has length 1. Nothing here checks that.
 */
#pragma once
#include "Platform/Physics/Usable.h"
#include <algorithm>

// Arithmetic for the parts of the kit that don't use Bullet: cloth and character controllers.
namespace PhysicsKit {

inline Vec3 operator+(const Vec3& a, const Vec3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline Vec3 operator-(const Vec3& a, const Vec3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline Vec3 operator*(const Vec3& v, float factor) { return {v.x * factor, v.y * factor, v.z * factor}; }
inline Vec3& operator+=(Vec3& a, const Vec3& b) { return a = a + b; }
inline Vec3& operator-=(Vec3& a, const Vec3& b) { return a = a - b; }

inline float Dot(const Vec3& a, const Vec3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Vec3 Cross(const Vec3& a, const Vec3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float Length(const Vec3& v) { return std::sqrt(Dot(v, v)); }
// Vectors too short for their squares to register in a float also give zero.
inline Vec3 DirectionOrZero(const Vec3& v) {
    const float length = Length(v);
    return length > 0 ? v * (1 / length) : Vec3{};
}
// Needs a unit vector: (3, 4, 0) without its part along (0, 1, 0) is (3, 0, 0).
inline Vec3 WithoutPartAlong(const Vec3& v, const Vec3& unit) { return v - unit * Dot(v, unit); }

// Only ever grows the box, so a default one keeps the origin inside.
inline void Enclose(Bounds& box, const Vec3& point, float radius) {
    for (float Vec3::*axis : {&Vec3::x, &Vec3::y, &Vec3::z}) {
        box.min.*axis = std::min(box.min.*axis, point.*axis - radius);
        box.max.*axis = std::max(box.max.*axis, point.*axis + radius);
    }
}
// Near corners this also accepts spheres that just miss the box.
inline bool IsWithin(const Bounds& box, const Vec3& point, float radius) {
    for (float Vec3::*axis : {&Vec3::x, &Vec3::y, &Vec3::z})
        if (point.*axis < box.min.*axis - radius || point.*axis > box.max.*axis + radius) return false;
    return true;
}

inline Vec3 Rotate(const Quat& q, const Vec3& v) {
    const Vec3 axis{q.x, q.y, q.z};
    // A quarter turn about z takes (1, 0, 0) to (0, 1.414, 0) here, and to (0, 1, 0) in the sum.
    const Vec3 twice = Cross(axis, v) * 2;
    return v + twice * q.w + Cross(axis, twice);
}
inline Vec3 ToWorld(const Pose& pose, const Vec3& point) { return pose.position + Rotate(pose.rotation, point); }
inline Vec3 ToLocal(const Pose& pose, const Vec3& point) {
    const Quat& q = pose.rotation;
    // The conjugate undoes a unit rotation.
    return Rotate({-q.x, -q.y, -q.z, q.w}, point - pose.position);
}

} // namespace PhysicsKit
