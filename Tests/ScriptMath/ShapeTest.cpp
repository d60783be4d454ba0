/*
 * Fixes the behaviour of the script colours, rectangles, boxes, rays and planes at their borders:
 * which edges belong to a shape, what NaN does, and what an output argument holds after a miss.
 * Expected values are mostly exact, and several tests change one object step by step, so their
 * later lines depend on the earlier ones.
 */
#include "ScriptApi/Math/Bounds.h"
#include "ScriptApi/Math/Color32.h"
#include "ScriptApi/Math/Plane.h"
#include "ScriptApi/Math/Rect.h"
#include "Tests/ScriptMath/Support.h"

using namespace UlmarEngine;

static constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();

TEST(ScriptColor, ConvertsToBytes) {
    const Color32 cut = Color(1, 0.5f, 0, 1.5f), clamped = Color(-0.1f, 0.999f, kNaN, 0);
    // Channels are clamped, then cut and not rounded: 0.5 * 255 = 127.5 gives 7F.
    EXPECT_EQ(cut.ToString(), "#FF7F00FF");
    // 0.999 * 255 = 254.7 is cut to FE, and NaN becomes 0.
    EXPECT_EQ(clamped.ToString(), "#00FE0000");
    EXPECT_THAT(Color(Color32{255, 0, 128, 255}), Is(Color(1, 0, 0.50196081f, 1)));
    // Because the conversion cuts, a quotient i / 255 that came back slightly too small would lose
    // 1. No byte may do so.
    for (int i = 0; i < 256; ++i) EXPECT_EQ(Color32(Color(Color32{uint8_t(i), 0, 0, 0})).r, i);
}

TEST(ScriptColor, Arithmetic) {
    EXPECT_THAT(Color::Lerp(Color::black(), Color::white(), 0.5f), Is(Color::gray()));
    EXPECT_THAT(Color::Lerp(Color::black(), Color::white(), 3), Is(Color::white()));
    EXPECT_THAT(Color::red() * Color(0.5f, 1, 1, 0.5f) * 2, Is(Color(1, 0, 0, 1)));
    EXPECT_FALSE(Color::red() != Color(1, 0, 0, 1.000005f));
    EXPECT_TRUE(Color::red() != Color(1, 0, 0, 0.99f));
    // This yellow isn't (1, 1, 0): its green is 235 / 255 and its blue 4 / 255.
    EXPECT_EQ(Color::yellow().ToString(), "(r: 1, g: 0.92156863, b: 0.015686275, a: 1)");
    EXPECT_THAT(Color(), Is(Color(0, 0, 0, 0)));
    EXPECT_EQ(Color(1.1f, -2.2f, -3.3f, -4.4f).GetHashCode(), 804083027);
}

TEST(ScriptRect, Sides) {
    Rect rect{0, 0, 10, 10};
    // Setting a side leaves the opposite one in place: the right side stays at 10, so the width
    // shrinks to 8.
    rect.SetXMin(2);
    EXPECT_THAT(rect, Is(Rect{2, 0, 8, 10}));
    rect.SetXMax(4);
    rect.SetYMin(-1);
    EXPECT_THAT(rect, Is(Rect{2, -1, 2, 11}));
    rect.SetYMax(1);
    EXPECT_THAT(rect.center(), Is(Vector2{3, 0}));
    EXPECT_EQ(rect.ToString(), "(x: 2, y: -1, width: 2, height: 2)");
}

TEST(ScriptRect, Contains) {
    const Rect rect{0, 0, 10, 10}, reversed = Rect::MinMaxRect(5, 5, 1, 1);
    EXPECT_TRUE(rect.Contains({0, 0}));
    // The z of a 3D point is ignored. The low edges belong to the rectangle, the high ones don't.
    EXPECT_TRUE(rect.Contains(Vector3{9.999f, 9.999f, 50}));
    EXPECT_FALSE(rect.Contains({10, 5}));
    EXPECT_FALSE(rect.Contains({5, kNaN}));
    EXPECT_EQ(reversed.width, -4);
    // No point lies in a rectangle of negative width, not even between its swapped corners.
    EXPECT_FALSE(reversed.Contains({3, 3}));
    EXPECT_FALSE(reversed.Contains({5, 5}));
}

TEST(ScriptRect, Equality) {
    const Rect a{0, 0, 1, 1}, near{1e-7f, 0, 1, 1}, none{0, 0, 1, kNaN};
    // Rectangles compare exactly, while the vectors in the next line allow for rounding.
    EXPECT_FALSE(a == near);
    EXPECT_TRUE(a.position() == near.position());
    EXPECT_TRUE(none != none);
    EXPECT_TRUE(none.Equals(none));
    EXPECT_EQ((Rect{1.1f, -2.2f, -3.3f, -4.4f}.GetHashCode()), 780490068); // the width is hashed second
}

TEST(ScriptBounds, Growing) {
    Bounds box({0, 0, 0}, {2, 2, 2});
    // x ran from -1 to 1 and now reaches 5, so the centre moves to 2 and the size becomes 6.
    box.Encapsulate({5, 0, 0});
    EXPECT_THAT(box, Is(Bounds({2, 0, 0}, {6, 2, 2})));
    box.Encapsulate(Bounds({0, 3, 0}, {2, 2, 2}));
    EXPECT_THAT(box.max(), Is(Vector3{5, 4, 1}));
    // The maximum stays at (5, 4, 1), so x runs from 1 to 5: centre 3, size 4.
    box.SetMin({1, 2, -1});
    EXPECT_THAT(box, Is(Bounds({3, 3, 0}, {4, 2, 2})));
    // The amount is added to the full size, 1 on each side.
    box.Expand(2);
    EXPECT_THAT(box.size(), Is(Vector3{6, 4, 4}));
    EXPECT_EQ(box.ToString(), "(center: (3, 3, 0), extents: (3, 2, 2))");
    EXPECT_EQ(box.ToString("F1"), "(center: (3.0, 3.0, 0.0), extents: (3.0, 2.0, 2.0))");
}

