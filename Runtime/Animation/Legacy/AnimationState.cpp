#include "Runtime/Animation/Legacy/AnimationState.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/TimeManager.h"
#include "ScriptApi/Media/AnimationState.h"

using enum AnimationWrapMode;

static int SignOf(float value) { return (value > 0) - (value < 0); }

template <class T> static T FlooredModulus(T value, T length) { return value - length * std::floor(value / length); }

float WrapTime(TimeRange range, AnimationWrapMode mode, float time) {
    if (range.start <= time && time < range.end) return time;
    const float length = range.GetLength(), elapsed = time - range.start;
    switch (mode) {
    case Once:
    case ClampForever: return time < range.start ? range.start : range.end;
    case Loop: return length > 0 ? range.start + FlooredModulus(elapsed, length) : range.start;
    case PingPong:
        return length > 0 ? range.start + (length - std::abs(FlooredModulus(elapsed, 2 * length) - length))
                          : range.start;
    default: return time;
    }
}

// ---- life

AnimationState::AnimationState(std::string name, AnimationClip* clip, AnimationWrapMode wrapMode)
    : m_WrapMode(wrapMode),
      m_Name(std::move(name)) {
    if (clip) clip->AddState(m_StateListNode);
    OnAnimationClipChanged(clip);
    SetTime(0);
}

AnimationState::~AnimationState() { ReleaseScriptHandle(); }

AnimationState* AnimationState::MakeQueuedClone() const {
    auto* clone = new AnimationState(m_Name + " - Queued Clone", m_Clip, m_WrapMode);
    clone->m_IsQueuedClone = true;
    clone->m_ParentName = m_Name;
    clone->m_Layer = m_Layer;
    clone->curves = curves;
    clone->m_DirtyMask = m_DirtyMask | kOrderDirty;
    return clone;
}

void AnimationState::OnAnimationClipChanged(AnimationClip* clip) {
    m_Clip = clip;
    if (clip)
        m_ClipRange = clip->GetRange();
    else
        m_StateListNode.Leave();
    m_DirtyMask |= kRebindDirty;
}

Script::AnyRef AnimationState::GetScriptHandle() {
    if (!m_ScriptHandle) {
        auto made = Script::New<UlmarEngine::AnimationState>();
        made->m_Ptr = this;
        m_ScriptHandle = made;
    }
    return m_ScriptHandle;
}

void AnimationState::ReleaseScriptHandle() {
    if (!m_ScriptHandle) return;
    static_cast<UlmarEngine::AnimationState*>(m_ScriptHandle.Object())->m_Ptr = nullptr;
    m_ScriptHandle.Record()->alive = false; // references that scripts keep read as null
    m_ScriptHandle = {};
}

// ---- settings

void AnimationState::SetTime(float time) {
    m_Time = time;
    m_WrappedTime = WrapTime(m_ClipRange, m_WrapMode, time);
    m_EventCursor = EventCursor::MustSeek;
    m_WasTimeSet = true;
}

float AnimationState::GetRemainingTime() const {
    return IsFinite() ? m_ClipRange.end - GetTime() : std::numeric_limits<float>::infinity();
}

float AnimationState::GetLongestFade() const {
    return IsFinite() ? m_ClipRange.GetLength() / (2 * std::abs(m_Speed)) : std::numeric_limits<float>::infinity();
}

int AnimationState::GetPingPongCycle(double time) const {
    const float length = m_ClipRange.GetLength();
    return length > 0 ? FloatToInt<int>(std::floor((float(time) - m_ClipRange.start) / length)) : 0;
}

void AnimationState::SetSpeed(float speed) {
    if (m_EventCursor != EventCursor::PausedOnEvent) {
        if (SignOf(speed) != SignOf(m_Speed)) m_EventCursor = EventCursor::MustSeek;
    } else if (speed != 0) {
        const bool isOnWayBack = m_WrapMode == PingPong && GetPingPongCycle(m_Time) % 2 != 0;
        SetEventIndex(m_EventIndex + ((speed > 0) != isOnWayBack ? 1 : -1));
    }
    m_Speed = m_SyncedSpeed = speed;
}

void AnimationState::SetWrapMode(AnimationWrapMode mode) {
    m_WrapMode = mode;
    m_WrappedTime = WrapTime(m_ClipRange, mode, GetTime());
}

void AnimationState::SetEnabled(bool enabled) {
    if (enabled && !m_IsEnabled) SkipElapsedTime();
    m_IsEnabled = enabled;
}

void AnimationState::SkipElapsedTime() { m_LastGlobalTime = GetTimeManager().GetTime(); }

void AnimationState::Stop() {
    if (m_IsEnabled && m_IsQueuedClone) MarkForDeletion();
    m_IsEnabled = m_IsFading = m_StopsWhenFaded = false;
    SetTime(0);
}

