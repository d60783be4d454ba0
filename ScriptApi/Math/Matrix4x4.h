#pragma once
#include "ScriptApi/Math/Quaternion.h"

namespace UlmarEngine {

/// A column-major matrix that acts on column vectors: a * b applies b first. m03, m13 and m23 are the translation.
struct Matrix4x4 {
    float m00 = 0, m10 = 0, m20 = 0, m30 = 0;
    float m01 = 0, m11 = 0, m21 = 0, m31 = 0;
    float m02 = 0, m12 = 0, m22 = 0, m32 = 0;
    float m03 = 0, m13 = 0, m23 = 0, m33 = 0;
    static void Describe(Description<Matrix4x4>& type);

    float& operator[](int32_t index) { return ElementAt(*this, index); }
    const float& operator[](int32_t index) const { return ElementAt(*this, index); }
    float& operator()(int32_t row, int32_t column) { return (*this)[row + column * 4]; }
    float operator()(int32_t row, int32_t column) const { return (*this)[row + column * 4]; }
    Vector4 GetColumn(int32_t i) const;
    Vector4 GetRow(int32_t i) const;
    void SetColumn(int32_t i, const Vector4& v);
    void SetRow(int32_t i, const Vector4& v);

    static Matrix4x4 zero() { return {}; }
    static Matrix4x4 identity() { return Scale({1, 1, 1}); }
    static Matrix4x4 Scale(const Vector3& v);
    /// Scales, then rotates, then translates.
    static Matrix4x4 TRS(const Vector3& pos, const Quaternion& q, const Vector3& s);
    void SetTRS(const Vector3& pos, const Quaternion& q, const Vector3& s) { *this = TRS(pos, q, s); }
    static Matrix4x4 Ortho(float left, float right, float bottom, float top, float zNear, float zFar);
    /// fov is the angle from top to bottom, in degrees.
    static Matrix4x4 Perspective(float fov, float aspect, float zNear, float zFar);

    bool isIdentity() const; ///< allows for rounding errors
    Matrix4x4 transpose() const { return Transpose(*this); }
    Matrix4x4 inverse() const { return Inverse(*this); }
    static Matrix4x4 Transpose(const Matrix4x4& m);
    static Matrix4x4 Inverse(const Matrix4x4& m); ///< zero if m is singular
    /// Returns false for a singular matrix, whose inverse is zero.
    static bool Invert(const Matrix4x4& inMatrix, Matrix4x4& dest);

    Vector3 MultiplyPoint(const Vector3& v) const; ///< includes the perspective division
    Vector3 MultiplyPoint3x4(const Vector3& v) const { return MultiplyVector(v) + Vector3{m03, m13, m23}; }
    Vector3 MultiplyVector(const Vector3& v) const { ///< transforms a direction, without translation
        return {m00 * v.x + m01 * v.y + m02 * v.z, m10 * v.x + m11 * v.y + m12 * v.z,
                m20 * v.x + m21 * v.y + m22 * v.z};
    }
    friend Vector4 operator*(const Matrix4x4& lhs, const Vector4& v);
    friend Matrix4x4 operator*(const Matrix4x4& lhs, const Matrix4x4& rhs);

    /// Compares columns as vectors, with their tolerance.
    friend bool operator==(const Matrix4x4& lhs, const Matrix4x4& rhs);
    bool Equals(const Matrix4x4& other) const;
    int32_t GetHashCode() const;
    String ToString(std::string_view format = {}) const; ///< one line per row
};

} // namespace UlmarEngine
