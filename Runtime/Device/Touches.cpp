#include "Runtime/Device/Touches.h"
#include "Platform/App/View.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Device/AccelerationEvents.h"
#include "Runtime/Device/GameControllers.h"
#include "Runtime/Device/MouseEmulation.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Screen/Shell.h"
#include <algorithm>
#include <atomic>
#include <cassert>
#include <span>

namespace {
struct TouchRecord : TouchInfo {
    const App::Touch* touch = nullptr; // null while the slot is free
    uint32_t frame = 0;                // the input frame of its last change
    double timestamp = 0;
    TouchPhase pendingPhase = TouchPhase::Began; // the end of a touch that began in the same frame

    bool IsLive(uint32_t now) const {
        return touch && !IsFinished(pendingPhase) && (frame < now || !IsFinished(phase));
    }
    void BeginFrame(TouchPhase newPhase) {
        positionDelta = {};
        timeDelta = 0;
        phase = newPhase;
        pendingPhase = TouchPhase::Began;
    }
};

struct TouchTable {
    TouchRecord records[128];
    int count = 0; // the last used slot's index, plus one
    std::span<TouchRecord> Used() { return {records, size_t(count)}; }
};

TouchTable s_Working, s_Published;
std::atomic<uint32_t> s_Frame = 0;

using Views = Vector<const App::View*>;
Views &s_MappedViews = *new Views, &s_IgnoredViews = *new Views; // never destroyed: other statics may hold views

bool Contains(const Views& views, const App::View* view) {
    return std::find(views.begin(), views.end(), view) != views.end();
}

void ResetTouches() {
    s_Working.count = s_Published.count = 0;
    for (int i = 0; i < int(std::size(s_Working.records)); ++i) {
        s_Working.records[i] = {};
        s_Working.records[i].fingerId = i;
    }
}

void FreeFinishedSlots() {
    for (TouchRecord& record : s_Working.Used())
        if (record.frame < s_Frame && IsFinished(record.phase)) record.touch = nullptr;
    while (s_Working.count > 0 && !s_Working.records[s_Working.count - 1].touch) --s_Working.count;
}

/// Cancels a touch that the platform no longer lists, although its end was never reported.
void CancelStale(TouchRecord& record) {
    record.BeginFrame(TouchPhase::Canceled);
    record.frame = s_Frame; // keeps the slot for another frame, so that scripts see the end
    LogDiagnostic("Stale touch detected!", 0, "", 0, kReportError);
}

/// The touch's slot, or else the lowest free one. Null if there are too many touches.
TouchRecord* FindSlot(const App::Touch& touch) {
    for (TouchRecord& record : s_Working.Used())
        if (record.touch == &touch && record.IsLive(s_Frame)) return &record; // a second Began restarts it
    for (TouchRecord& record : s_Working.records) {
        if (record.touch) continue;
        record.touch = &touch;
        record.phase = TouchPhase::Canceled;
        record.pendingPhase = TouchPhase::Began;
        record.timestamp = touch.timestamp;
        s_Working.count = std::max(s_Working.count, record.fingerId + 1);
        return &record;
    }
    return nullptr;
}

void MergePhase(TouchRecord& record, TouchPhase phase) {
    if (phase == TouchPhase::Began || record.frame < s_Frame)
        record.BeginFrame(phase);
    else if (IsFinished(phase) && record.phase == TouchPhase::Began)
        record.pendingPhase = phase; // scripts see it begin first
    else if (IsFinished(phase) || (phase == TouchPhase::Moved && record.phase == TouchPhase::Stationary))
        record.phase = phase;
}

void Track(const App::Touch& touch) {
    if (!touch.view || Contains(s_IgnoredViews, touch.view)) return;
    TouchRecord* record = FindSlot(touch);
    if (!record) return;
    if (touch.phase == App::TouchPhase::Began) record->timestamp = touch.timestamp;
    MergePhase(*record, TouchPhase(touch.phase));

    const App::View* mainView = Contains(s_MappedViews, touch.view) ? GetAppUlmarView() : nullptr;
    const App::View& view = mainView ? *mainView : *touch.view;
    const App::Point location = touch.GetLocation(view);
    record->position = ViewPointToScreen(view, location);
    record->rawPosition = {float(location.x), float(location.y)};
    record->positionDelta += record->position - ViewPointToScreen(view, touch.GetPreviousLocation(view));
    record->tapCount = touch.tapCount;
    record->timeDelta += std::max(float(touch.timestamp - record->timestamp), 0.f);
    record->timestamp = std::max(touch.timestamp, 0.0);
    record->frame = s_Frame;
}

void CancelStaleTouches(std::span<App::Touch* const> all) {
    for (TouchRecord& record : s_Working.Used()) {
        if (!record.touch || IsFinished(record.phase) || IsFinished(record.pendingPhase)) continue;
        if (std::find(all.begin(), all.end(), record.touch) == all.end()) CancelStale(record);
    }
}

bool IsVisible(const TouchRecord& record) { return record.touch && record.frame == s_Frame - 1; }
} // namespace

