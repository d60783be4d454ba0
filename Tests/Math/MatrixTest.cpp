/*
 * Checks matrix products, inverses, projections and array transforms against a product written out
 * in double precision, or against the same matrix built another way. Elements lie column by
 * column, so Get(row, column) is m[row + 4 * column], and the helpers and index arithmetic here
 * rely on that. Many calls write the result over one of their inputs; the answer must then equal
 * the one from separate memory. Tolerances are absolute and widen where rounding errors add up.
 */
#include "Runtime/Math/MatrixArrays.h"
#include "Runtime/Math/VectorArrays.h"
#include <gtest/gtest.h>
#include <random>
#include <vector>

namespace {
// A new fixture is built for each test, so the random numbers start again from the same seed and
// do not depend on which tests ran before.
struct Matrices : testing::Test {
    std::mt19937 random{7};
    Matrix4x4f MakeRandom() {
        Matrix4x4f matrix;
        for (float& element : matrix.m) element = std::uniform_real_distribution<float>(-2, 2)(random);
        return matrix;
    }
    Matrix4x4f MakeAffine() {
        Matrix4x4f matrix = MakeRandom();
        // These four elements are the bottom row, set to 0, 0, 0, 1. The affine routines require
        // that.
        matrix.m[3] = matrix.m[7] = matrix.m[11] = 0, matrix.m[15] = 1;
        return matrix;
    }
    static Matrix4x4f MultiplyPlainly(const Matrix4x4f& a, const Matrix4x4f& b) {
        Matrix4x4f out;
        for (int i = 0; i < 16; ++i) {
            double sum = 0;
            // Element i sits in row i % 4 and column i / 4, so m[6] is row 2, column 1. Summing in
            // double leaves hardly any error beyond the final rounding to float.
            for (int k = 0; k < 4; ++k) sum += double(a.Get(i % 4, k)) * b.Get(k, i / 4);
            out.m[i] = float(sum);
        }
        return out;
    }
    static void ExpectNear(const Matrix4x4f& a, const Matrix4x4f& b, float epsilon = 1e-5f) {
        for (int i = 0; i < 16; ++i) EXPECT_NEAR(a.m[i], b.m[i], epsilon) << "element " << i;
    }
};
// A default matrix is the identity, so zeros have to be spelled out. Failed inversions are
// expected to leave this value.
const Matrix4x4f kZeros(0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0);
} // namespace

TEST_F(Matrices, ProductsMayOverwriteTheirFactors) {
    Matrix4x4f a = MakeRandom(), b = MakeRandom(), product = a * b, x = a, y = b;
    ExpectNear(product, MultiplyPlainly(a, b));
    // x is both the left factor and the result, and y below both the right factor and the result.
    // Writing elements before all reads from the same matrix are done would spoil the sums.
    MultiplyMatrixInPlace(x, b);
    MultiplyMatrices4x4(a, y, y);
    EXPECT_EQ(x, product);
    EXPECT_EQ(y, product);
    x = a;
    x.Transpose();
    for (int i = 0; i < 16; ++i) EXPECT_EQ(a.m[i], x.Get(i / 4, i % 4));
    Matrix4x4f c = MakeAffine(), d = MakeAffine(), affine;
    MultiplyAffineMatrices(c, d, affine);
    ExpectNear(affine, MultiplyPlainly(c, d));
}

TEST_F(Matrices, ArraysOfProductsMayOverwriteTheirFactors) {
    Matrix4x4f base = MakeRandom();
    // Short and odd counts also catch a loop that works in groups and mishandles the remainder.
    for (size_t count : {1, 2, 3, 7}) {
        std::vector<Matrix4x4f> a(count), b(count), out(count), withBase(count);
        for (auto& matrix : a) matrix = MakeRandom();
        for (auto& matrix : b) matrix = MakeRandom();
        MultiplyMatrixArray(a.data(), b.data(), out.data(), count);
        MultiplyMatrixArrayWithBase(base, a.data(), b.data(), withBase.data(), count);
        for (size_t i = 0; i < count; ++i) {
            ExpectNear(out[i], MultiplyPlainly(a[i], b[i]));
            // An element of the triple product can reach 4 * 16 * 2 = 128, and two roundings pile
            // up, so the tolerance is ten times the usual one.
            ExpectNear(withBase[i], MultiplyPlainly(MultiplyPlainly(base, a[i]), b[i]), 1e-4f);
        }
        // Each copy serves as input and output at once, while a and b keep their values for the
        // other call.
        auto overA = a, overB = b;
        MultiplyMatrixArrayWithBase(base, overA.data(), b.data(), overA.data(), count);
        MultiplyMatrixArrayWithBase(base, a.data(), overB.data(), overB.data(), count);
        EXPECT_EQ(overA, withBase);
        EXPECT_EQ(overB, withBase);
    }
}

