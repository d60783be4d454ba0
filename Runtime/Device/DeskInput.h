#pragma once

namespace App {
struct DeskEvent;
}

/// Between two frames: hands typing and the wheel to the input manager and to the GUI's event queue.
void ReceiveDeskEvent(const App::DeskEvent& event);
