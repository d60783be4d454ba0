#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Objects/ObjectModel.h"
#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>
#include <memory>

/// The object model with the player's memory setup.
struct EngineForBenchmark {
    explicit EngineForBenchmark(const std::vector<ObjectModel::Area>& areas) {
        InitializeMainThreadMemory();
        model.reset(new ObjectModel(areas));
    }
    ~EngineForBenchmark() {
        model.reset();
        ShutdownMainThreadMemory();
    }
    std::unique_ptr<ObjectModel> model;
};

/// Times both in turn. The counter "ratio" is our time divided by the baseline's. It compares the fastest run of each,
/// since other load on the machine can only slow them down. Cleaning up is not timed.
inline void CompareWith(benchmark::State& state, auto ours, auto baseline, auto cleanUp) {
    using Clock = std::chrono::steady_clock;
    double best = 1e9, bestBaseline = 1e9;
    for (auto _ : state) {
        const auto start = Clock::now();
        ours();
        const auto middle = Clock::now();
        baseline();
        const auto end = Clock::now();
        const double seconds = std::chrono::duration<double>(middle - start).count();
        state.SetIterationTime(seconds);
        best = std::min(best, seconds);
        bestBaseline = std::min(bestBaseline, std::chrono::duration<double>(end - middle).count());
        cleanUp();
    }
    state.counters["ratio"] = best / bestBaseline;
}
inline void CompareWith(benchmark::State& state, auto ours, auto baseline) {
    CompareWith(state, ours, baseline, [] {});
}
