// What calls between the engine and scripts cost, beside a plain virtual call in the same run.
#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Objects/Managers/BehaviourManager.h"
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Objects/Messages/DelayedCallManager.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/RegisterScripting.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/TextAssets/RegisterTextAssets.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"
#include <benchmark/benchmark.h>
#include <chrono>

using Script::Coroutine;
using Script::Ref;

namespace {
// The number of spinners, and the number by which Compare divides a loop's time. A loop passed to
// it therefore has to make one call per spinner.
constexpr int kCount = 10000;

// Update, which the engine calls, and VirtualUpdate do the same arithmetic, so that a difference
// in time comes from the way of calling.
class Spinner : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(Script::Description<Spinner>& type);
    virtual void VirtualUpdate() { m_Angle += m_Speed * 0.01f; }
    virtual int32_t VirtualNumber() const { return m_Number; }
    // Never ends, so that a coroutine started once can be resumed in every later round.
    Coroutine Run() {
        for (;;) co_yield nullptr;
    }

private:
    void Update() { m_Angle += m_Speed * 0.01f; }
    void Hit(float by) { m_Angle += by; }
    float m_Speed = 90, m_Angle = 0;
    int32_t m_Number = 1;
};
// The names given here are what the engine finds the methods by: SendMessageWithFloat sends "Hit".
// Both methods are private, which doesn't matter to a member function that takes their addresses.
void Spinner::Describe(Script::Description<Spinner>& type) {
    type.Class<ScriptBehaviour>("Spinner");
    type.Method("Update", &Spinner::Update);
    type.Method("Hit", &Spinner::Hit);
}

/// A second override prevents devirtualisation.
class SlowSpinner : public Spinner {
public:
    static void Describe(Script::Description<SlowSpinner>& type) { type.Class<Spinner>("SlowSpinner"); }
    void VirtualUpdate() override { benchmark::ClobberMemory(); }
    int32_t VirtualNumber() const override { return 2; }
};

// The model is the first member, so that the types are registered before the constructor makes
// objects, and it is destroyed last. `spinners` points at the same objects as `scripts`, which
// spares the measured loops the access through a Ref.
struct World {
    ObjectModel model{{RegisterObjects, RegisterTextAssets, RegisterScripting, BindCore}};
    std::vector<Ref<Spinner>> scripts;
    std::vector<Spinner*> spinners;
    int frame = 0;
    World() {
        PlayerLoadGlobalManagers("");
        // Is in neither vector, so the loops over `spinners` never reach it.
        Script::New<UlmarEngine::GameObject>("Slow")->AddComponent<SlowSpinner>();
        for (int i = 0; i < kCount; ++i) {
            scripts.push_back(Script::New<UlmarEngine::GameObject>("Spinner")->AddComponent<Spinner>());
            spinners.push_back(&*scripts.back());
        }
        // One round of delayed calls and one update run ahead, so that work done only once for new
        // objects isn't measured.
        RunDelayedCalls();
        GetBehaviourManager().Update();
    }
    void RunDelayedCalls() {
        // Advances the clock before the calls run, by 0.02 seconds a frame: the 50th call sets the
        // time to 1 second.
        ++frame;
        GetDelayedCallManager().SetTime(frame * 0.02, frame);
        GetDelayedCallManager().Update(kRunInUpdate);
    }
};

template <class F> double Seconds(F function) {
    auto begin = std::chrono::steady_clock::now();
    function();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}
/// Alternates with a loop of virtual calls, so that both run under the same conditions. "ns" is the time of a call and
/// "virtuals" its ratio to a virtual call, both in the best round.
template <class F, class V> void Compare(benchmark::State& state, F loop, V virtualLoop) {
    World world;
    // Both start at one second, which is also the longest time that can be reported: a slower loop
    // would show as one second.
    double best = 1, bestVirtual = 1;
    for (auto _ : state) {
        bestVirtual = std::min(bestVirtual, Seconds([&] { virtualLoop(world); }));
        best = std::min(best, Seconds([&] { loop(world); }));
    }
    // A best round of 50 microseconds for 10,000 calls gives 5 ns.
    state.counters["ns"] = best / kCount * 1e9;
    // The two best times may come from different rounds.
    state.counters["virtuals"] = best / bestVirtual;
}
void CallVirtually(World& world) {
    for (Spinner* each : world.spinners) each->VirtualUpdate();
}
// The baseline for calls that return something. The sum is handed on, as the compiler could
// otherwise drop the loop.
void GetVirtually(World& world) {
    int32_t sum = 0;
    for (Spinner* each : world.spinners) sum += each->VirtualNumber();
    benchmark::DoNotOptimize(sum);
}
// `call` has to return a value, since the result goes to DoNotOptimize.
template <class F> void CompareForEach(benchmark::State& state, F call) {
    Compare(
        state,
        [&](World& world) {
            for (Spinner* each : world.spinners) benchmark::DoNotOptimize(call(*each));
        },
        GetVirtually);
}

void Update(benchmark::State& state) { // mark: at most 2 virtuals
    // Compared with CallVirtually rather than GetVirtually, because that does the same arithmetic
    // as Spinner::Update.
    Compare(
        state, [](World&) { GetBehaviourManager().Update(); }, CallVirtually);
}
void Native(benchmark::State& state) { // mark: at most 2 virtuals
    CompareForEach(state, [](Spinner& each) { return each.enabled(); });
}
void TransformPosition(benchmark::State& state) { // mark: at most 4.25 virtuals
    CompareForEach(state, [](Spinner& each) { return each.transform()->position(); });
}
void GetComponent(benchmark::State& state) { // mark: at most 7.5 virtuals
    CompareForEach(state, [](Spinner& each) { return each.GetComponent<Spinner>(); });
}
void SendMessageWithFloat(benchmark::State& state) {
    // The comma expression returns 0 in place of the message's result, to give CompareForEach a
    // value.
    CompareForEach(state, [](Spinner& each) { return each.gameObject()->SendMessage("Hit", 1.0f), 0; });
}
void CoroutineStep(benchmark::State& state) {
    bool isStarted = false;
    Compare(
        state,
        [&](World& world) {
            // Compare makes the world itself, so the coroutines can only be started inside the
            // first measured round. That round is slower, but the best time comes from a later one
            // as soon as there are several.
            if (!std::exchange(isStarted, true))
                for (Spinner* each : world.spinners) each->StartCoroutine(each->Run());
            // Moves on to a new frame, so that each round takes the waiting coroutines one step
            // further.
            world.RunDelayedCalls();
        },
        CallVirtually);
}
} // namespace

BENCHMARK(Update);
BENCHMARK(Native);
BENCHMARK(TransformPosition);
BENCHMARK(GetComponent);
BENCHMARK(SendMessageWithFloat);
BENCHMARK(CoroutineStep);
