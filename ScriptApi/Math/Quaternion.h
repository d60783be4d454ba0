#pragma once
#include "ScriptApi/Math/Vector4.h"

namespace UlmarEngine {

/// A rotation. Euler angles are in degrees and rotate about z first, then x, then y.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 0;
    static void Describe(Description<Quaternion>& type);

    static Quaternion identity() { return {0, 0, 0, 1}; }
    static Quaternion Euler(float x, float y, float z) { return Euler({x, y, z}); }
    static Quaternion Euler(const Vector3& euler);
    Vector3 eulerAngles() const; ///< each from 0 to 360 degrees
    /// Rotates the z axis to forward, with the y axis as far up as that allows. A zero vector gives the identity and a
    /// message in the log.
    static Quaternion LookRotation(const Vector3& forward);
    static Quaternion Slerp(const Quaternion& from, const Quaternion& to, float t); ///< t is clamped to 0..1
    static Quaternion Inverse(const Quaternion& rotation);

    static float Dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
    /// Applies rhs first, then lhs.
    friend Quaternion operator*(const Quaternion& lhs, const Quaternion& rhs) {
        return {lhs.w * rhs.x + lhs.x * rhs.w + lhs.y * rhs.z - lhs.z * rhs.y,
                lhs.w * rhs.y + lhs.y * rhs.w + lhs.z * rhs.x - lhs.x * rhs.z,
                lhs.w * rhs.z + lhs.z * rhs.w + lhs.x * rhs.y - lhs.y * rhs.x,
                lhs.w * rhs.w - lhs.x * rhs.x - lhs.y * rhs.y - lhs.z * rhs.z};
    }
    friend Vector3 operator*(const Quaternion& q, const Vector3& point) {
        const float tx = q.x + q.x, ty = q.y + q.y, tz = q.z + q.z;
        const float xx = q.x * tx, yy = q.y * ty, zz = q.z * tz, xy = q.x * ty, xz = q.x * tz, yz = q.y * tz;
        const float wx = q.w * tx, wy = q.w * ty, wz = q.w * tz;
        return {(1 - (yy + zz)) * point.x + (xy - wz) * point.y + (xz + wy) * point.z,
                (xy + wz) * point.x + (1 - (xx + zz)) * point.y + (yz - wx) * point.z,
                (xz - wy) * point.x + (yz + wx) * point.y + (1 - (xx + yy)) * point.z};
    }

    /// Compares the angle between the two. q and -q count as different, though they are the same rotation. With a NaN,
    /// neither == nor != holds.
    friend bool operator==(const Quaternion& lhs, const Quaternion& rhs) { return Dot(lhs, rhs) > kSameDot; }
    friend bool operator!=(const Quaternion& lhs, const Quaternion& rhs) { return Dot(lhs, rhs) <= kSameDot; }
    bool Equals(const Quaternion& other) const { return AsVector().Equals(other.AsVector()); }
    int32_t GetHashCode() const { return AsVector().GetHashCode(); }
    String ToString() const { return AsVector().ToString(); }

private:
    static constexpr float kSameDot = 0.999999f; ///< the cosine of half an angle of 0.16 degrees
    Vector4 AsVector() const { return {x, y, z, w}; }
};

} // namespace UlmarEngine
