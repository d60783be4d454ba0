#include "ScriptApi/Resources/Resources.h"
#include "ScriptApi/UI/Layout/GridLayoutGroup.h"
#include "ScriptApi/UI/Text/Text.h"
#include "Tests/Support/CanvasWorld.h"
#include "Tests/Support/GLTesting.h"
#include <benchmark/benchmark.h>

namespace UlmarEngine::UI {

static constexpr int kImageCount = 1000;

static List<Ref<Image>> AddImages(CanvasWorld& world, const Ref<Component>& parent) {
    List<Ref<Image>> images;
    for (int i = 0; i < kImageCount; ++i)
        images.Add(world.AddImage({float(i % 40 * 10), float(i / 40 * 10), 8, 8}, Color::red(), parent));
    world.RunFrames(2);
    return images;
}

/// Measures whole frames without the driver's work. `change` is called before each.
static void RunFrames(benchmark::State& state, CanvasWorld& world, const std::function<void(int frame)>& change) {
    {
        GLCallCounter calls;
        world.RunFrames();
        state.counters["drawCalls"] = calls.Count("DrawElements");
    }
    const int builds = CountBatchBuilds(world.canvas);
    WithoutGLWork withoutDriver;
    int frame = 0;
    for (auto _ : state) {
        change(++frame);
        world.RunFrames();
    }
    state.counters["rootRebatches"] = {double(CountBatchBuilds(world.canvas) - builds),
                                       benchmark::Counter::kAvgIterations};
}

// Baseline for UnchangedImages and OneChangingImage.
static void EmptyCanvas(benchmark::State& state) {
    CanvasWorld world;
    RunFrames(state, world, [](int) {});
}
BENCHMARK(EmptyCanvas)->Unit(benchmark::kMicrosecond);

// Target: one draw call and no rebuilt batches.
static void UnchangedImages(benchmark::State& state) {
    CanvasWorld world;
    AddImages(world, nullptr);
    RunFrames(state, world, [](int) {});
}
BENCHMARK(UnchangedImages)->Unit(benchmark::kMicrosecond);

// One more image changes every frame: on the same canvas, or on a nested one, which leaves the root's batches alone.
static void OneChangingImage(benchmark::State& state) {
    CanvasWorld world;
    AddImages(world, nullptr);
    const Ref<Canvas> parent = state.range(0) ? world.Add<Canvas>({0, 280, 20, 20}) : world.canvas;
    const Ref<Image> image = world.AddImage({0, 0, 8, 8}, Color::red(), parent);
    RunFrames(state, world, [&](int frame) { image->SetColor({float(frame % 2), 0, 0}); });
}
BENCHMARK(OneChangingImage)->ArgName("nested")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

// One text changes every frame, next to 0 or 100 static ones. The case without others is the baseline.
static void OneChangingText(benchmark::State& state) {
    CanvasWorld world;
    auto addText = [&](const Rect& rect, const Ref<Component>& parent) {
        const Ref<Text> text = world.Add<Text>(rect, parent);
        text->SetFont(Resources::GetBuiltinResource<Font>("Arial.ttf"));
        text->SetText("0123456789");
        return text;
    };
    for (int i = 0; i < state.range(0); ++i) addText({float(i % 4 * 100), float(i / 4 * 10), 100, 20}, nullptr);
    const Ref<Text> counter = addText({0, 0, 100, 20}, world.Add<Canvas>({0, 280, 100, 20}));
    world.RunFrames(2);
    const String values[] = {"1234", "5678"};
    RunFrames(state, world, [&](int frame) { counter->SetText(values[frame % 2]); });
}
BENCHMARK(OneChangingText)->ArgName("others")->Arg(0)->Arg(100)->Unit(benchmark::kMicrosecond);

// All images move with their parent, as in a list that is scrolled.
static void MovingImages(benchmark::State& state) {
    CanvasWorld world;
    const Ref<RectTransform> content = world.AddRect({0, 0, 400, 300});
    AddImages(world, content);
    RunFrames(state, world, [&](int frame) { content->SetAnchoredPosition({200, float(frame % 100)}); });
}
BENCHMARK(MovingImages)->Unit(benchmark::kMicrosecond);

// A grid resizes all its cells, which takes a layout, new vertices and new batches for every image.
static void ResizingGrid(benchmark::State& state) {
    CanvasWorld world;
    const auto grid = world.Add<GridLayoutGroup>({0, 0, 400, 300});
    grid->SetSpacing({1, 1});
    AddImages(world, grid);
    RunFrames(state, world, [&](int frame) { grid->SetCellSize({float(8 + frame % 2), 8}); });
}
BENCHMARK(ResizingGrid)->Unit(benchmark::kMicrosecond);

} // namespace UlmarEngine::UI
