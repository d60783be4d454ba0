#include "Runtime/Device/MouseEmulation.h"
#include "Runtime/Device/Touches.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Screen/ScreenManager.h"
#include <algorithm>
#include <limits>
#include <utility>

namespace {
struct {
    Vector2f position; // from the upper left, which stays in its place when a window is resized
    int fingers = 0;
    bool pressed[2] = {}; // the buttons' states that the GUI got last
    bool isMouse = false; // a real mouse has hovered, and still does after a click
} s_Last;

GUIEventRecord FillEmulatedMouseEvent(GUIEventType type, int button) {
    const InputManager& input = GetInputManager();
    GUIEventRecord event;
    event.type = type;
    event.button = button;
    event.mousePosition = GetGUIPointerPosition();
    event.delta = {input.mouseDelta.x, -input.mouseDelta.y}; // the GUI's y runs downwards
    event.pressure = 1;
    event.clickCount = 1;
    TouchInfo touch;
    for (int i = 0; i < GetActiveTouchCount() && GetTouch(i, touch); ++i)
        event.clickCount = std::max(event.clickCount, touch.tapCount);
    return event;
}

void SendEmulatedMouseEvents(int fingers) {
    InputEventQueue& queue = GetInputEventQueue();
    const bool pressed[2] = {fingers > 0, fingers > 1};
    const InputManager& input = GetInputManager();
    if (Dot(input.mouseDelta, input.mouseDelta) + Dot(input.scrollDelta, input.scrollDelta) > 1e-6f) {
        GUIEventRecord event = FillEmulatedMouseEvent(GUIEventType::MouseMove, 0);
        for (int button : {0, 1}) {
            if (!pressed[button] || !s_Last.pressed[button]) continue;
            event.type = GUIEventType::MouseDrag;
            event.button = button;
        }
        queue.Push(event);
    }
    for (int button : {0, 1}) {
        if (pressed[button] == s_Last.pressed[button]) continue;
        s_Last.pressed[button] = pressed[button];
        const bool isCanceled = !pressed[button] && IsTouchCanceled();
        if (!isCanceled)
            queue.Push(
                FillEmulatedMouseEvent(pressed[button] ? GUIEventType::MouseDown : GUIEventType::MouseUp, button));
        if (pressed[button] || (s_Last.isMouse && !isCanceled)) continue;
        GUIEventRecord away; // a lifted finger points at nothing
        away.type = GUIEventType::MouseUp;
        away.mousePosition = {std::numeric_limits<float>::max(), std::numeric_limits<float>::max()};
        queue.Push(away);
    }
}
} // namespace

void ResetMouseEmulation() { s_Last = {}; }

Vector2f GetGUIPointerPosition() {
    const Vector2f position = GetInputManager().mousePosition;
    return {position.x, float(GetScreenManager().GetHeight()) - position.y};
}

bool IsPointerOnScreen() { return (s_Last.isMouse || GetTouchCount() > 0) && !IsTouchCanceled(); }

/// Returns the way there from the last position, with y upwards.
static Vector2f SetPosition(Vector2f position) {
    GetInputManager().mousePosition = position;
    const Vector2f place = GetGUIPointerPosition(), before = std::exchange(s_Last.position, place);
    return {place.x - before.x, before.y - place.y};
}

void HoverMouseAt(Vector2f position) {
    const Vector2f way = SetPosition(position);
    if (std::exchange(s_Last.isMouse, true)) GetInputManager().mouseDelta += way; // it appears without a movement
}

void MoveMouse(Vector2f position, Vector2f movement) {
    s_Last.isMouse |= movement != Vector2f();
    SetPosition(position);
    GetInputManager().mouseDelta += movement;
}

void EmulateMouseFromTouches() {
    InputManager& input = GetInputManager();
    const int fingers = GetActiveTouchCount();
    if (input.mouseEmulation)
        for (int button = 0; button < 3; ++button)
            if (button < std::max(fingers, s_Last.fingers))
                input.SetKeyState(kFirstMouseButton + button, button < fingers);
    s_Last.fingers = fingers;

    Vector2f sum;
    int count = 0;
    TouchInfo touch;
    while (GetTouch(count, touch)) {
        sum += touch.position;
        ++count;
    }
    const bool isLocked = s_Last.isMouse && GetScreenManager().GetCursorLocked(); // then it only reports movements
    if (count > 0 && !isLocked) input.mouseDelta += SetPosition(sum / float(count));
    SendEmulatedMouseEvents(fingers);
}
