/*
 * Checks the codecs for packed numbers, animation curves and triangle strips, and the noise
 * function, against exact values and round trips. `Canonical` lets the strip tests compare
 * triangle lists regardless of their order. The damaged grids come from a fixed random seed, so a
 * failure can be repeated.
 */
#include "Runtime/Math/PerlinNoise.h"
#include "Runtime/Meshes/Compression/BitStream.h"
#include "Runtime/Meshes/Compression/CompressedAnimationCurve.h"
#include "Runtime/Meshes/Strips/TriangleStrips.h"
#include <gmock/gmock.h>
#include <random>

using testing::ElementsAre;
using Floats = std::vector<float>;
using Indices = std::vector<uint32_t>;

TEST(PackedBitVector, IntegersTakeTheBitsOfTheLargest) {
    PackedIntVector packed;
    packed.PackInts(Indices{1, 7, 2});
    // The largest value, 7, needs 3 bits, and values fill a byte from its low end. The ninth bit
    // spills into a second byte.
    EXPECT_THAT(packed.data, ElementsAre(0b10'111'001, 0));
    for (const Indices& values : {Indices{0, 0}, {5, 0xFFFFFFFF, 0x80000000}, {0x1FFFF, 1, 0x12345}}) {
        packed.PackInts(values);
        EXPECT_EQ(packed.bitSize, std::bit_width(*std::ranges::max_element(values)));
        Indices unpacked(values.size());
        packed.UnpackInts(unpacked);
        EXPECT_EQ(unpacked, values);
    }
}

TEST(PackedBitVector, FloatsKeepTheirEndsAtEveryBitSize) {
    PackedFloatVector packed;
    for (int bits = 1; bits <= 32; ++bits)
        for (const Floats& values : {Floats{-3, 5}, Floats{2, 2}}) {
            packed.PackFloats(values, bits);
            Floats unpacked(2);
            packed.UnpackFloats(unpacked);
            EXPECT_EQ(unpacked, values) << bits;
        }
    packed.PackFloats(Floats{0, 0.99f, 3}, 2);
    EXPECT_THAT(packed.data, ElementsAre(0b11'00'00)) << "quantising truncates";
    packed.PackFloats({}, 8);
    EXPECT_EQ(std::pair(packed.range, packed.start), std::pair(-INFINITY, INFINITY));
}

TEST(PackedBitVector, AdjustedBitsFollowTheRange) {
    // Doubling the range adds a bit and halving it takes one away, within 1 to 32. A range of 0
    // keeps the 10 bits asked for.
    for (auto [range, bits] : {std::pair{1.f, 10}, {4.f, 12}, {0.5f, 9}, {0.f, 10}, {1e-9f, 1}, {1e30f, 32}}) {
        PackedFloatVector packed;
        packed.PackFloats(Floats{0, range}, 10, true);
        EXPECT_EQ(packed.bitSize, bits) << range;
    }
}

TEST(PackedBitVector, AQuaternionLeavesOutItsLargestComponent) {
    PackedQuatVector packed;
    packed.PackQuats(std::vector<Quaternionf>{{0, 0, 0, -1}});
    // After 3 bits of header, the remaining components take 9, 10 and 10 bits. Zero is the middle
    // of the range: 255.5 of 511 and 511.5 of 1023, both cut down.
    EXPECT_EQ(BitReader(packed.data).Read(32), 7u | 255u << 3 | 511u << 12 | 511u << 22);
}

TEST(CompressedAnimationCurve, KeepsHundredthsRotationsAndSlopes) {
    QuaternionCurve curve, unpacked;
    curve.postInfinity = CurveWrap::Repeat;
    curve.AddKey({-0.5f, {0.6f, 0, -0.8f, 0}, {1, 0, 0, 0}, {1, 0, 0, 0}});
    curve.AddKey({0.016f, {0.5f, 0.5f, 0.5f, 0.5f}, {0, 0, 0, 0}, {0, 0, 0, 0}});
    // While in and out slopes are equal, one set of 2 * 4 numbers is stored. The last line of the
    // loop makes them differ, so the second round stores 16.
    for (uint32_t slopeCount : {8u, 16u}) {
        CompressedAnimationCurve compressed;
        compressed.CompressQuatCurve("Hip/Knee", curve);
        EXPECT_EQ(compressed.slopes.itemCount, slopeCount);
        std::string path;
        compressed.DecompressQuatCurve(path, unpacked);
        EXPECT_EQ(path, "Hip/Knee");
        EXPECT_EQ(unpacked.postInfinity, CurveWrap::Repeat);
        ASSERT_EQ(unpacked.GetKeys().size(), 2u);
        // The gap between the keys is kept, not the start: 0.016 + 0.5 = 0.516, cut to 51
        // hundredths.
        EXPECT_EQ(unpacked.GetKeys()[1].time, 0.51f);
        for (size_t i = 0; i < 2; ++i) {
            EXPECT_LT(Magnitude(unpacked.GetKeys()[i].value - curve.GetKeys()[i].value), 0.01f);
            EXPECT_EQ(unpacked.GetKeys()[i].outSlope, curve.GetKeys()[i].outSlope);
        }
        // Counts far beyond the stored data must give an empty curve, not a read past its end.
        compressed.values.itemCount = compressed.times.itemCount = ~0u;
        compressed.DecompressQuatCurve(path, unpacked);
        EXPECT_TRUE(unpacked.GetKeys().empty());
        curve.ChangeKeys()[1].outSlope.w = 1;
    }
}

