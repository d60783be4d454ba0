/*
 * Measures what a curve's cache saves. Both benchmarks ask the same curve for the same slowly
 * rising times, which favour a cache because neighbouring times mostly share a segment.
 */
#include "Runtime/Math/AnimationCurve.h"
#include <benchmark/benchmark.h>

// A looping curve of 32 keys, played at 60 frames a second.

namespace {
AnimationCurve MakeCurve() {
    AnimationCurve curve;
    curve.postInfinity = CurveWrap::Repeat;
    // Keys lie 0.25 seconds apart, the last at 31 * 0.25 = 7.75, so later times wrap around.
    for (int i = 0; i < 32; ++i) curve.AddKey({i * 0.25f, float(i % 5), 1, 1});
    return curve;
}

void CurveWithoutCache(benchmark::State& state) {
    AnimationCurve curve = MakeCurve();
    float time = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(curve.EvaluateWithoutCache(time));
        // Starting over after 100 seconds, about 13 passes of the curve, bounds the time and with
        // it the float's rounding error.
        time = time < 100 ? time + 1 / 60.f : 0;
    }
}
void CurveWithCache(benchmark::State& state) {
    AnimationCurve curve = MakeCurve();
    float time = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(curve.Evaluate(time));
        time = time < 100 ? time + 1 / 60.f : 0;
    }
}
} // namespace

BENCHMARK(CurveWithoutCache);
BENCHMARK(CurveWithCache);
