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

/// Returns the finger's touch as the sample changes it; null if the finger touches no view.
static Touch* TakeSample(const Screen& screen, const FingerSample& sample, double now) {
    auto finger = std::ranges::find(s_Fingers, sample.finger, &Finger::number);
    const bool begins = sample.phase == TouchPhase::Began, isDown = finger != s_Fingers.end();
    if (begins == isDown) return nullptr;
    if (begins) {
        View* view = FindViewOn(screen, sample.location);
        if (!view) return nullptr;
        finger = s_Fingers.insert(s_Fingers.end(), Finger{sample.finger});
        finger->touch->view = view;
        finger->touch->tapCount = sample.taps ? sample.taps : CountTaps(sample.location, now);
    }
    Touch& touch = *finger->touch;
    touch.previousLocation = begins ? sample.location : touch.location;
    touch.location = sample.location;
    touch.phase = sample.phase;
    touch.timestamp = now;
    if (sample.phase == TouchPhase::Ended) s_LastTap = {touch.location, now, touch.tapCount};
    return &touch;
}

/// Makes one call for each view and phase. A view that is destroyed in between sets its touches' view to null.
static void TellViews(std::span<Touch*> changed, std::span<Touch* const> all) {
    while (!changed.empty()) {
        View* view = changed[0]->view;
        const TouchPhase phase = changed[0]->phase;
        const auto rest = std::ranges::stable_partition(
            changed, [=](const Touch* touch) { return touch->view == view && touch->phase == phase; });
        if (view) view->TouchesChanged(phase, {changed.first(changed.size() - rest.size()), all});
        changed = changed.last(rest.size());
    }
}

void DispatchFingers(const Screen& screen, std::span<const FingerSample> samples) {
    const double now = GetTime();
    static std::vector<Touch*> changed, all; // static to reuse their memory
    changed.clear();
    all.clear();
    for (const FingerSample& sample : samples)
        if (Touch* touch = TakeSample(screen, sample, now)) changed.push_back(touch);
    for (const Finger& finger : s_Fingers) {
        all.push_back(finger.touch.get());
        if (std::ranges::find(changed, all.back()) == changed.end()) all.back()->phase = TouchPhase::Stationary;
    }
    TellViews(changed, all);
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
