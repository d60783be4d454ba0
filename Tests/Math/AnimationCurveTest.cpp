/*
 * Checks keyed curves: evaluation inside and outside the range of their keys, steps, and edits to
 * the keys. The same times go through Evaluate, which remembers the segment it used last,
 * EvaluateClamp, which holds the end values whatever the wrap mode, and EvaluateWithoutCache.
 * Several tests deliberately evaluate elsewhere first, or change keys after an evaluation, because
 * a stale cache would show only then.
 */
#include "Runtime/Math/AnimationCurve.h"
#include <gtest/gtest.h>
#include <random>

namespace {
constexpr float kInfinity = std::numeric_limits<float>::infinity();

// The keys replace the old ones as they are, so list them in order of time. A key is time, value,
// slope on its left and slope on its right.
template <class T> KeyedCurve<T> MakeCurve(std::initializer_list<CurveKey<T>> keys, CurveWrap wrap = CurveWrap::Clamp) {
    KeyedCurve<T> curve;
    curve.preInfinity = curve.postInfinity = wrap;
    curve.ChangeKeys() = keys;
    return curve;
}
} // namespace

// With no key, one key, or two keys at one time, the curve has no length to wrap around. Even at
// infinite times the result must be 0 without keys and the key's value otherwise.
TEST(AnimationCurve, FewKeys) {
    for (CurveWrap wrap : {CurveWrap::PingPong, CurveWrap::Repeat, CurveWrap::Clamp})
        for (float time : {-5.f, 1.f, 9.f, kInfinity, -kInfinity}) {
            AnimationCurve none = MakeCurve<float>({}, wrap), one = MakeCurve<float>({{1, 7}}, wrap);
            AnimationCurve twins = MakeCurve<float>({{1, 7}, {1, 7}}, wrap);
            EXPECT_EQ(none.Evaluate(time), 0);
            EXPECT_EQ(none.EvaluateClamp(time), 0);
            EXPECT_EQ(none.EvaluateWithoutCache(time), 0);
            for (AnimationCurve* curve : {&one, &twins}) {
                EXPECT_EQ(curve->Evaluate(time), 7);
                EXPECT_EQ(curve->EvaluateClamp(time), 7);
                EXPECT_EQ(curve->EvaluateWithoutCache(time), 7);
            }
        }
    // The empty range is inverted, so that taking the minimum and maximum with a first time gives
    // that time.
    EXPECT_EQ(AnimationCurve().GetRange(), std::pair(kInfinity, -kInfinity));
}

TEST(AnimationCurve, WrapModes) {
    struct Case {
        CurveWrap wrap;
        float time, expected;
    };
    // The curve below is value = 2 * time from 0 to 2. Repeat takes 7.5 to 1.5, which gives 3, and
    // takes the end, 2, back to 0. Ping-pong takes 3 to 1, which gives 2, and keeps 2 at the top.
    // For the unknown mode at time 3, both repeat and ping-pong would give 2, so that case rules
    // out clamping but does not tell them apart.
    for (auto [wrap, time, expected] : {
             Case{CurveWrap::Clamp, -5, 0}, Case{CurveWrap::Clamp, 2, 4}, Case{CurveWrap::Clamp, 50, 4},
             Case{CurveWrap::Clamp, kInfinity, 4}, Case{CurveWrap::Clamp, -kInfinity, 0}, Case{CurveWrap::Repeat, 2, 0},
             Case{CurveWrap::Repeat, 3, 2}, Case{CurveWrap::Repeat, 7.5f, 3}, Case{CurveWrap::Repeat, -0.5f, 3},
             Case{CurveWrap::PingPong, 2, 4}, Case{CurveWrap::PingPong, 3, 2}, Case{CurveWrap::PingPong, 4, 0},
             Case{CurveWrap::PingPong, -1, 2}, Case{CurveWrap(9), 3, 2}, // a damaged file may hold any number
         }) {
        // Slopes of 2 match the rise between the keys and make each segment a straight line.
        AnimationCurve curve = MakeCurve<float>({{0, 0, 2, 2}, {1, 2, 2, 2}, {2, 4, 2, 2}}, wrap);
        for (float before : {-5.f, 0.5f, 1.5f, 50.f, -kInfinity, kInfinity}) {
            curve.Evaluate(before); // caches another segment
            EXPECT_FLOAT_EQ(curve.Evaluate(time), expected) << int(wrap) << " at " << time << " after " << before;
            EXPECT_FLOAT_EQ(curve.EvaluateClamp(time), std::min(std::max(time * 2, 0.f), 4.f));
        }
    }
}

