#include "Benchmarks/SharedState.h"
#include "Runtime/Core/Memory.h"
#include <benchmark/benchmark.h>

int main(int argc, char** argv) {
    InitializeMainThreadMemory();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    if (gEndSharedState) gEndSharedState();
    ShutdownMainThreadMemory();
}
