#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Simd.h"
#include <utility>

Vector4f Matrix4x4f::Transform(const Vector4f& v) const {
    using namespace Simd;
    Vector4f out;
    Store(&out, Load(m) * v.x + Load(m + 4) * v.y + Load(m + 8) * v.z + Load(m + 12) * v.w);
    return out;
}

Vector3f Matrix4x4f::ProjectPoint(const Vector3f& p) const {
    Vector4f clip = Transform({p.x, p.y, p.z, 1});
    return std::abs(clip.w) > 1e-7f ? clip.GetXYZ() / clip.w : Vector3f();
}

void Matrix4x4f::SetTranslate(const Vector3f& t) { SetPositionAndOrthoNormalBasis(t, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}); }

void Matrix4x4f::SetScale(const Vector3f& s) { SetOrthoNormalBasis({s.x, 0, 0}, {0, s.y, 0}, {0, 0, s.z}); }

void Matrix4x4f::SetTRInverse(const Vector3f& position, const Quaternionf& rotation) {
    QuaternionToMatrix4x4(Conjugate(rotation), *this);
    Translate(-position);
}

void Matrix4x4f::SetOrthoNormalBasis(const Vector3f& x, const Vector3f& y, const Vector3f& z) {
    SetPositionAndOrthoNormalBasis({}, x, y, z);
}

void Matrix4x4f::SetPositionAndOrthoNormalBasis(const Vector3f& position, const Vector3f& x, const Vector3f& y,
                                                const Vector3f& z) {
    *this = {x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1};
}

void Matrix4x4f::SetPerspective(float fovYInDegrees, float aspect, float near, float far) {
    float angle = fovYInDegrees * 0.5f / 360 * 2 * 3.1415927f;
    SetPerspectiveCotan(std::cos(angle) / std::sin(angle), near, far);
    m[0] /= aspect;
}

void Matrix4x4f::SetPerspectiveCotan(float cotangent, float near, float far) {
    float depth = near - far;
    *this = {cotangent, 0, 0, 0, 0, cotangent, 0, 0, 0, 0, (near + far) / depth, -1, 0, 0, 2 * near * far / depth, 0};
}

void Matrix4x4f::SetFrustum(float left, float right, float top, float bottom, float near, float far) {
    float width = right - left, height = top - bottom, depth = far - near;
    *this = {2 * near / width,
             0,
             0,
             0,
             0,
             2 * near / height,
             0,
             0,
             (right + left) / width,
             (top + bottom) / height,
             -(far + near) / depth,
             -1,
             0,
             0,
             -2 * far * near / depth,
             0};
}

void Matrix4x4f::SetOrtho(float left, float right, float bottom, float top, float near, float far) {
    float width = right - left, height = top - bottom, depth = far - near;
    SetPositionAndOrthoNormalBasis({-(left + right) / width, -(bottom + top) / height, -(near + far) / depth},
                                   {2 / width, 0, 0}, {0, 2 / height, 0}, {0, 0, -2 / depth});
}

void Matrix4x4f::Scale(const Vector3f& s) {
    for (int i = 0; i < 12; ++i) m[i] *= s[i / 4];
}

void Matrix4x4f::Translate(const Vector3f& t) {
    for (int row = 0; row < 4; ++row) m[12 + row] += m[row] * t.x + m[4 + row] * t.y + m[8 + row] * t.z;
}

void Matrix4x4f::Transpose() { TransposeMatrix4x4(*this, *this); }

void TransposeMatrix4x4(const Matrix4x4f& source, Matrix4x4f& destination) {
    using namespace Simd;
    Float4 a = Load(source.m), b = Load(source.m + 4), c = Load(source.m + 8), d = Load(source.m + 12);
    Float4 ab01 = __builtin_shufflevector(a, b, 0, 4, 1, 5), ab23 = __builtin_shufflevector(a, b, 2, 6, 3, 7);
    Float4 cd01 = __builtin_shufflevector(c, d, 0, 4, 1, 5), cd23 = __builtin_shufflevector(c, d, 2, 6, 3, 7);
    Store(destination.m, __builtin_shufflevector(ab01, cd01, 0, 1, 4, 5));
    Store(destination.m + 4, __builtin_shufflevector(ab01, cd01, 2, 3, 6, 7));
    Store(destination.m + 8, __builtin_shufflevector(ab23, cd23, 0, 1, 4, 5));
    Store(destination.m + 12, __builtin_shufflevector(ab23, cd23, 2, 3, 6, 7));
}

