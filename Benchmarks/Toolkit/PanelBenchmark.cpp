#include "Tests/Support/GLTesting.h"
#include "Tests/Support/ToolkitWorld.h"
#include "Toolkit/Images/UITexture.h"
#include <benchmark/benchmark.h>

using namespace UlmarEngine;
using namespace UlmarEngine::Brix;

constexpr int kWidgetCount = 1000, kColumns = 40;

namespace {
/// A panel with 1,000 sprites of one atlas, and a texture above them, which has a draw call of its own.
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

    /// Measures whole frames without the driver's drawing. `change` gets 0 and 1 in turn.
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

// Should take as long as PanelAtRest, since the sprites' draw call doesn't change.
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

// Refills every widget.
static void PanelFading(benchmark::State& state) {
    Crowd crowd;
    crowd.Measure(state, [&](float phase) { crowd.world.panel->SetAlpha(1 - phase / 2); });
}
BENCHMARK(PanelFading)->Unit(benchmark::kMicrosecond);

// Culls every widget again; a row or two enter and leave the clip region.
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
