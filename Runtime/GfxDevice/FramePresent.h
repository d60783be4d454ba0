#pragma once
#include <cstdint>

// How a frame that was drawn reaches the screen: the device hands it to the application's shell, which knows the
// screen.

/// Where the player's time went in a frame, in ticks. The player writes it, and clears it after each present.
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

/// For GfxDevice::PresentFrameWithParams. It reaches the real device as it is; none of ours reads it.
struct PresentParameters {
    uint64_t opaque[5] = {};
};

/// The shell's, called on the main thread; null for none.
using PresentCallback = void (*)(const UlmarFrameStats& stats);
void SetPresentCallback(PresentCallback present, bool wantsDrawTicks = false);
/// Without this drawTicks stays 0. Two looks at the clock cost more than a short draw call. For whichever thread draws.
bool AreDrawCallsTimed();

void HandFrameToShell();
/// The same for a real device. Behind a client it does nothing: the client has handed the frame over.
void EnginePresentFrame();

/// This platform has one display to draw for.
struct DisplayRenderBuffers;
constexpr bool CanActivateSecondDisplay() { return false; }
constexpr DisplayRenderBuffers* GetSecondDisplayBuffers() { return nullptr; }
