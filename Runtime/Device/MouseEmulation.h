#pragma once
#include "Runtime/IMGUI/GUIEvent.h"

// Games made for a mouse can be played with fingers: one finger is the left button, a second one the right, a third one
// the middle, and the pointer is where they are on average.

void EmulateMouseFromTouches(); // call after the frame's touches were published
void ResetMouseEmulation();

// A real mouse, with no finger down; in pixels from the lower left.
void HoverMouseAt(Vector2f position);
void MoveMouse(Vector2f position, Vector2f movement); // where the movement isn't the way from the last position

Vector2f GetGUIPointerPosition(); // in pixels from the upper left
bool IsPointerOnScreen();         // fingers that were lifted, or taken over by the system, point at nothing
