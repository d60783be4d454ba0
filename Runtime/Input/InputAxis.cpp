#include "Runtime/Input/InputAxis.h"
#include "Runtime/Input/InputManager.h"
#include <algorithm>

void InputAxis::Update(const InputManager& input, float deltaTime) {
    if (invert) value = -value; // undoes the inversion of the last update
    switch (type) {
    case AxisKind::Buttons:
        FollowButtons(input.IsKeyHeld(positiveButton) || input.IsKeyHeld(altPositiveButton),
                      input.IsKeyHeld(negativeButton) || input.IsKeyHeld(altNegativeButton), deltaTime);
        break;
    case AxisKind::MouseDelta:
        rawValue = axis == 0   ? input.mouseDelta.x
                   : axis == 1 ? input.mouseDelta.y
                   : axis == 3 ? input.scrollDelta.x
                               : input.scrollDelta.y;
        value = sensitivity * rawValue;
        break;
    case AxisKind::Joystick:
        rawValue = input.GetJoystickAxisValue(joyNum, axis);
        value = sensitivity * rawValue;
        if (float size = std::abs(value); size >= 1)
            value = std::copysign(1.f, value);
        else // rescales the range beyond the dead zone to 0..1
            value = size < dead ? 0 : std::copysign((size - dead) / (1 - dead), value);
        break;
    }
    if (invert) {
        value = -value;
        rawValue = -rawValue;
    }
}

void InputAxis::FollowButtons(bool positive, bool negative, float deltaTime) {
    rawValue = float(positive - negative);
    if (!positive && !negative) return ApplyGravity(deltaTime);
    if (positive && negative) return;
    float along = value * rawValue; // the value in the direction of the pressed button
    if (along < 0 && snap)
        along = 0;
    else {
        along += sensitivity * deltaTime;
        if (along < 0) along += gravity * deltaTime; // on the way back to 0, gravity adds to the speed
    }
    value = std::min(along, 1.f) * rawValue;
}

void InputAxis::ApplyGravity(float deltaTime) {
    value = std::copysign(std::max(std::abs(value) - gravity * deltaTime, 0.f), value);
}
