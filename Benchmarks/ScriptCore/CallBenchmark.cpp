/*
 * Measures the cost of one call by each route between scripts and engine: virtual, native, by
 * name, by delegate, through a Ref and by resuming a coroutine. The benchmarks share the objects
 * that Tickers creates on first use, and most run through ForEach. Each called function does
 * almost nothing, so the time is mainly that of the call itself. Items are counted per object,
 * which makes the rates comparable.
 */
#include "ScriptCore/Coroutine.h"
#include "ScriptCore/Delegate.h"
#include "ScriptCore/Native.h"
#include <benchmark/benchmark.h>

using namespace Script;

// The ways in which scripts and engine call each other, over 1,000 objects, against plain virtual calls.
namespace {
class Ticker : public ScriptObject {
public:
    static void Describe(Description<Ticker>& type);
    virtual void VirtualUpdate() { angle += speed * 0.01f; }
    void Update() { angle += speed * 0.01f; }
    void Hit(float by) { angle += by; }
    Coroutine Run() {
        // Never finishes, so a routine can be resumed in any number of iterations and each step
        // runs to the next yield.
        for (;;) co_yield nullptr;
    }
    float speed = 90, angle = 0;
};
class FastTicker : public Ticker { // a second override prevents devirtualisation
public:
    static void Describe(Description<FastTicker>& type) { type.Class<Ticker>("FastTicker"); }
    void VirtualUpdate() override { angle += speed * 0.02f; }
};
// The benchmarks that call by name look up "Update" and "Hit" and use the result without a check,
// so these names must stay registered here.
void Ticker::Describe(Description<Ticker>& type) {
    type.Class<ScriptObject>("Ticker");
    type.Field("speed", &Ticker::speed);
    type.Field("angle", &Ticker::angle);
    type.Method("Run", &Ticker::Run);
    type.Method("Hit", &Ticker::Hit);
    type.Method("Update", &Ticker::Update);
}

constexpr int kCount = 1000;
const std::vector<Ref<Ticker>>& Tickers() {
    static const auto all = [] {
        std::vector<Ref<Ticker>> made;
        TypeOf<FastTicker>();
        // Starts at 1 to leave room for the FastTicker: 999 and 1 make kCount.
        for (int i = 1; i < kCount; ++i) made.push_back(New<Ticker>());
        made.push_back(New<FastTicker>());
        return made;
    }();
    return all;
}
template <class F> void ForEach(benchmark::State& state, F call) {
    // Plain pointers are collected before timing, so the loop doesn't include access through a
    // Ref. The objects stay alive because Tickers keeps its references.
    std::vector<Ticker*> all;
    for (auto& ticker : Tickers()) all.push_back(&*ticker);
    for (auto _ : state)
        for (Ticker* ticker : all) call(ticker);
    state.SetItemsProcessed(state.iterations() * kCount);
}

Native<float(const ScriptObject*)> getSpeed{"Benchmark::get_speed"};
} // namespace

static void VirtualCall(benchmark::State& state) {
    ForEach(state, [](Ticker* ticker) { ticker->VirtualUpdate(); });
}
BENCHMARK(VirtualCall);

static void NativeCall(benchmark::State& state) { // mark: at most twice a virtual call
    // Binding comes before the first call of getSpeed. The plus sign turns the lambda into a plain
    // function pointer, and the cast holds because ForEach passes nothing but Tickers.
    NativeBinder().Bind(
        "Benchmark::get_speed", +[](const ScriptObject* self) { return static_cast<const Ticker*>(self)->speed; });
    ForEach(state, [](Ticker* ticker) { ticker->angle += getSpeed(ticker); });
}
BENCHMARK(NativeCall);

static void CallByCachedName(benchmark::State& state) {
    // Looked up once, outside the timed loop; CallByName repeats the search for each call, so the
    // difference between them is the price of the lookup. Update has no arguments and no result,
    // hence the two nulls.
    const Method& update = *TypeOf<Ticker>().FindMethod("Update");
    ForEach(state, [&](Ticker* ticker) { update.call(update, ticker, nullptr, nullptr); });
}
BENCHMARK(CallByCachedName);

static void CallByName(benchmark::State& state) {
    ForEach(state, [](Ticker* ticker) { ticker->GetType().FindMethod("Update")->Invoke(ticker, {}); });
}
BENCHMARK(CallByName);

static void CallByNameWithArgument(benchmark::State& state) {
    ForEach(state, [](Ticker* ticker) {
        Value by = 2;
        // Arguments are passed as a pointer and a count, here one value. Creating it is part of
        // the measured call.
        ticker->GetType().FindMethod("Hit")->Invoke(ticker, {&by, 1});
    });
}
BENCHMARK(CallByNameWithArgument);

static void DelegateCall(benchmark::State& state) {
    std::vector<Delegate<void()>> delegates;
    // Each delegate is bound to its object before timing, so the loop measures the calls alone.
    for (auto& ticker : Tickers()) delegates.emplace_back(&*ticker, &Ticker::Update);
    for (auto _ : state)
        for (auto& delegate : delegates) delegate();
    state.SetItemsProcessed(state.iterations() * kCount);
}
BENCHMARK(DelegateCall);

static void RefCopy(benchmark::State& state) {
    auto& from = Tickers();
    // The targets start empty and are overwritten in each pass. The source list keeps its own
    // references, so no assignment here destroys an object.
    std::vector<Ref<Ticker>> to(from.size());
    for (auto _ : state)
        for (size_t i = 0; i < from.size(); ++i) to[i] = from[i];
    state.SetItemsProcessed(state.iterations() * kCount);
}
BENCHMARK(RefCopy);

static void CallThroughRef(benchmark::State& state) {
    // Unlike VirtualCall, this goes through the Ref for each object, so comparing the two shows
    // what that access costs.
    for (auto _ : state)
        for (auto& ticker : Tickers()) ticker->VirtualUpdate();
    state.SetItemsProcessed(state.iterations() * kCount);
}
BENCHMARK(CallThroughRef);

static void CoroutineStep(benchmark::State& state) {
    std::vector<Coroutine> routines;
    // Each object gets its own coroutine before timing starts, so creating them isn't counted,
    // only resuming them.
    for (auto& ticker : Tickers()) routines.push_back(ticker->Run());
    for (auto _ : state)
        for (auto& routine : routines) routine.MoveNext();
    state.SetItemsProcessed(state.iterations() * kCount);
}
BENCHMARK(CoroutineStep);
