/*
 * Checks the script quaternions and matrices through what they do to known vectors, since many
 * different numbers can stand for the same rotation. Both kinds of equality are covered: the
 * operators allow for rounding and fail on NaN, whereas Equals compares exactly and accepts NaN as
 * equal to itself.
 */
#include "Runtime/Core/Report.h"
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Math/Matrix4x4.h"
#include "Tests/ScriptMath/Support.h"

using namespace UlmarEngine;

static constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();

// Compares by the length of the difference, which leaves room for rounding in sines and square
// roots.
MATCHER_P(IsNear, expected, "") { return (Vector3(arg) - Vector3(expected)).magnitude() < 1e-4f; }
static const Quaternion kTurn = {0.1f, -0.7f, 0.1f, 0.7f}; // of length 1

// Empty types that give the tests their own suite names on the shared fixture.
struct ScriptQuaternion : ScriptMath {};
struct ScriptMatrix : ScriptMath {};

TEST_F(ScriptQuaternion, EulerAngles) {
    EXPECT_THAT(Quaternion::Euler(0, 90, 0) * Vector3::forward(), IsNear(Vector3::right()));
    EXPECT_THAT(Quaternion::Euler(90, 0, 0) * Vector3::up(), IsNear(Vector3::forward()));
    // The turn about z takes right to up, and the one about x then takes up to forward.
    EXPECT_THAT(Quaternion::Euler(90, 0, 90) * Vector3::right(), IsNear(Vector3::forward())); // z is applied before x
    // Angles are reported from 0 up to 360, so -10 comes back as 350.
    EXPECT_THAT(Quaternion::Euler(-10, 0, 0).eulerAngles(), IsNear(Vector3{350, 0, 0}));
    EXPECT_THAT(Quaternion::Euler(90, 0, 0).eulerAngles(), IsNear(Vector3{90, 0, 0}));
    EXPECT_THAT(Quaternion::Euler({20, 30, 40}).eulerAngles(), IsNear(Vector3{20, 30, 40}));
    EXPECT_THAT((Quaternion{0, 2, 0, 2}.eulerAngles()), IsNear(Vector3{0, 90, 0})); // not normalised
    EXPECT_THAT(Quaternion().eulerAngles(), Is(Vector3::zero()));
}

TEST_F(ScriptQuaternion, LookRotation) {
    const Quaternion turn = Quaternion::LookRotation({2, 0, 2});
    EXPECT_THAT(turn * Vector3::forward(), IsNear(Vector3{1, 0, 1}.normalized()));
    EXPECT_THAT(turn * Vector3::up(), IsNear(Vector3::up()));
    // Looking straight up or down leaves no unique sideways direction, but forward must still come
    // out right.
    EXPECT_THAT(Quaternion::LookRotation({0, 5, 0}) * Vector3::forward(), IsNear(Vector3::up()));
    EXPECT_THAT(Quaternion::LookRotation({0, -1, 0}) * Vector3::forward(), IsNear(Vector3::down()));

    // Static because the observer is a plain function pointer, so its lambda can't capture a
    // local.
    static std::string s_Logged;
    SetReportObserver([](const char* message, int mode, int32_t) { s_Logged += mode == kReportLog ? message : "?"; });
    // A direction this short counts as zero: the result is the identity, with a log message and
    // not an error.
    EXPECT_THAT(Quaternion::LookRotation({0, 0, 1e-6f}), Is(Quaternion::identity()));
    EXPECT_EQ(s_Logged, "Look rotation viewing vector is zero");
}

