#pragma once
#include <cstdint>

struct RenderSurfaceBase;

/// Functions of optional areas that the player calls, in the order of a frame. An area fills in its functions when it
/// registers; all others do nothing. The player empties the table when the engine starts and ends.
struct PlayerLoopCallbacks {
    using Callback = void (*)();
    static void Nothing() {}

    // Early in the frame
    Callback updateProceduralTextures = Nothing;
    Callback updateChangedRenderers = Nothing;
    void (*collectRenderTextures)(int unusedFrames) = [](int) {}; // frees temporary ones unused for so many frames
    Callback freeUnusedGUIObjects = Nothing;
    Callback resetCanvases = Nothing;

    // Physics, with any number of fixed steps in a frame
    Callback updatePhysicsAtStandstill = Nothing; // while the time scale is 0 and no fixed step runs
    Callback prepareFirstFixedStep = Nothing;
    Callback beginFixedAnimators = Nothing; // animators that update with physics
    Callback sendAnimationEvents = Nothing; // in each fixed step, and after Update
    Callback stepPhysics = Nothing;
    Callback stepPhysics2D = Nothing;
    Callback finishFixedAnimators = Nothing;
    Callback interpolateBodies = Nothing; // after the last step
    Callback interpolateBodies2D = Nothing;

    // Around Update and LateUpdate
    bool (*processGUIEvents)() = [] { return false; }; // returns whether the GUI used the mouse
    Callback updateNavigation = Nothing;
    Callback beginAnimators = Nothing;
    Callback finishAnimators = Nothing;
    Callback beginParticles = Nothing;
    Callback updateParticleEmitters = Nothing; // legacy particles
    Callback updateCloth = Nothing;
    Callback finishParticles = Nothing;
    Callback updateMovedRenderers = Nothing;
    Callback updateSkinnedMeshes = Nothing;
    Callback updateManagedObjects = Nothing; // other objects that are updated every frame

    // Rendering
    Callback updateCameraCanvases = Nothing; // moves them in front of their cameras
    Callback sendWillRenderCanvases = Nothing;
    Callback prepareWorldCanvases = Nothing;
    Callback prepareCameraCanvases = Nothing;
    Callback renderOffscreenCameras = Nothing;
    Callback renderOnscreenCameras = Nothing;
    Callback renderOverlayCanvases = Nothing;
    Callback repaintGUI = Nothing;
    Callback releaseIntermediateRenderers = Nothing;

    // Late in the frame
    Callback dropConsumedGUIEvents = Nothing;
    Callback releaseQueuedShaders = Nothing;
    Callback deliverGameCenterCallback = Nothing; // at most one a frame

    // Between levels, and at the end
    Callback emptyTextMeshCache = Nothing;

    /// Called when a display is disconnected: cameras that draw there draw on the screen again.
    void (*stopDrawingInto)(RenderSurfaceBase* color, RenderSurfaceBase* depth) = [](auto*, auto*) {};
};
extern constinit PlayerLoopCallbacks gPlayerLoopCallbacks;

/// Counts the player's frames. Areas compare it to tell whether something was used in the current frame.
extern constinit uint32_t gPlayerFrameCounter;
