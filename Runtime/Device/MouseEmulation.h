#pragma once

// Games made for a mouse can be played with fingers: one finger is the left button, a second one the right, a third one
// the middle, and the pointer is where they are on average.

void EmulateMouseFromTouches(); // once this frame's touches are published
void ResetMouseEmulation();