void MultiplyAffineMatrices(const Matrix4x4f& a, const Matrix4x4f& b, Matrix4x4f& out) {
    out.SetPositionAndOrthoNormalBasis(a.TransformPoint(b.GetPosition()), a.TransformVector(b.GetAxis(0)),
                                       a.TransformVector(b.GetAxis(1)), a.TransformVector(b.GetAxis(2)));
}

bool Matrix4x4f::Invert(const Matrix4x4f& source, Matrix4x4f& out) {
    // Gaussian elimination on the rows of [source | identity], with partial pivoting.
    struct Row {
        Simd::Float4 left, right;
    } rows[4] = {};
    for (int row = 0; row < 4; ++row) {
        rows[row].left = Simd::Float4{source.Get(row, 0), source.Get(row, 1), source.Get(row, 2), source.Get(row, 3)};
        rows[row].right[row] = 1;
    }
#pragma GCC unroll 4
    for (int k = 0; k < 4; ++k) {
        for (int row = 3; row > k; --row)
            if (std::abs(rows[row].left[k]) > std::abs(rows[row - 1].left[k])) std::swap(rows[row], rows[row - 1]);
        if (rows[k].left[k] == 0) {
            out = Matrix4x4f(0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0);
            return false;
        }
        for (int row = k + 1; row < 4; ++row) {
            const float factor = rows[row].left[k] / rows[k].left[k];
            rows[row].left -= factor * rows[k].left;
            rows[row].right -= factor * rows[k].right;
        }
    }
#pragma GCC unroll 4
    for (int row = 3; row >= 0; --row) {
        for (int below = row + 1; below < 4; ++below) rows[row].right -= rows[row].left[below] * rows[below].right;
        rows[row].right /= rows[row].left[row];
        for (int column = 0; column < 4; ++column) out.Get(row, column) = rows[row].right[column];
    }
    return true;
}

bool Matrix4x4f::InvertAffine(const Matrix4x4f& source, Matrix4x4f& out) {
    Vector3f x = source.GetAxis(0), y = source.GetAxis(1), z = source.GetAxis(2), position = source.GetPosition();
    // Positive and negative terms are summed apart, so that cancellation happens only once.
    float positive = 0, negative = 0;
    for (float term :
         {x.x * y.y * z.z, x.y * y.z * z.x, x.z * y.x * z.y, -x.z * y.y * z.x, -x.y * y.x * z.z, -x.x * y.z * z.y})
        (term >= 0 ? positive : negative) += term;
    float determinant = positive + negative;
    if (double(determinant) * determinant < 1e-25) {
        out = Matrix4x4f(0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0);
        return false;
    }
    // The rows of the inverse.
    Vector3f a = Cross(y, z) / determinant, b = Cross(z, x) / determinant, c = Cross(x, y) / determinant;
    out = Matrix4x4f(a.x, b.x, c.x, 0, a.y, b.y, c.y, 0, a.z, b.z, c.z, 0, -Dot(a, position), -Dot(b, position),
                     -Dot(c, position), 1);
    return true;
}

bool CompareApproximately(const Matrix4x4f& a, const Matrix4x4f& b, float epsilon) {
    for (int i = 0; i < 16; ++i)
        if (!(std::abs(a.m[i] - b.m[i]) < epsilon)) return false;
    return true;
}

bool Matrix4x4f::IsIdentity(float threshold) const { return CompareApproximately(*this, {}, threshold); }

Matrix4x4f::ScaleKind Matrix4x4f::ClassifyScale(float& uniformScale, float tolerance) const {
    auto [min, max] = std::minmax({Magnitude(GetAxis(0)), Magnitude(GetAxis(1)), Magnitude(GetAxis(2))});
    uniformScale = 1;
    if (min >= 1 - double(tolerance) && max <= 1 + double(tolerance)) return kNoScale;
    if (min != 0 && max / min < 1 + double(tolerance)) {
        uniformScale = min;
        return kUniformScale;
    }
    return kNonUniformScale;
}

double Matrix4x4f::GetDeterminant() const {
    // Laplace expansion: each 2 x 2 minor of the first two columns times the opposite minor of the last two.
    auto minor = [this](int column, int a, int b) {
        return double(Get(a, column)) * Get(b, column + 1) - double(Get(b, column)) * Get(a, column + 1);
    };
    return minor(0, 0, 1) * minor(2, 2, 3) - minor(0, 0, 2) * minor(2, 1, 3) + minor(0, 0, 3) * minor(2, 1, 2) +
           minor(0, 1, 2) * minor(2, 0, 3) - minor(0, 1, 3) * minor(2, 0, 2) + minor(0, 2, 3) * minor(2, 0, 1);
}
