#include "Runtime/GfxDevice/FramePresent.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include <atomic>

PlayerFrameTimes gPlayerFrameTimes;
static PresentCallback s_Present;
static std::atomic<bool> s_WantsDrawTicks = false;

void SetPresentCallback(PresentCallback present, bool wantsDrawTicks) {
    s_Present = present;
    s_WantsDrawTicks = wantsDrawTicks;
}

bool AreDrawCallsTimed() { return s_WantsDrawTicks.load(std::memory_order_relaxed); }

void EnginePresentFrame() {
    if (GetGfxDeviceCreationFlags() == kNoClient) HandFrameToShell();
}

void HandFrameToShell() {
    if (!s_Present) return;
    const PlayerFrameTimes& times = gPlayerFrameTimes;
    const GfxDeviceStats& stats = GetGfxDevice().GetLiveStats();
    s_Present({
        .fixedBehaviours = times.fixedBehaviours,
        .fixedPhysics = times.fixedPhysics,
        .behaviours = times.behaviours,
        .delayedCalls = times.delayedCalls,
        .skinnedMeshes = times.skinnedMeshes,
        .animation = times.animation,
        .rendering = times.rendering,
        .renderLoops = stats.renderLoopTicks,
        .cameras = stats.cameraTicks,
        .fixedSteps = times.fixedSteps,
        .drawTicks = stats.drawTicks,
        .drawCalls = stats.drawCalls,
        .triangles = stats.triangles,
        .vertices = stats.vertices,
        .batchingTicks = stats.batchingTicks,
        .batchedDrawCalls = stats.batchedDrawCalls,
        .batchedTriangles = stats.batchedTriangles,
        .batchedVertices = stats.batchedVertices,
    });
}
