#pragma once
#include "Platform/App/Geometry.h"
#include "Platform/App/Input/Touch.h"

struct SDL_MouseButtonEvent;
struct SDL_MouseMotionEvent;
struct SDL_MouseWheelEvent;
struct SDL_Window;

namespace App {
class Screen;

/// The mouse over a window, and its pointer. The left button is a finger, which presses what it touches. The others are
/// keys of the game.
class WindowMouse {
public:
    void Open(SDL_Window* window, Screen& screen);

    void TakeMotion(const SDL_MouseMotionEvent& motion);
    void TakeButton(const SDL_MouseButtonEvent& button);
    void TakeWheel(const SDL_MouseWheelEvent& wheel);
    void ReleaseButtons(); // call it when another window gets their release

    void SetPointer(bool visible, bool locked); // as the application wants it
    void ShowOrLockPointer();                   // call it when an alert or another window may want the pointer
    void SendPointer();                         // tells the application where it is

private:
    void Touch(TouchPhase phase, Point location);
    Point GetMiddle() const;
    Point GetPointer() const;

    SDL_Window* m_Window = nullptr;
    Screen* m_Screen = nullptr;
    bool m_IsPointerWanted = true, m_IsLockWanted = false;
    bool m_IsLocked = false;
};
} // namespace App
