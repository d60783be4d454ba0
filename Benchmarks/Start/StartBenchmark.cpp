#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/Player/PlayerAreas.h"
#include "Samples/Scripts/SampleScripts.h"
#include "Tests/Soak/SampleInShell.h"
#include "Tests/Soak/Soak.h"
#include <benchmark/benchmark.h>
#include <filesystem>
#include <functional>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

// From process start to the sample's title screen and out again, in milliseconds of CPU time of all threads. It plays
// what ./play has packed, on a tiny screen, since a software driver draws with the CPU.
//
//   player    the real player, for one frame
//   clear     a program that only opens a context and clears it
//   shaders   what the driver takes to compile, or to load from its caches, in that start
//   allowed   1.5 times `clear`, plus `shaders`

static constexpr int kRuns = 5, kWidth = 96, kHeight = 64;

const std::string& GetPackedSample() {
    static const std::string s_Folder = std::filesystem::absolute("build/sample");
    return s_Folder;
}

static double ToMilliseconds(timeval time) { return double(time.tv_sec) * 1e3 + double(time.tv_usec) / 1e3; }

/// The CPU time of a child process that runs the function.
static double TimeChild(const std::function<void()>& run) {
    fflush(nullptr);
    const pid_t child = fork();
    if (child == 0) {
        if (freopen("/dev/null", "w", stdout)) run();
        _exit(0);
    }
    int status = 1;
    rusage usage = {};
    wait4(child, &status, 0, &usage);
    if (status != 0) throw std::runtime_error("A program failed. Run this from the project's root, after ./play.");
    return ToMilliseconds(usage.ru_utime) + ToMilliseconds(usage.ru_stime);
}

/// The CPU time of a program from this one's folder.
template <class... Texts> static double TimeProgram(const char* name, Texts... arguments) {
    const std::string path = std::filesystem::read_symlink("/proc/self/exe").replace_filename(name);
    return TimeChild([&] {
        execl(path.c_str(), name, arguments..., nullptr);
        _exit(1);
    });
}

// ---- Time in the driver

static double s_CompileTime, s_DrawTime;

static double GetThreadTime() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

template <auto Member, double& total, class... Arguments>
static void TimeCalls(void(GL_APIENTRY*& call)(Arguments...)) {
    static void(GL_APIENTRY * s_Real)(Arguments...);
    s_Real = call;
    call = [](Arguments... arguments) {
        const double start = GetThreadTime();
        s_Real(arguments...);
        total += GetThreadTime() - start;
    };
}
#define TIME_CALLS(name, total) TimeCalls<&GLFunctions::name, total>(gl.name)

/// Drivers finish compiling in the first draw call that uses a program. So what the draw calls of the start take beyond
/// those of as many later frames counts too.
static double TimeShadersOfStart() {
    constexpr int kFramesOfStart = 2; // the shell doesn't present the first
    SetGLLoadHook([] {
        TIME_CALLS(CompileShader, s_CompileTime);
        TIME_CALLS(LinkProgram, s_CompileTime);
        TIME_CALLS(ProgramBinary, s_CompileTime);
        TIME_CALLS(GetProgramBinary, s_CompileTime);
        TIME_CALLS(DrawArrays, s_DrawTime);
        TIME_CALLS(DrawElements, s_DrawTime);
    });
    GetPlayerAreas().push_back(RegisterSampleScripts);
    SampleInShell game({.size = {kWidth, kHeight}});
    const double compileTime = s_CompileTime, firstDraws = std::exchange(s_DrawTime, 0);
    game.RunFrames(kFramesOfStart);
    return compileTime + std::max(firstDraws - s_DrawTime, 0.0);
}

static double TimeShadersInChild() {
    void* shared = mmap(nullptr, sizeof(double), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    TimeChild([=] { *static_cast<double*>(shared) = TimeShadersOfStart(); });
    const double time = *static_cast<double*>(shared);
    munmap(shared, sizeof(double));
    return time;
}

// ---- The comparison

/// The driver's caches of compiled shaders: empty at the game's first start, filled at later ones.
enum class Caches { Empty, Filled };

static void Start(benchmark::State& state, Caches caches) {
    const auto folder = std::filesystem::temp_directory_path() / ("ulmar-start-" + std::to_string(getpid()));
    for (const char* name : {"XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_STATE_HOME"}) setenv(name, folder.c_str(), 1);
    const std::string size = std::to_string(kWidth) + "x" + std::to_string(kHeight);
    const auto timePlayer = [&] {
        return TimeProgram("ulmar", "--data", GetPackedSample().c_str(), "--off-screen", "--frames", "1", "--size",
                           size.c_str());
    };
    const auto measure = [&](const auto& time) {
        std::filesystem::create_directory(folder);
        if (caches == Caches::Filled) time();
        const double milliseconds = time();
        std::filesystem::remove_all(folder);
        return milliseconds / kRuns;
    };
    double player = 0, clear = 0, shaders = 0;
    for (auto _ : state) {
        player += measure(timePlayer);
        clear += measure([&] { return TimeProgram("clear_only", size.c_str()); });
        shaders += measure(TimeShadersInChild);
    }
    state.counters = {{"player", player}, {"clear", clear}, {"shaders", shaders}, {"allowed", 1.5 * clear + shaders}};
}
BENCHMARK_CAPTURE(Start, First, Caches::Empty)->Iterations(kRuns)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Start, Later, Caches::Filled)->Iterations(kRuns)->Unit(benchmark::kSecond);
