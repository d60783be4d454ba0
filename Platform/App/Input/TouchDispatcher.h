#pragma once
#include "Platform/App/Input/Touch.h"
#include "Platform/App/Screen.h"
#include <cstdint>

namespace App {
/// A change of one finger. The machine chooses its number, and may use it again once the finger was lifted.
struct FingerSample {
    int64_t finger;
    TouchPhase phase;
    Point location; // on the screen
    int taps = 0;   // 0 leaves it to the dispatcher to count them
};

/// Finds the views that the fingers touch, and calls their TouchesChanged.
void DispatchFingers(const Screen& screen, std::span<const FingerSample> samples);
void ForgetTouches();
void ForgetTouchesOf(const View& view); // for a view that is destroyed
} // namespace App
