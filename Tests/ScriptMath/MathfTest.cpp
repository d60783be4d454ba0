/*
 * Pins down the numeric edge cases of the script math functions: halves, overflow, NaN, empty
 * input, reversed ranges and time steps of 0. The random number tests check the limits of the
 * ranges, and then run this same program again as a child process to find out how its generator
 * was seeded.
 */
#include "ScriptApi/Math/Mathf.h"
#include "Runtime/Math/Rand.h"
#include "ScriptApi/Math/Random.h"
#include "Tests/ScriptMath/Support.h"
#include "Tests/Support/ChildProcess.h"
#include <ctime>
#include <iostream>

using namespace UlmarEngine;

static constexpr float kNaN = std::numeric_limits<float>::quiet_NaN(),
                       kInfinity = std::numeric_limits<float>::infinity();
static constexpr int32_t kLowest = std::numeric_limits<int32_t>::min(), kHighest = std::numeric_limits<int32_t>::max();

// Halves go away from zero, results beyond the int range stop at its ends, and NaN becomes 0.
TEST(ScriptMathf, Rounding) {
    EXPECT_EQ(Mathf::Round(2.5f), 3);
    EXPECT_EQ(Mathf::Round(-2.5f), -3);
    EXPECT_EQ(Mathf::RoundToInt(0.5f), 1);
    EXPECT_EQ(Mathf::FloorToInt(-0.5f), -1);
    EXPECT_EQ(Mathf::CeilToInt(1.01f), 2);
    EXPECT_EQ(Mathf::CeilToInt(1e20f), kHighest);
    EXPECT_EQ(Mathf::FloorToInt(-kInfinity), kLowest);
    EXPECT_EQ(Mathf::RoundToInt(kNaN), 0);
}

TEST(ScriptMathf, Limits) {
    EXPECT_EQ(Mathf::Sign(-0.0f), 1);
    // The lowest int has no positive counterpart, so it comes back unchanged.
    EXPECT_EQ(Mathf::Abs(kLowest), kLowest);
    EXPECT_EQ(Mathf::Abs(-3), 3);
    EXPECT_TRUE(std::isnan(Mathf::Clamp01(kNaN)));
    EXPECT_EQ(Mathf::Clamp(7, 0, 5), 5);
    EXPECT_EQ(Mathf::Clamp(0.5f, 0, 1), 0.5f); // int limits for a float
    EXPECT_EQ(Mathf::Max(0, 0.5f), 0.5f);
    EXPECT_EQ(Mathf::Min(16777217, 16777219), 16777217); // floats can't tell these apart
    EXPECT_EQ(Mathf::Min({3, -1, 2}), -1);
    // A NaN in the middle must neither win nor stop the search.
    EXPECT_EQ(Mathf::Max({3, kNaN, 7}), 7);
    EXPECT_EQ(Mathf::Min(Array<float>()), 0);
}

TEST(ScriptMathf, Interpolation) {
    EXPECT_EQ(Mathf::Lerp(0, 10, 0.5f), 5);
    EXPECT_EQ(Mathf::Lerp(0, 10, 7), 10);
    // A range of no width gives 0 instead of a division by 0.
    EXPECT_EQ(Mathf::InverseLerp(5, 5, 7), 0);
    EXPECT_EQ(Mathf::InverseLerp(10, 0, 2.5f), 0.75f);
    EXPECT_EQ(Mathf::InverseLerp(10, 0, 12), 0);
    EXPECT_EQ(Mathf::InverseLerp(0, 10, 12), 1);
    EXPECT_EQ(Mathf::MoveTowards(0, 10, 3), 3);
    EXPECT_EQ(Mathf::MoveTowards(0, -10, 3), -3);
    EXPECT_EQ(Mathf::MoveTowards(0, 2, 3), 2);
    EXPECT_EQ(Mathf::Repeat(-1, 3), 2);
    EXPECT_EQ(Mathf::Log(8, 2), 3);
    // ln 1 / ln 0.5 is 0 divided by a negative number, which would be -0.
    EXPECT_FALSE(std::signbit(Mathf::Log(1, 0.5f)));
    EXPECT_TRUE(Mathf::Approximately(0, 1e-38f));
    // The tolerance grows with the values: the difference is half a millionth of 1000 here, but
    // two millionths of 1 in the next line.
    EXPECT_TRUE(Mathf::Approximately(1000, 1000.0005f));
    EXPECT_FALSE(Mathf::Approximately(1, 1.000002f));
}

