/*
 * Checks a cache that remembers what a moving particle hit, so that others nearby can reuse the
 * answer. An entry is found by the grid cell of the position and the main direction of the
 * movement. The tests cover which queries share an entry, unusual numbers, and what happens when
 * the cache is full.
 */
#include "Runtime/Particles/VoxelCollisionCache.h"
#include <gtest/gtest.h>
#include <limits>

TEST(VoxelCollisionCache, SharesAnswersInACellAndDirection) {
    constexpr float kSize = 0.5f;
    VoxelCollisionCache cache;
    VoxelCollision found;
    auto find = [&](Vector3f position, Vector3f movement) { return cache.Find(position, movement, kSize, found); };

    VoxelCollision floor = {{{0, 1, 0}, 2}, 7, 8};
    EXPECT_TRUE(cache.Insert({0.9f * kSize, 0.9f * kSize, 0}, {1, 0.5f, 0}, kSize, floor));
    // Both movements are mainly along +x, so they count as one direction. Offsets of 0 and 0.9
    // cell sizes along x share a cell and 1.1 doesn't, while across the movement even 0.9 and 3.9
    // share one.
    EXPECT_TRUE(find({0, 3.9f * kSize, 0}, {2, -1, 0}));
    EXPECT_EQ(found.surface, floor.surface);
    EXPECT_EQ(found.colliderID, 7);
    EXPECT_EQ(found.rigidbodyID, 8);
    EXPECT_FALSE(find({1.1f * kSize, 0, 0}, {1, 0, 0}));
    for (Vector3f movement : {Vector3f{-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}, {0, 0, 0}})
        EXPECT_FALSE(find({0, 0, 0}, movement));

    EXPECT_TRUE(cache.Insert({0, 0, 0}, {0, 0, 0}, kSize, floor));
    EXPECT_TRUE(find({0, 0, 0}, {-1, 0, 0})) << "no movement counts as one to the left";

    floor.colliderID = 9;
    // A second insert with the same key replaces the stored answer.
    EXPECT_TRUE(cache.Insert({0, 0, 0}, {1, 0, 0}, kSize, floor));
    EXPECT_TRUE(find({0, 0, 0}, {1, 0, 0}));
    EXPECT_EQ(found.colliderID, 9);
}

TEST(VoxelCollisionCache, TakesEveryPosition) {
    VoxelCollisionCache cache;
    VoxelCollision found;
    for (int i = 0; i < 1000; i++) EXPECT_TRUE(cache.Insert({float(i), 0, 0}, {1, 0, 0}, 1, {{}, i, 0}));
    for (int i = 0; i < 1000; i++) {
        EXPECT_TRUE(cache.Find({float(i), 0, 0}, {1, 0, 0}, 1, found));
        EXPECT_EQ(found.colliderID, i);
    }
    float nan = std::numeric_limits<float>::quiet_NaN(), far = std::numeric_limits<float>::infinity();
    // NaN, infinity, huge values and a cell size of 0 must still produce a usable key.
    EXPECT_TRUE(cache.Insert({nan, -far, 1e30f}, {nan, 0, 0}, 0, {}));
    EXPECT_FALSE(cache.Insert({far, far, far}, {1, 0, 0}, 1, {})) << "the reserved key";
    EXPECT_FALSE(cache.Find({far, far, far}, {1, 0, 0}, 1, found));
}

TEST(VoxelCollisionCache, StartsAnewWhenFull) {
    VoxelCollisionCache cache;
    VoxelCollision found;
    for (int i = 0; i < 100'000; i++) cache.Insert({float(i), 0, 0}, {1, 0, 0}, 1, {{}, i, 0});
    // The early entries are dropped when the cache runs full, while the latest one must survive.
    EXPECT_FALSE(cache.Find({0, 0, 0}, {1, 0, 0}, 1, found));
    EXPECT_TRUE(cache.Find({99'999, 0, 0}, {1, 0, 0}, 1, found));
}
