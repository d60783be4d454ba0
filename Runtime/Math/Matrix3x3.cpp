#include "Runtime/Math/Matrix4x4.h"
#include <utility>

Matrix3x3f::Matrix3x3f(const Matrix4x4f& matrix) {
    SetColumns(matrix.GetAxis(0), matrix.GetAxis(1), matrix.GetAxis(2));
}

void Matrix3x3f::SetScale(const Vector3f& scale) { SetColumns({scale.x, 0, 0}, {0, scale.y, 0}, {0, 0, scale.z}); }

void Matrix3x3f::SetBasisTransposed(const Vector3f& a, const Vector3f& b, const Vector3f& c) {
    SetColumns(a, b, c);
    Transpose();
}

void Matrix3x3f::Transpose() {
    std::swap(m[1], m[3]);
    std::swap(m[2], m[6]);
    std::swap(m[5], m[7]);
}

bool Matrix3x3f::Invert() {
    Matrix4x4f wide(*this);
    bool isInvertible = Matrix4x4f::Invert(wide, wide);
    *this = Matrix3x3f(wide);
    return isInvertible;
}

bool Matrix3x3f::InvertTranspose() {
    bool isInvertible = Invert();
    Transpose();
    return isInvertible;
}

Matrix3x3f& Matrix3x3f::operator*=(const Matrix3x3f& b) {
    SetColumns(TransformVector(b.GetColumn(0)), TransformVector(b.GetColumn(1)), TransformVector(b.GetColumn(2)));
    return *this;
}
