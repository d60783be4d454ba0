/*
 * A four-component float value whose length and equality rest on Dot: sqrMagnitude is the dot
 * product of the vector with itself, and == and != apply it to a difference. Vector2's conversion
 * to this type is completed at the end, where Vector4 is known in full.
 */
#pragma once
#include "ScriptApi/Math/Vector3.h"

namespace UlmarEngine {

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;
    static void Describe(Description<Vector4>& type);

    float& operator[](int32_t index) { return ElementAt(*this, index); }
    const float& operator[](int32_t index) const { return ElementAt(*this, index); }

    static Vector4 zero() { return {0, 0, 0, 0}; }

    float sqrMagnitude() const { return Dot(*this, *this); }
    static float SqrMagnitude(const Vector4& a) { return a.sqrMagnitude(); }
    static float Dot(const Vector4& a, const Vector4& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

    friend Vector4 operator-(const Vector4& a, const Vector4& b) {
        return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w};
    }
    friend Vector4 operator*(const Vector4& a, float d) { return {a.x * d, a.y * d, a.z * d, a.w * d}; }
    friend Vector4 operator/(const Vector4& a, float d) { return {a.x / d, a.y / d, a.z / d, a.w / d}; }

    // Tests all four components together, w included, so vectors that differ only in w by more
    // than the tolerance are unequal.
    friend bool operator==(const Vector4& a, const Vector4& b) { return SqrMagnitude(a - b) < kSameSqrMagnitude; }
    friend bool operator!=(const Vector4& a, const Vector4& b) { return SqrMagnitude(a - b) >= kSameSqrMagnitude; }
    // Requires an actual Vector4, so a Vector2 isn't widened to match, and compares each component
    // through AreEqual.
    bool Equals(const std::same_as<Vector4> auto& other) const {
        return AreEqual(x, other.x) && AreEqual(y, other.y) && AreEqual(z, other.z) && AreEqual(w, other.w);
    }
    int32_t GetHashCode() const { return HashFloats(x, y, z, w); }
    String ToString() const;
};

// With w at 0, the result counts as a direction in homogeneous coordinates, so a matrix's
// translation doesn't affect it.
inline Vector2::operator Vector4() const { return {x, y, 0, 0}; }

} // namespace UlmarEngine
