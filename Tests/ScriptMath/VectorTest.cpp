#include "ScriptApi/Math/Vector4.h"
#include "ScriptCore/Dictionary.h"
#include "Tests/ScriptMath/Support.h"

using namespace UlmarEngine;

static constexpr float kNaN = std::numeric_limits<float>::quiet_NaN(),
                       kInfinity = std::numeric_limits<float>::infinity();

TEST(ScriptVectors, Arithmetic) {
    const Vector3 a{1, 2, 3}, b{4, -5, 6};
    EXPECT_THAT(a + b * 2 - -a / 2, Is(Vector3{9.5f, -7, 16.5f}));
    EXPECT_EQ(Vector3::Dot(a, b), 12);
    EXPECT_THAT(Vector3::Cross(a, b), Is(Vector3{27, 6, -13}));
    EXPECT_EQ(Vector3::Distance(a, {1, 5, 7}), 5);
    EXPECT_THAT(Vector3::Min(a, b), Is(Vector3{1, -5, 3}));
    EXPECT_THAT(Vector3::Max({kNaN, 2, 3}, b), Is(Vector3{4, 2, 6}));
    Vector3 scaled = a;
    scaled.Scale(b);
    EXPECT_THAT(scaled, Is(Vector3::Scale(a, b)));
    scaled += a;
    scaled /= 5;
    EXPECT_THAT(scaled, Is(Vector3{1, -1.6f, 4.2f}));

    EXPECT_THAT((2 * Vector2{1, 2} - Vector2::up()), Is(Vector2{2, 3}));
    EXPECT_THAT((Vector2{1, 2} / 0), Is(Vector2{kInfinity, kInfinity}));
    EXPECT_EQ((Vector2{3, 4}.magnitude()), 5);
    EXPECT_THAT((Vector4{1, 2, 3, 4} - Vector4{4, 3, 2, 1} * 2), Is(Vector4{-7, -4, -1, 2}));
    EXPECT_EQ(Vector4::Dot({1, 2, 3, 4}, {5, 6, 7, 8}), 70);
}

TEST(ScriptVectors, LerpStaysBetweenTheEnds) {
    const Vector3 from{1, 2, 3}, to{3, 2, 1};
    EXPECT_THAT(Vector3::Lerp(from, to, 2), Is(to));
    EXPECT_THAT(Vector3::Lerp(from, to, -1), Is(from));
    EXPECT_THAT(Vector3::Lerp(from, to, 0.25f), Is(Vector3{1.5f, 2, 2.5f}));
    EXPECT_THAT(Vector2::Lerp(from, to, kNaN), Is(Vector2{kNaN, kNaN}));
}

TEST(ScriptVectors, NormalizeNeedsALength) {
    EXPECT_THAT(Vector3::Normalize({1e-5f, 0, 0}), Is(Vector3::zero()));
    EXPECT_THAT(Vector3::Normalize({2e-5f, 0, 0}), Is(Vector3::right()));
    EXPECT_THAT((Vector3{kNaN, 1, 0}.normalized()), Is(Vector3::zero()));
    EXPECT_THAT((Vector3{0, 3, 4}.normalized()), Is(Vector3{0, 0.6f, 0.8f}));
}

TEST(ScriptVectors, EqualsIsExactAndTheOperatorIsNot) {
    const Vector3 a{1, 0, 0}, near{1.000009f, 0, 0}, farther{1, 1e-5f, 0}, none{kNaN, 0, 0};
    EXPECT_TRUE(a == near);
    EXPECT_FALSE(a.Equals(near));
    EXPECT_TRUE(a != farther); // a difference of exactly 1e-5
    EXPECT_FALSE(none == none);
    EXPECT_FALSE(none != none);
    EXPECT_TRUE(none.Equals(none));
    EXPECT_TRUE((Vector2{0, 1} == Vector2{0.000009f, 1}));
    EXPECT_TRUE((Vector4{0, 0, 0, 1} != Vector4{0, 0, 0, 1.00002f}));

    // A vector of another kind is another value, though it converts.
    const Value boxed = Vector2{1, 2};
    EXPECT_TRUE(boxed.Equals(Vector2{1, 2}));
    EXPECT_FALSE(boxed.Equals(Vector3{1, 2, 0}));
    EXPECT_FALSE(boxed.Equals(nullptr));

    const List<Vector3> list{near, none, a};
    EXPECT_EQ(list.IndexOf(a), 2);
    EXPECT_EQ(list.IndexOf(none), 1);
    Dictionary<Vector3, int> byPlace;
    byPlace.Add(near, 1);
    byPlace.Add(a, 2);
    EXPECT_EQ(byPlace[near], 1);
}

TEST(ScriptVectors, HashCodesAreStored) { // by games that save them
    EXPECT_EQ((Vector2{1.1f, -2.2f}.GetHashCode()), 1069547513);
    EXPECT_EQ((Vector3{1.1f, -2.2f, -3.3f}.GetHashCode()), -810863819);
    EXPECT_EQ((Vector4{1.1f, -2.2f, -3.3f, -4.4f}.GetHashCode()), 804083027);
}

TEST(ScriptVectors, Elements) {
    Vector4 v{1, 2, 3, 4};
    v[3] = v[0] + 4;
    EXPECT_THAT(v, Is(Vector4{1, 2, 3, 5}));
    EXPECT_THROW(v[4] = 7, IndexOutOfRangeException);
    EXPECT_THROW(std::as_const(v)[-1], IndexOutOfRangeException);
    EXPECT_THROW((Vector2{1, 2}[2]), IndexOutOfRangeException);
    try {
        Vector3{}[3] = 1;
        FAIL();
    } catch (const IndexOutOfRangeException& e) { EXPECT_STREQ(e.what(), "Vector3 has no element 3."); }
}

TEST(ScriptVectors, Conversions) {
    const Vector2 flat = Vector3{1, 2, 3};
    const Vector3 deep = flat;
    const Vector4 wide = flat;
    EXPECT_THAT(flat, Is(Vector2{1, 2}));
    EXPECT_THAT(deep, Is(Vector3{1, 2, 0}));
    EXPECT_THAT(wide, Is(Vector4{1, 2, 0, 0}));
}

TEST(ScriptVectors, Texts) {
    EXPECT_EQ((Vector2{1, -0.25f}.ToString()), "(1, -0.25)");
    EXPECT_EQ(Value(Vector3{1, 2.5f, 1e10f}).ToString(), "(1, 2.5, 1E+10)");
    EXPECT_EQ((Vector3{1, 2.25f, -3}.ToString("F1")), "(1.0, 2.3, -3.0)");
    EXPECT_EQ((Vector4{1, 2, 3, 4}.ToString()), "(1, 2, 3, 4)");
}
