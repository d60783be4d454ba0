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
    s_Present({times.fixedBehaviours, times.fixedPhysics, times.behaviours, times.delayedCalls, times.skinnedMeshes,
               times.animation, times.rendering, stats.renderLoopTicks, stats.cameraTicks, times.fixedSteps,
               stats.drawTicks, stats.drawCalls, stats.triangles, stats.vertices, stats.batchingTicks,
               stats.batchedDrawCalls, stats.batchedTriangles, stats.batchedVertices});
}
