#pragma once
#include "Platform/App/Input/Touch.h"
#include "Runtime/Math/Vector2.h"
#include <cstdint>

// Fingers on the screen. The shell tells of them whenever something happens; once a frame what happened is published,
// and stays the same while scripts look at it. Main thread.

enum class TouchPhase : int { Began, Moved, Stationary, Ended, Canceled };
constexpr bool IsFinished(TouchPhase phase) { return phase >= TouchPhase::Ended; }

/// A finger during a frame.
struct TouchInfo {
    int fingerId = 0;       // free again once the finger was lifted
    Vector2f position;      // pixels from the lower left
    Vector2f rawPosition;   // points of the touched view, from the upper left
    Vector2f positionDelta; // pixels, since the last frame
    float timeDelta = 0;    // seconds between the last samples of that frame and this one
    int tapCount = 0;
    TouchPhase phase = TouchPhase::Canceled;
};

void InitInputLayer(); // nothing is touched, and nothing was sampled
void ShutdownInputLayer();

void TrackTouches(const App::TouchEvent& event);
void PublishTouches(); // before each frame

int GetTouchCount(); // those of this frame, lifted ones included
bool GetTouch(int index, TouchInfo& touch);
int GetActiveTouchCount(); // fingers that are down

uint32_t GetInputFrame(); // the frame whose touches are being collected; any thread may ask

/// How touches on the shell's own views count: those on a mapped view are touches of the game's view behind it, and
/// those on an ignored one are none. By default they have the coordinates of the view that they are in.
enum class TouchViewMode : int { Ignored = 0, Mapped = 1 };
void SetTouchViewMode(const App::View& view, TouchViewMode mode);
void RemoveTouchView(const App::View& view);

Vector2f ViewPointToScreen(const App::View& view, App::Point point);

Vector2f WindowPointToScreen(App::Point point); // as a touch there would have it