void AnimationState::SetLayer(int layer) {
    m_Layer = layer;
    m_DirtyMask |= kOrderDirty;
}

void AnimationState::AddMixingTransform(const Transform& transform, bool recursive) {
    m_MixingTransforms.push_back({&transform, recursive});
    m_DirtyMask |= kRebindDirty;
}

bool AnimationState::ShouldMixTransform(const Transform& transform) const {
    return m_MixingTransforms.empty() || std::ranges::any_of(m_MixingTransforms, [&](const MixingTransform& each) {
               const Transform* mixed = each.transform;
               return mixed == &transform || (mixed && each.recursive && transform.IsSelfOrDescendantOf(*mixed));
           });
}

// ---- fading

void AnimationState::SetWeightImmediate(float weight) {
    m_Weight = weight;
    m_IsFading = m_StopsWhenFaded = false;
}

void AnimationState::Fade(bool stopWhenFaded, float targetWeight, float length) {
    const float speed = std::abs(targetWeight - m_Weight) / std::max(length, kShortestFadeLength);
    const bool goesOn = m_IsFading && m_TargetWeight == targetWeight;
    m_FadeSpeed = goesOn ? std::max(m_FadeSpeed, speed) : speed; // a running fade isn't slowed down
    if (!goesOn) m_FadeStart = GetTimeManager().GetTime();
    m_TargetWeight = targetWeight;
    m_IsFading = true;
    m_StopsWhenFaded = stopWhenFaded;
}

double AnimationState::GetTimeLeft() const {
    return IsFinite() ? (m_Speed >= 0 ? m_ClipRange.end - m_Time : m_Time - m_ClipRange.start) / std::abs(m_Speed)
                      : std::numeric_limits<double>::infinity();
}

bool AnimationState::UpdateWeight(float deltaTime) {
    if (m_IsFading) {
        // A fade may begin within the step. If the clip that is replaced were ahead, layers below would show through.
        const float step = m_FadeSpeed * std::clamp(float(m_LastGlobalTime - m_FadeStart), 0.f, deltaTime);
        m_Weight += std::clamp(m_TargetWeight - m_Weight, -step, step);
        m_IsFading = m_Weight != m_TargetWeight;
    }
    const double timeLeft = GetTimeLeft();
    if (!m_StopsWhenFaded && timeLeft < m_FadeOutLength) // it fades out by its end
        m_Weight *= timeLeft > 0 ? float(timeLeft / std::min<double>(timeLeft + deltaTime, m_FadeOutLength)) : 0;

    // What another clip fades out stays at its end until then, or it would snap away there.
    if (m_StopsWhenFaded ? m_IsFading : !HasEnded()) return false;
    m_SavedWeight = m_StopsWhenFaded ? kReplacedSampleWeight : kFinalSampleWeight;
    m_SavedWrappedTime = m_WrappedTime;
    Stop();
    return true;
}

// ---- the time step

bool AnimationState::UpdateAnimation(double globalTime, Component& target) {
    // A level starts its states at the frame's time, which the fixed steps have yet to reach.
    if (globalTime < m_LastGlobalTime) return false;
    const float deltaTime = float(globalTime - std::exchange(m_LastGlobalTime, globalTime));
    if (const float delta = m_SyncedSpeed * deltaTime; delta != 0) AdvanceTime(delta, target);
    return UpdateWeight(deltaTime);
}

/// Returns m_Time wrapped into the clip. `unfolded` is the last wrapped time plus the step.
float AnimationState::FoldTime(float unfolded) const {
    const auto [start, end] = m_ClipRange;
    switch (m_WrapMode) {
    case Default: return unfolded;
    case Once:
    case ClampForever:
    case PingPong: return WrapTime(m_ClipRange, m_WrapMode, GetTime());
    case Loop:
        if (start <= unfolded && unfolded < end) return unfolded;
        return end > start ? float(start + FlooredModulus<double>(m_Time - start, end - start)) : start;
    }
    ReportError("Unknown wrapMode");
    return unfolded;
}

void AnimationState::AdvanceTime(float delta, Component& target) {
    const double oldTime = std::exchange(m_Time, m_Time + delta);
    const float unfolded = m_WrappedTime + delta;
    const float wrapped = FoldTime(unfolded);
    m_WasTimeSet = false;
    if (m_Clip && m_Clip->HasAnimationEvents()) FireEventsOfStep(oldTime, unfolded, wrapped, target);
    if (!m_WasTimeSet) m_WrappedTime = wrapped;
}

// ---- events

void AnimationState::FireEventsOfStep(double oldTime, float unfolded, float wrapped, Component& target) {
    const bool forward = m_SyncedSpeed >= 0;
    const float start = m_ClipRange.start;
    switch (m_WrapMode) {
    case Default:
    case Once:
    case ClampForever: FireEventsUpTo(GetTime(), start, forward, target); break;
    case Loop: FireLoopEvents(unfolded, wrapped, target); break;
    case PingPong: FirePingPongEvents(oldTime, wrapped, target); break;
    }
}

