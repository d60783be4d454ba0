#pragma once
#include "Platform/App/Input/Touch.h"
#include "Runtime/Math/Vector2.h"
#include <cstdint>

// Fingers on the screen. The shell reports their changes at any time. PublishTouches collects them once a frame, so
// that scripts see the same state throughout the frame. Main thread only.

enum class TouchPhase : int { Began, Moved, Stationary, Ended, Canceled };
constexpr bool IsFinished(TouchPhase phase) { return phase >= TouchPhase::Ended; }

/// The state of a finger in one frame.
struct TouchInfo {
    int fingerId = 0;       // used again once the finger was lifted
    Vector2f position;      // pixels from the lower left
    Vector2f rawPosition;   // points of the touched view, from the upper left
    Vector2f positionDelta; // pixels, since the last frame
    float timeDelta = 0;    // seconds between the last samples of that frame and this one
    int tapCount = 0;
    TouchPhase phase = TouchPhase::Canceled;
};

void InitInputLayer(); // forgets all touches and acceleration samples
void ShutdownInputLayer();

void TrackTouches(const App::TouchEvent& event);
void PublishTouches(); // call once before each frame

int GetTouchCount(); // this frame's touches, including those that have just ended
bool GetTouch(int index, TouchInfo& touch);
int GetActiveTouchCount(); // fingers that are still down
bool IsTouchCanceled();    // the system takes fingers over for a call or a swipe from the edge: they click nothing

uint32_t GetInputFrame(); // the frame whose touches are being collected; any thread may call

/// How the game gets touches on the shell's own views: in coordinates of the game's view behind a mapped view, and not
/// at all for an ignored one. By default they have the coordinates of the touched view.
enum class TouchViewMode : int { Ignored = 0, Mapped = 1 };
void SetTouchViewMode(const App::View& view, TouchViewMode mode);
void RemoveTouchView(const App::View& view);

Vector2f ViewPointToScreen(const App::View& view, App::Point point);

Vector2f WindowPointToScreen(App::Point point); // the position of a touch at this point
