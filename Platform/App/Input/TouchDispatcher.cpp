#include "Platform/App/Input/TouchDispatcher.h"
#include "Platform/App/Clock.h"
#include "Platform/App/Window.h"
#include <algorithm>
#include <cmath>
#include <memory>

namespace App {
Point Touch::GetLocation(const View& in) const { return in.ConvertFromWindow(location); }
Point Touch::GetPreviousLocation(const View& in) const { return in.ConvertFromWindow(previousLocation); }

namespace {
struct Finger {
    int64_t number;
    std::unique_ptr<Touch> touch = std::make_unique<Touch>();
};
std::vector<Finger> s_Fingers;

struct Tap {
    Point location;
    double time = -1;
    int count = 0;
} s_LastTap;
constexpr double kTapSeconds = 0.35, kTapPoints = 20; // the longest time and distance between the taps of a double tap

int CountTaps(Point location, double time) {
    bool again = time - s_LastTap.time < kTapSeconds &&
                 std::hypot(location.x - s_LastTap.location.x, location.y - s_LastTap.location.y) < kTapPoints;
    return again ? s_LastTap.count + 1 : 1;
}
} // namespace

/// Finds the frontmost view at a point, given in coordinates of the parent.
static View* FindView(View& view, Point point) {
    if (view.hidden || !view.touchable) return nullptr;
    Point inside = view.ConvertFromParent(point);
    if (!view.GetBounds().Contains(inside)) return nullptr;
    const auto& children = view.GetSubviews();
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if (View* found = FindView(**child, inside)) return found;
    return &view;
}

static View* FindViewOn(const Screen& screen, Point point) {
    const auto& windows = GetWindows();
    for (auto window = windows.rbegin(); window != windows.rend(); ++window)
        if ((*window)->screen == &screen)
            if (View* found = FindView(**window, point)) return found;
    return nullptr;
}

void DispatchFingers(const Screen& screen, std::span<const FingerSample> samples) {
    double now = GetTime();
    static std::vector<Touch*> changed, all; // static to reuse their memory
    changed.clear();
    all.clear();
    for (const FingerSample& sample : samples) {
        auto finger = std::ranges::find(s_Fingers, sample.finger, &Finger::number);
        if (sample.phase == TouchPhase::Began) {
            if (finger != s_Fingers.end()) continue;
            View* view = FindViewOn(screen, sample.location);
            if (!view) continue;
            finger = s_Fingers.insert(s_Fingers.end(), Finger{sample.finger});
            finger->touch->view = view;
            finger->touch->previousLocation = sample.location;
            finger->touch->tapCount = sample.taps ? sample.taps : CountTaps(sample.location, now);
        } else if (finger == s_Fingers.end()) {
            continue;
        } else {
            finger->touch->previousLocation = finger->touch->location;
        }
        Touch& touch = *finger->touch;
        touch.phase = sample.phase;
        touch.location = sample.location;
        touch.timestamp = now;
        if (sample.phase == TouchPhase::Ended) s_LastTap = {touch.location, now, touch.tapCount};
        changed.push_back(&touch);
    }

    for (const Finger& finger : s_Fingers) {
        all.push_back(finger.touch.get());
        if (std::ranges::find(changed, all.back()) == changed.end()) all.back()->phase = TouchPhase::Stationary;
    }
    // One call for each view and phase. A view that is destroyed in between sets its touches' view to null.
    for (auto first = changed.begin(); first != changed.end();) {
        View* view = (*first)->view;
        TouchPhase phase = (*first)->phase;
        auto end = std::stable_partition(
            first, changed.end(), [=](const Touch* touch) { return touch->view == view && touch->phase == phase; });
        if (view) view->TouchesChanged(phase, {{first, end}, all});
        first = end;
    }
    std::erase_if(s_Fingers, [](const Finger& finger) { return finger.touch->phase >= TouchPhase::Ended; });
}

void ForgetTouches() {
    s_Fingers.clear();
    s_LastTap = {};
}

void ForgetTouchesOf(const View& view) {
    for (Finger& finger : s_Fingers)
        if (finger.touch->view == &view) finger.touch->view = nullptr;
}
} // namespace App
