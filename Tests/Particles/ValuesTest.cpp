/*
 * Checks the values that particle modules compute with: curves and their integrals, gradients,
 * emission counts and functions over whole arrays. Curves and gradients have a fast form, which is
 * compared with a slow evaluation of the keys, and integrals are compared with sums over small
 * steps. The remaining tests use inputs whose results can be worked out by hand.
 */
#include "Runtime/Particles/Modules/EmissionModule.h"
#include "Runtime/Particles/Values/MinMaxGradient.h"
#include "Runtime/Particles/Values/MinMaxIntegral.h"
#include "Runtime/Particles/Values/ParticleRandom.h"
#include <gmock/gmock.h>

using testing::FloatNear;

// Rebuild comes last because it derives the fast form, and with it isOptimized, from the keys set
// before. Code that changes keys or the mode has to call it again.
static MinMaxCurve MakeCurve(const AnimationCurve::Keys& keys, float scalar = 1) {
    MinMaxCurve curve;
    curve.minMaxState = MinMaxCurve::SingleCurve;
    curve.scalar = scalar;
    curve.maxCurve.ChangeKeys() = keys;
    curve.Rebuild();
    return curve;
}

TEST(MinMaxCurve, EveryFormGivesTheKeysValuesIntegralsAndRanges) {
    // No key, a single key, and two or three keys that run from 0 to 1 have a fast form. Two keys
    // from 0.2 to 0.8 and four keys don't, so they take the general path.
    const struct {
        AnimationCurve::Keys keys;
        bool isOptimized;
    } cases[] = {
        {{}, true},
        {{{0.3f, 2}}, true},
        {{{0, 1, 0, 3}, {1, -2, 1, 0}}, true},
        {{{0, 0, 0, 9}, {0.4f, 1, -2, -2}, {1, -1, 4, 0}}, true},
        {{{0.2f, 1, 0, -6}, {0.8f, -1, 3, 0}}, false},
        {{{0, 0}, {0.2f, 2}, {0.5f, -3, 1, 1}, {1, 1}}, false},
    };
    for (const auto& [keys, isOptimized] : cases) {
        SCOPED_TRACE(keys.size());
        const MinMaxCurve curve = MakeCurve(keys, 2);
        EXPECT_EQ(curve.isOptimized, isOptimized);
        const MinMaxIntegral once(curve, MinMaxIntegral::kSingle), twice(curve, MinMaxIntegral::kDouble);
        constexpr int kSteps = 2000;
        float single = 0, dual = 0;
        // The range starts inside out, so the first value included becomes both its minimum and
        // its maximum.
        ValueRange values = {99, -99}, singles, duals;
        for (int i = 1; i <= kSteps; ++i) {
            // The value is taken at the middle of the step, and the factor 2 is the scalar given
            // to MakeCurve.
            const float t = float(i) / kSteps, value = 2 * curve.maxCurve.EvaluateWithoutCache(t - 0.5f / kSteps);
            // The double integral must be advanced first, as it needs the single integral from the
            // start of the step plus half of this step's growth. For a constant value of 2 the
            // sums end at 2 and 1.
            dual += (single + value / kSteps / 2) / kSteps;
            single += value / kSteps;
            values.Include(value), singles.Include(single), duals.Include(dual);
            // The random factor 0.7 must make no difference here, because a single curve has
            // nothing to choose between.
            curve.Specialize([&](auto evaluate) { ASSERT_NEAR(evaluate(t - 0.5f / kSteps, 0.7f), value, 1e-4f); });
            ASSERT_NEAR(once.Evaluate(t, 0.7f), single, 1e-3f);
            ASSERT_NEAR(twice.Evaluate(t, 0.7f), dual, 1e-3f);
        }
        for (auto [found, sampled] : {std::pair{curve.GetScalarRange(), values},
                                      {curve.GetIntegralRange(), singles},
                                      {curve.GetDoubleIntegralRange(), duals}}) {
            EXPECT_NEAR(found.min, sampled.min, 0.03f);
            EXPECT_NEAR(found.max, sampled.max, 0.03f);
        }
    }
}