TEST_F(ScriptQuaternion, SlerpAndProducts) {
    const Quaternion half = Quaternion::Euler(0, 60, 0), whole = Quaternion::Euler(0, 120, 0);
    // The tests negate != here because it allows for rounding, unlike an exact comparison.
    EXPECT_FALSE(Quaternion::Slerp(Quaternion::identity(), whole, 0.5f) != half);
    // 1.5 is clamped to 1, so the result doesn't turn past the end.
    EXPECT_FALSE(Quaternion::Slerp(half, whole, 1.5f) != whole);
    const Quaternion opposite{-kTurn.x, -kTurn.y, -kTurn.z, -kTurn.w};
    EXPECT_FALSE(Quaternion::Slerp(kTurn, opposite, 0.3f) != kTurn); // opposite signs mean the same rotation
    EXPECT_FALSE(half * half != whole);
    // In a product the right-hand rotation is applied first.
    EXPECT_THAT((kTurn * half) * Vector3::forward(), IsNear(kTurn * (half * Vector3::forward())));
    EXPECT_FALSE(kTurn * Quaternion::Inverse(kTurn) != Quaternion::identity());
    // Only the signs of x, y and z are turned; there is no division by the squared length, which
    // would give w = 0.5.
    EXPECT_THAT(Quaternion::Inverse({0, 0, 0, 2}), Is(Quaternion{0, 0, 0, 2}));

    // The same rotation with opposite signs still counts as different for the operators.
    EXPECT_TRUE(kTurn != opposite);
    EXPECT_FALSE(kTurn != kTurn);
    EXPECT_FALSE((Quaternion{0, 0, 0, kNaN} != kTurn));
    EXPECT_THAT((Quaternion{0, 0, 0, kNaN}), Is(Quaternion{0, 0, 0, kNaN}));
    EXPECT_EQ(kTurn.ToString(), "(0.1, -0.7, 0.1, 0.7)");
}

TEST_F(ScriptMatrix, Elements) {
    Matrix4x4 m;
    // Elements are numbered down the columns, index = row + 4 * column, so 12 is row 0 of column
    // 3.
    for (int i = 0; i < 16; ++i) m[i] = float(i);
    EXPECT_EQ(m.m03, 12);
    EXPECT_EQ(m(3, 1), m.m31);
    EXPECT_THAT(m.GetColumn(1), Is(Vector4{4, 5, 6, 7}));
    EXPECT_THAT(m.GetRow(1), Is(Vector4{1, 5, 9, 13}));
    EXPECT_THROW(m[16], IndexOutOfRangeException);
    EXPECT_THROW(m[-1], IndexOutOfRangeException);
    EXPECT_THROW(m.GetColumn(4), IndexOutOfRangeException);
    EXPECT_THROW(m.SetRow(4, {}), IndexOutOfRangeException);
    m.SetColumn(3, {1, 2, 3, 4});
    // Set after the column, the row replaces their shared element m03: 1 becomes 8.
    m.SetRow(0, {5, 6, 7, 8});
    EXPECT_THAT(m.GetColumn(3), Is(Vector4{8, 2, 3, 4}));
    EXPECT_EQ(m.ToString("F0"), "(5, 6, 7, 8)\n(1, 5, 9, 2)\n(2, 6, 10, 3)\n(3, 7, 11, 4)");
}

TEST_F(ScriptMatrix, Products) {
    const Matrix4x4 trs = Matrix4x4::TRS({1, 2, 3}, Quaternion::Euler(0, 90, 0), {2, 2, 4});
    // (1, 0, 1) is scaled to (2, 0, 4), turned to (4, 0, -2) and moved to (5, 2, 1).
    // MultiplyVector leaves out the move.
    EXPECT_THAT(trs.MultiplyPoint({1, 0, 1}), IsNear(Vector3{5, 2, 1}));
    EXPECT_THAT(trs.MultiplyPoint3x4({1, 0, 1}), IsNear(Vector3{5, 2, 1}));
    EXPECT_THAT(trs.MultiplyVector({1, 0, 1}), IsNear(Vector3{4, 0, -2}));
    // With w = 2 the translation counts twice: (4, 0, -2) + 2 * (1, 2, 3) = (6, 4, 4).
    const Vector4 v = trs * Vector4{1, 0, 1, 2};
    EXPECT_THAT((Vector3{v.x, v.y, v.z}), IsNear(Vector3{6, 4, 4}));

    const Matrix4x4 scaled = Matrix4x4::Scale({1, 2, 3}) * trs; // trs is applied first
    EXPECT_THAT(scaled.MultiplyPoint({1, 0, 1}), IsNear(Vector3{5, 4, 3}));
    EXPECT_TRUE(trs * trs.inverse() == Matrix4x4::identity());
    EXPECT_THAT(trs.transpose().GetRow(3), Is(trs.GetColumn(3)));
    Matrix4x4 set;
    set.SetTRS({1, 2, 3}, Quaternion::Euler(0, 90, 0), {2, 2, 4});
    EXPECT_THAT(set, Is(trs));

    Matrix4x4 out = trs;
    // A failed inversion also overwrites the output, with zeros; the old contents of out don't
    // survive.
    EXPECT_FALSE(Matrix4x4::Invert(Matrix4x4::zero(), out));
    EXPECT_THAT(out, Is(Matrix4x4::zero()));
    EXPECT_TRUE(Matrix4x4::Invert(trs, out));
    EXPECT_THAT(out, Is(Matrix4x4::Inverse(trs)));
    EXPECT_FALSE(std::isfinite(Matrix4x4::zero().MultiplyPoint({1, 2, 3}).x)); // a division by 0 is not reported
}

