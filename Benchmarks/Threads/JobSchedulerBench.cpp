#include "Runtime/Threads/JobScheduler.h"
#include <benchmark/benchmark.h>
#include <vector>

/// What one job costs that does nothing: opening the group, submitting, running and waiting included.
static void ScheduleJob(benchmark::State& state) {
    JobScheduler jobs(int(state.range(0)));
    constexpr int kCount = 1000;
    for (auto _ : state) {
        int group = jobs.BeginGroup(kCount);
        for (int i = 0; i < kCount; i++)
            jobs.SubmitJob(
                group, [](void* data) { return data; }, nullptr);
        jobs.WaitForGroup(group);
    }
    state.SetItemsProcessed(state.iterations() * kCount);
}
BENCHMARK(ScheduleJob)->Arg(0)->Arg(1)->Arg(3)->Arg(7)->ArgName("workers")->UseRealTime();

/// Even work over an array that fits the caches, in one loop and as jobs: their ratio is the gain.
struct Slice {
    float* values;
    int count;
    static void* Run(void* data) {
        auto [values, count] = *static_cast<Slice*>(data);
        for (int i = 0; i < count; i++) {
            float x = values[i];
            for (int step = 0; step < 100; step++) x = x * 0.999f + 0.001f;
            values[i] = x;
        }
        return nullptr;
    }
};
static constexpr int kValues = 1 << 16;

static void PlainLoop(benchmark::State& state) {
    std::vector<float> values(kValues, 2.0f);
    Slice whole = {values.data(), kValues};
    JobFunction run = Slice::Run;
    benchmark::DoNotOptimize(run); // the same code as the jobs run
    for (auto _ : state) run(&whole);
}
BENCHMARK(PlainLoop)->UseRealTime()->Unit(benchmark::kMicrosecond);

static void ParallelLoop(benchmark::State& state) {
    std::vector<float> values(kValues, 2.0f);
    JobScheduler jobs(int(state.range(0)));
    constexpr int kSlices = 64;
    std::vector<Slice> slices;
    for (int i = 0; i < kSlices; i++) slices.push_back({&values[i * (kValues / kSlices)], kValues / kSlices});
    for (auto _ : state) {
        int group = jobs.BeginGroup(kSlices);
        for (Slice& slice : slices) jobs.SubmitJob(group, Slice::Run, &slice);
        jobs.WaitForGroup(group);
    }
}
BENCHMARK(ParallelLoop)
    ->Arg(0)
    ->Arg(1)
    ->Arg(3)
    ->Arg(7)
    ->ArgName("workers")
    ->UseRealTime()
    ->Unit(benchmark::kMicrosecond);