TEST_F(Matrices, Invert) {
    for (int i = 0; i < 100; ++i) {
        Matrix4x4f matrix = MakeAffine(), inverse, affineInverse;
        // The elements of the inverse grow as the determinant shrinks, so nearly singular matrices
        // would exceed the tolerances without any mistake in the routine.
        if (std::abs(matrix.GetDeterminant()) < 0.1) continue;
        ASSERT_TRUE(Matrix4x4f::Invert(matrix, inverse));
        ASSERT_TRUE(Matrix4x4f::InvertAffine(matrix, affineInverse));
        EXPECT_TRUE((matrix * inverse).IsIdentity(1e-4f));
        ExpectNear(inverse, affineInverse, 1e-3f);
        Matrix4x4f::Invert(matrix, matrix);
        EXPECT_EQ(matrix, inverse);
    }
    // The diagonal is all zeros, so elimination works only if it exchanges rows. The inverse of a
    // permutation is its transpose, and a cycle of four is three swaps, hence the determinant -1.
    Matrix4x4f permutation(0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 1, 0, 0, 0), inverse, transpose = permutation;
    transpose.Transpose();
    EXPECT_TRUE(Matrix4x4f::Invert(permutation, inverse));
    EXPECT_EQ(inverse, transpose);
    EXPECT_EQ(permutation.GetDeterminant(), -1);

    for (int row = 0; row < 4; ++row) {
        Matrix4x4f singular = MakeRandom();
        // A row of zeros, tried in each position, makes the matrix singular. Invert must then
        // report failure and overwrite the previous inverse with zeros.
        for (int column = 0; column < 4; ++column) singular.Get(row, column) = 0;
        EXPECT_FALSE(Matrix4x4f::Invert(singular, inverse));
        EXPECT_EQ(inverse, kZeros);
    }
    Matrix4x4f tiny;
    // Invertible on paper, but the determinant is 1e-15, which InvertAffine treats as singular.
    tiny.SetScale({1e-5f, 1e-5f, 1e-5f});
    EXPECT_FALSE(Matrix4x4f::InvertAffine(tiny, inverse));
    EXPECT_EQ(inverse, kZeros);

    Matrix3x3f normals(MakeAffine()), points = normals, product;
    ASSERT_TRUE(normals.InvertTranspose());
    // Transposing the inverse transpose gives the plain inverse, so its product with the original
    // must be the identity.
    product = normals, product.Transpose(), product *= points;
    EXPECT_TRUE(Matrix4x4f(product).IsIdentity(1e-3f));
}

TEST_F(Matrices, FromPositionRotationAndScale) {
    Vector3f position{1, 2, 3}, scale{2, 3, 4}, point{5, 6, 7};
    Quaternionf rotation = Normalize(Quaternionf{1, 2, 3, 4});
    Matrix4x4f trs, expected, step, inverse;
    trs.SetTRS(position, rotation, scale);
    // Builds translation * rotation * scale step by step: a point is scaled first, then turned,
    // then moved.
    expected.SetTranslate(position);
    QuaternionToMatrix4x4(rotation, step);
    expected = expected * step;
    expected.Scale(scale);
    ExpectNear(trs, expected);
    EXPECT_LT(Magnitude(trs.TransformPoint(point) - (RotateVector(rotation, Scale(point, scale)) + position)), 1e-5f);
    trs.SetTR(position, rotation);
    inverse.SetTRInverse(position, rotation);
    EXPECT_TRUE((inverse * trs).IsIdentity(1e-5f));
    Matrix3x3f turn, rows;
    QuaternionToMatrix3x3(rotation, turn);
    EXPECT_EQ(turn, Matrix3x3f(trs));
    // Storing the columns as rows transposes the matrix, and the transpose of a rotation is its
    // inverse.
    rows.SetBasisTransposed(turn.GetColumn(0), turn.GetColumn(1), turn.GetColumn(2));
    EXPECT_TRUE(Matrix4x4f(rows *= turn).IsIdentity(1e-5f));
}

