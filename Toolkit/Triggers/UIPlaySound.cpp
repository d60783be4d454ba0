/*
 * Plays one audio clip when the chosen kind of event occurs. Pointer handlers turn an event and
 * its state into a Trigger value, and PlayOn compares that with the chosen one and checks canPlay.
 * Enabling, disabling and direct calls to Play go around that check.
 */
#include "Toolkit/Triggers/UIPlaySound.h"
#include "ScriptApi/Media/AudioClip.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIPlaySound::Describe(Description<UIPlaySound>& type) {
    type.Class<ScriptBehaviour>("UIPlaySound");
    type.Field("audioClip", &UIPlaySound::audioClip);
    type.Field("trigger", &UIPlaySound::trigger);
    type.Field("volume", &UIPlaySound::volume);
    type.Field("pitch", &UIPlaySound::pitch);
    type.Method("Play", &UIPlaySound::Play);
    type.Method("OnEnable", &UIPlaySound::OnEnable);
    type.Method("OnDisable", &UIPlaySound::OnDisable);
    type.Method("OnHover", &UIPlaySound::OnHover);
    type.Method("OnPress", &UIPlaySound::OnPress);
    type.Method("OnClick", &UIPlaySound::OnClick);
    type.Method("OnSelect", &UIPlaySound::OnSelect);
}

void UIPlaySound::Play() { BrixTools::PlaySound(audioClip, volume, pitch); }

// An object without a UIButton counts as enabled.
bool UIPlaySound::canPlay() const {
    const Ref<UIButton> button = GetComponent<UIButton>();
    return enabled() && (!button || button->isEnabled());
}

void UIPlaySound::PlayOn(Trigger event) {
    if (event == trigger && canPlay()) Play();
}

void UIPlaySound::OnEnable() {
    if (trigger == Trigger::OnEnable) Play();
}

void UIPlaySound::OnDisable() {
    if (trigger == Trigger::OnDisable) Play();
}

void UIPlaySound::OnHover(bool isOver) {
    // Only a mouse-over trigger filters repeats: hover true, true, false, true plays at the first
    // and the last.
    if (trigger == Trigger::OnMouseOver && std::exchange(mIsOver, isOver) == isOver) return;
    PlayOn(isOver ? Trigger::OnMouseOver : Trigger::OnMouseOut);
}

void UIPlaySound::OnPress(bool isPressed) {
    // Noted before the early return below, so that repeated presses update it too.
    mMayClick = canPlay();
    if (trigger == Trigger::OnPress && std::exchange(mIsOver, isPressed) == isPressed) return;
    PlayOn(isPressed ? Trigger::OnPress : Trigger::OnRelease);
}

void UIPlaySound::OnClick() {
    // One click uses up the note. If the button was enabled at the release but a click handler has
    // since disabled it, the sound still plays; a click with no press before it relies on canPlay
    // alone.
    const bool mayClick = std::exchange(mMayClick, false);
    if (trigger == Trigger::OnClick && (mayClick || canPlay())) Play();
}

void UIPlaySound::OnSelect(bool isSelected) {
    if (canPlay() && CurrentPointer::SelectionCountsAsHover(isSelected)) OnHover(isSelected);
}

} // namespace UlmarEngine::Brix
