#pragma once
#include "Runtime/IMGUI/GUIEvent.h"

// Games made for a mouse can be played with fingers: one finger is the left button, a second one the right, a third one
// the middle, and the pointer is where they are on average.

void EmulateMouseFromTouches(); // once this frame's touches are published
void ResetMouseEmulation();

void HoverMouseAt(Vector2f position); // a real one, with no button held; in pixels from the lower left
Vector2f GetGUIPointerPosition();     // from the upper left
