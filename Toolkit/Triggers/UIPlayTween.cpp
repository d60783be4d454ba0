/*
 * Turns UI events into plays of a target's tweens and reports when the last of them has ended.
 * Events reach OnTriggered, which calls Play; Play collects the tweens of one group, counts them
 * in mActive and starts them with OnFinished as their handler. OnFinished counts down and notifies
 * at zero. Separately, Update watches the same tweens through mTweens and may then deactivate the
 * target.
 */
#include "Toolkit/Triggers/UIPlayTween.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Tweens/UITweener.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIPlayTween::Describe(Description<UIPlayTween>& type) {
    type.Class<UIPlayTrigger>("UIPlayTween");
    type.Field("tweenTarget", &UIPlayTween::tweenTarget);
    type.Field("tweenGroup", &UIPlayTween::tweenGroup);
    // The inherited fields state their types explicitly, because a pointer such as
    // &UIPlayTween::trigger has the type of a member of UIPlayTrigger.
    type.Field<Trigger>("trigger", &UIPlayTween::trigger);
    type.Field<Direction>("playDirection", &UIPlayTween::playDirection);
    type.Field<bool>("resetOnPlay", &UIPlayTween::resetOnPlay);
    type.Field("resetIfDisabled", &UIPlayTween::resetIfDisabled);
    type.Field<EnableCondition>("ifDisabledOnPlay", &UIPlayTween::ifDisabledOnPlay);
    type.Field<DisableCondition>("disableWhenFinished", &UIPlayTween::disableWhenFinished);
    type.Field("includeChildren", &UIPlayTween::includeChildren);
    type.Field<EventDelegateList>("onFinished", &UIPlayTween::onFinished);
    type.Field<Ref<GameObject>>("eventReceiver", &UIPlayTween::eventReceiver);
    type.Field<String>("callWhenFinished", &UIPlayTween::callWhenFinished);
    type.Method("Play", &UIPlayTween::Play);
    type.Method("Update", &UIPlayTween::Update);
    type.Method("OnDragOver", &UIPlayTween::OnDragOver);
    type.Method("OnDragOut", &UIPlayTween::OnDragOut);
    type.Method("OnFinished", &UIPlayTween::OnFinished);
    type.ResetStatics([] { current = nullptr; });
}

void UIPlayTween::Start() {
    UIPlayTrigger::Start();
    if (!tweenTarget) tweenTarget = gameObject();
}

void UIPlayTween::OnTriggered(Trigger event, bool state) {
    // mActivated lets OnDragOut undo a play. A one-state variant such as OnHoverTrue leaves it
    // false, since trigger then differs from event.
    if (event == Trigger::OnHover || event == Trigger::OnPress || event == Trigger::OnSelect)
        mActivated = state && trigger == event;
    Play(state);
}

void UIPlayTween::OnDragOver() {
    if (trigger == Trigger::OnHover) OnHover(true);
}

void UIPlayTween::OnDragOut() {
    if (!enabled() || !mActivated) return;
    mActivated = false;
    Play(false);
}

void UIPlayTween::Play(bool forward) {
    // If Play returns early, the end of a tween from an earlier play takes the count to -1, which
    // notifies nobody.
    mActive = 0;
    const Ref<GameObject> target = tweenTarget ? tweenTarget : gameObject();
    if (!BrixTools::GetActive(target)) {
        if (ifDisabledOnPlay != EnableCondition::EnableThenPlay) return;
        BrixTools::SetActive(target, true);
    }

    Array<Ref<UITweener>> tweens =
        includeChildren ? target->GetComponentsInChildren<UITweener>() : target->GetComponents<UITweener>();
    if (tweens.empty() && disableWhenFinished != DisableCondition::DoNotDisable)
        BrixTools::SetActive(tweenTarget, false);
    tweens.RemoveAll([this](const Ref<UITweener>& tween) { return tween->tweenGroup != tweenGroup; });
    if (!tweens.empty() && !BrixTools::GetActive(target)) BrixTools::SetActive(target, true);

    // Counted beforehand, since a tween may end inside its Play.
    mActive = tweens.Count();
    mTweens = tweens;
    mAwaitsEnd = true;
    // With playDirection Reverse, a forward of true gives true != true, thus a backward play, and
    // false gives a forward one.
    for (const Ref<UITweener>& tween : tweens)
        if (tween) PlayTween(*tween, forward != (playDirection == Direction::Reverse));
}

void UIPlayTween::PlayTween(UITweener& tween, bool forward) {
    const EventDelegate::Callback finished(this, &UIPlayTween::OnFinished);
    const bool toggles = playDirection == Direction::Toggle;
    if (!toggles && (resetOnPlay || (resetIfDisabled && !tween.enabled()))) {
        EventDelegate::Remove(tween.onFinished, finished); // reversing the tween may end an earlier play
        tween.Play(forward);
        tween.ResetToBeginning();
    }
    EventDelegate::Add(tween.onFinished, finished, true);
    if (toggles)
        tween.Toggle();
    else
        tween.Play(forward);
}

void UIPlayTween::OnFinished() {
    --mActive;
    // With three tweens mActive goes 3, 2, 1, 0, and only the last end notifies. While current is
    // set, handlers are still running, and an end that they cause is not reported.
    if (mActive != 0 || current) return;
    const CurrentScope scope(current, this);
    NotifyFinished();
}

void UIPlayTween::Update() {
    if (!mAwaitsEnd || disableWhenFinished == DisableCondition::DoNotDisable) return;
    bool deactivates = true;
    // One tween that is still enabled postpones the decision. The cast works because both
    // enumerations share their values: DisableAfterReverse is -1, as is Reverse. A single tween
    // that ended the other way keeps the target active.
    for (const Ref<UITweener>& tween : mTweens) {
        if (!tween) continue;
        if (tween->enabled()) return;
        if (tween->direction() != Direction(disableWhenFinished)) deactivates = false;
    }
    mAwaitsEnd = false;
    mTweens.Clear();
    if (deactivates) BrixTools::SetActive(tweenTarget, false);
}

} // namespace UlmarEngine::Brix
