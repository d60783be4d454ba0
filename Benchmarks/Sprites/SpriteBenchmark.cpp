/*
 * Measures two costs of sprites: drawing a crowd of them and building the mesh of one. The drawing
 * benchmark first counts the draw calls of a single frame with the driver at work, then times
 * frames without it, so that the time is the engine's own.
 */
#include "Runtime/Objects/ObjectDestruction.h"
#include "Tests/Support/FlatScene.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/TestSprites.h"
#include <benchmark/benchmark.h>

static constexpr int kSpriteCount = 1000;

static void MakeCrowd(const Script::Ref<UlmarEngine::Transform>& scene) {
    AddPixelCamera(scene, 64, 64);
    Sprite* quad = &MakeSprite(MakeMaskTexture(2, 2, [](int, int) { return true; }));
    // Fills rows of 50, one unit apart: sprite 123 stands at (23, 2), and 1,000 sprites make 20
    // rows.
    for (int i = 0; i < kSpriteCount; ++i)
        AddComponent(Place(scene, "Sprite", {float(i % 50), float(i / 50), 0}), "SpriteRenderer", {{"m_Sprite", quad}});
}

// A whole frame of 1,000 quad sprites of one texture. The aim is three draw calls.
static void DrawQuadSprites(benchmark::State& state) {
    PackedGame game({{"Crowd", MakeCrowd}});
    // Lets the work of the first frames pass before anything is counted.
    game.RunFrames(2);
    {
        // The block ends the counter before the driver is switched off below.
        GLCallCounter calls;
        game.RunFrames();
        state.counters["drawCalls"] = calls.Count("DrawElements");
    }
    WithoutGLWork withoutDriver;
    for (auto _ : state) game.RunFrames();
    state.SetItemsProcessed(state.iterations() * kSpriteCount);
}
BENCHMARK(DrawQuadSprites)->Unit(benchmark::kMicrosecond);

// Creates a tight sprite from a 512 x 512 star.
static void MakeTightMesh(benchmark::State& state) {
    PackedGame game({{"Empty", [](auto&) {}}});
    // The radius swings between 130 and 250 pixels around the centre at 256, so the seven points
    // stay inside the texture.
    Texture2D& star = MakeMaskTexture(512, 512, [](int x, int y) {
        return std::hypot(x - 256, y - 256) < 190 + 60 * std::sin(7 * std::atan2(y - 256, x - 256));
    });
    for (auto _ : state) {
        Sprite& sprite = MakeSprite(star);
        state.counters["vertices"] = double(sprite.GetRenderData().vertices.size());
        // Deleting is part of the measured time, and keeps sprites from piling up over the rounds.
        DeleteSingleObject(&sprite);
        FreeDestroyedObjects();
    }
}
BENCHMARK(MakeTightMesh)->Unit(benchmark::kMicrosecond);
