/*
 * Measures how much faster the skinning pass of a crowd runs with a job scheduler than without
 * one. The scene is built once, then passes are timed on the calling thread, and after that the
 * scheduler is created and the benchmark loop times the same pass again. The fastest pass of each
 * kind gives the speed-up.
 */
#include "Benchmarks/Objects/Ratio.h"
#include "Runtime/Camera/RegisterCameras.h"
#include "Runtime/MeshRenderers/RegisterMeshRenderers.h"
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Meshes/RegisterMeshes.h"
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/Threads/JobScheduler.h"
#include "Tests/Support/TestGfxDevice.h"
#include "Tests/Support/TestMeshes.h"

// The whole skinning pass of 200 characters, each of 3,000 vertices on 30 bones of its own, on all cores against one.
// The aim is a speed-up of 5 or more on 8 cores.
static void SkinCrowd(benchmark::State& state) {
    constexpr int kCharacters = 200, kBones = 30;
    TestGfxDevice device;
    device.isRecording = false;
    EngineForBenchmark engine(
        {RegisterObjects, RegisterSettings, RegisterMeshes, RegisterCameras, RegisterMeshRenderers});
    PlayerLoadGlobalManagers("");
    Mesh& mesh = MakeGridMesh(kBones, 100);
    AddTangentsColorsAndUv1(mesh);
    AddSkin(mesh, kBones);
    for (int i = 0; i < kCharacters; ++i) {
        std::vector<PPtr<Transform>> bones;
        for (int bone = 0; bone < kBones; ++bone) bones.push_back(GameObject::Create("Bone")->GetTransform());
        auto& renderer = *GameObject::Create("Character")->AddComponent<SkinnedMeshRenderer>();
        // All characters share the mesh, but the bones are their own: 200 * 30 = 6,000 transforms.
        renderer.SetMesh(&mesh);
        renderer.SetBones(bones);
        renderer.SetQuality(4);
        // Nothing is rendered here that could find the character visible, so this is called by
        // hand.
        renderer.OnBecameVisible();
    }

    auto timePass = [] {
        const auto start = std::chrono::steady_clock::now();
        SkinnedMeshRenderer::UpdateAllSkinnedMeshes(SkinnedMeshRenderer::Stage::BeforeRendering);
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    double bestOnOne = 1e9, bestOnAll = 1e9;
    for (int i = 0; i < 20; ++i) bestOnOne = std::min(bestOnOne, timePass()); // no scheduler: all on this thread
    CreateJobScheduler();
    for (auto _ : state) bestOnAll = std::min(bestOnAll, timePass());
    // Adds the calling thread to the workers: 7 workers count as 8 cores.
    state.counters["cores"] = GetJobScheduler()->GetWorkerCount() + 1;
    state.counters["speed-up"] = bestOnOne / bestOnAll;
    state.counters["ms on one"] = bestOnOne * 1000;
    // The library may call this function several times, and the passes on one thread need the
    // scheduler gone at each start.
    DestroyJobScheduler();
}
// Real time, because the CPU time of this thread would leave out the workers' share.
BENCHMARK(SkinCrowd)->UseRealTime()->Unit(benchmark::kMillisecond);