/// Sorted triangles, each rotated to begin with its smallest index. Lists with the same triangles and windings compare
/// equal.
static std::vector<std::array<uint32_t, 3>> Canonical(std::span<const uint32_t> indices) {
    std::vector<std::array<uint32_t, 3>> triangles;
    for (size_t i = 0; i < indices.size(); i += 3) {
        auto& triangle = triangles.emplace_back(std::array{indices[i], indices[i + 1], indices[i + 2]});
        std::ranges::rotate(triangle, std::ranges::min_element(triangle));
    }
    std::ranges::sort(triangles);
    return triangles;
}

TEST(Stripify, JoinsTwoTrianglesAndRefusesSharedEdgesAndEmptyLists) {
    Vector<uint32_t, MemLabel::Geometry> strip;
    EXPECT_TRUE(Stripify(Indices{0, 1, 2, 2, 1, 3}, strip));
    // Every second triangle of a strip is flipped: 3 2 1 is the list's second triangle, and 2 1 0,
    // read as 1 2 0, is its first.
    EXPECT_THAT(strip, ElementsAre(3, 2, 1, 0));
    // The edge between 0 and 1 belongs to three triangles here, which the strip builder refuses,
    // clearing its output.
    EXPECT_FALSE(Stripify(Indices{0, 1, 2, 1, 0, 3, 0, 1, 4}, strip));
    EXPECT_TRUE(strip.empty());
    EXPECT_FALSE(Stripify({}, strip));
}

TEST(Stripify, GridsWithHolesAndFlippedTrianglesKeepEveryWinding) {
    constexpr uint32_t kSize = 20;
    std::mt19937 random(1);
    for (uint32_t percentOdd = 0; percentOdd < 60; ++percentOdd) {
        Indices list;
        auto add = [&](uint32_t a, uint32_t b, uint32_t c) {
            const bool isOdd = random() % 100 < percentOdd;
            // About half of the odd triangles are left out as holes; the others get b and c
            // swapped.
            if (isOdd && random() % 2) return;
            list.insert(list.end(), {a, isOdd ? c : b, isOdd ? b : c});
        };
        for (uint32_t i = 0; i < kSize * (kSize - 1); ++i) {
            if (i % kSize == kSize - 1) continue;
            add(i, i + kSize, i + 1);
            add(i + 1, i + kSize, i + kSize + 1);
        }
        Vector<uint32_t, MemLabel::Geometry> strip, expanded;
        ASSERT_TRUE(Stripify(list, strip));
        AppendStripAsTriangles(std::vector<uint16_t>(strip.begin(), strip.end()), expanded);
        ASSERT_EQ(Canonical(expanded), Canonical(list)) << percentOdd;
        // The whole grid lists 2 * 19 * 19 * 3 = 2166 indices, so the strip must have fewer than
        // 1083.
        if (percentOdd == 0) { EXPECT_LT(strip.size(), list.size() / 2); }
    }
}

TEST(PerlinNoise, IsZeroOnTheLatticeMirroredAndPeriodic) {
    EXPECT_EQ(PerlinNoise2D(3, 7), 0);
    EXPECT_EQ(PerlinNoise2D(0.5f, 0.5f), -0.25f);
    const float value = PerlinNoise2D(1.25f, 254.75f);
    EXPECT_NE(value, 0);
    EXPECT_EQ(PerlinNoise2D(-1.25f, -254.75f), value);
    // Both coordinates are 256 further on, a whole period.
    EXPECT_EQ(PerlinNoise2D(257.25f, 510.75f), value);
    for (const float farAway : {0x1p31f, 1e10f}) EXPECT_EQ(PerlinNoise2D(farAway, 0.3f), PerlinNoise2D(1e20f, 0.3f));
}
