#pragma once

/// Runs one frame of the game, from the passing of time to the picture on the screen. What scripts can rely on is the
/// order: input comes before Update, physics too, animation before LateUpdate, and all of it before the picture.
/// False when the frame was skipped because the graphics device is lost.
bool PlayerLoop();

/// The rendering half alone.
enum class PresentMode { Later, Now };
void PlayerRenderFrame(PresentMode present);

struct PlayerFrameState {
    bool isInLoop = false;
    bool awaitsPresent = false; // a frame was drawn and is not on the screen yet
    bool hasPresented = false;  // since the start, or since the resolution changed
};
const PlayerFrameState& GetPlayerFrameState();
void ResetPlayerFrameState();

/// Delayed calls are due by the time of the frame, or by that of a fixed step. For whoever changes either.
void UpdateTimeOfDelayedCalls();
