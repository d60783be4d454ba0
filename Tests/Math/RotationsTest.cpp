/*
 * Checks conversions between quaternions, matrices and Euler angles, then rotations built from
 * directions, interpolation and normalizing. Angles are in radians, except in the table of Euler
 * angles, which is in degrees and scaled on the way in and out. A quaternion and its negative are
 * the same rotation, so random round trips are compared in ways that ignore the sign. Most other
 * cases sit where a formula breaks down: half turns, a pitch of 90 degrees, opposite or parallel
 * vectors, and lengths of zero.
 */
#include "Runtime/Math/Rotations.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Tests/Support/IsNear.h"
#include <random>

namespace {
constexpr float kPi = 3.1415927f, kDegree = kPi / 180;

Matrix3x3f ToMatrix(const Quaternionf& q) {
    Matrix3x3f matrix;
    QuaternionToMatrix3x3(q, matrix);
    return matrix;
}
} // namespace

TEST(Rotations, SurviveEveryConversion) {
    std::mt19937 random(3);
    std::normal_distribution<float> normal;
    for (int i = 0; i < 1000; ++i) {
        // Four normally distributed numbers, once normalized, spread evenly over all rotations.
        Quaternionf q = Normalize(Quaternionf{normal(random), normal(random), normal(random), normal(random)});
        EXPECT_LT(AngularDistance(MatrixToQuaternion(ToMatrix(q)), q), 0.002f); // acos is coarse near 1
        EXPECT_GT(std::abs(Dot(EulerToQuaternion(QuaternionToEuler(q)), q)), 1 - 1e-6f);
    }
    // A half turn has w = 0, so a conversion that divides by w fails here and has to start from
    // another component.
    for (Quaternionf half : {Quaternionf{1, 0, 0, 0}, Quaternionf{0, 1, 0, 0}, Quaternionf{0, 0, 1, 0}})
        EXPECT_THAT(MatrixToQuaternion(ToMatrix(half)), IsNear(half, 1e-5f));
}

TEST(Rotations, EulerAngles) {
    EXPECT_THAT(EulerToQuaternion({0, kPi / 2, 0}), IsNear(Quaternionf{0, 0.70710677f, 0, 0.70710677f}, 1e-5f));
    // About z first, then x, then y.
    EXPECT_THAT(RotateVector(EulerToQuaternion({kPi / 2, kPi / 2, kPi / 2}), {1, 0, 0}), IsNear({1, 0, 0}, 1e-5f));
    struct Case {
        Vector3f degrees, expected;
    };
    // Results lie between 0 and 360, so -10 returns as 350. At a pitch of 90 degrees y and z turn
    // about the same line and only their combination is known: z becomes 0 and y takes over,
    // giving 30 - 10 = 20, or 30 + 10 = 40 at -90. Pitches of 88 and -89.5 must still keep the two
    // apart.
    for (auto [degrees, expected] :
         {Case{{0, 90, 0}, {0, 90, 0}}, Case{{0, 0, -10}, {0, 0, 350}}, Case{{-20, 30, 40}, {340, 30, 40}},
          Case{{88, 30, 70}, {88, 30, 70}}, Case{{-89.5f, 30, 70}, {270.5f, 30, 70}}, Case{{90, 30, 0}, {90, 30, 0}},
          Case{{90, 30, 10}, {90, 20, 0}}, Case{{-90, 30, 10}, {270, 40, 0}}})
        EXPECT_THAT(QuaternionToEuler(EulerToQuaternion(degrees * kDegree)) / kDegree, IsNear(expected, 0.01f));
    Vector3f angles;
    EXPECT_TRUE(MatrixToEuler(ToMatrix(EulerToQuaternion({89 * kDegree, 1, 2})), angles));
    // False means that y and z could not be told apart. The angles are written all the same, with
    // x as -90 degrees plus a full turn.
    EXPECT_FALSE(MatrixToEuler(ToMatrix(EulerToQuaternion({-kPi / 2, 1, 2})), angles));
    EXPECT_FLOAT_EQ(angles.x, 4.712389f);
}

