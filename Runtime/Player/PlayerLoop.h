#pragma once

/// Runs one frame of the game, from the passing of time to the picture on the screen. Scripts rely on its order: input
/// and physics before Update, animation before LateUpdate, and all of it before the picture. Returns false if it
/// skipped the frame because the graphics device is lost.
bool PlayerLoop();

/// Draws the frame's picture without updating the game.
enum class PresentMode { Later, Now };
void PlayerRenderFrame(PresentMode present);

struct PlayerFrameState {
    bool isInLoop = false;
    bool awaitsPresent = false; // a frame was drawn and is not on the screen yet
    bool hasPresented = false;  // since the start, or since the resolution changed
};
const PlayerFrameState& GetPlayerFrameState();
void ResetPlayerFrameState();

/// Passes the time of the frame, or of the fixed step, on to the delayed calls. Call it whenever that time changes.
void UpdateTimeOfDelayedCalls();
