#pragma once
#include "Runtime/Math/Vector3.h"

/// A quaternion, which is a rotation if its length is 1. Angles, matrices and interpolation are in Rotations.h.
struct Quaternionf {
    static constexpr const char* kTypeName = "Quaternionf";
    float x = 0, y = 0, z = 0, w = 1;

    bool operator==(const Quaternionf&) const = default;

    static constexpr Quaternionf Build(auto f) {
        return {f(&Quaternionf::x), f(&Quaternionf::y), f(&Quaternionf::z), f(&Quaternionf::w)};
    }
    template <class Kind> void Transfer(Kind& t) {
        t.AddMetaFlags(kShownOnOneLine);
        t.Transfer(x, "x");
        t.Transfer(y, "y");
        t.Transfer(z, "z");
        t.Transfer(w, "w");
    }
};

constexpr float Dot(const Quaternionf& a, const Quaternionf& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
}

/// The inverse of a rotation.
constexpr Quaternionf Conjugate(const Quaternionf& q) { return {-q.x, -q.y, -q.z, q.w}; }

/// The rotation b followed by a, as with matrices.
constexpr Quaternionf operator*(const Quaternionf& a, const Quaternionf& b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

constexpr Vector3f RotateVector(const Quaternionf& q, const Vector3f& v) {
    Vector3f axis{q.x, q.y, q.z}, t = Cross(axis, v) * 2;
    return v + t * q.w + Cross(axis, t);
}