TEST(Rotations, LookAlongAView) {
    Matrix3x3f matrix;
    // The view becomes the z column at length 1. The up vector need not be perpendicular: its part
    // along the view is dropped, which leaves (0, 1, 0), and x is the cross product of up and
    // view.
    ASSERT_TRUE(LookRotationToMatrix({3, 0, 0}, {1, 2, 0}, matrix));
    EXPECT_EQ(matrix.GetColumn(0), (Vector3f{0, 0, -1}));
    EXPECT_EQ(matrix.GetColumn(1), (Vector3f{0, 1, 0}));
    EXPECT_EQ(matrix.GetColumn(2), (Vector3f{1, 0, 0}));
    const Quaternionf before{1, 2, 3, 4};
    Quaternionf q = before;
    // A zero view, or one parallel to up, defines no x axis. The two functions then fail
    // differently: the matrix is reset to its default, the quaternion keeps its old value.
    for (Vector3f view : {Vector3f{}, Vector3f{0, -2, 0}}) {
        EXPECT_FALSE(LookRotationToMatrix(view, {0, 1, 0}, matrix));
        EXPECT_EQ(matrix, Matrix3x3f());
        EXPECT_FALSE(LookRotationToQuaternion(view, {0, 1, 0}, q));
        EXPECT_EQ(q, before);
    }
}

TEST(Rotations, TurnOneVectorIntoAnother) {
    // The pairs include equal and opposite vectors, whose cross product is zero and gives no axis
    // to turn about.
    const Vector3f vectors[] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, 0, -1}, Normalize(Vector3f{1, 2, 3})};
    for (const Vector3f& from : vectors)
        for (const Vector3f& to : {vectors[0], vectors[1], vectors[2], vectors[3], vectors[4], -from}) {
            Matrix3x3f matrix;
            matrix.SetFromToRotation(from, to);
            EXPECT_THAT(matrix.TransformVector(from), IsNear(to, 1e-5f));
            EXPECT_NEAR(Matrix4x4f(matrix).GetDeterminant(), 1, 1e-5); // no reflection
            // The cross product is the axis of the shortest turn and must stay in place, which
            // rules out other rotations that also take one vector to the other.
            EXPECT_THAT(matrix.TransformVector(Cross(from, to)), IsNear(Cross(from, to), 1e-5f));
        }
}

TEST(Rotations, SlerpTakesTheShorterArc) {
    Quaternionf a = EulerToQuaternion({0, 0, 0}), b = EulerToQuaternion({0, 2, 0});
    EXPECT_THAT(Slerp(a, b, 0.25f), IsNear(EulerToQuaternion({0, 0.5f, 0}), 1e-5f));
    // The negated end is the same rotation, so the result must match the line above rather than go
    // the long way round. Below, a t of 1.5 extrapolates past the end.
    EXPECT_THAT(Slerp(a, -b, 0.25f), IsNear(EulerToQuaternion({0, 0.5f, 0}), 1e-5f));
    EXPECT_THAT(Slerp(a, b, 1.5f), IsNear(EulerToQuaternion({0, 3, 0}), 1e-5f));
    for (float t : {0.f, 0.3f, 1.f}) EXPECT_THAT(Slerp(b, -b, t), IsNear(b, 1e-5f));
    EXPECT_THAT(Slerp(a, EulerToQuaternion({0, 0.1f, 0}), 0.5f), IsNear(EulerToQuaternion({0, 0.05f, 0}), 1e-5f));
    EXPECT_NEAR(AngularDistance(b, -b), 0, 0.001f);
    EXPECT_NEAR(AngularDistance(a, b), 2, 1e-5f);
}

TEST(Rotations, Normalizing) {
    Vector3f a{0, 0, 5}, b{1, 0, 7};
    OrthoNormalize(a, b);
    EXPECT_EQ(a, (Vector3f{0, 0, 1}));
    EXPECT_EQ(b, (Vector3f{1, 0, 0}));
    // A zero first vector is replaced by the x axis. The second is then parallel to it, nothing
    // remains after removing that part, and OrthoNormalVector supplies a substitute.
    a = {}, b = {3, 0, 0};
    OrthoNormalize(a, b);
    EXPECT_EQ(a, (Vector3f{1, 0, 0}));
    EXPECT_EQ(b, OrthoNormalVector(a));
    EXPECT_EQ(Dot(a, b), 0);

    struct Case {
        Vector3f v, expected;
        float inverseLength;
    };
    // The square of 3e30 does not fit in a float, so the vector has to be scaled before its length
    // is taken. A zero vector gives the y axis with an inverse length of 0.
    for (auto [v, expected, inverseLength] : {Case{{}, {0, 1, 0}, 0}, Case{{0.000001f, 3, 4}, {0, 0.6f, 0.8f}, 0.2f},
                                              Case{{0, -3e30f, 4e30f}, {0, -0.6f, 0.8f}, 0.2e-30f},
                                              Case{{-0.00003f, 0, 0.00004f}, {-0.6f, 0, 0.8f}, 2e4f}}) {
        float inverse = -1;
        EXPECT_THAT(NormalizeRobust(v, inverse), IsNear(expected, 1e-5f));
        EXPECT_FLOAT_EQ(inverse, inverseLength);
    }
}
