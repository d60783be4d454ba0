#include "Benchmarks/SharedState.h"
#include "Runtime/Player/PlayerAreas.h"
#include "Samples/Levels/SampleLevels.h"
#include "Samples/Scripts/SampleScripts.h"
#include "Tests/Soak/SampleInShell.h"
#include "Tests/Soak/Soak.h"
#include "Tests/Support/GLTesting.h"
#include <benchmark/benchmark.h>
#include <filesystem>
#include <optional>
#if __has_include(<valgrind/callgrind.h>)
#include <valgrind/callgrind.h>
#else
#define CALLGRIND_START_INSTRUMENTATION
#define CALLGRIND_STOP_INSTRUMENTATION
#define CALLGRIND_DUMP_STATS_AT(name)
#endif

// A frame of each level of the sample in the real shell, with its sound mixed; the driver does nothing. "CPU" is that
// of all threads. It plays what ./play has packed. For a profile of each level that no load on the machine disturbs:
//
//     valgrind --tool=callgrind --instr-atstart=no build/release/bench_Sample

static constexpr int kFramesToSettle = 120, kMeasuredFrames = 300;

const std::string& GetPackedSample() {
    static const std::string s_Folder = std::filesystem::absolute("build/sample");
    return s_Folder;
}

namespace {
struct Session {
    Session() { noDriver.emplace(); }
    std::optional<WithoutGLWork> noDriver; // outlives the game, whose framebuffers were never really bound
    SampleInShell game{{.size = {960, 640}}};
};
std::optional<Session> s_Session; // a process has one shell
} // namespace

static void Frame(benchmark::State& state, const std::string& level) {
    SampleInShell& game = (s_Session ? *s_Session : s_Session.emplace()).game;
    game.LoadLevel(level);
    game.RunFrames(kFramesToSettle);
    CALLGRIND_START_INSTRUMENTATION;
    for (auto _ : state) game.RunFrames();
    CALLGRIND_DUMP_STATS_AT(level.c_str());
    CALLGRIND_STOP_INSTRUMENTATION;
}

static const bool s_Registered = [] {
    gEndSharedState = [] { s_Session.reset(); };
    GetPlayerAreas().push_back(RegisterSampleScripts);
    for (const LevelSource& level : GetSampleLevels())
        benchmark::RegisterBenchmark(("Frame/" + level.name).c_str(), Frame, level.name)
            ->Iterations(kMeasuredFrames)
            ->MeasureProcessCPUTime()
            ->Unit(benchmark::kMicrosecond);
    return true;
}();
