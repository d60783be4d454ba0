#pragma once

/// Game controllers are the input manager's joysticks, in the order in which they came. The pause button is button 0,
/// held for a frame. Once before each frame.
void PollGameControllers();
