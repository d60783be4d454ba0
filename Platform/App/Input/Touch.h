#pragma once
#include "Platform/App/Geometry.h"
#include <span>

namespace App {
class View;

enum class TouchPhase : int { Began, Moved, Stationary, Ended, Cancelled };

/// A finger, the same object from its first contact until it is lifted.
struct Touch {
    View* view = nullptr; // the one that it began in, which hears all of it
    TouchPhase phase = TouchPhase::Began;
    Point location, previousLocation; // in the window
    int tapCount = 1;                 // 2 for the second of two quick taps, and so on
    double timestamp = 0;             // GetTime() of its last change

    Point GetLocation(const View& in) const;
    Point GetPreviousLocation(const View& in) const;
};

/// Fingers that changed, and all that are on the screen (those lifted just now are still among them).
struct TouchEvent {
    std::span<Touch*const> touches, all;
};
} // namespace App
