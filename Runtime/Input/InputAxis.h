#pragma once
#include "Runtime/Transfer/StoredForms.h"
#include <string>

class InputManager;

enum class AxisKind : int { Buttons, MouseDelta, Joystick };

/// A named direction or button of the game, and the keys, mouse or joystick that drive it.
struct InputAxis {
    static constexpr const char* kTypeName = "InputAxis";
    std::string name; // several axes may share one
    std::string descriptiveName = "", descriptiveNegativeName = "";
    int positiveButton = 0, negativeButton = 0; // key codes
    int altPositiveButton = 0, altNegativeButton = 0;
    int joyNum = 0; // 0 means any joystick
    AxisKind type = AxisKind::Buttons;
    float value = 0;
    float rawValue = 0;       // without smoothing
    int axis = 0;             // the mouse's (0 x, 1 y, 2 wheel, 3 wheel sideways) or the joystick's
    float gravity = 0;        // Buttons: speed of the value's return to 0, per second
    float dead = 0.001f;      // Joystick: values this small count as 0
    float sensitivity = 0.1f; // Buttons: speed of the value's growth, per second; others: its scale
    bool snap = false;        // Buttons: the value jumps to 0 when the opposite button is pressed
    bool invert = false;

    void Update(const InputManager& input, float deltaTime);
    template <class Kind> void Transfer(Kind& transfer);

private:
    void FollowButtons(bool positive, bool negative, float deltaTime);
    void ApplyGravity(float deltaTime);
};