TEST(ScriptBounds, Equality) {
    const Bounds a({1, 1, 1}, {2, 2, 2}), near({1, 1, 1}, {2, 2, 2.000005f});
    EXPECT_TRUE(a == near);
    EXPECT_FALSE(a.Equals(near));
    EXPECT_TRUE(a != Bounds({1, 1, 1}, {2, 2, 2.1f}));
    EXPECT_EQ(Bounds({1.1f, -2.2f, -3.3f}, {8.8f, 11, -13.2f}).GetHashCode(), 105591601);
}

struct ScriptBoundsQueries : ScriptMath {};
TEST_F(ScriptBoundsQueries, PointsRaysAndBoxes) {
    const Bounds box({0, 0, 0}, {2, 2, 2});
    EXPECT_TRUE(box.Contains({1, 1, 1}));
    EXPECT_FALSE(box.Contains({1, 1, 1.001f}));
    // A point is outside only if a comparison shows it, and comparisons with NaN never do.
    EXPECT_TRUE(box.Contains({1, kNaN, 1}));
    EXPECT_EQ(box.SqrDistance({3, 0, 0}), 4);
    // x lies inside and NaN adds nothing, so only z counts: from -2 to -1 is 1.
    EXPECT_EQ(box.SqrDistance({0.5f, kNaN, -2}), 1);
    EXPECT_TRUE(box.Intersects(Bounds({2, 0, 0}, {2, 2, 2}))); // touching counts
    EXPECT_FALSE(box.Intersects(Bounds({0, 2.1f, 0}, {2, 2, 2})));

    float distance = 7;
    EXPECT_FALSE(box.IntersectRay({{-5, 0, 0}, {-1, 0, 0}}, distance));
    // A miss leaves the argument untouched.
    EXPECT_EQ(distance, 7);
    EXPECT_TRUE(box.IntersectRay({{-5, 0, 0}, {1, 0, 0}}, distance));
    EXPECT_EQ(distance, 4);
    EXPECT_TRUE(box.IntersectRay({{0, 0, 0}, {1, 0, 0}}, distance));
    // From inside, the distance is to the entry point behind the start, hence negative.
    EXPECT_EQ(distance, -1);
    // The ray runs parallel to the y faces at no distance from one, where dividing by the
    // direction would give 0 / 0.
    EXPECT_TRUE(box.IntersectRay({{-5, 1, 0}, {1, 0, 0}}, distance)); // in the plane of a face
    EXPECT_EQ(distance, 4);
    EXPECT_FALSE(box.IntersectRay({{-5, 1.1f, 0}, {1, 0, 0}}));
}

TEST(ScriptRay, HasAUnitDirectionOrNone) {
    EXPECT_THAT(Ray({1, 2, 3}, {0, 0, 10}).GetPoint(2), Is(Vector3{1, 2, 5}));
    // A direction that is too short becomes zero, so every point of the ray is its origin.
    EXPECT_THAT(Ray({1, 2, 3}, {0, 0, 1e-6f}).GetPoint(100), Is(Vector3{1, 2, 3}));
    EXPECT_EQ(Ray({1, 2, 3}, {0, 2, 0}).ToString(), "(origin: (1, 2, 3), direction: (0, 1, 0))");
}

TEST(ScriptPlane, Raycast) {
    const Plane plane({0, 1, 0}, Vector3{0, 3, 0});
    // The distance is minus the dot product of normal and point, so the plane at height 3 has -3.
    EXPECT_EQ(plane.distance(), -3);
    const Plane withLongNormal({0, 2, 0}, Vector3{0, 3, 0});
    EXPECT_THAT(withLongNormal.normal(), Is(Vector3::up()));
    // The normal is stored with length 1, but the distance uses it as given: -(2 * 3).
    EXPECT_EQ(withLongNormal.distance(), -6);
    // The order of the points decides which way the normal faces; this one gives up.
    const Plane same({1, 3, 0}, {0, 3, 1}, {1, 3, 1});
    EXPECT_THAT(same.normal(), Is(Vector3::up()));
    EXPECT_EQ(same.distance(), -3);
    EXPECT_EQ(Plane({0, 2, 0}, -5).distance(), -5);

    float enter = 7;
    EXPECT_TRUE(plane.Raycast({{0, 0, 0}, {0, 1, 0}}, enter));
    EXPECT_EQ(enter, 3);
    // The result is false, but the negative distance is still written.
    EXPECT_FALSE(plane.Raycast({{0, 0, 0}, {0, -1, 0}}, enter)); // the plane lies behind the ray
    EXPECT_EQ(enter, -3);
    EXPECT_FALSE(plane.Raycast({{0, 3, 0}, {0, 1, 0}}, enter)); // the ray starts in the plane
    EXPECT_EQ(enter, 0);
    enter = 7;
    EXPECT_FALSE(plane.Raycast({{0, 0, 0}, {1, 0, 0}}, enter));
    // A parallel ray sets 0, so 0 alone doesn't tell it from a ray that starts in the plane.
    EXPECT_EQ(enter, 0);
    // Points on one line span no plane: their cross product is zero, so there is no normal for a
    // ray to meet.
    const Plane throughALine({1, 1, 1}, {2, 2, 2}, {3, 3, 3});
    EXPECT_FALSE(throughALine.Raycast({{0, 0, 0}, {1, 0, 0}}, enter));
}
