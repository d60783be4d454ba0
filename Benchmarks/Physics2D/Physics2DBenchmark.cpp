/*
 * Measures the 2D physics on settled stacks of crates, either in the bare solver or through
 * components in a scene. The two MakeStacks overloads place crates by the same formulas and step
 * until the stacks have settled, so that a pair handed to CompareWith differs in one respect: body
 * count, sleep or the component layer. A pyramid is timed alone and reports its use of scratch
 * memory.
 */
#include "Benchmarks/Objects/Ratio.h"
#include "Tests/Physics2D/Scene2D.h"
#include "Tests/Solver2D/SolverScene.h"

// The scene is a floor with a row of stacks of crates.

static constexpr int kStackHeight = 5, kSettlingSteps = 60, kFew = 1000, kMany = 10000;
static constexpr float kStackSpacing = 1.5f;

// The row of stacks plus a margin of 2: 1,000 crates make 200 stacks, so 1.5 * 200 + 2 = 302.
static float GetFloorWidth(int crates) { return kStackSpacing * crates / kStackHeight + 2; }
// Crates fill one stack before the next, and the row is centred near x = 0 by whole stacks. Crate
// 7 of 1,000 is in stack 1 at level 2: x = 1.5 * (1 - 100) = -148.5 and y = 0.515 + 2 * 1.015 =
// 2.545.
static Vector2f GetPlace(int crate, int crates) {
    return {kStackSpacing * (crate / kStackHeight - crates / kStackHeight / 2),
            0.515f + 1.015f * (crate % kStackHeight)};
}

static std::unique_ptr<Solver2D::SolverScene> MakeStacks(int crates, bool maySleep) {
    auto scene = std::make_unique<Solver2D::SolverScene>();
    scene->AddFloor(GetFloorWidth(crates));
    for (int i = 0; i < crates; ++i) scene->AddBox(GetPlace(i, crates)).SetSleepingAllowed(maySleep);
    scene->Step(kSettlingSteps);
    return scene;
}

static void MakeStacks(Scene2D& scene, int crates, int sleepingMode) {
    scene.MakeFloor(GetFloorWidth(crates));
    for (int i = 0; i < crates; ++i) {
        const Vector2f place = GetPlace(i, crates);
        scene.MakeCrate({place.x, place.y, 0}, {{"m_SleepingMode", sleepingMode}});
    }
    scene.Step(kSettlingSteps);
}

/// The ratio is that of the cost per body. Wanted: at most 1.5.
static void TenThousandBodiesAgainstOneThousand(benchmark::State& state) {
    const auto many = MakeStacks(kMany, false), few = MakeStacks(kFew, false);
    // The small scene takes 10,000 / 1,000 = 10 steps for one of the large scene. Both sides thus
    // advance 10,000 bodies, and the ratio of times is already one per body.
    CompareWith(
        state, [&] { many->Step(); }, [&] { few->Step(kMany / kFew); });
}
BENCHMARK(TenThousandBodiesAgainstOneThousand)->UseManualTime()->Iterations(30)->Unit(benchmark::kMillisecond);

/// Wanted: under 0.1.
static void SleepingAgainstAwake(benchmark::State& state) {
    const auto sleeping = MakeStacks(kMany, true), awake = MakeStacks(kMany, false);
    // Further steps give resting bodies time to fall asleep. The check below ends the benchmark if
    // one still moves, since the ratio would then compare two awake scenes.
    sleeping->Step(kSettlingSteps);
    for (const Solver2D::Body& body : sleeping->world.GetBodies())
        if (body.IsMoving()) return state.SkipWithError("the stacks don't fall asleep");
    CompareWith(
        state, [&] { sleeping->Step(); }, [&] { awake->Step(); });
}
BENCHMARK(SleepingAgainstAwake)->UseManualTime()->Iterations(30)->Unit(benchmark::kMillisecond);

/// The components also write transforms and keep contact pairs; no script listens. Wanted: at most 1.25.
static void ComponentsAgainstBareSolver(benchmark::State& state) {
    const int crates = int(state.range());
    const auto bare = MakeStacks(crates, false);
    Scene2D scene;
    // Matches the bare scene, whose bodies may not sleep either, so what differs is the work of
    // the components.
    MakeStacks(scene, crates, Rigidbody2DValues::kNeverSleep);
    CompareWith(
        state, [&] { scene.Step(); }, [&] { bare->Step(); });
}
BENCHMARK(ComponentsAgainstBareSolver)
    ->Arg(kFew)
    ->Arg(kMany)
    ->UseManualTime()
    ->Iterations(50)
    ->Unit(benchmark::kMillisecond);

/// The baseline is the bare solver, awake. Wanted: under 0.1.
static void SleepingComponentsAgainstAwake(benchmark::State& state) {
    const auto awake = MakeStacks(kMany, false);
    Scene2D scene;
    // These crates start awake but may sleep later, hence the second round of settling before
    // timing.
    MakeStacks(scene, kMany, Rigidbody2DValues::kStartAwake);
    scene.Step(kSettlingSteps);
    CompareWith(
        state, [&] { scene.Step(); }, [&] { awake->Step(); });
}
BENCHMARK(SleepingComponentsAgainstAwake)->UseManualTime()->Iterations(30)->Unit(benchmark::kMillisecond);

/// One large island. A step allocates nothing while "scratch" is at most 1, as a test checks.
static void Pyramid(benchmark::State& state) {
    const auto scene = std::make_unique<Solver2D::SolverScene>();
    scene->AddFloor();
    // Sleep is off, so the repeated steps keep solving the pyramid instead of skipping it once it
    // rests.
    scene->AddPyramid(int(state.range())).SetSleepingAllowed(false);
    scene->Step(kSettlingSteps);
    for (auto _ : state) scene->Step();
    // The largest demand for scratch memory as a share of the fixed buffer: 0.5 would mean that
    // half of it was needed.
    state.counters["scratch"] = double(scene->world.GetLargestScratchSize()) / Solver2D::StackAllocator::kBufferSize;
}
BENCHMARK(Pyramid)->Arg(12)->Arg(20)->Unit(benchmark::kMicrosecond);