TEST(AnimationCurve, TheCacheChangesNothing) {
    // A fixed seed gives the same sequence on each run with the same library.
    std::mt19937 random(5);
    std::uniform_real_distribution<float> any(-1, 1);
    for (CurveWrap wrap : {CurveWrap::PingPong, CurveWrap::Repeat, CurveWrap::Clamp}) {
        AnimationCurve curve;
        curve.preInfinity = curve.postInfinity = wrap;
        for (int i = 0; i < 20; ++i) curve.AddKey({any(random) * 10, any(random), any(random), any(random)});
        auto [first, last] = curve.GetRange();
        float time = 0;
        for (int i = 0; i < 5000; ++i) { // small steps, and a jump every 50
            // A small step lies between -0.03 and 0.07, so time drifts forward but sometimes turns
            // back across a key. Jumps reach from -40 to 40, well outside the keys, which lie
            // between -10 and 10.
            time = i % 50 ? time + 0.05f * any(random) + 0.02f : any(random) * 40;
            EXPECT_NEAR(curve.Evaluate(time), curve.EvaluateWithoutCache(time), 1e-3f) << int(wrap) << " " << time;
            float clamped = std::min(std::max(time, first), last);
            EXPECT_NEAR(curve.EvaluateClamp(time), curve.EvaluateWithoutCache(clamped), 1e-4f) << time;
        }
    }
}

TEST(AnimationCurve, InfiniteSlopesMakeSteps) {
    // An infinite slope on either side of a segment is enough: the left value holds up to the
    // right key, so 0.99 still gives 0 and 1 gives 1. The next segment has finite slopes and stays
    // smooth.
    for (auto [out, in] : {std::pair(kInfinity, 1.f), std::pair(1.f, kInfinity)}) {
        AnimationCurve curve = MakeCurve<float>({{0, 0, 1, out}, {1, 1, in, 1}, {2, 2, 1, 1}});
        for (float time : {0.f, 0.5f, 0.99f}) {
            EXPECT_EQ(curve.Evaluate(time), 0);
            EXPECT_EQ(curve.EvaluateWithoutCache(time), 0);
        }
        EXPECT_EQ(curve.Evaluate(1), 1);
        EXPECT_FLOAT_EQ(curve.Evaluate(1.5f), 1.5f);
    }
    // Each component of a vector steps by itself, a rotation steps as a whole.
    Vector3f slope{1, kInfinity, 1};
    Vector3Curve vectors = MakeCurve<Vector3f>({{0, {0, 0, 0}, {}, slope}, {1, {1, 1, 1}, {1, 1, 1}}});
    EXPECT_EQ(vectors.EvaluateClamp(0.5f), (Vector3f{0.5f, 0, 0.5f}));
    // Just the last component has an infinite slope, yet the whole rotation holds its first value.
    QuaternionCurve rotations = MakeCurve<Quaternionf>({{0, {}, {}, {1, 1, 1, kInfinity}}, {1, {1, 0, 0, 0}}});
    EXPECT_EQ(rotations.EvaluateClamp(0.5f), Quaternionf());
    EXPECT_EQ(rotations.EvaluateClamp(3), (Quaternionf{1, 0, 0, 0}));
}

TEST(AnimationCurve, KeysChange) {
    AnimationCurve curve;
    EXPECT_EQ(curve.AddKey({1, 10}), 0);
    EXPECT_EQ(curve.AddKey({3, 30}), 1);
    EXPECT_EQ(curve.AddKey({2, 20}), 1);
    // A key at a time already taken is refused with -1, and the value 20 stays.
    EXPECT_EQ(curve.AddKey({2, 25}), -1);
    EXPECT_EQ(curve.Evaluate(2), 20);
    EXPECT_EQ(curve.AddKey({0, 5}), 0);
    EXPECT_EQ(curve.Evaluate(0), 5);
    // The key added at time 0 moved the others up, so index 1 is now the key at time 1.
    curve.ChangeKeys()[1].outSlope = 4;
    // Times double and slopes are halved to keep the shape: the range 0 to 3 becomes 0 to 6, and
    // slope 4 becomes 2.
    ScaleCurveTime(curve, 2);
    EXPECT_EQ(curve.GetRange(), std::pair(0.f, 6.f));
    EXPECT_EQ(curve.GetKeys()[1].outSlope, 2);
    EXPECT_EQ(curve.Evaluate(4), 20);
    // Time 4 was evaluated just before, so a cache that outlived the keys would still answer 20.
    curve.ChangeKeys().clear();
    EXPECT_EQ(curve.Evaluate(4), 0);
}
