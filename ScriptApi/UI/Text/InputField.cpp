// An input field's settings, its focus, and the on-screen keyboard.
#include "ScriptApi/UI/Text/InputField.h"
#include "ScriptApi/EventSystems/EventSystem.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/UI/CanvasUpdateRegistry.h"
#include "ScriptApi/UI/Utilities/SetPropertyUtility.h"
#include "ScriptCore/Unicode.h"

namespace UlmarEngine::UI {

using EventSystems::EventSystem;

// Without a current event system, no field counts as selected.
static bool IsSelected(const InputField& field) {
    const Ref<EventSystem> events = EventSystem::current();
    return events && events->currentSelectedGameObject() == field.gameObject();
}

void InputField::Describe(Description<InputField>& type) {
    type.Class<Selectable>("UlmarEngine.UI.InputField");
    EventSystems::Implements<IUpdateSelectedHandler, IBeginDragHandler, IDragHandler, IEndDragHandler,
                             IPointerClickHandler, ISubmitHandler, ICanvasElement>(type);
    // The first group of names is the stored form of the field, so these strings must stay as they
    // are for saved data to load. The properties further down are the interface for scripts, and
    // go through the setters with their side effects.
    type.Field("m_TextComponent", &InputField::m_TextComponent, SerializeField());
    type.Field("m_Placeholder", &InputField::m_Placeholder, SerializeField());
    type.Field("m_ContentType", &InputField::m_ContentType, SerializeField());
    type.Field("m_InputType", &InputField::m_InputType, SerializeField());
    type.Field("m_AsteriskChar", &InputField::m_AsteriskChar, SerializeField());
    type.Field("m_KeyboardType", &InputField::m_KeyboardType, SerializeField());
    type.Field("m_LineType", &InputField::m_LineType, SerializeField());
    type.Field("m_HideMobileInput", &InputField::m_HideMobileInput, SerializeField());
    type.Field("m_CharacterValidation", &InputField::m_CharacterValidation, SerializeField());
    type.Field("m_CharacterLimit", &InputField::m_CharacterLimit, SerializeField());
    type.Field("m_EndEdit", &InputField::m_EndEdit, SerializeField());
    type.Field("m_OnValueChange", &InputField::m_OnValueChange, SerializeField());
    type.Field("m_SelectionColor", &InputField::m_SelectionColor, SerializeField());
    type.Field("m_Text", &InputField::m_Text, SerializeField());
    type.Field("m_CaretBlinkRate", &InputField::m_CaretBlinkRate, SerializeField());

    type.Property("text", &InputField::text, &InputField::SetText);
    type.Property("onValueChange", &InputField::onValueChange, &InputField::SetOnValueChange);
    type.Property("onEndEdit", &InputField::onEndEdit, &InputField::SetOnEndEdit);
    type.Property("contentType", &InputField::contentType, &InputField::SetContentType);
    type.Property("lineType", &InputField::lineType, &InputField::SetLineType);
    type.Property("inputType", &InputField::inputType, &InputField::SetInputType);
    type.Property("keyboardType", &InputField::keyboardType, &InputField::SetKeyboardType);
    type.Property("characterValidation", &InputField::characterValidation, &InputField::SetCharacterValidation);
    type.Property("onValidateInput", &InputField::onValidateInput, &InputField::SetOnValidateInput);
    type.Property("characterLimit", &InputField::characterLimit, &InputField::SetCharacterLimit);
    type.Property("textComponent", &InputField::textComponent, &InputField::SetTextComponent);
    type.Property("placeholder", &InputField::placeholder, &InputField::SetPlaceholder);
    type.Property("asteriskChar", &InputField::asteriskChar, &InputField::SetAsteriskChar);
    type.Property("selectionColor", &InputField::selectionColor, &InputField::SetSelectionColor);
    type.Property("caretBlinkRate", &InputField::caretBlinkRate, &InputField::SetCaretBlinkRate);
    type.Property("shouldHideMobileInput", &InputField::shouldHideMobileInput, &InputField::SetShouldHideMobileInput);
    type.Property("caretPosition", &InputField::caretPosition, &InputField::SetCaretPosition);
    type.Property("selectionAnchorPosition", &InputField::selectionAnchorPosition,
                  &InputField::SetSelectionAnchorPosition);
    type.Property("selectionFocusPosition", &InputField::selectionFocusPosition,
                  &InputField::SetSelectionFocusPosition);

    type.Method("LateUpdate", &InputField::LateUpdate);
    type.Method("ActivateInputField", &InputField::ActivateInputField);
    type.Method("DeactivateInputField", &InputField::DeactivateInputField);
    type.Method("SelectAll", &InputField::SelectAll);
    type.Method("MoveTextStart", &InputField::MoveTextStart);
    type.Method("MoveTextEnd", &InputField::MoveTextEnd);
    type.Method("ProcessEvent", &InputField::ProcessEvent);
    // The keyboard and its owner belong together, as OwnsKeyboard tests both, so they are reset
    // together.
    type.ResetStatics([] {
        m_Keyboard = nullptr;
        s_KeyboardOwner = nullptr;
    });
}
// The plus sign separates a nested class from its outer class, as in .NET type names.
void InputField::SubmitEvent::Describe(Description<SubmitEvent>& type) {
    type.Class<UlmarEvent>("UlmarEngine.UI.InputField+SubmitEvent", Serializable());
}
void InputField::OnChangeEvent::Describe(Description<OnChangeEvent>& type) {
    type.Class<UlmarEvent>("UlmarEngine.UI.InputField+OnChangeEvent", Serializable());
}

void InputField::OnEnable() {
    Selectable::OnEnable();
    // Stored data or a script can leave a null string, which is told apart from an empty one here.
    if (m_Text == nullptr) m_Text = "";
    // The range starts out as the whole text. UpdateLabel, called last, can then work from a valid
    // range and a label that is already being listened to.
    m_DrawStart = 0;
    m_DrawEnd = m_Text.Length();
    ListenToLabel(true);
    UpdateLabel();
}

void InputField::OnDisable() {
    // The handle is cleared as the coroutine is stopped, so that no later code finds a handle to a
    // stopped routine.
    for (Coroutine* routine : {&m_BlinkCoroutine, &m_DragCoroutine})
        if (*routine != nullptr) StopCoroutine(std::exchange(*routine, nullptr));
    m_UpdateDrag = false;
    // This ends the editing while the label is still connected, and may call onEndEdit listeners.
    // The steps below come after it, so that a rebuild requested on the way is withdrawn as well.
    DeactivateInputField();
    ListenToLabel(false);
    CanvasUpdateRegistry::UnRegisterCanvasElementForRebuild(Ref(this));
    m_Vbo.Clear();
    // Uploading an empty list removes the caret and the highlight from the screen.
    if (m_CachedInputRenderer) m_CachedInputRenderer->SetVertices(m_Vbo);
    Selectable::OnDisable();
}

// ---- The text

bool InputField::OwnsKeyboard() const { return m_Keyboard && s_KeyboardOwner && &*s_KeyboardOwner == this; }

// While this field's keyboard is open and the field is selected, the keyboard's text is the
// current one, and m_Text may lag behind it until the next LateUpdate. In all other cases m_Text
// counts.
String InputField::text() const {
    return OwnsKeyboard() && m_Keyboard->active() && IsSelected(*this) ? m_Keyboard->text() : m_Text;
}

void InputField::SetText(const String& value) {
    // An unchanged text causes no event. The comparison is with text(), and so with what the user
    // sees on an open keyboard.
    if (text().View() == value.View()) return;
    m_Text = value == nullptr ? "" : value;
    // Without this, MirrorKeyboard would find the keyboard's old text different from m_Text and
    // take it back.
    if (OwnsKeyboard()) m_Keyboard->SetText(m_Text);
    // Positions must not lie beyond the end. If the new text is "abc", an anchor at 5 moves both
    // ends to 3. With the anchor at 1 and the caret at 8, only the caret moves to 3, and the
    // selection runs from 1 to 3.
    if (m_CaretPosition > m_Text.Length()) m_CaretPosition = m_CaretSelectPosition = m_Text.Length();
    m_CaretSelectPosition = Mathf::Min(m_CaretSelectPosition, m_Text.Length());
    SendOnValueChangedAndUpdateLabel();
}

void InputField::SendOnValueChanged() {
    if (m_OnValueChange) onValueChange()->Invoke(text());
}

// Listeners run first, so if one of them changes the text again, the label is updated for the
// final text.
void InputField::SendOnValueChangedAndUpdateLabel() {
    SendOnValueChanged();
    UpdateLabel();
}

// ---- Settings

void InputField::SetTextComponent(const Ref<Text>& label) {
    if (m_TextComponent == label) return;
    // The callbacks have to come off the old label before the member is replaced, or that label
    // would keep calling this field.
    ListenToLabel(false);
    m_TextComponent = label;
    // An inactive field doesn't listen. OnEnable connects the label later.
    ListenToLabel(IsActive());
    UpdateLabel();
}

void InputField::SetPlaceholder(const Ref<Graphic>& placeholder) {
    m_Placeholder = placeholder;
    UpdateLabel();
}

/// When the label's size or font changes, another part of the text fits. The caret shares the label's material.
void InputField::ListenToLabel(bool listen) {
    if (!m_TextComponent) return;
    // A delegate made anew from the same object and method stands for the one registered earlier,
    // so none has to be stored.
    const Graphic::DirtyCallback onVertices(this, &InputField::UpdateLabel);
    const Graphic::DirtyCallback onMaterial(this, &InputField::MarkGeometryAsDirty);
    // Unregistering first keeps a repeated call from registering the callbacks twice.
    m_TextComponent->UnregisterDirtyVerticesCallback(onVertices);
    m_TextComponent->UnregisterDirtyMaterialCallback(onMaterial);
    if (!listen) return;
    m_TextComponent->RegisterDirtyVerticesCallback(onVertices);
    m_TextComponent->RegisterDirtyMaterialCallback(onMaterial);
}

// Also serves the setters below, which switch to Custom after changing a single setting.
// EnforceContentType then does nothing, so the setting just made survives.
void InputField::SetContentType(ContentType type) {
    if (!SetPropertyUtility::SetStruct(m_ContentType, type)) return;
    EnforceContentType();
    UpdateLabel(); // a password may be shown from now on, or hidden
}

// Overwrites the separate settings with those of the content type. Pin, for example, gives
// password input, a number pad, integer validation and a single line.
void InputField::EnforceContentType() {
    using Keyboard = TouchScreenKeyboardType;
    // The content type is the index into this table, so the rows must be in the order of the enum.
    static constexpr struct {
        InputType input;
        Keyboard keyboard;
        CharacterValidation validation;
    } kPresets[] = {
        {InputType::Standard, Keyboard::Default, CharacterValidation::None},                  // Standard
        {InputType::AutoCorrect, Keyboard::Default, CharacterValidation::None},               // Autocorrected
        {InputType::Standard, Keyboard::NumberPad, CharacterValidation::Integer},             // IntegerNumber
        {InputType::Standard, Keyboard::NumbersAndPunctuation, CharacterValidation::Decimal}, // DecimalNumber
        {InputType::Standard, Keyboard::ASCIICapable, CharacterValidation::Alphanumeric},     // Alphanumeric
        {InputType::Standard, Keyboard::Default, CharacterValidation::Name},                  // Name
        {InputType::Standard, Keyboard::EmailAddress, CharacterValidation::EmailAddress},     // EmailAddress
        {InputType::Password, Keyboard::Default, CharacterValidation::None},                  // Password
        {InputType::Password, Keyboard::NumberPad, CharacterValidation::Integer}};            // Pin
    // This catches a missing row, but not two rows in the wrong order.
    static_assert(std::size(kPresets) == size_t(ContentType::Custom));
    // Custom is the first value past the table and keeps the settings as they are. A negative
    // value becomes a huge size_t and ends here too.
    if (size_t(m_ContentType) >= std::size(kPresets)) return;

    const auto& preset = kPresets[size_t(m_ContentType)];
    m_InputType = preset.input;
    m_KeyboardType = preset.keyboard;
    m_CharacterValidation = preset.validation;
    // Standard and Autocorrected keep their line type, as they allow several lines. The types
    // after them don't.
    if (m_ContentType > ContentType::Autocorrected) m_LineType = LineType::SingleLine;
}

void InputField::SetLineType(LineType type) {
    if (!SetPropertyUtility::SetStruct(m_LineType, type)) return;
    // Standard and Autocorrected work with every line type and stay. A Password field that is made
    // multi-line becomes Custom, since its preset demands a single line.
    if (m_ContentType > ContentType::Autocorrected) SetContentType(ContentType::Custom);
    UpdateLabel();
}
void InputField::SetInputType(InputType type) {
    if (!SetPropertyUtility::SetStruct(m_InputType, type)) return;
    SetContentType(ContentType::Custom);
    // SetContentType returns early if the type was Custom already, so the label is updated here in
    // any case.
    UpdateLabel();
}
void InputField::SetKeyboardType(TouchScreenKeyboardType type) {
    // ActivateInputFieldInternal passes the keyboard type on when it opens a keyboard, so a change
    // has no effect on the label.
    if (SetPropertyUtility::SetStruct(m_KeyboardType, type)) SetContentType(ContentType::Custom);
}
void InputField::SetCharacterValidation(CharacterValidation validation) {
    if (SetPropertyUtility::SetStruct(m_CharacterValidation, validation)) SetContentType(ContentType::Custom);
}

void InputField::SetCaretBlinkRate(float rate) {
    if (SetPropertyUtility::SetStruct(m_CaretBlinkRate, rate)) SetCaretActive();
}

bool InputField::shouldHideMobileInput() const {
    const RuntimePlatform platform = Application::platform();
    const bool isMobile = platform == RuntimePlatform::IPhonePlayer || platform == RuntimePlatform::Android ||
                          platform == RuntimePlatform::BlackBerryPlayer;
    // The stored setting only matters on the three mobile platforms. Elsewhere the result is true
    // whatever was set.
    return !isMobile || m_HideMobileInput;
}

// ---- Focus

void InputField::OnSelect(const Ref<BaseEventData>& eventData) {
    Selectable::OnSelect(eventData);
    ActivateInputField();
}

// The event data may be null: MirrorKeyboard calls this when the on-screen keyboard is finished.
void InputField::OnDeselect(const Ref<BaseEventData>& eventData) {
    DeactivateInputField();
    Selectable::OnDeselect(eventData);
}

void InputField::OnPointerClick(const Ref<PointerEventData>& eventData) {
    if (eventData->IsLeftButton()) ActivateInputField();
}

void InputField::OnSubmit(const Ref<BaseEventData>&) {
    // A submit event that arrives during editing must not request activation again.
    if (!isFocused()) ActivateInputField();
}

// Keeps the field looking focused after the press that focuses it. The flag is set after the test,
// so the first Pressed is shown as such. The Normal that may follow is turned into Highlighted,
// and so is every later state until DeactivateInputField clears the flag.
void InputField::DoStateTransition(SelectionState state, bool instant) {
    if (m_HasDoneFocusTransition) state = SelectionState::Highlighted;
    m_HasDoneFocusTransition |= state == SelectionState::Pressed;
    Selectable::DoStateTransition(state, instant);
}

// Only records a request, which LateUpdate carries out. Without a label that has a font, or while
// the field isn't interactable, the request is ignored.
void InputField::ActivateInputField() {
    if (!m_TextComponent || !m_TextComponent->font() || !IsInteractable()) return;
    if (!enabled() || !gameObject()->activeInHierarchy()) return; // IsActive is false until the field has woken
    // The field is still being edited but its keyboard has gone inactive, so the keyboard is
    // brought back with the current text. LateUpdate doesn't do this, as it activates only fields
    // without focus.
    if (isFocused() && OwnsKeyboard() && !m_Keyboard->active()) {
        m_Keyboard->SetActive(true);
        m_Keyboard->SetText(m_Text);
    }
    m_ShouldActivateNextUpdate = true;
}

void InputField::ActivateInputFieldInternal() {
    // Selecting comes first because the event system then deselects the previous object. If that
    // is another input field, it closes its keyboard and sets the composition mode to Auto, which
    // would undo the steps below if it happened after them.
    if (const Ref<EventSystem> events = EventSystem::current(); events && !IsSelected(*this))
        events->SetSelectedGameObject(gameObject());

    if (InPlaceEditing()) {
        Input::SetImeCompositionMode(IMECompositionMode::On); // also takes the keys from other fields
        if (m_InputType == InputType::Password) Input::SetImeCompositionMode(IMECompositionMode::Off);
        SelectAll();
    } else {
        if (Input::touchSupported()) TouchScreenKeyboard::SetHideInput(shouldHideMobileInput());
        m_Keyboard = TouchScreenKeyboard::Open(m_Text, m_KeyboardType, m_InputType == InputType::AutoCorrect,
                                               multiLine(), m_InputType == InputType::Password);
        // Fields share the keyboard, so this also takes it from a previous owner. If that one is
        // still being edited, its MirrorKeyboard finds no keyboard of its own and ends the
        // editing.
        s_KeyboardOwner = this;
    }
    m_AllowInput = true;
    // Kept so that DeactivateInputField can restore it if the editing is cancelled.
    m_OriginalText = text();
    m_WasCanceled = false;
    SetCaretVisible();
    UpdateLabel();
}

// Ends the editing: restores the old text after a cancel, closes the keyboard, resets the caret
// and then calls the onEndEdit listeners. May be called at any time, as a field without focus only
// loses its pending request and the highlighted look.
void InputField::DeactivateInputField() {
    m_ShouldActivateNextUpdate = false;
    m_HasDoneFocusTransition = false; // also after a press that gave no focus, or the field would look focused for good
    // The focus is gone before any listener runs. A listener that disables or deactivates the
    // field gets no further than this line, so onEndEdit isn't invoked twice for one edit.
    if (!std::exchange(m_AllowInput, false)) return;
    // A field that became non-interactable while editing calls no listeners, but still closes the keyboard.
    const bool endsEdit = m_TextComponent && IsInteractable();
    // This precedes onEndEdit, whose listeners are to receive the restored text.
    if (endsEdit && m_WasCanceled) SetText(m_OriginalText);
    // The shared reference is emptied before the keyboard is closed. From here on text() returns
    // m_Text, which is also what the listeners get.
    if (OwnsKeyboard()) std::exchange(m_Keyboard, nullptr)->SetActive(false);
    if (endsEdit) {
        m_CaretPosition = m_CaretSelectPosition = 0;
        if (m_EndEdit) onEndEdit()->Invoke(m_Text);
    }
    Input::SetImeCompositionMode(IMECompositionMode::Auto);
    UpdateLabel(); // it shows the beginning of the text again
    MarkGeometryAsDirty();
}

// Carries out a pending activation, or else keeps a focused field up to date. The frame that
// activates the field ends there, so the keyboard is mirrored from the next one on.
void InputField::LateUpdate() {
    if (m_ShouldActivateNextUpdate && !isFocused()) {
        ActivateInputFieldInternal(); // selecting the field sets the flag again
        m_ShouldActivateNextUpdate = false;
        return;
    }
    // A request made while the field has focus is dropped, or it would activate the field again
    // right after the editing ends.
    m_ShouldActivateNextUpdate = false;
    if (!isFocused()) return;
    AssignPositioningIfNeeded();
    if (!InPlaceEditing()) MirrorKeyboard();
}

// ---- The on-screen keyboard

void InputField::MirrorKeyboard() {
    // A copy, as listeners may close it.
    const Ref<TouchScreenKeyboard> keyboard = OwnsKeyboard() ? m_Keyboard : nullptr;
    // Without a keyboard of its own, because another field took it or a listener closed it, the
    // field can't be edited any longer.
    bool isOver = !keyboard;
    if (keyboard) {
        // Text that was typed in the frame in which the keyboard closed counts too.
        if (const String typed = keyboard->text(); typed != m_Text && !keyboard->wasCanceled())
            isOver = !TakeKeyboardText(typed);
        // Must be noted before OnDeselect below, as DeactivateInputField decides by this flag
        // whether to restore the old text.
        m_WasCanceled |= keyboard->wasCanceled();
        isOver |= !keyboard->active() || keyboard->done();
    }
    // Ends the editing of this field directly, without asking the event system to select something
    // else.
    if (isOver) OnDeselect(nullptr);
}

/// Takes the characters that pass validation, and writes the result back to the keyboard. Returns false if a line feed
/// has ended the editing.
bool InputField::TakeKeyboardText(const String& typed) {
    String accepted = "";
    bool isSubmitted = false;
    for (char16_t character : typed.View()) {
        // Each character is checked against the text accepted so far, as if it had just been typed
        // at the end. What is valid may thus depend on the characters before it, but not on
        // rejected ones.
        character = Filter(accepted, accepted.Length(), character);
        // The test sees the filtered character. If the line feed in "ab\ncd" passes the filter,
        // "ab" is kept, the rest is dropped and the result is false.
        isSubmitted = m_LineType == LineType::MultiLineSubmit && character == '\n';
        if (isSubmitted) break;
        if (character != 0) accepted += String(character);
    }
    // The limit comes after filtering, so rejected characters don't use it up: with a limit of 3
    // and "x" rejected, "axbc" becomes "abc" in full.
    if (m_CharacterLimit > 0) accepted = String(Truncate(accepted.View(), size_t(m_CharacterLimit)));

    m_Text = accepted;
    m_CaretPosition = m_CaretSelectPosition = m_Text.Length();
    // The keyboard must end up with the accepted text, or the next LateUpdate would see a
    // difference and process the same input again.
    if (m_Text != typed && OwnsKeyboard()) m_Keyboard->SetText(m_Text);
    // After a submitting line feed, MirrorKeyboard ends the editing, and the text is reported
    // through onEndEdit instead.
    if (!isSubmitted) SendOnValueChanged();
    UpdateLabel();
    return !isSubmitted;
}

} // namespace UlmarEngine::UI
