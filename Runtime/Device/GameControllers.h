#pragma once

/// Passes the game controllers to the input manager as joysticks, in the order in which they were connected. The pause
/// button is button 0, held for one frame. Call it once before each frame.
void PollGameControllers();
