/*
 * Pins down the exact results of the BetterList container and the BrixMath helpers, with emphasis
 * on edge cases that callers can come to depend on: indices out of range, stale array slots,
 * inconsistent comparers, infinite angles and overlong time steps. The list tests run as
 * sequences, where the size and array left by one step decide what the next one shows. The math
 * tests are mostly independent calls with inputs and results written out.
 */
#include "Tests/ToolkitCore/ToolkitTesting.h"
#include "Toolkit/Utilities/BrixMath.h"

using Pivot = UIWidget::Pivot;

static BetterList<int> ListOf(std::initializer_list<int> items) {
    BetterList<int> list;
    for (int item : items) list.Add(item);
    return list;
}

// The order of steps matters, since Clear keeps the array while ToArray cuts it to the size. The
// array is absent until the first Add, hence the null reference at the start.
TEST(BetterList, KeepsItsArrayAndHandsItOut) {
    BetterList<int> list;
    EXPECT_THROW(list[0], NullReferenceException);
    for (int i = 0; i < 33; ++i) list.Add(i);
    EXPECT_EQ(list.buffer.Count(), 64);
    list.Clear();
    // Only the first two items are copied, over slots 0 and 1. Slot 32 still holds what the loop
    // stored there.
    list.AddFirst(ListOf({7, 8, 9}), 2);
    EXPECT_EQ(list[32], 32); // indices beyond the size are valid within the array
    EXPECT_THROW(list[64], IndexOutOfRangeException);

    // ToArray returns the list's own array rather than a copy, so writing to the result changes
    // the list.
    EXPECT_EQ(&list.ToArray(), &list.buffer);
    EXPECT_THAT(list.buffer, ElementsAre(7, 8));
    // The array was trimmed to two slots and is full, and growth goes to at least 32 slots instead
    // of just doubling to 4.
    list.Add(1);
    EXPECT_EQ(list.buffer.Count(), 32);
    list.Clear();
    EXPECT_TRUE(list.ToArray().empty());
    EXPECT_EQ(list.Pop(), 0);
}

TEST(BetterList, InsertsRemovesAndIsWalkedWhileItGrows) {
    BetterList<int> list = ListOf({1, 2, 1});
    list.Insert(1, 5);
    // An index outside the list appends, giving 1, 5, 2, 1, 6 and then 7 at the end.
    list.Insert(-1, 6);
    list.Insert(9, 7);
    EXPECT_TRUE(list.Remove(1));
    EXPECT_FALSE(list.Remove(4));
    // Index 5 equals the size after the removal, so nothing is removed. The slot vacated by Remove
    // reads as 0.
    list.RemoveAt(5);
    EXPECT_EQ(list[5], 0);
    EXPECT_THAT(list.ToArray(), ElementsAre(5, 2, 1, 6, 7));

    int sum = 0;
    for (int item : list) {
        // ToArray has left the array exactly full, so this Add replaces it in mid-walk. A
        // range-based for evaluates its end only once, so the iterator must look at the list's
        // current size to reach the 100: 21 + 100 = 121.
        if (item == 5) list.Add(100);
        sum += item;
    }
    EXPECT_EQ(sum, 121);

    BetterList<Vector2> points;
    points.Add({1, 1});
    EXPECT_FALSE(points.Contains({1, 1.000001f})); // although operator== tolerates the difference
}

TEST(BetterList, SortsStablyAndEndsWithAnyComparer) {
    BetterList<int> list = ListOf({52, 41, 31, 30, 20, 11, 10});
    // Only the tens are compared, so 31 and 30 tie and must keep their order, as must 11 and 10.
    list.Sort([](int a, int b) { return a / 10 - b / 10; });
    EXPECT_THAT(list.ToArray(), ElementsAre(11, 10, 20, 31, 30, 41, 52));
    // This comparer contradicts itself, which std::sort does not permit. The list's own sort must
    // still end and lose no item.
    list.Sort([](int, int) { return 1; });
    EXPECT_THAT(list.ToArray(), testing::UnorderedElementsAre(11, 10, 20, 31, 30, 41, 52));
}

TEST(BrixMath, WrapsIndicesAndAngles) {
    EXPECT_EQ(BrixMath::RepeatIndex(-1, 4), 3);
    EXPECT_EQ(BrixMath::RepeatIndex(INT32_MIN, 4), 0);
    EXPECT_EQ(BrixMath::RepeatIndex(5, 0), 0);
    // Both -180 and 180 are valid results, so the two ends are not folded into one.
    for (auto [angle, wrapped] : {std::pair(540.0f, 180.0f), {-540, -180}, {-190, 170}, {180, 180}, {INFINITY, 0}})
        EXPECT_EQ(BrixMath::WrapAngle(angle), wrapped);
    // At this magnitude subtracting 360 does not change a float, so a loop of such subtractions
    // would never end.
    EXPECT_LE(std::abs(BrixMath::WrapAngle(1e30f)), 180);
    // The difference of -330 wraps to 30, so the turn goes upwards through 360 and is limited to
    // 5.
    EXPECT_EQ(BrixMath::RotateTowards(350, 20, 5), 355);
}

