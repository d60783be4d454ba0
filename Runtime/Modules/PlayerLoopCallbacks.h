#pragma once
#include <cstdint>

struct RenderSurfaceBase;

/// What the player calls in areas that the engine may lack, in the order of a frame. An area puts its functions here
/// when it registers; what nobody fills does nothing. The player empties the table when the engine starts and ends.
struct PlayerLoopCallbacks {
    using Callback = void (*)();
    static void Nothing() {}

    // Early in the frame
    Callback updateProceduralTextures = Nothing;
    Callback updateChangedRenderers = Nothing;
    void (*collectRenderTextures)(int unusedFrames) = [](int) {}; // frees temporary ones; 0: all that are in no use
    Callback freeUnusedGUIObjects = Nothing;
    Callback resetCanvases = Nothing;

    // Physics, where several fixed steps may fall into a frame, or none
    Callback updatePhysicsAtStandstill = Nothing; // instead, while the time scale is 0
    Callback prepareFirstFixedStep = Nothing;
    Callback beginFixedAnimators = Nothing; // those that animate with physics
    Callback sendAnimationEvents = Nothing; // here, and after Update
    Callback stepPhysics = Nothing;
    Callback stepPhysics2D = Nothing;
    Callback finishFixedAnimators = Nothing;
    Callback interpolateRigidbodies = Nothing; // after the last step
    Callback moveBodiesOfPhysics2D = Nothing;

    // Around Update and LateUpdate
    bool (*processGUIEvents)() = [] { return false; }; // whether the GUI used the mouse
    Callback updateNavigation = Nothing;
    Callback beginAnimators = Nothing;
    Callback finishAnimators = Nothing;
    Callback beginParticles = Nothing;
    Callback updateParticleEmitters = Nothing; // the old ones
    Callback updateCloth = Nothing;
    Callback finishParticles = Nothing;
    Callback updateMovedRenderers = Nothing;
    Callback updateSkinnedMeshes = Nothing;
    Callback updateManagedObjects = Nothing; // what else wants a call each frame

    // Rendering
    Callback updateCameraCanvases = Nothing;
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
    Callback deliverGameCenterCallback = Nothing; // one a frame

    // Between levels, and at the end
    Callback emptyTextMeshCache = Nothing;

    /// A display was taken away: cameras that draw there draw on the screen again.
    void (*stopDrawingInto)(RenderSurfaceBase* color, RenderSurfaceBase* depth) = [](auto*, auto*) {};
};
extern constinit PlayerLoopCallbacks gPlayerLoopCallbacks;

/// Of the player's frames, for whoever needs to know whether something was used in this one.
extern constinit uint32_t gPlayerFrameCounter;
