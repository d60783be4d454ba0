/*
 * Holds an on/off state and shows it with a sprite, an animation or tweens. SetValue applies the
 * group's rules, Set asks Accepts and stamps the choice, and Apply changes the state, notifies and
 * plays the transition. Before Start has run, a change is only recorded as the starting state,
 * without any notification. Toggles of one group find each other through the static list, and the
 * rising mChoiceCount, copied to mChosenAt, tells which was chosen last.
 */
#include "Toolkit/Controls/UIToggle.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Media/Animator.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Triggers/ActiveAnimation.h"
#include "Toolkit/Tweens/LegacyMessage.h"
#include "Toolkit/Tweens/TweenAlpha.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIToggle::Describe(Description<UIToggle>& type) {
    type.Class<UIWidgetContainer>("UIToggle");
    type.Field("group", &UIToggle::group);
    type.Field("activeSprite", &UIToggle::activeSprite);
    type.Field("activeAnimation", &UIToggle::activeAnimation);
    type.Field("animator", &UIToggle::animator);
    type.Field("tween", &UIToggle::tween);
    type.Field("startsActive", &UIToggle::startsActive);
    type.Field("instantTween", &UIToggle::instantTween);
    type.Field("optionCanBeNone", &UIToggle::optionCanBeNone);
    type.Field("onChange", &UIToggle::onChange);
    type.Field("checkSprite", &UIToggle::checkSprite, SerializeField());
    type.Field("checkAnimation", &UIToggle::checkAnimation, SerializeField());
    type.Field("eventReceiver", &UIToggle::eventReceiver, SerializeField());
    type.Field("functionName", &UIToggle::functionName, SerializeField());
    type.Field("startsChecked", &UIToggle::startsChecked, SerializeField());
    type.Property("value", &UIToggle::value, &UIToggle::SetValue);
    type.Property("isChecked", &UIToggle::isChecked, &UIToggle::SetIsChecked);
    type.Method("Set", &UIToggle::Set);
    type.Method("OnEnable", &UIToggle::OnEnable);
    type.Method("OnDisable", &UIToggle::OnDisable);
    type.Method("Start", &UIToggle::Start);
    type.Method("OnClick", &UIToggle::OnClick);
    type.ResetStatics([] {
        list = {};
        // If current stayed set, NotifyChange would return early for all toggles.
        current = nullptr;
        mChoiceCount = 0;
    });
}

/// Disabled toggles aren't turned off when another one of their group is chosen, so the later choice wins here.
void UIToggle::OnEnable() {
    list.Add(this);
    // A toggle that hasn't started yet settles its group in Start instead.
    if (!mStarted || !mIsActive || group == 0) return;
    // If this one was chosen as number 3 and another that is on as number 5, this one goes off;
    // otherwise the others do.
    if (IsOutdated())
        Set(false);
    else
        TurnOffOthers();
}

Ref<UIToggle> UIToggle::GetActiveToggle(int group) {
    // Only toggles in the list are searched; null means that none of them is on in this group.
    for (const Ref<UIToggle>& toggle : list)
        if (toggle->group == group && toggle->mIsActive) return toggle;
    return nullptr;
}

bool UIToggle::isColliderEnabled() const { return UICamera::HasCollider(gameObject()); }

void UIToggle::Start() {
    // Moves the older field over once, as the exchange clears it.
    if (std::exchange(startsChecked, false)) startsActive = true;
    if (!Application::isPlaying()) {
        UpgradeForEditor();
        return;
    }
    if (group != 0 && IsOutdated()) startsActive = false;
    mIsActive = !startsActive; // makes the start value a change, with all its effects
    // Has to be set before Apply, which would otherwise only record the state.
    mStarted = true;
    const bool wasInstant = std::exchange(instantTween, true);
    // Calls Apply and not Set, so that starting doesn't count as a new choice.
    if (Accepts(startsActive)) Apply(startsActive);
    instantTween = wasInstant;
}

void UIToggle::UpgradeForEditor() {
    // An old reference moves only into an empty new field, so a newer setting is never replaced.
    if (checkSprite && !activeSprite) activeSprite = std::exchange(checkSprite, nullptr);
    if (checkAnimation && !activeAnimation) activeAnimation = std::exchange(checkAnimation, nullptr);
    if (!EventDelegate::IsValid(onChange)) return;
    eventReceiver = nullptr;
    functionName = nullptr;
}