TEST(BrixMath, PacksColoursAndDigits) {
    EXPECT_EQ(BrixMath::ColorToInt(Color::white()), -1);
    EXPECT_EQ(BrixMath::ColorToInt({0, 2, 0, 0}), 0x01FE0000); // a channel above 1 spills into the next one
    EXPECT_EQ(BrixMath::HexToColor(0xFF0000FF), Color::red());
    EXPECT_EQ(BrixMath::DecimalToHex8(0x10A).Utf8(), "0A");
    EXPECT_EQ(BrixMath::DecimalToHex24(-1).Utf8(), "FFFFFF");
    EXPECT_EQ(BrixMath::DecimalToHex32(-2).Utf8(), "FFFFFFFE");
    // The digits are grouped in eights from the right, so the first group may be shorter.
    EXPECT_EQ(BrixMath::IntToBinary(0x205, 10).Utf8(), "10 00000101");
    // Characters that are no hex digit count as 15, and values beyond 15 are written as F.
    EXPECT_EQ(BrixMath::HexToDecimal(u'g'), 15);
    EXPECT_EQ(BrixMath::DecimalToHexChar(20), u'F');
}

TEST(BrixMath, MeasuresRectangles) {
    for (int pivot = 0; pivot < 9; ++pivot)
        EXPECT_EQ(BrixMath::GetPivot(BrixMath::GetPivotOffset(Pivot(pivot))), Pivot(pivot));
    EXPECT_TRUE(Near(BrixMath::GetPivotOffset(Pivot::TopRight), {1, 1}));
    EXPECT_EQ(BrixMath::GetPivot({0.25f, 1}), Pivot::Top);

    // Texture coordinates count from the bottom, pixels from the top: y becomes 1 - (0 + 10) / 50
    // = 0.8.
    const Rect uv = BrixMath::ConvertToTexCoords({10, 0, 20, 10}, 100, 50);
    EXPECT_TRUE(Near(uv, {0.1f, 0.8f, 0.2f, 0.2f}));
    EXPECT_EQ(BrixMath::ConvertToPixels(uv, 100, 50, true), (Rect{10, 0, 20, 10}));

    // The result is the shift to apply, not the new position: -3 needs +3 and 12 needs -2.
    EXPECT_TRUE(Near(BrixMath::ConstrainRect({-3, 8}, {1, 12}, {0, 0}, {10, 10}), {3, -2}));
    // A rectangle that is larger than the area must cover it.
    EXPECT_TRUE(Near(BrixMath::ConstrainRect({2, -5}, {32, 25}, {0, 0}, {10, 10}), {-2, 0}));

    const std::array<Vector2, 4> diamond{{{0, -10}, {-10, 0}, {0, 10}, {10, 0}}};
    EXPECT_EQ(BrixMath::DistanceToRectangle(diamond, {2, 3}), 0);
    EXPECT_FLOAT_EQ(BrixMath::DistanceToRectangle(diamond, {10, 10}), std::sqrt(50.0f));
    // The nearest point is the corner (10, 0). Measuring to the endless line through an edge would
    // give only about 2.12.
    EXPECT_FLOAT_EQ(BrixMath::DistanceToRectangle(diamond, {13, 0}), 3);
}

TEST(BrixMath, SpringsDoNotDependOnTheFrameRate) {
    const float twice = BrixMath::SpringLerp(BrixMath::SpringLerp(0, 100, 8, 0.02f), 100, 8, 0.03f);
    EXPECT_FLOAT_EQ(twice, BrixMath::SpringLerp(0, 100, 8, 0.05f));
    // Elapsed time is capped at one second, so a long pause has no greater effect than that.
    EXPECT_EQ(BrixMath::SpringLerp(3, 5), BrixMath::SpringLerp(3, 1));
    EXPECT_EQ(BrixMath::SpringLerp(3, 0.0004f), 0);

    struct Case {
        float strength, way, speed;
    };
    // Strength 9 keeps 0.991 of the speed per millisecond, and 0.991 to the power of 20 leaves
    // 8.346 of 10. Strength 0 loses nothing, and from 1000 on nothing remains. These limits need
    // care because a formula using the logarithm of the kept share breaks down at 1 and at 0.
    for (auto [strength, way, speed] : {Case{9, 10.978f, 8.346f}, {0, 12, 10}, {1000, 0, 0}, {5000, 0, 0}}) {
        Vector2 velocity{10, 0};
        EXPECT_TRUE(Near(BrixMath::SpringDampen(velocity, strength, 0.02f), {way})) << strength;
        EXPECT_TRUE(Near(velocity, {speed})) << strength;
    }
}
