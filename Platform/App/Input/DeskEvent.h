#pragma once
#include "Platform/App/Geometry.h"
#include <string>

namespace App {
/// What a desk has beyond fingers: keys that type, an input method, a pointer that hovers, and a wheel.
struct DeskEvent {
    enum Kind { KeyDown, KeyUp, Composition, PointerMoved, Wheel };
    Kind kind;

    std::string key = {}; // as in "left shift"; empty for text that no key of ours stands for
    /// UTF-8. Of a KeyDown, which comes again while the key is held: what it types. Of a Composition: all that the
    /// input method has not handed over yet.
    std::string text = {};
    bool shift = false, control = false, alt = false, command = false, capsLock = false;

    Point location = {}; // of the pointer, in the window
    Point steps = {};    // of the wheel: to the right, and away from the user
};

/// What scripts are told that there is. A phone has these.
struct InputDevices {
    bool mouse = false;
    bool touchScreen = true;
    bool screenKeyboard = true;
};
} // namespace App