bool AnimationState::FireEventsUpTo(float end, double startTime, bool forward, Component& target) {
    return FireEvents(
        {.forward = forward, .timeGrows = forward, .end = end, .clipTime = m_ClipRange.start, .stateTime = startTime},
        target);
}

/// Fires the events in the rest of the old cycle, then those at the beginning of the new one. Skipped cycles fire
/// nothing.
void AnimationState::FireLoopEvents(float unfolded, float wrapped, Component& target) {
    const bool forward = m_SyncedSpeed >= 0;
    const auto [start, end] = m_ClipRange;
    const double cycleStart = m_Time - (wrapped - start);
    // Rounding may bring the unfolded time to the clip's end a step before m_Time gets there.
    const float passedCycles = std::round((unfolded - wrapped) / (end - start));
    if (passedCycles > 0) {
        if (!FireEventsUpTo(end, cycleStart - (end - start), forward, target)) return;
        SetEventIndex(0);
    } else if (passedCycles < 0) {
        if (!FireEventsUpTo(start, cycleStart + (end - start), forward, target)) return;
        SetEventIndex(int(m_Clip->events.size()) - 1);
    }
    FireEventsUpTo(wrapped, cycleStart, forward, target);
}

void AnimationState::FirePingPongEvents(double oldTime, float wrapped, Component& target) {
    const bool timeGrows = m_SyncedSpeed >= 0;
    const auto [start, end] = m_ClipRange;
    const int cycle = GetPingPongCycle(m_Time);
    const bool forward = (cycle % 2 == 0) == timeGrows; // through the clip, at the end of the step

    // The end of the clip that it comes from, and the state's time at that turning point.
    const float turn = forward ? start : end;
    const double turnTime = m_Time - (timeGrows ? 1 : -1) * std::abs(wrapped - turn);
    const EventWindow fromTurn{
        .forward = forward, .timeGrows = timeGrows, .end = wrapped, .clipTime = turn, .stateTime = turnTime};
    if (cycle != GetPingPongCycle(oldTime)) {
        EventWindow toTurn = fromTurn;
        toTurn.forward = !forward;
        toTurn.end = turn;
        if (!FireEvents(toTurn, target)) return;
        // The events at the turning point have just fired.
        const auto& events = m_Clip->events;
        const int atTurn = int(std::ranges::count(events, turn, &AnimationEvent::time));
        SetEventIndex(forward ? atTurn : int(events.size()) - 1 - atTurn);
    }
    FireEvents(fromTurn, target);
}

double AnimationState::EventWindow::GetStateTime(float eventTime) const {
    const float distance = eventTime - clipTime;
    return forward == timeGrows ? stateTime + distance : stateTime - distance;
}

void AnimationState::SetEventIndex(int index) {
    m_EventIndex = index;
    m_EventCursor = EventCursor::Valid;
}

void AnimationState::SeekEvent(bool forward) {
    const auto& events = m_Clip->events;
    const int count = int(events.size());
    for (int i = forward ? 0 : count - 1; i >= 0 && i < count; i += forward ? 1 : -1)
        if (forward ? events[i].time >= m_WrappedTime : events[i].time <= m_WrappedTime) return SetEventIndex(i);
    m_EventCursor = EventCursor::NothingAhead;
}

/// Ends the step at an event whose handler paused or reversed the state.
void AnimationState::AnchorOnEvent(const EventWindow& window, float eventTime) {
    m_Time = window.GetStateTime(eventTime);
    m_WrappedTime = eventTime;
    m_WasTimeSet = true;
    if (m_Speed == 0)
        m_EventCursor = EventCursor::PausedOnEvent;
    else
        SetEventIndex(m_EventIndex + (window.forward ? -1 : 1));
}

bool AnimationState::FireEvents(const EventWindow& window, Component& target) {
    if (m_EventCursor == EventCursor::MustSeek) SeekEvent(window.forward);
    if (m_EventCursor == EventCursor::NothingAhead) return true;

    const int oldDirection = SignOf(m_SyncedSpeed);
    while (m_EventIndex >= 0 && m_EventIndex < int(m_Clip->events.size())) {
        AnimationEvent& event = m_Clip->events[size_t(m_EventIndex)];
        const float eventTime = event.time;
        if (window.forward ? eventTime > window.end : eventTime < window.end) break;

        FireAnimationEvent(event, this, target);
        if (!m_Clip || !m_Clip->HasAnimationEvents()) return false;
        if (m_EventCursor == EventCursor::MustSeek) {
            if (!m_WasTimeSet && SignOf(m_SyncedSpeed) != oldDirection) AnchorOnEvent(window, eventTime);
            return false;
        }
        m_EventIndex += window.forward ? 1 : -1;
    }
    return true;
}