TEST_F(ScriptMatrix, Projections) {
    const Matrix4x4 ortho = Matrix4x4::Ortho(0, 4, 0, 2, 1, 3), perspective = Matrix4x4::Perspective(90, 2, 1, 3);
    // The view looks along negative z, so the near plane at distance 1 is z = -1 and maps to depth
    // -1.
    EXPECT_THAT(ortho.MultiplyPoint({4, 0, -1}), IsNear(Vector3{1, -1, -1}));
    // At 90 degrees the view is as high as 3 up and 3 down at depth 3, and twice as wide. The
    // point is therefore the lower right corner of the far plane, with depth 1.
    EXPECT_THAT(perspective.MultiplyPoint({6, -3, -3}), IsNear(Vector3{1, -1, 1}));
    EXPECT_THAT(perspective.MultiplyPoint({0, 1, -1}), IsNear(Vector3{0, 1, -1}));
}

TEST_F(ScriptMatrix, Equality) {
    Matrix4x4 near = Matrix4x4::identity();
    // Just within the tolerance of 1e-5, which itself is already too far.
    near.m21 = 9e-6f;
    EXPECT_TRUE(near == Matrix4x4::identity());
    EXPECT_FALSE(near.Equals(Matrix4x4::identity()));
    EXPECT_TRUE(near.isIdentity());
    near.m21 = 1e-5f;
    EXPECT_FALSE(near.isIdentity());
    EXPECT_TRUE(near != Matrix4x4::identity());
    near.m21 = kNaN;
    EXPECT_TRUE(near != near);
    EXPECT_TRUE(near.Equals(near));
    const Matrix4x4 m{1.1f,  -2.2f, -3.3f, -4.4f, 5.5f,  6.6f, 7.7f, 8.8f,
                      -9.9f, 1.1f,  2.2f,  3.3f,  -4.4f, 5.5f, 6.6f, -7.7f};
    // The exact number is pinned, so a change in how elements are combined fails here.
    EXPECT_EQ(m.GetHashCode(), -130940936);
}

TEST(ScriptMathEquality, ColoursAndRotationsAllowForRounding) {
    using UlmarEngine::Color, UlmarEngine::Quaternion;
    EXPECT_TRUE(Color::red() == Color(1, 0, 0, 1.000005f));
    EXPECT_FALSE(Color::red() == Color(1, 0, 0, 0.99f));
    // Only the dot product counts. It is exactly 1 despite the different x, and -1 in the next
    // line, where the rotation is the same.
    EXPECT_TRUE(Quaternion::identity() == (Quaternion{0.0001f, 0, 0, 1}));
    EXPECT_FALSE(Quaternion::identity() == (Quaternion{0, 0, 0, -1}));
    const Quaternion broken{NAN, 0, 0, 1};
    // NaN makes both operators false, so one is not simply the negation of the other.
    EXPECT_FALSE(broken == Quaternion::identity() || broken != Quaternion::identity());
}
