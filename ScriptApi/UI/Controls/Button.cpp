/*
 * Calls the onClick listeners on a left click or a submit, provided the button takes input. A
 * submit also shows the pressed state, and a coroutine then returns the button to whatever state
 * fits it.
 */
#include "ScriptApi/UI/Controls/Button.h"

namespace UlmarEngine::UI {

void Button::Describe(Description<Button>& type) {
    type.Class<Selectable>("UlmarEngine.UI.Button");
    EventSystems::Implements<IPointerClickHandler, ISubmitHandler>(type);
    type.Field("m_OnClick", &Button::m_OnClick, SerializeField());
    type.Property("onClick", &Button::onClick, &Button::SetOnClick);
    type.Method("OnSubmit", &Button::OnSubmit);
}
void Button::ButtonClickedEvent::Describe(Description<ButtonClickedEvent>& type) {
    type.Class<UlmarEvent>("UlmarEngine.UI.Button+ButtonClickedEvent", Serializable());
}

void Button::Press() {
    if (TakesInput()) onClick()->Invoke();
}

void Button::OnPointerClick(const Ref<PointerEventData>& eventData) {
    if (eventData->IsLeftButton()) Press();
}

void Button::OnSubmit(const Ref<BaseEventData>&) {
    Press();
    if (!TakesInput()) return; // a listener may have disabled it
    DoStateTransition(SelectionState::Pressed, false);
    StartCoroutine(OnFinishSubmit());
}

Coroutine Button::OnFinishSubmit() {
    const float fadeTime = colors().fadeDuration;
    // Unscaled time keeps the fade running when the game's time scale is 0. A fadeDuration of 0
    // skips the loop, so the state is evaluated without a wait.
    for (float elapsed = 0; elapsed < fadeTime;) {
        elapsed += Time::unscaledDeltaTime();
        co_yield nullptr;
    }
    InternalEvaluateAndTransitionToSelectionState(false); // it may have been disabled during the fade
}

} // namespace UlmarEngine::UI