TEST(ScriptMathf, SmoothDamp) {
    float position = 0, velocity = 0, highest = 0;
    // 200 steps of 0.02 make 4 seconds, over 13 times the smoothing time, enough to settle.
    for (int i = 0; i < 200; ++i) {
        position = Mathf::SmoothDamp(position, 10, velocity, 0.3f, kInfinity, 0.02f);
        EXPECT_GE(position, highest); // it never moves back
        highest = position;
    }
    EXPECT_NEAR(position, 10, 1e-4f);
    EXPECT_NEAR(velocity, 0, 1e-4f);

    velocity = 100; // would overshoot, so it stops at the target
    EXPECT_EQ(Mathf::SmoothDamp(0, 1, velocity, 0.3f, kInfinity, 0.1f), 1);
    EXPECT_EQ(velocity, 0);
    // A velocity worked out as distance over time would be 0 / 0 here.
    EXPECT_EQ(Mathf::SmoothDamp(1, 1, velocity, 0.3f, kInfinity, 0), 1); // at rest, with a time step of 0
    EXPECT_EQ(velocity, 0);

    velocity = 0;
    EXPECT_LE(Mathf::SmoothDamp(0, 1000, velocity, 0.5f, 10, 0.1f), 1); // the speed limit is 10 a second
}

TEST_F(ScriptMath, GammaToLinearSpace) {
    // Small values lie on the straight part of the sRGB curve.
    EXPECT_EQ(Mathf::GammaToLinearSpace(0.04f), 0.04f / 12.92f);
    EXPECT_NEAR(Mathf::GammaToLinearSpace(0.5f), 0.21404f, 1e-5f);
    EXPECT_EQ(Mathf::GammaToLinearSpace(1), 1);
    // Above 1 it is a plain power, 2^2.4 = 5.278; the formula used for 0.5 would give 4.95.
    EXPECT_NEAR(Mathf::GammaToLinearSpace(2), 5.27803f, 1e-5f);
}

TEST_F(ScriptMath, Random) {
    bool isSeen[3] = {};
    for (int i = 0; i < 1000; ++i) {
        // The first limit can be drawn and the second can't, in either direction: 5 to 7 going up,
        // 8 to 6 going down. The widest range has more values than an int can count.
        const int32_t up = Random::Range(5, 8), down = Random::Range(8, 5), any = Random::Range(kLowest, kHighest);
        ASSERT_TRUE(up >= 5 && up < 8) << up;
        ASSERT_TRUE(down > 5 && down <= 8) << down;
        ASSERT_LT(any, kHighest);
        isSeen[up - 5] = true;
        const float real = Random::Range(-1.5f, 2), value = Random::value();
        ASSERT_TRUE(real >= -1.5f && real <= 2) << real;
        ASSERT_TRUE(value >= 0 && value <= 1) << value;
    }
    EXPECT_THAT(isSeen, testing::Each(true));
    EXPECT_EQ(Random::Range(5, 5), 5);
}

// Disabled so that only the child process of the next test runs it. The leading line break puts
// "says" at the start of a line.
TEST_F(ScriptMath, DISABLED_SaysANumber) { std::cout << "\nsays " << Random::Range(0, kHighest) << std::endl; }

TEST_F(ScriptMath, RandomStartsFromTheSecondInWhichTheProcessBegan) {
    const time_t before = std::time(nullptr);
    ChildProcess game({"/proc/self/exe", "--gtest_filter=*SaysANumber", "--gtest_also_run_disabled_tests"});
    std::string line;
    while (!line.starts_with("says") && !game.HasEnded()) line = game.ReadLine();
    std::vector<std::string> possible;
    // The child may have started in any second since before, so each gives a candidate, computed
    // as Range does: the first number modulo the width of the range.
    for (time_t second = before; second <= std::time(nullptr); ++second)
        possible.push_back("says " + std::to_string(Rand(uint32_t(second)).Next() % uint32_t(kHighest)));
    EXPECT_THAT(possible, testing::Contains(line));
}
