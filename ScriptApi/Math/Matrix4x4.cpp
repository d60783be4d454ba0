/*
 * Implements the matrix over sixteen floats stored column by column. Products, row and column
 * access, comparison, hashing and text are worked out here, while inversion, transposition, the
 * identity test, TRS and the projections go to engine functions bound by name. Comparison and
 * hashing view the matrix as four Vector4 columns and so take over the rules of vectors.
 */
#include "ScriptApi/Math/Matrix4x4.h"
#include "ScriptCore/Format.h"
#include <array>

namespace UlmarEngine {
namespace {
Native<Matrix4x4(const Matrix4x4&)> inverse{"UlmarEngine.Matrix4x4::INTERNAL_CALL_Inverse"};
Native<Matrix4x4(const Matrix4x4&)> transpose{"UlmarEngine.Matrix4x4::INTERNAL_CALL_Transpose"};
Native<bool(const Matrix4x4&, Matrix4x4&)> invert{"UlmarEngine.Matrix4x4::INTERNAL_CALL_Invert"};
Native<bool(const Matrix4x4&)> getIsIdentity{"UlmarEngine.Matrix4x4::get_isIdentity"};
Native<Matrix4x4(const Vector3&, const Quaternion&, const Vector3&)> trs{"UlmarEngine.Matrix4x4::INTERNAL_CALL_TRS"};
Native<Matrix4x4(float, float, float, float, float, float)> ortho{"UlmarEngine.Matrix4x4::Ortho"};
Native<Matrix4x4(float, float, float, float)> perspective{"UlmarEngine.Matrix4x4::Perspective"};

using Columns = std::array<Vector4, 4>;
// Relies on the fields being declared column after column: element 1 of the result is m01, m11,
// m21, m31. Reordering the fields would break this, the indexing and the product.
Columns ColumnsOf(const Matrix4x4& m) { return std::bit_cast<Columns>(m); }
} // namespace

void Matrix4x4::Describe(Description<Matrix4x4>& type) {
    type.Struct("UlmarEngine.Matrix4x4");
    type.Field("m00", &Matrix4x4::m00);
    type.Field("m10", &Matrix4x4::m10);
    type.Field("m20", &Matrix4x4::m20);
    type.Field("m30", &Matrix4x4::m30);
    type.Field("m01", &Matrix4x4::m01);
    type.Field("m11", &Matrix4x4::m11);
    type.Field("m21", &Matrix4x4::m21);
    type.Field("m31", &Matrix4x4::m31);
    type.Field("m02", &Matrix4x4::m02);
    type.Field("m12", &Matrix4x4::m12);
    type.Field("m22", &Matrix4x4::m22);
    type.Field("m32", &Matrix4x4::m32);
    type.Field("m03", &Matrix4x4::m03);
    type.Field("m13", &Matrix4x4::m13);
    type.Field("m23", &Matrix4x4::m23);
    type.Field("m33", &Matrix4x4::m33);
}

// Column 4 would start at index 16, so ElementAt throws on the first read.
Vector4 Matrix4x4::GetColumn(int32_t i) const {
    auto& m = *this;
    return {m(0, i), m(1, i), m(2, i), m(3, i)};
}
Vector4 Matrix4x4::GetRow(int32_t i) const {
    auto& m = *this;
    return {m(i, 0), m(i, 1), m(i, 2), m(i, 3)};
}
void Matrix4x4::SetColumn(int32_t i, const Vector4& v) {
    for (int32_t row = 0; row < 4; ++row) (*this)(row, i) = v[row];
}
void Matrix4x4::SetRow(int32_t i, const Vector4& v) {
    for (int32_t column = 0; column < 4; ++column) (*this)(i, column) = v[column];
}

// The fields not named here keep their default of 0.
Matrix4x4 Matrix4x4::Scale(const Vector3& v) { return {.m00 = v.x, .m11 = v.y, .m22 = v.z, .m33 = 1}; }
Matrix4x4 Matrix4x4::TRS(const Vector3& pos, const Quaternion& q, const Vector3& s) { return trs(pos, q, s); }
Matrix4x4 Matrix4x4::Ortho(float left, float right, float bottom, float top, float zNear, float zFar) {
    return ortho(left, right, bottom, top, zNear, zFar);
}
Matrix4x4 Matrix4x4::Perspective(float fov, float aspect, float zNear, float zFar) {
    return perspective(fov, aspect, zNear, zFar);
}

bool Matrix4x4::isIdentity() const { return getIsIdentity(*this); }
// The qualifier is needed here and in Inverse: inside the class, the plain name finds the member
// function instead of the native one.
Matrix4x4 Matrix4x4::Transpose(const Matrix4x4& m) { return UlmarEngine::transpose(m); }
Matrix4x4 Matrix4x4::Inverse(const Matrix4x4& m) { return UlmarEngine::inverse(m); }
bool Matrix4x4::Invert(const Matrix4x4& inMatrix, Matrix4x4& dest) { return invert(inMatrix, dest); }

// Divides by the fourth coordinate that v, taken with w = 1, has after the transformation. With a
// bottom row of 0, 0, 0, 1 the divisor is 1 and the result that of MultiplyPoint3x4. A divisor of
// 0 gives infinities or NaNs.
Vector3 Matrix4x4::MultiplyPoint(const Vector3& v) const {
    return MultiplyPoint3x4(v) * (1 / (m30 * v.x + m31 * v.y + m32 * v.z + m33));
}
Vector4 operator*(const Matrix4x4& lhs, const Vector4& v) {
    return {lhs.m00 * v.x + lhs.m01 * v.y + lhs.m02 * v.z + lhs.m03 * v.w,
            lhs.m10 * v.x + lhs.m11 * v.y + lhs.m12 * v.z + lhs.m13 * v.w,
            lhs.m20 * v.x + lhs.m21 * v.y + lhs.m22 * v.z + lhs.m23 * v.w,
            lhs.m30 * v.x + lhs.m31 * v.y + lhs.m32 * v.z + lhs.m33 * v.w};
}
Matrix4x4 operator*(const Matrix4x4& lhs, const Matrix4x4& rhs) {
    // Plain pointers spare the inner loop the range check in operator[].
    const float *l = &lhs[0], *r = &rhs[0];
    std::array<float, 16> product;
    // For row 1 and column 8 this fills product[9], which is m12, with l[1] * r[8] + l[5] * r[9] +
    // l[9] * r[10] + l[13] * r[11]: row 1 of lhs times the third column of rhs.
    for (int column = 0; column < 16; column += 4) // column by column, which compilers vectorise
        for (int row = 0; row < 4; ++row)
            product[size_t(row + column)] = l[row] * r[column] + l[row + 4] * r[column + 1] +
                                            l[row + 8] * r[column + 2] + l[row + 12] * r[column + 3];
    return std::bit_cast<Matrix4x4>(product);
}

// No != is declared, so the language derives it by negating this. With a NaN, != therefore holds
// for matrices, though not for vectors.
bool operator==(const Matrix4x4& lhs, const Matrix4x4& rhs) { return ColumnsOf(lhs) == ColumnsOf(rhs); }
bool Matrix4x4::Equals(const Matrix4x4& other) const {
    const Columns a = ColumnsOf(*this), b = ColumnsOf(other);
    return a[0].Equals(b[0]) && a[1].Equals(b[1]) && a[2].Equals(b[2]) && a[3].Equals(b[3]);
}
// Goes with Equals, not with ==: two matrices that are == within the tolerance may have different
// hash codes.
int32_t Matrix4x4::GetHashCode() const {
    const Columns columns = ColumnsOf(*this);
    return JoinHashCodes(columns[0].GetHashCode(), columns[1].GetHashCode(), columns[2].GetHashCode(),
                         columns[3].GetHashCode());
}

String Matrix4x4::ToString(std::string_view format) const {
    auto text = [=](float number) { return Script::ToString(number, format); };
    return Format("({0}, {1}, {2}, {3})\n({4}, {5}, {6}, {7})\n({8}, {9}, {10}, {11})\n({12}, {13}, {14}, {15})",
                  text(m00), text(m01), text(m02), text(m03), text(m10), text(m11), text(m12), text(m13), text(m20),
                  text(m21), text(m22), text(m23), text(m30), text(m31), text(m32), text(m33));
}

} // namespace UlmarEngine
