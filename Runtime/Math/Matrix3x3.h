#pragma once
#include "Runtime/Math/Quaternion.h"

struct Matrix4x4f;

/// A column-major matrix for column vectors: its columns are the images of the axes.
struct Matrix3x3f {
    float m[9] = {1, 0, 0, 0, 1, 0, 0, 0, 1};

    Matrix3x3f() = default;
    explicit Matrix3x3f(const Matrix4x4f& matrix); // takes the upper left part

    float& Get(int row, int column) { return m[row + 3 * column]; }
    float Get(int row, int column) const { return m[row + 3 * column]; }
    Vector3f GetColumn(int i) const { return {m[3 * i], m[3 * i + 1], m[3 * i + 2]}; }
    void SetColumns(const Vector3f& x, const Vector3f& y, const Vector3f& z);
    Vector3f TransformVector(const Vector3f& v) const {
        return GetColumn(0) * v.x + GetColumn(1) * v.y + GetColumn(2) * v.z;
    }
    bool operator==(const Matrix3x3f&) const = default;

    void SetIdentity() { *this = {}; }
    void SetScale(const Vector3f& scale);
    void SetBasisTransposed(const Vector3f& a, const Vector3f& b, const Vector3f& c); // the vectors become the rows
    /// The smallest rotation that turns one unit vector into another.
    void SetFromToRotation(const Vector3f& from, const Vector3f& to);

    void Transpose();
    bool Invert();          // without an inverse, returns false and sets all elements to 0
    bool InvertTranspose(); // the inverse transpose transforms normals
    Matrix3x3f& operator*=(const Matrix3x3f& b);
};

/// The quaternion must be normalised.
inline void QuaternionToMatrix3x3(const Quaternionf& q, Matrix3x3f& out) {
    float x = q.x * 2, y = q.y * 2, z = q.z * 2;
    float xx = q.x * x, yy = q.y * y, zz = q.z * z, xy = q.x * y, xz = q.x * z, yz = q.y * z;
    float wx = q.w * x, wy = q.w * y, wz = q.w * z;
    out.SetColumns({1 - (yy + zz), xy + wz, xz - wy}, {xy - wz, 1 - (xx + zz), yz + wx},
                   {xz + wy, yz - wx, 1 - (xx + yy)});
}

inline void Matrix3x3f::SetColumns(const Vector3f& x, const Vector3f& y, const Vector3f& z) {
    m[0] = x.x, m[1] = x.y, m[2] = x.z;
    m[3] = y.x, m[4] = y.y, m[5] = y.z;
    m[6] = z.x, m[7] = z.y, m[8] = z.z;
}
