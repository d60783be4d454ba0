#pragma once
#include "Platform/App/Geometry.h"
#include <functional>
#include <memory>
#include <vector>

namespace App {
struct GameController {
    bool extended = true;             // has sticks and triggers
    Point leftStick, rightStick, pad; // -1 to 1, y up
    bool padUp = false, padRight = false, padDown = false, padLeft = false;
    bool a = false, b = false, x = false, y = false;
    bool leftShoulder = false, rightShoulder = false, leftTrigger = false, rightTrigger = false;
    std::function<void()> onPause; // called when the pause button is pressed
    double readTime = 0;           // when the game last read the above, which it does once a frame
};

/// The connected controllers, in the order in which they were connected.
const std::vector<std::unique_ptr<GameController>>& GetGameControllers();
} // namespace App
