#pragma once
#include "Runtime/Math/Matrix3x3.h"
#include "Runtime/Math/Simd.h"
#include "Runtime/Math/Vector4.h"

/// A column-major matrix for column vectors: A x B applies B first. Its columns are the images of the three axes and
/// the translation. Projections follow OpenGL: the view looks down -z, and depth runs from -1 at the near plane to 1.
struct alignas(16) Matrix4x4f {
    static constexpr const char* kTypeName = "Matrix4x4f";
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    Matrix4x4f() = default;
    Matrix4x4f(float m0, float m1, float m2, float m3, float m4, float m5, float m6, float m7, float m8, float m9,
               float m10, float m11, float m12, float m13, float m14, float m15) // in memory order
        : m{m0, m1, m2, m3, m4, m5, m6, m7, m8, m9, m10, m11, m12, m13, m14, m15} {}
    explicit Matrix4x4f(const Matrix3x3f& b)
        : m{b.m[0], b.m[1], b.m[2], 0, b.m[3], b.m[4], b.m[5], 0, b.m[6], b.m[7], b.m[8], 0, 0, 0, 0, 1} {}

    float& Get(int row, int column) { return m[row + 4 * column]; }
    float Get(int row, int column) const { return m[row + 4 * column]; }
    Vector3f GetAxis(int i) const { return {m[4 * i], m[4 * i + 1], m[4 * i + 2]}; }
    Vector3f GetPosition() const { return GetAxis(3); }
    bool operator==(const Matrix4x4f&) const = default;

    Vector3f TransformPoint(const Vector3f& p) const { return TransformVector(p) + GetPosition(); }
    Vector3f TransformVector(const Vector3f& v) const { return GetAxis(0) * v.x + GetAxis(1) * v.y + GetAxis(2) * v.z; }
    Vector4f Transform(const Vector4f& v) const;
    /// Applies all four rows and divides by w. Returns (0, 0, 0) if w is almost 0.
    Vector3f ProjectPoint(const Vector3f& p) const;

    void SetIdentity() { *this = {}; }
    void SetTranslate(const Vector3f& t);
    void SetScale(const Vector3f& s);
    void SetTR(const Vector3f& position, const Quaternionf& rotation);
    void SetTRS(const Vector3f& position, const Quaternionf& rotation, const Vector3f& scale);
    void SetTRInverse(const Vector3f& position, const Quaternionf& rotation); // undoes SetTR
    void SetOrthoNormalBasis(const Vector3f& x, const Vector3f& y, const Vector3f& z);
    void SetPositionAndOrthoNormalBasis(const Vector3f& position, const Vector3f& x, const Vector3f& y,
                                        const Vector3f& z);
    void SetPerspective(float fovYInDegrees, float aspect, float near, float far);
    void SetPerspectiveCotan(float cotangent, float near, float far);
    void SetFrustum(float left, float right, float top, float bottom, float near, float far); // top before bottom
    void SetOrtho(float left, float right, float bottom, float top, float near, float far);   // bottom before top

    void Scale(const Vector3f& s);     // this := this x scale
    void Translate(const Vector3f& t); // this := this x translation
    void Transpose();

    /// Without an inverse, these return false and set all elements of `out` to 0. `out` may be the source.
    static bool Invert(const Matrix4x4f& source, Matrix4x4f& out);
    static bool InvertAffine(const Matrix4x4f& source, Matrix4x4f& out);

    bool IsIdentity(float threshold) const; // true if every element differs by less
    enum ScaleKind { kNoScale, kUniformScale, kNonUniformScale };
    ScaleKind ClassifyScale(float& uniformScale, float tolerance) const;
    double GetDeterminant() const;

    template <class Kind> void Transfer(Kind& t) {
        static constexpr const char* names[] = {"e00", "e01", "e02", "e03", "e10", "e11", "e12", "e13",
                                                "e20", "e21", "e22", "e23", "e30", "e31", "e32", "e33"};
        for (int i = 0; i < 16; ++i) t.Transfer(Get(i / 4, i % 4), names[i]); // stored row by row
    }
};

/// True if every element differs by less than epsilon.
bool CompareApproximately(const Matrix4x4f& a, const Matrix4x4f& b, float epsilon);

// In all of these functions, the output may be one of the sources.

inline void CopyMatrix4x4(const Matrix4x4f& source, Matrix4x4f& destination) { destination = source; }

inline void MultiplyMatrices4x4(const Matrix4x4f& a, const Matrix4x4f& b, Matrix4x4f& out) {
    using namespace Simd;
    Float4 a0 = Load(a.m), a1 = Load(a.m + 4), a2 = Load(a.m + 8), a3 = Load(a.m + 12), columns[4];
    for (int i = 0; i < 4; ++i) {
        const float* column = b.m + 4 * i;
        columns[i] = a0 * column[0] + a1 * column[1] + a2 * column[2] + a3 * column[3];
    }
    for (int i = 0; i < 4; ++i) Store(out.m + 4 * i, columns[i]);
}
inline Matrix4x4f operator*(const Matrix4x4f& a, const Matrix4x4f& b) {
    Matrix4x4f out;
    MultiplyMatrices4x4(a, b, out);
    return out;
}
inline void MultiplyMatrixInPlace(Matrix4x4f& a, const Matrix4x4f& b) { MultiplyMatrices4x4(a, b, a); }

void TransposeMatrix4x4(const Matrix4x4f& source, Matrix4x4f& destination);

/// For matrices whose last row is 0 0 0 1, as is that of the product.
void MultiplyAffineMatrices(const Matrix4x4f& a, const Matrix4x4f& b, Matrix4x4f& out);

inline void Matrix4x4f::SetTRS(const Vector3f& p, const Quaternionf& q, const Vector3f& s) {
    float x = q.x * 2, y = q.y * 2, z = q.z * 2;
    float xx = q.x * x, yy = q.y * y, zz = q.z * z, xy = q.x * y, xz = q.x * z, yz = q.y * z;
    float wx = q.w * x, wy = q.w * y, wz = q.w * z;
    // Stores whole columns, since a vector load right after four scalar stores would stall.
    using namespace Simd;
    Store(m, Float4{1 - (yy + zz), xy + wz, xz - wy, 0} * s.x);
    Store(m + 4, Float4{xy - wz, 1 - (xx + zz), yz + wx, 0} * s.y);
    Store(m + 8, Float4{xz + wy, yz - wx, 1 - (xx + yy), 0} * s.z);
    Store(m + 12, Float4{p.x, p.y, p.z, 1});
}
inline void Matrix4x4f::SetTR(const Vector3f& p, const Quaternionf& q) { SetTRS(p, q, {1, 1, 1}); }
inline void QuaternionToMatrix4x4(const Quaternionf& q, Matrix4x4f& out) { out.SetTR({}, q); }
