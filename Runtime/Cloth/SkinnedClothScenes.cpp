#include "Runtime/Cloth/SkinnedClothScenes.h"
#include "Runtime/Cloth/SkinnedCloth.h"
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Modules/FilledSlots.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Physics/KitConversion.h"
#include "Runtime/Physics/PhysicsModule.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/System/SystemQueries.h"
#include "Runtime/Threads/JobBatch.h"
#include <cassert>
#include <optional>
#include <utility>

static constexpr int kScenesPerProcessor = 4;
static constexpr int kMaxScenes = 32;
static constexpr float kDeltaSmoothing = 0.01f; // the weight of the newest frame
static constexpr float kMinDelta = 1e-5f;       // s: shorter frames, at tiny time scales, count as a pause

namespace {
struct SkinnedClothStep {
    Vector<SkinnedClothScene, MemLabel::Physics> scenes; // never resized: cloths point at them
    SkinnedMeshRenderer::Renderers skinned;
    // Read by the jobs, and constant while they run.
    float smoothedDelta = 0; // length of a frame in seconds, averaged over the frames in which cloth moves
    float fixedDelta = 0;
    Vector3f gravity;
};
} // namespace

static std::optional<SkinnedClothStep> s_Step;

int GetSkinnedClothSceneLimit(int processorCount) {
    return processorCount < 2 ? 1 : std::min(kScenesPerProcessor * processorCount, kMaxScenes);
}

bool DoesSkinnedClothMove() { return GetTimeManager().GetDeltaTime() > kMinDelta; }

static size_t CountParticles(const SkinnedClothScene& scene) {
    size_t count = 0;
    for (const Ulmar::SkinnedCloth* cloth : scene.cloths) count += cloth->GetKitCloth()->GetNumberOfParticles();
    return count;
}

SkinnedClothScene& ChooseSkinnedClothScene() {
    assert(s_Step && GetPhysicsSDK());
    SkinnedClothScene& scene = *std::ranges::min_element(s_Step->scenes, {}, CountParticles);
    if (!scene.kitScene) scene.kitScene = CreateSideScene();
    return scene;
}

static void* SimulateSkinnedClothScene(void* data) {
    SkinnedClothScene& scene = *static_cast<SkinnedClothScene*>(data);
    if (DoesSkinnedClothMove()) {
        // Accelerations are scaled so that each frame adds the velocity of one fixed step, whatever its length.
        const float scale = s_Step->fixedDelta / s_Step->smoothedDelta;
        scene.kitScene->SetGravity(ToKit(s_Step->gravity * scale));
        for (Ulmar::SkinnedCloth* cloth : scene.cloths) cloth->ApplyAcceleration(scale);
        scene.kitScene->Simulate(s_Step->smoothedDelta);
    }
    for (Ulmar::SkinnedCloth* cloth : scene.cloths) cloth->WriteSimulatedVertices();
    return nullptr;
}

static JobBatch BeginSkinnedClothStep(SkinnedClothStep& step) {
    step.fixedDelta = GetTimeManager().GetFixedDeltaTime();
    step.gravity = FromKit(GetPhysicsScene()->GetGravity());
    SkinnedMeshRenderer::UpdateAllSkinnedMeshes(SkinnedMeshRenderer::Stage::BeforeCloth, &step.skinned);
    JobBatch jobs(int(step.scenes.size()));
    for (SkinnedClothScene& scene : step.scenes)
        if (scene.cloths.empty())
            ReleaseSideScene(std::exchange(scene.kitScene, nullptr));
        else
            jobs.Run(SimulateSkinnedClothScene, &scene);
    return jobs;
}

static void EndSkinnedClothStep(SkinnedClothStep& step, JobBatch jobs) {
    jobs.Wait();
    SkinnedMeshRenderer::UploadCPUSkinnedVertices(step.skinned);
    step.skinned.clear();
}

static void UpdateSkinnedCloth() {
    SkinnedClothStep& step = *s_Step;
    if (DoesSkinnedClothMove()) { // a pause would lower the average, and slow the cloth down afterwards
        const float delta = GetTimeManager().GetDeltaTime();
        step.smoothedDelta = step.smoothedDelta == 0 ? delta : std::lerp(step.smoothedDelta, delta, kDeltaSmoothing);
    }
    if (std::ranges::none_of(step.scenes, [](const SkinnedClothScene& scene) { return scene.kitScene != nullptr; }))
        return;
    EndSkinnedClothStep(step, BeginSkinnedClothStep(step));
}

static FilledSlots s_Slots;

void InitializeSkinnedClothScenes() {
    s_Step = SkinnedClothStep();
    s_Step->scenes.resize(size_t(GetSkinnedClothSceneLimit(GetProcessorCount())));
    s_Slots.Fill(gPlayerLoopCallbacks.updateCloth, UpdateSkinnedCloth);
    s_Slots.Fill(gSetSkinnedClothBuffers,
                 [](Ulmar::SkinnedCloth& cloth, void* positions, void* normals, void* tangents, size_t stride) {
                     cloth.SetSkinnedBuffers(positions, normals, tangents, stride);
                 });
}

void CleanupSkinnedClothScenes() {
    s_Slots.Clear();
    s_Step.reset();
}
