/*
 * Checks when PointerHashMap changes its number of buckets, how it treats its two reserved keys,
 * and whether it agrees with std::unordered_map over a long run of insertions and removals.
 */
#include "Runtime/GfxDevice/PointerHashMap.h"
#include <gtest/gtest.h>
#include <unordered_map>

TEST(PointerHashMap, GrowsWhenHalfFullAndShrinksWhenSparse) {
    PointerHashMap map;
    for (uint64_t key = 1; key <= 16; ++key) map.Insert({key, key});
    EXPECT_EQ(map.GetBucketCount(), 32u);
    // 16 entries fill half of 32 buckets and still fit; the 17th passes half and doubles them.
    map.Insert({17, 17});
    EXPECT_EQ(map.GetBucketCount(), 64u);

    for (uint64_t key = 13; key <= 17; ++key) map.Erase(key);
    map.Insert({18, 0}); // with 12 older entries left, the map isn't sparse enough to shrink
    EXPECT_EQ(map.GetBucketCount(), 64u);
    map.Erase(18);
    map.Erase(12);
    EXPECT_EQ(map.GetBucketCount(), 64u) << "only an insertion shrinks the map";
    // With 11 older entries in 64 buckets this insertion shrinks the map, while the same one with
    // 12 didn't.
    map.Insert({18, 0});
    EXPECT_EQ(map.GetBucketCount(), 32u);
    EXPECT_EQ(map.GetCount(), 12u);
}

TEST(PointerHashMap, ReservedKeysAreNeverFound) {
    PointerHashMap map;
    map.Insert({1, 1});
    map.Erase(1);
    EXPECT_EQ(map.Find(PointerHashMap::kEmptyKey), nullptr);
    EXPECT_EQ(map.Find(PointerHashMap::kDeletedKey), nullptr);
    EXPECT_FALSE(map.Erase(PointerHashMap::kDeletedKey));
}

TEST(PointerHashMap, AgreesWithAStandardMapThroughManyChanges) {
    PointerHashMap map;
    std::unordered_map<uint64_t, uint64_t> expected;
    uint32_t random = 1;
    for (uint64_t step = 0; step < 100'000; ++step) {
        // The fixed seed repeats the same sequence in every run. Shifting by 18 leaves 14 bits, or
        // 16384 possible keys; shifting by 25 leaves 7 bits, or 128.
        random = random * 1664525 + 1013904223;
        uint64_t key =
            random >> (step < 50'000 ? 18 : 25); // the map first grows with many different keys, then shrinks with few
        if (random & 64) {
            auto [entry, isNew] = map.Insert({key, step});
            ASSERT_EQ(isNew, expected.emplace(key, step).second);
            ASSERT_EQ(entry->value, expected[key]);
        } else {
            ASSERT_EQ(map.Erase(key), expected.erase(key) == 1);
        }
        ASSERT_EQ(map.GetCount(), expected.size());
    }
    for (auto [key, value] : expected) ASSERT_EQ(map.Find(key)->value, value);
}
