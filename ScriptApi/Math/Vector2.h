/*
 * A two-component float value with componentwise arithmetic and two kinds of equality. The
 * functions build on each other: Lerp goes through the operators, and magnitude and == both rest
 * on sqrMagnitude. The conversions to the larger vectors are only declared here, since those types
 * are still incomplete; Vector3.h and Vector4.h define them, so code that converts must include
 * the matching header.
 */
#pragma once
#include "ScriptApi/Math/FloatRow.h"
#include "ScriptApi/Math/Mathf.h"

namespace UlmarEngine {

struct Vector3;
struct Vector4;

struct Vector2 {
    static constexpr float kEpsilon = 1e-5f;
    float x = 0, y = 0;
    static void Describe(Description<Vector2>& type);

    float& operator[](int32_t index) { return ElementAt(*this, index); }
    const float& operator[](int32_t index) const { return ElementAt(*this, index); }
    inline operator Vector3() const; ///< z is 0
    inline operator Vector4() const; ///< z and w are 0

    static Vector2 zero() { return {0, 0}; }
    static Vector2 one() { return {1, 1}; }
    static Vector2 up() { return {0, 1}; }

    float magnitude() const { return std::sqrt(sqrMagnitude()); }
    float sqrMagnitude() const { return x * x + y * y; }
    static float SqrMagnitude(const Vector2& a) { return a.sqrMagnitude(); }
    static float Dot(const Vector2& lhs, const Vector2& rhs) { return lhs.x * rhs.x + lhs.y * rhs.y; }
    static Vector2 Scale(const Vector2& a, const Vector2& b) { return {a.x * b.x, a.y * b.y}; }
    static Vector2 Lerp(const Vector2& from, const Vector2& to, float t) { ///< t is clamped to 0..1
        // From (0, 0) to (10, 20), t = 0.25 gives (2.5, 5), and t = 3 gives the same as t = 1.
        return from + (to - from) * Mathf::Clamp01(t);
    }

    friend Vector2 operator+(const Vector2& a, const Vector2& b) { return {a.x + b.x, a.y + b.y}; }
    friend Vector2 operator-(const Vector2& a, const Vector2& b) { return {a.x - b.x, a.y - b.y}; }
    friend Vector2 operator-(const Vector2& a) { return {-a.x, -a.y}; }
    friend Vector2 operator*(const Vector2& a, float d) { return {a.x * d, a.y * d}; }
    friend Vector2 operator*(float d, const Vector2& a) { return a * d; }
    friend Vector2 operator/(const Vector2& a, float d) { return {a.x / d, a.y / d}; }

    // Compares squared lengths, which saves a square root. The tolerance is absolute and makes ==
    // not transitive: a can equal b, and b equal c, while a differs from c.
    friend bool operator==(const Vector2& a, const Vector2& b) { return SqrMagnitude(a - b) < kSameSqrMagnitude; }
    // Spelled out with >= instead of negating ==, so a NaN component makes both operators return
    // false.
    friend bool operator!=(const Vector2& a, const Vector2& b) { return SqrMagnitude(a - b) >= kSameSqrMagnitude; }
    // The same_as constraint rules out implicit conversions, so another vector type doesn't
    // compile here. Each component goes through AreEqual instead of the combined tolerance of ==.
    bool Equals(const std::same_as<Vector2> auto& other) const { return AreEqual(x, other.x) && AreEqual(y, other.y); }
    int32_t GetHashCode() const { return HashFloats(x, y); }
    String ToString() const;
};

} // namespace UlmarEngine
