#pragma once
#include <cstdint>

// A finished frame goes from the device to the application's shell, which puts it on the screen.

/// How long the parts of a frame took, in ticks. The player fills it, and clears it after each present.
struct PlayerFrameTimes {
    uint64_t fixedBehaviours = 0, fixedPhysics = 0, behaviours = 0, delayedCalls = 0, skinnedMeshes = 0;
    uint64_t animation = 0, rendering = 0;
    uint32_t fixedSteps = 0;
};
extern PlayerFrameTimes gPlayerFrameTimes;

struct UlmarFrameStats {
    uint64_t fixedBehaviours, fixedPhysics, behaviours, delayedCalls, skinnedMeshes, animation, rendering;
    uint64_t renderLoops, cameras;
    uint64_t fixedSteps;

    uint64_t drawTicks;
    int32_t drawCalls, triangles, vertices;
    uint64_t batchingTicks;
    int32_t batchedDrawCalls, batchedTriangles, batchedVertices;
};

/// For GfxDevice::PresentFrameWithParams, which passes it on unchanged. No device reads it.
struct PresentParameters {
    uint64_t opaque[5] = {};
};

/// The shell's function that presents a frame, called on the main thread. Null removes it. Draw calls are timed only if
/// it wants them to be, since reading the clock twice costs more than a short draw call; otherwise drawTicks stays 0.
using PresentCallback = void (*)(const UlmarFrameStats& stats);
void SetPresentCallback(PresentCallback present, bool wantsDrawTicks = false);
bool AreDrawCallsTimed(); // for any thread

void HandFrameToShell();
/// HandFrameToShell for real devices. Does nothing behind a client, which hands the frame over itself.
void EnginePresentFrame();

/// There is never a second display to draw for.
struct DisplayRenderBuffers;
constexpr bool CanActivateSecondDisplay() { return false; }
constexpr DisplayRenderBuffers* GetSecondDisplayBuffers() { return nullptr; }
