#pragma once
#include "Runtime/Math/Vector2.h"

namespace App {
struct DeskEvent;
}

/// Passes typing and the wheel to the input manager and to the GUI's event queue. Call it between two frames.
void ReceiveDeskEvent(const App::DeskEvent& event);

/// Tells the input method where the game shows what is being composed: pixels from the screen's upper left.
void PlaceComposition(Vector2f cursor);
