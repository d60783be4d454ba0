#pragma once
#include "Runtime/Math/Vector2.h"
#include "Runtime/Solver2D/Base/Tuning.h"

// Vectors, rigid motions and boxes of the plane. Angles grow counter-clockwise.

namespace Solver2D {

using Vec2 = Vector2f;

constexpr float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
constexpr Vec2 Cross(float w, Vec2 r) { return {-w * r.y, w * r.x}; } // velocity at r for the angular speed w
constexpr Vec2 LeftPerpendicular(Vec2 v) { return {-v.y, v.x}; }
constexpr Vec2 RightPerpendicular(Vec2 v) { return {v.y, -v.x}; } // outward normal of a counter-clockwise outline
constexpr Vec2 Midpoint(Vec2 a, Vec2 b) { return 0.5f * (a + b); }
inline bool IsFiniteVector(Vec2 v) { return std::isfinite(v.x) && std::isfinite(v.y); }

/// A vector that is too short to have a direction comes back as it is.
inline Vec2 Normalized(Vec2 v) {
    const float length = Magnitude(v);
    return length < epsilon ? v : v * (1 / length);
}

/// 1 / value, or 0 for 0, so that a constraint on two immovable bodies applies no impulse.
constexpr float InverseOrZero(float value) { return value != 0 ? 1 / value : 0; }

/// Unlike std::clamp, it is defined for lower > upper: the result is then lower.
constexpr float Clamp(float value, float lower, float upper) { return std::max(lower, std::min(value, upper)); }

/// A rotation, as the sine and cosine of its angle.
struct Rot {
    float s = 0, c = 1;

    Rot() = default;
    constexpr Rot(float sine, float cosine) : s(sine), c(cosine) {}
    explicit Rot(float angle) : s(std::sin(angle)), c(std::cos(angle)) {}
    constexpr Vec2 Apply(Vec2 v) const { return {c * v.x - s * v.y, s * v.x + c * v.y}; }
    constexpr Vec2 ApplyInverse(Vec2 v) const { return {c * v.x + s * v.y, -s * v.x + c * v.y}; }
};

/// A rigid motion, from a body's coordinates to the world's.
struct Transform {
    Vec2 p;
    Rot q;

    /// The transform that puts a body's centre of mass, which is at localCenter in the body, at center in the world.
    static Transform FromCenter(Vec2 center, Rot rotation, Vec2 localCenter) {
        return {center - rotation.Apply(localCenter), rotation};
    }
    constexpr Vec2 Apply(Vec2 point) const { return q.Apply(point) + p; }
    constexpr Vec2 ApplyInverse(Vec2 point) const { return q.ApplyInverse(point - p); }

    /// From this body's coordinates to those of the other.
    constexpr Transform RelativeTo(const Transform& other) const {
        return {other.ApplyInverse(p), {other.q.c * q.s - other.q.s * q.c, other.q.c * q.c + other.q.s * q.s}};
    }
};

/// The motion of a body over one step: its centre of mass moves along a line while it turns at an even speed.
struct Sweep {
    Vec2 localCenter;
    Vec2 c0, c;          // the centre of mass in the world, at alpha0 and at the end of the step
    float a0 = 0, a = 0; // the angle, at alpha0 and at the end of the step
    float alpha0 = 0;    // where the sweep starts, as a fraction of the step

    /// beta runs from 0 at alpha0 to 1 at the end of the step.
    Transform GetTransform(float beta) const {
        return Transform::FromCenter(Lerp(c0, c, beta), Rot((1 - beta) * a0 + beta * a), localCenter);
    }
    /// Moves the start of the sweep to alpha, a fraction of the step.
    void Advance(float alpha) {
        const float beta = (alpha - alpha0) / (1 - alpha0);
        c0 += beta * (c - c0);
        a0 += beta * (a - a0);
        alpha0 = alpha;
    }
    /// Removes whole turns from both angles: large angles would cost a root finder its precision.
    void Normalize() {
        const float wholeTurns = 2 * pi * std::floor(a0 / (2 * pi));
        a0 -= wholeTurns;
        a -= wholeTurns;
    }
};

struct AABB {
    Vec2 lowerBound, upperBound;

    static AABB Spanning(Vec2 a, Vec2 b) { return {Min(a, b), Max(a, b)}; }
    AABB Widened(float margin) const { return {lowerBound - Vec2{margin, margin}, upperBound + Vec2{margin, margin}}; }
    AABB Union(const AABB& other) const {
        return {Min(lowerBound, other.lowerBound), Max(upperBound, other.upperBound)};
    }
    float GetPerimeter() const { return 2 * ((upperBound.x - lowerBound.x) + (upperBound.y - lowerBound.y)); }
    bool IsFinite() const { return IsFiniteVector(lowerBound) && IsFiniteVector(upperBound); }

    bool Contains(const AABB& other) const {
        return lowerBound.x <= other.lowerBound.x && lowerBound.y <= other.lowerBound.y &&
               upperBound.x >= other.upperBound.x && upperBound.y >= other.upperBound.y;
    }
    /// Boxes that only touch overlap too.
    bool Overlaps(const AABB& other) const {
        return lowerBound.x <= other.upperBound.x && lowerBound.y <= other.upperBound.y &&
               upperBound.x >= other.lowerBound.x && upperBound.y >= other.lowerBound.y;
    }
};

/// The points p1 + t (p2 - p1) of the world, for t from 0 to maxFraction.
struct RayCastInput {
    Vec2 p1, p2;
    float maxFraction = 1;
};

struct RayCastOutput {
    Vec2 normal; // the surface normal in world coordinates, facing the ray
    float fraction = 0;
};

} // namespace Solver2D
