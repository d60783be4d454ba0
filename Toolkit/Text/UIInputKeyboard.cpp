// The input of a selected input field: the on-screen keyboard, keys and pointers.
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Math/Plane.h"
#include "Toolkit/Buttons/UIKeyNavigation.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Text/UIInput.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Utilities/RealTime.h"

namespace UlmarEngine::Brix {

/// Some systems report arrow keys as typed characters of this private-use range.
static constexpr char16_t kFirstArrowCharacter = 0xF700, kLastArrowCharacter = 0xF703;

// ---- Selection

void UIInput::SetIsSelected(bool select) {
    // A hardware keyboard's Return ends the editing, and the onSubmit of a chat may ask for the next line.
    if (select && isSelected() && current == this && !mKeyboard && !TouchScreenKeyboard::isSupported())
        BeginEditing();
    else if (select)
        UICamera::SetSelectedObject(gameObject());
    else if (isSelected())
        UICamera::SetSelectedObject(nullptr);
}

void UIInput::OnSelect(bool isSelected) {
    if (isSelected)
        OnSelectEvent();
    else
        OnDeselectEvent();
}

void UIInput::OnSelectEvent() {
    mSelectMe = true;
    mSelectTime = Time::frameCount();
    selection = this;
    Init();
    if (!label) return;
    mEllipsis = label->overflowEllipsis();
    label->SetOverflowEllipsis(false);
    if (enabled()) BeginEditing(); // at once, or the next letter would go to the game
}

void UIInput::OnDeselectEvent() {
    Init();
    if (label) label->SetOverflowEllipsis(mEllipsis);
    // The press that leaves the field may come in the frame in which its last characters were typed.
    if (mKeyboard && mKeyboard->active() && !mWaitForKeyboard) TakeKeyboardText(mKeyboard->text());
    CloseKeyboard();
    selection = nullptr;
    UpdateLabel();
}

void UIInput::CloseKeyboard() {
    mWaitForKeyboard = false;
    if (mKeyboard) std::exchange(mKeyboard, nullptr)->SetActive(false);
    Input::SetImeCompositionMode(IMECompositionMode::Auto);
}

/// The event camera sends nothing to an inactive object, so a field whose window closes must end the editing itself.
void UIInput::OnDisable() {
    if (isSelected() && UICamera::selectedObject() == gameObject()) UICamera::SetSelectedObject(nullptr);
    if (isSelected()) OnDeselectEvent();
    Cleanup();
}

// ---- A frame

void UIInput::Update() {
    if (!isSelected() || mSelectTime == Time::frameCount() || !label) return;
    Init();
    if (mWaitForKeyboard && mKeyboard && !mKeyboard->active() && !mKeyboard->done()) return;
    mWaitForKeyboard = false;
    if (std::exchange(mSelectMe, false)) SelectText();

    if (!mKeyboard)
        ReadTypedText();
    else if (!ReadKeyboard())
        return;
    ShowComposition();
    if (!isSelected() || !label) return; // a callback has ended the editing
    Blink();
    if (label->finalAlpha != mLastAlpha || label->width() != mLastWidth) UpdateLabel();
    ReadSubmitKeys();
}

bool UIInput::inputShouldBeHidden() const {
    return hideInput && label && !label->multiLine() && inputType != InputType::Password;
}

void UIInput::BeginEditing() {
    const bool isHidden = inputShouldBeHidden();
    TouchScreenKeyboard::SetHideInput(isHidden);
    mCached = isHidden ? FixedTexts::kKeyboardPlaceholder : mValue;
    mKeyboard = OpenKeyboard(mCached);
    mWaitForKeyboard = bool(mKeyboard);
    UpdateLabel();
}

void UIInput::SelectText() {
    mDrawStart = 0;
    mSelectionEnd = mValue.Length();
    mSelectionStart = selectAllTextOnFocus && !KeyboardShowsText() ? 0 : mSelectionEnd;
    UpdateLabel();
}

Ref<TouchScreenKeyboard> UIInput::OpenKeyboard(const String& text) {
    if (inputType == InputType::Password) return TouchScreenKeyboard::Open(text, keyboardType, false, false, true);
    const bool autocorrection = inputType == InputType::AutoCorrect && !inputShouldBeHidden();
    // An on-screen keyboard's Return always breaks the line, as it has another button that submits.
    const bool returnSubmits = onReturnKey == OnReturnKey::Submit && !TouchScreenKeyboard::isSupported();
    const bool multiline = label->multiLine() && !hideInput && !returnSubmits;
    return TouchScreenKeyboard::Open(text, keyboardType, autocorrection, multiline, false, false, defaultText());
}

// ---- The on-screen keyboard

/// Returns false if the keyboard was closed, which ends the editing.
bool UIInput::ReadKeyboard() {
    const Ref<TouchScreenKeyboard> keyboard = mKeyboard;
    const bool hasClosed = keyboard->done() || !keyboard->active();
    const bool wasCanceled = hasClosed && keyboard->wasCanceled();
    if (!wasCanceled) TakeKeyboardText(keyboard->text());
    if (!hasClosed) return true;

    if (mKeyboard == keyboard) mKeyboard = nullptr;     // a callback may select the next field, which opens its own
    if (!wasCanceled && keyboard->IsLatest()) Submit(); // otherwise another field has opened it for itself
    if (!mKeyboard) SetIsSelected(false);               // otherwise onSubmit has begun the next line of a chat
    return false;
}

/// A keyboard without a text box holds only the placeholder. Text after the placeholder was typed; if the placeholder
/// is missing, backspace was pressed first.
void UIInput::TakeKeyboardText(const String& text) {
    if (!inputShouldBeHidden()) {
        if (std::exchange(mCached, text) != text) SetValue(text);
        return;
    }
    if (text == FixedTexts::kKeyboardPlaceholder) return;
    const String placeholder = FixedTexts::kKeyboardPlaceholder;
    mKeyboard->SetText(placeholder);
    const bool hasPlaceholder = text.View().starts_with(placeholder.View());
    if (!hasPlaceholder) DoBackspace();
    const String typed = hasPlaceholder ? text.Substring(placeholder.Length()) : text;
    if (!String::IsNullOrEmpty(typed)) Insert(typed);
}

// ---- Keys

void UIInput::ReadTypedText() {
    if (!Input::compositionString().View().empty()) return;
    const String typed = Input::inputString();
    for (char16_t ch : typed.View())
        if (ch >= ' ' && (ch < kFirstArrowCharacter || ch > kLastArrowCharacter)) Insert(String(ch));
}

void UIInput::ShowComposition() {
    const String composition = Input::compositionString();
    if (mLastIME.View() == composition.View()) return;
    mLastIME = composition;
    UpdateLabel();
    ExecuteOnChange();
}

void UIInput::ReadSubmitKeys() {
    if (!mCam) mCam = UICamera::FindCameraForLayer(gameObject()->layer());
    if (!mCam) return;
    const bool isControlHeld = Input::GetKey(KeyCode::LeftControl) || Input::GetKey(KeyCode::RightControl);
    const bool breaksLine = label->multiLine() && isControlHeld == (onReturnKey == OnReturnKey::Submit);
    const bool readsTab = !mCam->useKeyboard; // with useKeyboard, the event camera sends Tab

    for (KeyCode key : {mCam->submitKey0, mCam->submitKey1}) {
        if (!UICamera::GetKeyDown(key)) continue;
        if (breaksLine) {
            if (!mKeyboard) Insert(FixedTexts::kLineBreak); // an on-screen keyboard has inserted it already
            continue;
        }
        if (UICamera::controller->current) UICamera::controller->clickNotification = UICamera::ClickNotification::None;
        UICamera::SetCurrentKey(key);
        Submit();
    }
    if (readsTab && UICamera::GetKeyUp(KeyCode::Tab)) OnKey(KeyCode::Tab);
    for (KeyCode key : {mCam->cancelKey0, mCam->cancelKey1}) // the event camera tells only fields with UIKeyNavigation
        if (UICamera::GetKeyDown(key)) OnKey(key);
}

void UIInput::OnKey(KeyCode key) {
    const bool cancels = mCam && (key == mCam->cancelKey0 || key == mCam->cancelKey1);
    if (mIgnoreKey == Time::frameCount() || (!cancels && key != KeyCode::Tab)) return;
    mIgnoreKey = Time::frameCount();
    SetIsSelected(false);
    if (cancels) return;
    if (const Ref<UIKeyNavigation> navigation = GetComponent<UIKeyNavigation>()) navigation->OnKey(KeyCode::Tab);
}

// ---- Pointers

void UIInput::OnPress(bool isPressed) {
    const bool extends = Input::GetKey(KeyCode::LeftShift) || Input::GetKey(KeyCode::RightShift);
    if (isPressed && isSelected()) MoveCaretToPointer(!extends);
}

void UIInput::OnDrag(Vector2) { MoveCaretToPointer(false); }

void UIInput::MoveCaretToPointer(bool startsSelection) {
    if (!label || UICamera::currentScheme() == UICamera::ControlScheme::Controller) return;
    SetSelectionEnd(GetCharUnderMouse());
    if (startsSelection) SetSelectionStart(mSelectionEnd);
}

int UIInput::GetCharUnderMouse() {
    const Corners corners = label->worldCorners();
    const Ray ray = UICamera::currentRay();
    float distance = 0;
    if (!Plane(corners[0], corners[1], corners[2]).Raycast(ray, distance)) return 0;
    return mDrawStart + label->GetCharacterIndex(ray.GetPoint(distance));
}

} // namespace UlmarEngine::Brix
