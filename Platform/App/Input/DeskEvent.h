#pragma once
#include "Platform/App/Geometry.h"
#include <string>

namespace App {
/// Desktop input beyond touches: typed keys, an input method's composition, a hovering pointer, and the wheel.
struct DeskEvent {
    enum Kind { KeyDown, KeyUp, Composition, PointerMoved, PointerPlaced, Wheel };
    Kind kind;

    std::string key = {}; // such as "left shift"; empty for text without a known key
    /// UTF-8. For KeyDown, which repeats while the key is held, the text that it types. For Composition, all the text
    /// that the input method hasn't committed yet.
    std::string text = {};
    bool shift = false, control = false, alt = false, command = false, capsLock = false;

    Point location = {}; // the pointer's place in the window
    Point movement = {}; // for PointerPlaced, where it doesn't follow from the places
    Point steps = {};    // the wheel's steps to the right, and away from the user
};

/// The input devices that scripts find. The defaults are a phone's.
struct InputDevices {
    bool mouse = false;
    bool touchScreen = true;
    bool screenKeyboard = true;
};
} // namespace App
