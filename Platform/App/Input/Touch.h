#pragma once
#include "Platform/App/Geometry.h"
#include <span>

namespace App {
class View;

enum class TouchPhase : int { Began, Moved, Stationary, Ended, Cancelled };

/// A finger, the same object from its first contact until it is lifted.
struct Touch {
    View* view = nullptr; // where it began: that view gets all its events. Null once the view is destroyed
    TouchPhase phase = TouchPhase::Began;
    Point location, previousLocation; // in the window
    int tapCount = 1;                 // 2 for the second of two quick taps, and so on
    double timestamp = 0;             // GetTime() of its last change

    Point GetLocation(const View& in) const;
    Point GetPreviousLocation(const View& in) const;
};

/// The touches that changed, and all on the screen, including those that have just ended.
struct TouchEvent {
    std::span<Touch*const> touches, all;
};
} // namespace App
