/*
 * Turns passing time into a factor from 0 to 1, eases it and hands it to OnUpdate, where a derived
 * tween sets its value. Begin finds or adds the tween of a group and winds it back. Update then
 * moves mFactor by amountPerDelta, whose sign is the direction, and WrapFactor folds it back for
 * the repeating styles. A run of style Once ends in Finish, which shows the last value, disables
 * the tween and then notifies the handlers.
 */
#include "Toolkit/Tweens/UITweener.h"
#include "ScriptApi/Media/AnimationCurve.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Tweens/LegacyMessage.h"
#include "Toolkit/Utilities/BrixTools.h"
#include <cassert>

namespace UlmarEngine::Brix {

void UITweener::Describe(Description<UITweener>& type) {
    type.Class<ScriptBehaviour>("UITweener");
    type.Field("method", &UITweener::method);
    type.Field("style", &UITweener::style);
    type.Field("animationCurve", &UITweener::animationCurve);
    type.Field("ignoreTimeScale", &UITweener::ignoreTimeScale);
    type.Field("delay", &UITweener::delay);
    type.Field("duration", &UITweener::duration);
    type.Field("steeperCurves", &UITweener::steeperCurves);
    type.Field("tweenGroup", &UITweener::tweenGroup);
    type.Field("onFinished", &UITweener::onFinished);
    type.Field("eventReceiver", &UITweener::eventReceiver);
    type.Field("callWhenFinished", &UITweener::callWhenFinished);
    type.Property("tweenFactor", &UITweener::tweenFactor, &UITweener::SetTweenFactor);
    type.Method("Reset", &UITweener::Reset);
    type.Method("Start", &UITweener::Start);
    type.Method("Update", &UITweener::Update);
    type.Method("OnDisable", &UITweener::OnDisable);
    type.Method<void(bool)>("Play", &UITweener::Play);
    type.Method("PlayForward", &UITweener::PlayForward);
    type.Method("PlayReverse", &UITweener::PlayReverse);
    type.Method("Toggle", &UITweener::Toggle);
    type.Method("ResetToBeginning", &UITweener::ResetToBeginning);
    type.Method("SetStartToCurrentValue", &UITweener::SetStartToCurrentValue);
    type.Method("SetEndToCurrentValue", &UITweener::SetEndToCurrentValue);
    type.ResetStatics([] { current = nullptr; });
}

// --- Easing

static float Square(float x) { return x * x; }

/// A ball that drops and bounces three times, as four parabolas.
static float BounceLogic(float x) {
    constexpr float kFall = 7.5685f, kBounce = 7.5625f; // they differ, and games are tuned to that
    // The drop reaches about 1 at x = 0.3636. Each later parabola starts and ends near 1 and dips
    // to its constant in between: 0.75, 0.9375 and 0.984375.
    if (x < 0.363636f) return kFall * Square(x);
    if (x < 0.727272f) return kBounce * Square(x - 0.545454f) + 0.75f;
    if (x < 0.90909f) return kBounce * Square(x - 0.818181f) + 0.9375f;
    return kBounce * Square(x - 0.9545454f) + 0.984375f;
}

static float Ease(UITweener::Method method, bool steeper, float v) {
    constexpr float kQuarterTurn = 1.5707964f, kTurn = 6.2831855f;
    switch (method) {
    case UITweener::Method::EaseIn: {
        const float eased = 1 - Mathf::Sin(kQuarterTurn * (1 - v));
        // Squaring keeps 0 and 1 in place and lowers the rest: at v = 0.5, 0.293 becomes 0.086.
        return steeper ? Square(eased) : eased;
    }
    case UITweener::Method::EaseOut: {
        const float eased = Mathf::Sin(kQuarterTurn * v);
        return steeper ? 1 - Square(1 - eased) : eased;
    }
    case UITweener::Method::EaseInOut: {
        const float eased = v - Mathf::Sin(kTurn * v) / kTurn;
        if (!steeper) return eased;
        // Moves the middle to 0 so that both halves can be steepened alike, by squaring the
        // distance from the nearer end. At v = 0.25, 0.09 becomes about 0.02.
        const float centred = 2 * eased - 1;
        return Mathf::Sign(centred) * (1 - Square(1 - Mathf::Abs(centred))) * 0.5f + 0.5f;
    }
    case UITweener::Method::BounceIn: return BounceLogic(v);
    // The same curve turned around, so the bounces come at the start instead of the end.
    case UITweener::Method::BounceOut: return 1 - BounceLogic(1 - v);
    default: return v;
    }
}

// Both keys have a slope of 1 on the inner side, so the curve is a straight line and passes the
// eased factor on unchanged.
Ref<AnimationCurve> UITweener::MakeLinearCurve() {
    return New<AnimationCurve>(Array<Keyframe>{{0, 0, 0, 1}, {1, 1, 1, 0}});
}

void UITweener::Sample(float factor, bool isFinished) {
    // The clamp keeps factors outside 0 to 1 away from the easing. The curve is applied to the
    // eased value, so both shape the result.
    const float eased = Ease(method, steeperCurves, Mathf::Clamp01(factor));
    OnUpdate(animationCurve ? animationCurve->Evaluate(eased) : eased, isFinished);
}

// --- The clock

float UITweener::amountPerDelta() {
    // The speed is derived again only when duration has changed, and keeps its sign so that the
    // direction survives. A duration of 2 gives 0.5 per second.
    if (mDuration != duration) {
        mDuration = duration;
        mAmountPerDelta = Mathf::Sign(mAmountPerDelta) * (duration > 0 ? 1 / duration : kInstantAmountPerDelta);
    }
    return mAmountPerDelta;
}

AnimationOrTween::Direction UITweener::direction() {
    return amountPerDelta() < 0 ? AnimationOrTween::Direction::Reverse : AnimationOrTween::Direction::Forward;
}

void UITweener::SetTweenFactor(float factor) { mFactor = Mathf::Clamp01(factor); }

void UITweener::Update() {
    const float now = ignoreTimeScale ? Time::unscaledTime() : Time::time();
    if (!mStarted) {
        mStarted = true;
        // The delay counts from the first update of the run, not from the call that enabled the
        // tween.
        mStartTime = now + delay;
    }
    if (now < mStartTime) return;

    // A loop that was played in reverse rests at its start, ever further below 0.
    if (amountPerDelta() > 0) mFactor = Mathf::Max(mFactor, 0);
    mFactor += amountPerDelta() * (ignoreTimeScale ? Time::unscaledDeltaTime() : Time::deltaTime());
    WrapFactor();
    // A factor of exactly 0 or 1 is still part of the run; the next update goes past it and ends
    // it.
    if (style == Style::Once && (duration == 0 || mFactor > 1 || mFactor < 0))
        Finish();
    else
        Sample(mFactor, false);
}

void UITweener::WrapFactor() {
    // Keeps the overshoot, so the rhythm doesn't drift. At 1.2 a loop goes on from 0.2, while a
    // ping-pong turns back from 0.8; at -0.3 it goes forward again from 0.3.
    const auto fraction = [](float x) { return x - Mathf::Floor(x); };
    if (style == Style::Loop && mFactor > 1) {
        mFactor = fraction(mFactor);
    } else if (style == Style::PingPong && (mFactor > 1 || mFactor < 0)) {
        mFactor = mFactor > 1 ? 1 - fraction(mFactor) : fraction(-mFactor);
        mAmountPerDelta = -mAmountPerDelta;
    }
}

void UITweener::Finish() {
    mFactor = Mathf::Clamp01(mFactor);
    Sample(mFactor, true);
    // Disabled before the handlers run, so that a handler can start the tween again without having
    // that undone.
    SetEnabled(false);
    // A handler may play this tween again and so end it at once; skipping the notification then
    // prevents endless recursion.
    if (current != Ref(this)) NotifyFinished();
}

// Shows the end value without waiting for an update. The handlers in onFinished are not run and
// mFactor stays as it is.
void UITweener::FinishIfInstant() {
    if (duration > 0) return;
    Sample(1, true);
    SetEnabled(false);
}

// onFinished is empty while its handlers run, so that those they add wait for the next end. All but one-shot handlers
// are added again afterwards.
void UITweener::NotifyFinished() {
    const CurrentScope scope(current, this);
    EventDelegateList running = std::exchange(onFinished, {});
    // Lets RemoveOnFinished reach the handlers that have been taken out of onFinished. The list is
    // local, so the pointer must be put back before it goes; the outer one matters when a handler
    // ends another tween whose handler ends this one.
    EventDelegateList* const outer = std::exchange(mTemp, &running);
    EventDelegate::Execute(running);
    assert(mTemp == &running && "Nested notifications must end in the reverse order of their beginning.");
    mTemp = outer;
    for (const Ref<EventDelegate>& entry : running)
        if (entry && !entry->oneShot) EventDelegate::Add(onFinished, entry, false);
    SendLegacyMessage(eventReceiver, callWhenFinished, this);
}

// --- Playing

void UITweener::Play(bool forward) {
    // Taking the size of the speed first makes repeated calls with the same direction harmless.
    const float speed = Mathf::Abs(amountPerDelta());
    mAmountPerDelta = forward ? speed : -speed;
    SetEnabled(true);
    // Takes the first step right away; without a delay, a run of duration 0 can end within this
    // call.
    Update();
}

void UITweener::Toggle() {
    const bool isUnderWay = mFactor > 0 || mStarted; // a tween that still waits for its delay reverses with the others
    // A tween at 0 that hasn't started goes forward whatever its sign was.
    mAmountPerDelta = isUnderWay ? -amountPerDelta() : Mathf::Abs(amountPerDelta());
    SetEnabled(true);
}

void UITweener::ResetToBeginning() {
    mStarted = false;
    // The beginning depends on the direction: a reversed tween starts from 1. Clearing mStarted
    // above makes the delay count anew.
    mFactor = amountPerDelta() < 0 ? 1 : 0;
    Sample(mFactor, false);
}

void UITweener::Reset() {
    // Once started, a tween keeps its ends; before that, both take the current value.
    if (mStarted) return;
    SetStartToCurrentValue();
    SetEndToCurrentValue();
}

// Returns null if the object has tweens of this type but none in the group, so that Begin adds
// another one beside them.
static Ref<UITweener> FindTween(const Type* type, const Ref<GameObject>& go, int group) {
    const Ref<UITweener> first(go->GetComponent(type));
    if (!first || first->tweenGroup == group) return first;
    for (const Ref<Component>& component : go->GetComponentsInternal(type, false, true, false))
        if (const Ref<UITweener> tween(component); tween->tweenGroup == group) return tween;
    return nullptr;
}

// Reuses the group's tween if there is one. Its onFinished handlers, easing method and delay are
// not reset here, so they carry over from the earlier run.
Ref<UITweener> UITweener::Begin(const Type* type, const Ref<GameObject>& go, float duration, int group) {
    Ref<UITweener> tween = FindTween(type, go, group);
    if (!tween) tween = Ref<UITweener>(go->AddComponent(type));
    if (!tween) {
        Debug::LogError("Unable to add " + String(type->name) + " to " + BrixTools::GetHierarchy(go), go);
        return nullptr;
    }
    // A reaction in the button group would go on writing the same value, so a run of another group
    // stops it.
    if (group != kButtonGroup)
        if (const Ref<UITweener> reaction = FindTween(type, go, kButtonGroup)) reaction->SetEnabled(false);
    tween->tweenGroup = group;
    tween->mStarted = false;
    tween->duration = duration;
    tween->mFactor = 0;
    // Needs the new duration, which is set above, and makes a tween that last ran in reverse go
    // forward.
    tween->mAmountPerDelta = Mathf::Abs(tween->amountPerDelta());
    tween->style = Style::Once;
    tween->animationCurve = MakeLinearCurve();
    tween->eventReceiver = nullptr;
    tween->callWhenFinished = nullptr;
    tween->SetEnabled(true);
    return tween;
}

// --- Handlers

void UITweener::SetOnFinished(const Delegate<void()>& callback) { EventDelegate::Set(onFinished, callback); }
void UITweener::SetOnFinished(const Ref<EventDelegate>& del) { EventDelegate::Set(onFinished, del); }
void UITweener::AddOnFinished(const Delegate<void()>& callback) { EventDelegate::Add(onFinished, callback); }
void UITweener::AddOnFinished(const Ref<EventDelegate>& del) { EventDelegate::Add(onFinished, del); }

void UITweener::RemoveOnFinished(const Ref<EventDelegate>& del) {
    EventDelegate::Remove(onFinished, del);
    // While the handlers run, onFinished no longer holds them. Without this second removal, the
    // handler would be added back after the run.
    if (mTemp) EventDelegate::Remove(*mTemp, del);
}

} // namespace UlmarEngine::Brix
