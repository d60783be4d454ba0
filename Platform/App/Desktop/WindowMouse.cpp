#include "Platform/App/Desktop/WindowMouse.h"
#include "Platform/App/Application.h"
#include "Platform/App/Desktop/DeskEvents.h"
#include "Platform/App/Input/TouchDispatcher.h"
#include "Platform/App/Screen.h"
#include "Platform/App/Services/Alert.h"
#include <SDL_events.h>
#include <SDL_mouse.h>
#include <SDL_video.h>
#include <cmath>
#include <iterator>

namespace App {
constexpr int64_t kMouseFinger = -1; // SDL's own fingers have numbers from 0

/// The names of the mouse's buttons as keys, by SDL's numbers.
constexpr const char* kMouseButtons[] = {"", "mouse 0", "mouse 2", "mouse 1", "mouse 3", "mouse 4"};

void WindowMouse::Open(SDL_Window* window, Screen& screen) {
    m_Window = window;
    m_Screen = &screen;
}

void WindowMouse::Touch(TouchPhase phase, Point location) {
    const FingerSample sample = {kMouseFinger, phase, location};
    DispatchFingers(*m_Screen, {&sample, 1});
}

Point WindowMouse::GetMiddle() const {
    const Size size = m_Screen->GetBounds().GetSize();
    return {std::floor(size.width / 2), std::floor(size.height / 2)};
}

/// Anywhere on the desktop. A locked pointer rests in the middle of the window.
Point WindowMouse::GetPointer() const {
    if (m_IsLocked) return GetMiddle();
    int x, y, left, top;
    SDL_GetGlobalMouseState(&x, &y);
    SDL_GetWindowPosition(m_Window, &left, &top);
    return {double(x - left), double(y - top)};
}

/// Outside the window it counts as resting in the middle, or else a map that scrolls at its edges would drift.
void WindowMouse::SendPointer() {
    const Point place = GetPointer();
    const bool isInside = m_Screen->GetBounds().Contains(place);
    SendDeskEvent({.kind = DeskEvent::PointerPlaced, .location = isInside ? place : GetMiddle()});
}

void WindowMouse::SetPointer(bool visible, bool locked) {
    m_IsPointerWanted = visible;
    m_IsLockWanted = locked;
    ShowOrLockPointer();
}

/// The user needs the pointer for an alert, and for other windows.
void WindowMouse::ShowOrLockPointer() {
    SDL_ShowCursor(m_IsPointerWanted || IsAlertShown() ? SDL_ENABLE : SDL_DISABLE);
    const bool hasFocus = SDL_GetWindowFlags(m_Window) & SDL_WINDOW_INPUT_FOCUS;
    const bool locked = m_IsLockWanted && hasFocus && !IsAlertShown();
    if (m_IsLocked == locked) return;
    const Point middle = GetMiddle();
    if (!locked) SDL_WarpMouseInWindow(m_Window, int(middle.x), int(middle.y)); // it comes back where it rested
    SDL_SetRelativeMouseMode(locked ? SDL_TRUE : SDL_FALSE);
    m_IsLocked = locked;
    SendPointer();
    if (SDL_GetMouseState(nullptr, nullptr) & SDL_BUTTON_LMASK) Touch(TouchPhase::Moved, GetPointer());
}

void WindowMouse::TakeMotion(const SDL_MouseMotionEvent& motion) {
    const Point place = {double(motion.x), double(motion.y)};
    if (m_IsLocked)
        SendDeskEvent({.kind = DeskEvent::PointerPlaced,
                       .location = GetMiddle(),
                       .movement = {double(motion.xrel), double(motion.yrel)}});
    else if (motion.state & SDL_BUTTON_LMASK)
        Touch(TouchPhase::Moved, place);
    else // an alert keeps the movement from the game
        SendDeskEvent({.kind = IsAlertShown() ? DeskEvent::PointerPlaced : DeskEvent::PointerMoved, .location = place});
}

void WindowMouse::TakeButton(const SDL_MouseButtonEvent& button) {
    const bool pressed = button.state == SDL_PRESSED;
    if (button.button == SDL_BUTTON_LEFT)
        Touch(pressed ? TouchPhase::Began : TouchPhase::Ended,
              m_IsLocked ? GetMiddle() : Point{double(button.x), double(button.y)});
    else if (button.button < std::size(kMouseButtons) && GetDelegate() && !(pressed && IsAlertShown()))
        GetDelegate()->KeyChanged(kMouseButtons[button.button], pressed);
}

void WindowMouse::ReleaseButtons() {
    if (SDL_GetMouseState(nullptr, nullptr) & SDL_BUTTON_LMASK) Touch(TouchPhase::Cancelled, GetPointer());
    for (int button = SDL_BUTTON_MIDDLE; button <= SDL_BUTTON_X2; ++button)
        if (GetDelegate()) GetDelegate()->KeyChanged(kMouseButtons[button], false);
}

void WindowMouse::TakeWheel(const SDL_MouseWheelEvent& wheel) {
    if (IsAlertShown()) return;
    DeskEvent event = MakeDeskEvent(DeskEvent::Wheel);
    event.steps = {wheel.preciseX, wheel.preciseY};
    SendDeskEvent(event);
}
} // namespace App