TEST(MinMaxCurve, ModesChooseWhatIsRead) {
    // The slopes of 4 make a straight line from 4 to 8, so the maximum curve is 6 at time 0.5, and
    // 6 * 3 = 18. Between the curves, a random factor of 0.25 gives 2 + 0.25 * (6 - 2) = 3, times
    // 3 is 9. Between constants the first keys count: 2 + 0.25 * (4 - 2) = 2.5, times 3 is 7.5.
    MinMaxCurve curve = MakeCurve({{0, 4, 0, 4}, {1, 8, 4, 0}}, 3);
    curve.minCurve.ChangeKeys() = {{0, 2}, {1, 2}};
    for (auto [mode, expected] : {std::pair{MinMaxCurve::Constant, 3.f},
                                  {MinMaxCurve::SingleCurve, 18.f},
                                  {MinMaxCurve::RandomBetweenTwoCurves, 9.f},
                                  {MinMaxCurve::RandomBetweenTwoConstants, 7.5f}}) {
        curve.minMaxState = mode;
        curve.Rebuild();
        for (bool isOptimized : {true, false}) {
            // The flag is overridden after Rebuild, which would set it itself, so that both paths
            // run on the same curve.
            curve.isOptimized = isOptimized;
            EXPECT_FLOAT_EQ(curve.Evaluate(0.5f, 0.25f), expected) << mode;
            curve.Specialize(
                [&, expected = expected](auto evaluate) { EXPECT_FLOAT_EQ(evaluate(0.5f, 0.25f), expected); });
        }
    }
    curve.minMaxState = MinMaxCurve::Constant;
    EXPECT_EQ(curve.GetScalarRange(), (ValueRange{3, 3}));
    // A constant of 3 integrated twice is 3 * t * t / 2, which runs from 0 to 1.5.
    EXPECT_EQ(curve.GetDoubleIntegralRange(), (ValueRange{0, 1.5f}));
}

TEST(SolveCubic, FindsTheRealRootsOfEveryDegree) {
    // Leading zeros lower the degree down to a constant, which has no root. A triple root is
    // reported three times, as for (x - 1)^3, and complex roots are left out, as for x^3 + 8.
    const struct {
        float a, b, c, d;
        std::vector<float> roots;
    } cases[] = {{1, -6, 11, -6, {1, 2, 3}}, {1, 0, 0, 8, {-2}},    {1, 0, 0, -8, {2}}, {1, -3, 3, -1, {1, 1, 1}},
                 {0, 1, 0, -4, {-2, 2}},     {0, 0, 2, 1, {-0.5f}}, {0, 1, 0, 4, {}},   {0, 0, 0, 1, {}}};
    for (const auto& [a, b, c, d, expected] : cases) {
        const PolynomialRoots found = SolveCubic(a, b, c, d);
        std::vector<float> roots(found.begin(), found.end());
        // The order of the roots isn't part of what is tested, so they are sorted first.
        std::ranges::sort(roots);
        EXPECT_THAT(roots, testing::Pointwise(FloatNear(1e-4f), expected));
    }
}

TEST(MinMaxGradient, TheMergedFormAgreesWithTheKeys) {
    MinMaxGradient gradient;
    // The two rows of key times differ, so the merged form has to combine keys that don't
    // coincide.
    gradient.maxGradient = {
        {{255, 0, 0, 0}, {0, 255, 0, 255}, {0, 0, 255, 10}}, {0, 20000, 65535}, {9000, 40000, 60000}, 3, 3};
    for (auto mode : {gradient.SingleGradient, gradient.RandomBetweenTwoGradients}) {
        gradient.minMaxState = mode;
        gradient.Specialize([&](auto evaluate) {
            // The times run past both ends, where the two forms must agree as well. The tolerance
            // is about three steps of an 8-bit channel.
            for (float t = -0.1f; t < 1.1f; t += 0.01f) {
                const ColorRGBAf error = evaluate(t, 200).ToColorRGBAf() - gradient.Evaluate(t, 200).ToColorRGBAf();
                for (float channel : {error.r, error.g, error.b, error.a}) ASSERT_NEAR(channel, 0, 3.1f / 255) << t;
            }
        });
    }
    const ColorRGBA32 a = {10, 200, 255, 0}, b = {250, 0, 55, 255};
    // The weight counts in 256ths, so 128 is one half: (10 + 250) / 2 = 130, while (0 + 255) / 2
    // is cut to 127. Only 256 gives the second colour in full.
    EXPECT_EQ(BlendPackedColors(a, b, 128), (ColorRGBA32{130, 100, 155, 127}));
    EXPECT_EQ(BlendPackedColors(a, b, 256), b);
    EXPECT_EQ(TintPackedColor(a, kOpaqueWhite32), a);
    EXPECT_EQ(Rand::ToFraction(~0u), 1);
}