TEST_F(Matrices, TransformArrays) {
    Matrix4x4f matrix = MakeAffine();
    Vector3f source[] = {{1, 2, 3}, {4, 5, 6}, {7, 8, 9}, {10, 11, 12}}, out[4] = {};
    // Strides are in bytes. Reading skips every other vector, so source[0] and source[2] land in
    // out[1] and out[2], and out[3] must stay zero.
    TransformPointsStrided3x4(matrix, source, 2 * sizeof(Vector3f), out + 1, sizeof(Vector3f), 2);
    EXPECT_EQ(out[1], matrix.TransformPoint(source[0]));
    EXPECT_EQ(out[2], matrix.TransformPoint(source[2]));
    EXPECT_EQ(out[3], Vector3f());
    Vector3f turned = matrix.TransformVector(source[1]);
    TransformDirections3x3(matrix, source, source, 2);
    EXPECT_EQ(source[1], turned);
    // A negative count must do nothing, rather than turn into a huge unsigned one.
    TransformPoints3x4(matrix, source, source, -1);
    EXPECT_EQ(source[1], turned);
}

TEST_F(Matrices, ProjectTheViewVolumeOntoTheClipCube) {
    // The view looks along -z, so a near distance of 1 means z = -1. The near plane maps to -1 and
    // the far plane to 1.
    auto expectCube = [](const Matrix4x4f& m, Vector3f nearTopRight, Vector3f farBottomLeft) {
        Vector3f a = m.ProjectPoint(nearTopRight), b = m.ProjectPoint(farBottomLeft);
        EXPECT_LT(Magnitude(a - Vector3f{1, 1, -1}), 1e-4f) << a.x << " " << a.y << " " << a.z;
        EXPECT_LT(Magnitude(b - Vector3f{-1, -1, 1}), 1e-4f) << b.x << " " << b.y << " " << b.z;
    };
    Matrix4x4f m;
    // Half of 90 degrees has tangent 1, so the half-height equals the distance, and the aspect of
    // 2 doubles the width: 2 by 1 at the near plane, 20 by 10 at the far one.
    m.SetPerspective(90, 2, 1, 10);
    expectCube(m, {2, 1, -1}, {-20, -10, -10});
    m.SetPerspectiveCotan(2, 1, 10);
    expectCube(m, {0.5f, 0.5f, -1}, {-5, -5, -10});
    // SetFrustum takes the top before the bottom, while SetOrtho below takes the bottom first.
    m.SetFrustum(-1, 3, 2, -4, 1, 10);
    expectCube(m, {3, 2, -1}, {-10, -40, -10});
    m.SetOrtho(-1, 3, -4, 2, 1, 10);
    expectCube(m, {3, 2, -1}, {-1, -4, -10});
    // Here w comes out as 0, and the result is the zero vector instead of a division by it.
    EXPECT_EQ(kZeros.ProjectPoint({1, 2, 3}), Vector3f());
}

TEST_F(Matrices, ScalesAreClassified) {
    struct Case {
        Vector3f scale;
        Matrix4x4f::ScaleKind kind;
        float uniform;
    };
    // The kind depends on lengths, so the mirrored (-2, 2, 2) still counts as uniform 2. Any
    // non-uniform scale reports 1, and so does a scale of all zeros, although its parts are equal.
    for (auto [scale, kind, expected] :
         {Case{{1, 1.00001f, 1}, Matrix4x4f::kNoScale, 1}, Case{{2, 2, 2}, Matrix4x4f::kUniformScale, 2},
          Case{{-2, 2, 2}, Matrix4x4f::kUniformScale, 2}, Case{{1, 2, 1}, Matrix4x4f::kNonUniformScale, 1},
          Case{{0, 1, 1}, Matrix4x4f::kNonUniformScale, 1}, Case{{0, 0, 0}, Matrix4x4f::kNonUniformScale, 1}}) {
        Matrix4x4f matrix;
        matrix.SetTRS({}, Normalize(Quaternionf{1, 2, 3, 4}), scale);
        float uniform = 0;
        EXPECT_EQ(matrix.ClassifyScale(uniform, 1e-4f), kind) << scale.x << " " << scale.y;
        EXPECT_NEAR(uniform, expected, 1e-5f);
    }
    Matrix4x4f matrix;
    matrix.m[7] = 0.25f;
    // The tolerance is exclusive: a deviation of exactly 0.25, which a float holds precisely, is
    // already too much.
    EXPECT_FALSE(matrix.IsIdentity(0.25f));
    EXPECT_TRUE(matrix.IsIdentity(0.26f));
}
