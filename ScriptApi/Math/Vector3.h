/*
 * A three-component float value with the usual vector algebra. Lengths come from sqrMagnitude:
 * magnitude takes its root, normalized divides by that, and Distance measures the difference of
 * two points. The operators == and != test the same squared length against a tolerance, whereas
 * Equals goes component by component. The end of the header completes a conversion that Vector2
 * could only declare.
 */
#pragma once
#include "ScriptApi/Math/Vector2.h"

namespace UlmarEngine {

/// A point, a direction or a scale. x is to the right, y up, z forward.
struct Vector3 {
    static constexpr float kEpsilon = 1e-5f;
    float x = 0, y = 0, z = 0;
    static void Describe(Description<Vector3>& type);

    float& operator[](int32_t index) { return ElementAt(*this, index); }
    const float& operator[](int32_t index) const { return ElementAt(*this, index); }
    // Implicit, so z is dropped without a cast wherever a Vector2 is expected: (1, 2, 3) becomes
    // (1, 2).
    operator Vector2() const { return {x, y}; }

    static Vector3 zero() { return {0, 0, 0}; }
    static Vector3 one() { return {1, 1, 1}; }
    static Vector3 forward() { return {0, 0, 1}; }
    static Vector3 back() { return {0, 0, -1}; }
    static Vector3 up() { return {0, 1, 0}; }
    static Vector3 down() { return {0, -1, 0}; }
    static Vector3 right() { return {1, 0, 0}; }
    static Vector3 left() { return {-1, 0, 0}; }

    float magnitude() const { return std::sqrt(sqrMagnitude()); }
    float sqrMagnitude() const { return x * x + y * y + z * z; }
    Vector3 normalized() const { ///< (0, 0, 0) for a vector shorter than kEpsilon
        const float length = magnitude();
        // The test keeps a length near zero out of the divisor. (0, 3, 4) has length 5 and gives
        // (0, 0.6, 0.8). A NaN length fails the comparison too, and gives zero.
        return length > kEpsilon ? *this / length : zero();
    }
    static float Magnitude(const Vector3& a) { return a.magnitude(); }
    static float SqrMagnitude(const Vector3& a) { return a.sqrMagnitude(); }
    static Vector3 Normalize(const Vector3& value) { return value.normalized(); }
    static float Distance(const Vector3& a, const Vector3& b) { return Magnitude(a - b); }
    static float Dot(const Vector3& lhs, const Vector3& rhs) { return lhs.x * rhs.x + lhs.y * rhs.y + lhs.z * rhs.z; }
    static Vector3 Cross(const Vector3& lhs, const Vector3& rhs) {
        // The order matters, as swapping the arguments negates the result: right() with up() gives
        // (0, 0, 1), which is forward(), and up() with right() gives back(). Parallel vectors give
        // zero.
        return {lhs.y * rhs.z - lhs.z * rhs.y, lhs.z * rhs.x - lhs.x * rhs.z, lhs.x * rhs.y - lhs.y * rhs.x};
    }
    static Vector3 Scale(const Vector3& a, const Vector3& b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
    // Changes this vector, unlike the static overload, which returns a new one. The product is
    // complete before it is assigned, so a vector may be scaled by itself.
    void Scale(const Vector3& scale) { *this = Scale(*this, scale); }
    static Vector3 Min(const Vector3& lhs, const Vector3& rhs) {
        // Works per component, so the result may be neither argument: (1, 5, 3) and (2, 4, 3) give
        // (1, 4, 3).
        return {Mathf::Min(lhs.x, rhs.x), Mathf::Min(lhs.y, rhs.y), Mathf::Min(lhs.z, rhs.z)};
    }
    static Vector3 Max(const Vector3& lhs, const Vector3& rhs) {
        return {Mathf::Max(lhs.x, rhs.x), Mathf::Max(lhs.y, rhs.y), Mathf::Max(lhs.z, rhs.z)};
    }
    static Vector3 Lerp(const Vector3& from, const Vector3& to, float t) { ///< t is clamped to 0..1
        return from + (to - from) * Mathf::Clamp01(t);
    }

    friend Vector3 operator+(const Vector3& a, const Vector3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vector3 operator-(const Vector3& a, const Vector3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vector3 operator-(const Vector3& a) { return {-a.x, -a.y, -a.z}; }
    friend Vector3 operator*(const Vector3& a, float d) { return {a.x * d, a.y * d, a.z * d}; }
    friend Vector3 operator/(const Vector3& a, float d) { return {a.x / d, a.y / d, a.z / d}; }

    // The tolerance applies to the whole difference, not to each axis, and doesn't grow with the
    // size of the vectors.
    friend bool operator==(const Vector3& a, const Vector3& b) { return SqrMagnitude(a - b) < kSameSqrMagnitude; }
    friend bool operator!=(const Vector3& a, const Vector3& b) { return SqrMagnitude(a - b) >= kSameSqrMagnitude; }
    // Accepts a Vector3 alone; without same_as, a Vector2 would convert and compare with z = 0.
    bool Equals(const std::same_as<Vector3> auto& other) const {
        return AreEqual(x, other.x) && AreEqual(y, other.y) && AreEqual(z, other.z);
    }
    int32_t GetHashCode() const { return HashFloats(x, y, z); }
    String ToString(std::string_view format = {}) const; ///< formats each number, for example with "F2"
};

// Stands after Vector3 because returning one by value needs the complete type. It must stay
// inline, as several source files include this header.
inline Vector2::operator Vector3() const { return {x, y, 0}; }

} // namespace UlmarEngine