Vector2f WindowPointToScreen(App::Point point) {
    const App::View* view = GetAppUlmarView();
    return view ? ViewPointToScreen(*view, view->ConvertFromWindow(point))
                : Vector2f{float(point.x), float(GetScreenManager().GetHeight() - point.y)};
}

uint32_t GetInputFrame() { return s_Frame; }

void InitInputLayer() {
    s_Frame = 1;
    ResetTouches();
    ResetMouseEmulation();
    ClearAccelerationEvents();
}

void ShutdownInputLayer() {
    ResetTouches();
    ClearAccelerationEvents();
}

void TrackTouches(const App::TouchEvent& event) {
    assert(IsMainThread());
    FreeFinishedSlots();
    for (const App::Touch* touch : event.touches) Track(*touch);
    CancelStaleTouches(event.all);
}

void PublishTouches() {
    assert(IsMainThread());
    for (TouchRecord& record : s_Working.Used()) {
        if (record.frame >= s_Frame || !record.touch || IsFinished(record.phase)) continue;
        // Nothing happened to it since the last frame, unless there is an end that scripts haven't seen yet.
        record.phase = IsFinished(record.pendingPhase) ? record.pendingPhase : TouchPhase::Stationary;
        record.pendingPhase = TouchPhase::Began;
        record.positionDelta = {};
        record.frame = s_Frame;
    }
    std::copy_n(s_Working.records, s_Working.count, s_Published.records);
    s_Published.count = s_Working.count;
    ++s_Frame;
    EmulateMouseFromTouches();
    PollGameControllers();
}

int GetTouchCount() {
    const auto touches = s_Published.Used();
    return int(std::count_if(touches.begin(), touches.end(), IsVisible));
}

bool GetTouch(int index, TouchInfo& touch) {
    for (const TouchRecord& record : s_Published.Used()) {
        if (!IsVisible(record) || index-- != 0) continue;
        touch = record;
        return true;
    }
    return false;
}

bool IsTouchCanceled() {
    return std::ranges::any_of(s_Published.Used(), [](const TouchRecord& record) {
        return IsVisible(record) && record.phase == TouchPhase::Canceled;
    });
}

int GetActiveTouchCount() {
    const auto touches = s_Published.Used();
    return int(std::count_if(touches.begin(), touches.end(),
                             [](const TouchRecord& record) { return record.touch && !IsFinished(record.phase); }));
}

void RemoveTouchView(const App::View& view) {
    std::erase(s_MappedViews, &view);
    std::erase(s_IgnoredViews, &view);
}

void SetTouchViewMode(const App::View& view, TouchViewMode mode) {
    RemoveTouchView(view);
    if (mode == TouchViewMode::Mapped) s_MappedViews.push_back(&view);
    if (mode == TouchViewMode::Ignored) s_IgnoredViews.push_back(&view);
}

Vector2f ViewPointToScreen(const App::View& view, App::Point point) {
    const App::Size size = view.GetBounds().GetSize();
    ScreenManager& screen = GetScreenManager();
    return {float(screen.GetWidth() * (point.x / size.width)), float(screen.GetHeight() * (1 - point.y / size.height))};
}
