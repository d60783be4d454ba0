#include "Runtime/Input/InputAxis.h"
#include "Runtime/Input/InputManager.h"
#include <algorithm>

void InputAxis::Update(const InputManager& input, float deltaTime) {
    if (invert) value = -value; // as it was before it was handed out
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
        else // what is left beyond the dead zone is spread over the whole range
            value = size < dead ? 0 : std::copysign((size - dead) / (1 - dead), value);
        break;
    }
    if (invert) value = -value, rawValue = -rawValue;
}

void InputAxis::FollowButtons(bool positive, bool negative, float deltaTime) {
    rawValue = float(positive - negative);
    if (!positive && !negative) return ApplyGravity(deltaTime);
    if (positive && negative) return;
    float along = value * rawValue; // how far it points that way
    if (along < 0 && snap)
        along = 0;
    else {
        along += sensitivity * deltaTime;
        if (along < 0) along += gravity * deltaTime; // on its way back it has both speeds
    }
    value = std::min(along, 1.f) * rawValue;
}

void InputAxis::ApplyGravity(float deltaTime) {
    value = std::copysign(std::max(std::abs(value) - gravity * deltaTime, 0.f), value);
}
