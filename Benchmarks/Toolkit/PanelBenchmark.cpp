#include "Tests/Support/GLTesting.h"
#include "Tests/Support/ToolkitWorld.h"
#include "Toolkit/Images/UITexture.h"
#include <benchmark/benchmark.h>

using namespace UlmarEngine;
using namespace UlmarEngine::Brix;

constexpr int kWidgetCount = 1000, kColumns = 40;

namespace {
/// 1,000 sprites of one atlas in one panel, and a texture above them, which has a draw call of its own.
struct Crowd {
    Crowd() {
        for (int i = 0; i < kWidgetCount; ++i) {
            const Vector2 place{float(i % kColumns) * 10 - 200, float(i / kColumns) * 10 - 120};
            sprites.push_back(world.AddSprite("White", place, {8, 8}));
        }
        texture = world.AddWidget<UITexture>();
        texture->SetMainTexture(Texture2D::whiteTexture());
        world.RunFrames(2);
    }

    /// Whole frames, without the driver's drawing.
    template <class Change> void Measure(benchmark::State& state, Change change) {
        {
            GLCallCounter calls;
            change(0);
            world.RunFrames();
            state.counters["drawCalls"] = calls.Count("DrawElements");
        }
        WithoutGLWork withoutDriver;
        int frame = 0;
        for (auto _ : state) {
            change(float(++frame % 2));
            world.RunFrames();
        }
        state.SetItemsProcessed(state.iterations() * kWidgetCount);
    }

    ToolkitWorld world;
    std::vector<Ref<UISprite>> sprites;
    Ref<UITexture> texture;
};
} // namespace

// The baseline: the same frame with every widget switched off.
static void PanelOfDisabledWidgets(benchmark::State& state) {
    Crowd crowd;
    for (const Ref<UISprite>& sprite : crowd.sprites) sprite->SetEnabled(false);
    crowd.Measure(state, [](float) {});
}
BENCHMARK(PanelOfDisabledWidgets)->Unit(benchmark::kMicrosecond);

static void PanelAtRest(benchmark::State& state) {
    Crowd().Measure(state, [](float) {});
}
BENCHMARK(PanelAtRest)->Unit(benchmark::kMicrosecond);

// The aim is the time of a panel at rest: the sprites' draw call is left alone.
static void PanelWithAChangeInAnotherDrawCall(benchmark::State& state) {
    Crowd crowd;
    crowd.Measure(state, [&](float phase) { crowd.texture->SetColor({phase, 1, 1}); });
}
BENCHMARK(PanelWithAChangeInAnotherDrawCall)->Unit(benchmark::kMicrosecond);

static void PanelWithOneSpriteChanged(benchmark::State& state) {
    Crowd crowd;
    crowd.Measure(state, [&](float phase) { crowd.sprites[kWidgetCount / 2]->SetColor({phase, 1, 1}); });
}
BENCHMARK(PanelWithOneSpriteChanged)->Unit(benchmark::kMicrosecond);

static void PanelWithAllSpritesMoved(benchmark::State& state) {
    Crowd crowd;
    crowd.Measure(state, [&](float phase) {
        for (const Ref<UISprite>& sprite : crowd.sprites) sprite->cachedTransform()->SetLocalPosition({phase, 0, 0});
    });
}
BENCHMARK(PanelWithAllSpritesMoved)->Unit(benchmark::kMicrosecond);

// Every widget is refilled.
static void PanelFading(benchmark::State& state) {
    Crowd crowd;
    crowd.Measure(state, [&](float phase) { crowd.world.panel->SetAlpha(1 - phase / 2); });
}
BENCHMARK(PanelFading)->Unit(benchmark::kMicrosecond);

// Every widget is culled anew, and a row or two come and go.
static void PanelScrolling(benchmark::State& state) {
    Crowd crowd;
    crowd.world.panel->SetClipping(UIPanel::Clipping::SoftClip);
    crowd.Measure(state, [&](float phase) { crowd.world.panel->SetClipOffset({0, phase * 10}); });
}
BENCHMARK(PanelScrolling)->Unit(benchmark::kMicrosecond);

static void PanelRebuilt(benchmark::State& state) {
    Crowd crowd;
    crowd.Measure(state, [&](float) { crowd.world.panel->RebuildAllDrawCalls(); });
}
BENCHMARK(PanelRebuilt)->Unit(benchmark::kMicrosecond);
