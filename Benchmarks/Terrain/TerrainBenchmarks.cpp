#include "Runtime/Camera/Camera.h"
#include "Runtime/Meshes/Mesh.h"
#include "Tests/Support/TerrainWorld.h"
#include <benchmark/benchmark.h>

/// The same land, 2 km wide, at any resolution: each octave is half as long and half as high.
static TerrainPlan PlanMountains(int levels) {
    TerrainPlan plan = TerrainWorld::PlanHills(levels);
    plan.size = {2048, 400, 2048};
    plan.height = [](float x, float z) {
        float height = 200;
        for (float length = 256; length >= 1; length /= 2)
            height += 0.2f * length * std::sin(x / length + length) * std::cos(z / length);
        return height;
    };
    return plan;
}

// The aim: 2049 samples a side (7 levels) cost at most 3 times what 513 (5 levels) do.
static void ChoosePatches(benchmark::State& state) {
    TerrainWorld world;
    TerrainData& data = world.MakeData(PlanMountains(int(state.range())));
    world.MoveCamera({700, data.GetHeightmap().InterpolatedHeightAt(700.f / 2048, 900.f / 2048) + 10, 900});
    HeightmapRenderer ground(data, {}, -1);
    for (auto _ : state) {
        ground.SelectLOD(*world.camera, 0, 5, 1000);
        ground.Stitch();
    }
    state.counters["patches"] =
        double(std::ranges::count(ground.GetPatches(), HeightmapRenderer::kDrawn, &HeightmapRenderer::Patch::state));
}
BENCHMARK(ChoosePatches)->Arg(5)->Arg(7);

// A whole frame of a still camera. The argument is the number of trees; those within 10 m are meshes.
static void DrawStillWoods(benchmark::State& state) {
    TerrainWorld world;
    world.device.isRecording = false;
    world.AddTerrain(world.MakeData(world.PlanWoods(int(state.range())))).settings.treeBillboardDistance = 5;
    world.Draw();
    for (auto _ : state) world.Draw();
}
BENCHMARK(DrawStillWoods)->Arg(2000)->Arg(20000);

static void BuildGrassPatch(benchmark::State& state) {
    constexpr int kTufts = 4096;
    TerrainWorld world;
    DetailDatabase& details = world.MakeData(world.PlanMeadow(kTufts / 1024.f)).GetDetailDatabase();
    details.UpdateIfDirty();
    for (auto _ : state) {
        DeleteSingleObject(details.BuildPatchMesh(1, 1, kDetailBillboard, 1));
        FreeDestroyedObjects();
    }
    state.SetItemsProcessed(state.iterations() * kTufts);
}
BENCHMARK(BuildGrassPatch);
