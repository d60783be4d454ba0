#pragma once
#include "Platform/App/Input/Touch.h"
#include "Platform/App/Screen.h"
#include <cstdint>

namespace App {
/// A finger as a machine sees it. The number is the machine's own; it may come again once the finger was lifted.
struct FingerSample {
    int64_t finger;
    TouchPhase phase;
    Point location; // on the screen
    int taps = 0;   // 0: count them
};

/// Finds the views that fingers touch, and tells them.
void DispatchFingers(const Screen& screen, std::span<const FingerSample> samples);
void ForgetTouches();
void ForgetTouchesOf(const View& view); // which goes away
} // namespace App