void UIToggle::OnClick() {
    if (enabled() && isColliderEnabled() && !CurrentPointer::IsRightButton()) SetValue(!value());
}

void UIToggle::SetValue(bool value) {
    if (!mStarted) {
        startsActive = value;
        // Counted even before Start, so that IsOutdated can compare choices made while toggles are
        // still loading.
        if (value) mChosenAt = ++mChoiceCount;
    } else if (value || group == 0 || optionCanBeNone) {
        Set(value);
    }
}

void UIToggle::Set(bool state) {
    if (!Accepts(state)) return;
    // Stamped before Apply, whose handlers may enable another toggle of the group that compares
    // the stamps.
    if (state) mChosenAt = ++mChoiceCount;
    Apply(state);
}

void UIToggle::Apply(bool state) {
    if (!mStarted) {
        mIsActive = startsActive = state;
        if (activeSprite) activeSprite->SetAlpha(state ? 1 : 0);
        return;
    }
    if (state == mIsActive) return;

    // The others go off, and report it, before this one is on, so its own handlers don't find the
    // previous choice still active.
    if (state && group != 0) TurnOffOthers();
    // Changed before the handlers run, because they read the new state and may set it again.
    mIsActive = state;
    ShowActiveSprite(state);
    NotifyChange();
    if (mIsActive == state) PlayTransition(state); // otherwise a handler has changed it back
}

bool UIToggle::IsOutdated() const {
    for (const Ref<UIToggle>& other : list)
        if (other->group == group && other->value() && other->mChosenAt > mChosenAt) return true;
    return false;
}

void UIToggle::TurnOffOthers() {
    for (int i = 0; i < list.size;) {
        const int size = list.size;
        if (const Ref<UIToggle> other = list[i]; &*other != this && other->group == group) other->Set(false);
        // A handler may enable or disable toggles and so shift the indices. Starting over is
        // cheap, as toggles that are already off return early in Apply.
        i = list.size == size ? i + 1 : 0; // starts over after a handler has changed the list
    }
}

// A toggle that isn't active jumps to the end state as well.
bool UIToggle::IsInstant() { return instantTween || !BrixTools::IsActive(this); }

void UIToggle::ShowActiveSprite(bool state) {
    constexpr float kFadeSeconds = 0.15f;
    if (!activeSprite) return;
    if (!IsInstant()) {
        // Kept in mFade, so that a later instant change can stop this fade.
        mFade = TweenAlpha::Begin(activeSprite->gameObject(), kFadeSeconds, state ? 1 : 0);
        return;
    }
    if (mFade) mFade->SetEnabled(false); // the fade aims at an earlier value
    activeSprite->SetAlpha(state ? 1 : 0);
}

void UIToggle::NotifyChange() {
    // A toggle changed by another toggle's handler updates its look but doesn't call its own
    // handlers.
    if (current) return;
    const CurrentScope scope(current, this);
    if (EventDelegate::IsValid(onChange))
        EventDelegate::Execute(onChange);
    else
        SendLegacyMessage(eventReceiver, functionName, mIsActive);
}

void UIToggle::PlayTransition(bool state) {
    using namespace AnimationOrTween;
    const auto play = [&](const auto& animated) {
        const Ref<ActiveAnimation> player =
            ActiveAnimation::Play(animated, nullptr, state ? Direction::Forward : Direction::Reverse,
                                  EnableCondition::IgnoreDisabledState, DisableCondition::DoNotDisable);
        // An instant change still starts the animation, then takes it straight to its end.
        if (player && IsInstant()) player->Finish();
    };
    // Only the first of these that is set plays: the animator, then the animation, then the tween.
    if (animator)
        play(animator);
    else if (activeAnimation)
        play(activeAnimation);
    else if (tween)
        PlayTweens(state);
}

void UIToggle::PlayTweens(bool state) {
    const int tweenGroup = tween->tweenGroup;
    const Array<Ref<UITweener>> tweens =
        tweenGroup == 0 ? Array<Ref<UITweener>>{tween} : tween->GetComponentsInChildren<UITweener>();
    for (const Ref<UITweener>& played : tweens) {
        if (!played || played->tweenGroup != tweenGroup) continue;
        played->Play(state);
        // Playing backwards ends at factor 0, so off jumps to 0 and on to 1.
        if (IsInstant()) played->SetTweenFactor(state ? 1 : 0);
    }
}

} // namespace UlmarEngine::Brix
