#pragma once

namespace App {
struct DeskEvent;
}

/// Passes typing and the wheel to the input manager and to the GUI's event queue. Call it between two frames.
void ReceiveDeskEvent(const App::DeskEvent& event);
