#include "Toolkit/Buttons/UIKeyBinding.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Controls/UIProgressBar.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Events/Reach.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Text/UIInput.h"

namespace UlmarEngine::Brix {

void UIKeyBinding::Describe(Description<UIKeyBinding>& type) {
    type.Class<ScriptBehaviour>("UIKeyBinding");
    type.Field("keyCode", &UIKeyBinding::keyCode);
    type.Field("modifier", &UIKeyBinding::modifier);
    type.Field("action", &UIKeyBinding::action);
    type.Method("OnEnable", &UIKeyBinding::OnEnable);
    type.Method("OnDisable", &UIKeyBinding::OnDisable);
    type.Method("Start", &UIKeyBinding::Start);
    type.Method("Update", &UIKeyBinding::Update);
    type.Method("OnSubmit", &UIKeyBinding::OnSubmit);
    type.ResetStatics([] { mList = {}; });
}

bool UIKeyBinding::IsBound(KeyCode key) {
    return mList.FindIndex([key](const Ref<UIKeyBinding>& binding) { return binding->keyCode == key; }) >= 0;
}

void UIKeyBinding::Start() {
    const Ref<UIInput> input = GetComponent<UIInput>();
    mIsInput = bool(input);
    if (input) EventDelegate::Add(input->onSubmit, {this, &UIKeyBinding::OnSubmit});
}

void UIKeyBinding::OnSubmit() {
    if (UICamera::currentKey() == keyCode && IsModifierActive()) mIgnoreUp = true;
}

bool UIKeyBinding::IsModifierActive() {
    const auto shift = [] { return UICamera::GetKey(KeyCode::LeftShift) || UICamera::GetKey(KeyCode::RightShift); };
    const auto control = [] {
        return UICamera::GetKey(KeyCode::LeftControl) || UICamera::GetKey(KeyCode::RightControl);
    };
    const auto alt = [] { return UICamera::GetKey(KeyCode::LeftAlt) || UICamera::GetKey(KeyCode::RightAlt); };
    switch (modifier) {
    case Modifier::Any: return true;
    case Modifier::Shift: return shift();
    case Modifier::Control: return control();
    case Modifier::Alt: return alt();
    case Modifier::None: return !shift() && !control() && !alt();
    }
    return false;
}

/// Whether a submit key presses a control in this frame, in which the event camera may update before or after the
/// binding. Sliders leave the press to the bindings.
static bool IsSubmitting() {
    const Ref<UICamera> events = UICamera::eventHandler();
    if (!events || !events->TakesKeys() || !events->ReadSubmitKey(UICamera::GetKeyDown)) return false;
    if (UICamera::currentScheme() != UICamera::ControlScheme::Controller) return false;
    const CurrentScope scope(UICamera::current, &*events);
    const Ref<GameObject> pressed = UICamera::controller->pressed;
    const Ref<GameObject> target = pressed ? pressed : UICamera::controllerNavigationObject();
    return target && !target->GetComponent<UIProgressBar>();
}

/// Whether a dialogue covers the object and has a binding of the same key.
bool UIKeyBinding::IsReplaced() {
    const auto isOnTop = [this](const Ref<UIKeyBinding>& other) {
        return other->keyCode == keyCode && other->IsModifierActive() && !Reach::IsOutOfReach(other->gameObject());
    };
    return Reach::IsOutOfReach(gameObject()) && mList.FindIndex(isOnTop) >= 0;
}

void UIKeyBinding::Update() {
    // The press that closes a popup list or leaves an input field does nothing else.
    const bool isTaken = UICamera::inputHasFocus() || UIPopupList::isOpen();
    const bool wasTaken = std::exchange(mWasTaken, isTaken);
    if (UICamera::inputHasFocus() || keyCode == KeyCode::None) return;
    const bool clicks = action == Action::PressAndClick || action == Action::All;
    const bool selects = action == Action::Select || action == Action::All;
    const bool wentDown = !isTaken && !wasTaken && UICamera::GetKeyDown(keyCode) && IsModifierActive() &&
                          !IsSubmitting() && !IsReplaced();
    const bool wentUp = UICamera::GetKeyUp(keyCode);

    if (wentDown) {
        mPress = true;
        mIgnoreUp = false; // of an earlier press, whose release a keyboard may have kept
    }
    if (wentDown && clicks) {
        UICamera::SetCurrentKey(keyCode);
        OnBindingPress(true);
    }
    if (!wentUp) return;
    if (mPress && clicks) {
        UICamera::SetCurrentKey(keyCode);
        OnBindingPress(false);
        OnBindingClick();
    }
    if (selects) SelectOnRelease();
    mPress = false;
}

void UIKeyBinding::SelectOnRelease() {
    const bool isIgnored = std::exchange(mIgnoreUp, false);
    if (!mPress) return;
    if (!mIsInput) {
        UICamera::SetCurrentScheme(UICamera::ControlScheme::Controller); // or the mouse would take the highlight back
        UICamera::SetHoveredObject(gameObject());
    } else if (!isIgnored && !UICamera::inputHasFocus()) {
        UICamera::SetSelectedObject(gameObject());
    }
}

void UIKeyBinding::OnBindingPress(bool pressed) { UICamera::Notify(gameObject(), "OnPress", pressed); }
void UIKeyBinding::OnBindingClick() { UICamera::Notify(gameObject(), "OnClick"); }

} // namespace UlmarEngine::Brix