TEST(EmissionModule, CarriesFractionsAndFiresEachBurstOnceAPass) {
    EmissionModule emission;
    EmissionAccumulator accumulator;
    const auto count = [&](float from, float to, Vector3f velocity = {}) {
        return emission.CalculateEmission(accumulator, velocity, from, to, 1, 5).total;
    };
    emission.rate.scalar = 2.5f;
    // The accumulator is shared by the calls: 2.5 emits 2 and keeps 0.5, then 0.5 + 2.5 emits 3
    // and keeps nothing.
    EXPECT_THAT((std::vector{count(0, 1), count(1, 2), count(2, 3), count(3, 4)}), testing::ElementsAre(2, 3, 2, 3));

    emission.rate.scalar = 0;
    emission.burstCount = 200;
    std::ranges::copy(std::array{-1.f, 1.f, 4.95f, 5.f}, emission.burstTimes);
    std::ranges::copy(std::array{1, 10, 100, 1000}, emission.burstCounts);
    // Validate has to come before use, since a burst time of -1 and a burstCount of 200 for four
    // bursts need correcting. The burst at -1 then fires at time 0.
    emission.Validate();
    // A burst fires from its time on but not at the end of a step, so the one at 1 belongs to the
    // second call. The third call wraps around the length of 5 and collects 100 + 1000 + 1.
    EXPECT_THAT((std::vector{count(0, 1), count(1, 4.9f), count(4.9f, 0.1f)}), testing::ElementsAre(1, 10, 1101));

    emission.type = EmissionModule::kPerDistance;
    emission.rate.scalar = 2;
    // Without movement nothing is emitted, not even the burst at time 0.
    EXPECT_EQ(count(0, 1), 0u);
    // The speed is 5, so one second covers 5 units, and 2 particles a unit make 10.
    EXPECT_EQ(count(0, 1, {3, 4, 0}), 10u);
}

TEST(ParticleMath, ArrayFunctionsTakeAnyLength) {
    // Lengths from 1 to 9 give a loop that works in batches both full batches and leftovers.
    for (size_t count = 1; count < 10; ++count) {
        std::vector<Vector3f> points(count), velocities(count, {2, 4, 6}), none(count);
        points[count / 2] = {-5, 7, 0};
        AddToEachVector(points, {1, 2, 3});
        AdvancePositions(points, velocities.data(), none.data(), 0.5f);
        const MinMaxAABB box = GetBoxAroundPoints(points);
        // Ordinary points end at (2, 4, 6) and the odd one at (-5, 7, 0) + (1, 2, 3) + (1, 2, 3) =
        // (-3, 11, 6). With a count of 1 only the odd one exists.
        EXPECT_EQ(box.min, (Vector3f{-3, count > 1 ? 4.f : 11.f, 6}));
        EXPECT_EQ(box.max, (Vector3f{count > 1 ? 2.f : -3.f, 11, 6}));

        std::vector<float> lifetimes(count, 3);
        lifetimes[count / 2] = 1;
        // The first call brings the shortest lifetime to exactly 0, which doesn't count as
        // expired; the second takes it below.
        EXPECT_FALSE(ShortenLifetimes(lifetimes, 1));
        EXPECT_TRUE(ShortenLifetimes(lifetimes, 1));
    }
}
