#include "Runtime/Threads/JobScheduler.h"
#include <benchmark/benchmark.h>
#include <vector>

/// The overhead of one empty job, which includes its share of opening the group and waiting for it.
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

/// The same work on an array that fits into the caches, as one loop and as jobs. The ratio of the two is the speed-up.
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
    benchmark::DoNotOptimize(run); // prevents inlining, so that the loop runs the same code as the jobs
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
