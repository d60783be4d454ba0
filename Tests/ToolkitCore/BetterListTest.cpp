#include "Tests/ToolkitCore/ToolkitTesting.h"

static BetterList<int> ListOf(std::initializer_list<int> items) {
    BetterList<int> list;
    for (int item : items) list.Add(item);
    return list;
}

TEST(BetterList, KeepsItsArrayAndHandsItOut) {
    BetterList<int> list;
    EXPECT_THROW(list[0], NullReferenceException);
    for (int i = 0; i < 33; ++i) list.Add(i);
    EXPECT_EQ(list.buffer.Count(), 64);
    list.Clear();
    list.AddFirst(ListOf({7, 8, 9}), 2);
    EXPECT_EQ(list[32], 32); // indices beyond the size are valid within the array
    EXPECT_THROW(list[64], IndexOutOfRangeException);

    EXPECT_EQ(&list.ToArray(), &list.buffer);
    EXPECT_THAT(list.buffer, ElementsAre(7, 8));
    list.Add(1);
    EXPECT_EQ(list.buffer.Count(), 32);
    list.Clear();
    EXPECT_TRUE(list.ToArray().empty());
    EXPECT_EQ(list.Pop(), 0);
}

TEST(BetterList, InsertsRemovesAndIsWalkedWhileItGrows) {
    BetterList<int> list = ListOf({1, 2, 1});
    list.Insert(1, 5);
    list.Insert(-1, 6);
    list.Insert(9, 7);
    EXPECT_TRUE(list.Remove(1));
    EXPECT_FALSE(list.Remove(4));
    list.RemoveAt(5);
    EXPECT_EQ(list[5], 0);
    EXPECT_THAT(list.ToArray(), ElementsAre(5, 2, 1, 6, 7));

    int sum = 0;
    for (int item : list) {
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
    list.Sort([](int a, int b) { return a / 10 - b / 10; });
    EXPECT_THAT(list.ToArray(), ElementsAre(11, 10, 20, 31, 30, 41, 52));
    list.Sort([](int, int) { return 1; });
    EXPECT_THAT(list.ToArray(), testing::UnorderedElementsAre(11, 10, 20, 31, 30, 41, 52));
}
