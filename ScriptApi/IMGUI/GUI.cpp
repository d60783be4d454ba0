// The GUI's switches and skin, and its simple controls.
#include "ScriptApi/IMGUI/GUI.h"
#include "ScriptApi/IMGUI/TextEditor.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptCore/Unicode.h"

namespace UlmarEngine {
namespace {
Native<void(const Color&)> setColor{"UlmarEngine.GUI::INTERNAL_set_color"};
Native<void(const Color&)> setBackgroundColor{"UlmarEngine.GUI::INTERNAL_set_backgroundColor"};
Native<void(const Color&)> setContentColor{"UlmarEngine.GUI::INTERNAL_set_contentColor"};
Native<void(bool)> setChanged{"UlmarEngine.GUI::set_changed"};
Native<void(bool)> setEnabled{"UlmarEngine.GUI::set_enabled"};
Native<void(const Rect&, const Ref<GUIContent>&, const void* style)> doLabel{"UlmarEngine.GUI::INTERNAL_CALL_DoLabel"};
Native<bool(const Rect&, const Ref<GUIContent>&, const void* style)> doButton{
    "UlmarEngine.GUI::INTERNAL_CALL_DoButton"};

void LimitLength(GUIContent& content, int32_t maxLength) {
    if (maxLength < 0 || content.text().Length() <= maxLength) return;
    content.SetText(String(Truncate(content.text().View(), size_t(maxLength))));
}

/// Makes a field and its open keyboard show the same text. What was typed since the last event comes first. Otherwise
/// the game may have changed the text: a chat clears its line once it is sent, and a login a wrong password. Returns
/// whether something was typed.
bool SyncWithKeyboard(TextEditor& editor, GUIContent& content, int32_t maxLength, const String& secureText) {
    TouchScreenKeyboard& keyboard = *editor.keyboardOnScreen;
    const bool isTyped = keyboard.text() != editor.typedText;
    if (isTyped)
        content.SetText(keyboard.text());
    else if (secureText != nullptr)
        content.SetText(secureText); // the content may be asterisks
    LimitLength(content, maxLength);
    if (content.text() != keyboard.text()) keyboard.SetText(content.text());
    editor.typedText = content.text();
    return isTyped;
}
} // namespace

void GUI::Describe(Description<GUI>& type) {
    type.Struct("UlmarEngine.GUI");
    type.ResetStatics([] {
        nextScrollStepTime = {};
        scrollTroughSide = scrollControlID = 0;
        hotTextField = kNoTextField;
        s_IsHotTextFieldDrawn = false;
        s_HasTextChanged = false;
        s_Skin = nullptr;
        s_ScrollViewStates.Clear();
    });
}

void GUI::SetColor(const Color& color) { setColor(color); }
void GUI::SetBackgroundColor(const Color& color) { setBackgroundColor(color); }
void GUI::SetContentColor(const Color& color) { setContentColor(color); }
void GUI::SetEnabled(bool enabled) { setEnabled(enabled); }
void GUI::SetChanged(bool changed) { setChanged(changed); }

Ref<GUISkin> GUI::skin() {
    GUIUtility::CheckOnGUI();
    return s_Skin;
}

void GUI::SetSkin(const Ref<GUISkin>& skin) {
    GUIUtility::CheckOnGUI();
    s_Skin = skin ? skin : GUIUtility::GetDefaultSkin();
    s_Skin->MakeCurrent();
}

void GUI::Label(const Rect& position, const String& text) { Label(position, GUIContent::Temp(text), s_Skin->label()); }
void GUI::Label(const Rect& position, const Ref<GUIContent>& content, const Ref<GUIStyle>& style) {
    doLabel(position, content, style->m_Ptr);
}

void GUI::Box(const Rect& position, const Ref<GUIContent>& content, const Ref<GUIStyle>& style) {
    GUIUtility::CheckOnGUI();
    const int32_t id = GUIUtility::GetControlID(boxHash, FocusType::Passive);
    const EventType type = Event::current()->type();
    if (type == EventType::Repaint) style->Draw(position, content, id);
    // Drawing does the same for a pointer that hovers, which a finger doesn't before it presses.
    if (type == EventType::MouseDown && position.Contains(Event::current()->mousePosition()))
        GUIUtility::SetMouseUsed(true);
}

bool GUI::Button(const Rect& position, const String& text) { return Button(position, GUIContent::Temp(text)); }
bool GUI::Button(const Rect& position, const Ref<GUIContent>& content) {
    return Button(position, content, s_Skin->button());
}
bool GUI::Button(const Rect& position, const Ref<GUIContent>& content, const Ref<GUIStyle>& style) {
    return doButton(position, content, style->m_Ptr);
}

bool GUI::DoRepeatButton(const Rect& position, const Ref<GUIContent>& content, const Ref<GUIStyle>& style,
                         FocusType focus) {
    GUIUtility::CheckOnGUI();
    const int32_t id = GUIUtility::GetControlID(repeatButtonHash, focus, position);
    Event& event = *Event::current();
    const bool isUnderPointer = position.Contains(event.mousePosition());
    const bool isHot = GUIUtility::hotControl() == id;
    switch (event.GetTypeForControl(id)) {
    case EventType::MouseDown:
        if (!isUnderPointer) return false;
        GUIUtility::SetHotControl(id);
        event.Use();
        return false;
    case EventType::MouseUp:
        if (!isHot) return false;
        GUIUtility::SetHotControl(0);
        event.Use();
        return isUnderPointer;
    case EventType::Repaint: style->Draw(position, content, id); return isHot && isUnderPointer;
    default: return false;
    }
}

void GUI::DoTextField(const Rect& position, int32_t id, const Ref<GUIContent>& content, bool multiline,
                      int32_t maxLength, const Ref<GUIStyle>& style, const String& secureText, char16_t maskChar) {
    LimitLength(*content, maxLength);
    GUIUtility::CheckOnGUI();
    const Ref<TextEditor> editor = GUIUtility::GetStateObject<TextEditor>(id);
    editor->content->SetText(content->text());
    editor->SaveBackup();
    editor->position = position;
    editor->style = style;
    editor->multiline = multiline;
    editor->controlID = id;
    editor->ClampPos();
    if (GUIUtility::keyboardControl() == id && Event::current()->type() != EventType::Layout)
        editor->UpdateScrollOffsetIfNeeded();
    HandleTextFieldEventForTouchscreen(position, id, content, multiline, maxLength, style, secureText, maskChar,
                                       *editor);
    editor->style = GUIStyle::none(); // the editor outlives its script, whose textures should go
}

void GUI::HandleTextFieldEventForTouchscreen(const Rect& position, int32_t id, const Ref<GUIContent>& content,
                                             bool multiline, int32_t maxLength, const Ref<GUIStyle>& style,
                                             const String& secureText, char16_t maskChar, TextEditor& editor) {
    Event& event = *Event::current();
    const bool isSecure = secureText != nullptr;
    const auto openKeyboard = [&] {
        OpenKeyboard(id, editor, isSecure ? secureText : content->text(), multiline, isSecure);
    };
    // The next page may have a password where a plain field had the keyboard, which would show it.
    if (editor.keyboardOnScreen && !editor.keyboardOnScreen->done() && editor.isPasswordField != isSecure)
        openKeyboard();
    if (editor.keyboardOnScreen) s_HasTextChanged |= SyncWithKeyboard(editor, *content, maxLength, secureText);

    const bool isPressed = event.type() == EventType::MouseDown && position.Contains(event.mousePosition());
    // Tab has led here from another field. An on-screen keyboard stays with the field that was tapped.
    const bool isNext = event.type() == EventType::Repaint && GUIUtility::keyboardControl() == id &&
                        hotTextField != id && IsTyping() && !TouchScreenKeyboard::isSupported();
    if (isPressed || isNext) openKeyboard();

    if (isPressed) {
        GUIUtility::SetHotControl(id);
        event.Use();
    } else if (event.GetTypeForControl(id) == EventType::MouseUp && GUIUtility::hotControl() == id) {
        GUIUtility::SetHotControl(0); // while a control is hot, no other one can be hovered
    } else if (event.type() == EventType::Repaint) {
        s_IsHotTextFieldDrawn |= hotTextField == id;
        if (editor.keyboardOnScreen && editor.keyboardOnScreen->done()) {
            editor.keyboardOnScreen = nullptr;
            SetChanged(true);
        }
        const String text = content->text();
        if (isSecure) content->SetText(PasswordFieldGetStrToShow(text, maskChar));
        style->Draw(position, content, id, false);
        content->SetText(text);
    }
}

/// Whether a field has the keyboard, which it may have lost to another level.
bool GUI::IsTyping() {
    if (hotTextField == kNoTextField) return false;
    const Ref<TouchScreenKeyboard> keyboard = GUIUtility::GetStateObject<TextEditor>(hotTextField)->keyboardOnScreen;
    return keyboard && !keyboard->done();
}

/// Gives a field the focus and the keyboard, which it takes from the field that had it.
void GUI::OpenKeyboard(int32_t id, TextEditor& editor, const String& text, bool multiline, bool isSecure) {
    if (hotTextField != kNoTextField && hotTextField != id)
        GUIUtility::GetStateObject<TextEditor>(hotTextField)->keyboardOnScreen = nullptr;
    hotTextField = id;
    GUIUtility::SetKeyboardControl(id);
    editor.typedText = text;
    editor.isPasswordField = isSecure;
    editor.keyboardOnScreen =
        TouchScreenKeyboard::Open(text, TouchScreenKeyboardType::Default, true, multiline, isSecure);
}

void GUI::CloseForgottenKeyboard() {
    const bool isDrawn = std::exchange(s_IsHotTextFieldDrawn, false);
    // A hardware keyboard has no button that closes it. The player presses Escape, or beside all controls.
    const bool hasLeft = !TouchScreenKeyboard::isSupported() &&
                         (GUIUtility::keyboardControl() != hotTextField || Input::GetKeyDown(KeyCode::Escape));
    if (hotTextField == kNoTextField || (isDrawn && !hasLeft)) return;
    const Ref<TextEditor> editor = GUIUtility::GetStateObject<TextEditor>(std::exchange(hotTextField, kNoTextField));
    if (const auto keyboard = std::exchange(editor->keyboardOnScreen, nullptr)) keyboard->SetActive(false);
}

String GUI::PasswordFieldGetStrToShow(const String& password, char16_t maskChar) {
    const EventType type = Event::current()->type();
    return type == EventType::Repaint || type == EventType::MouseDown ? String(maskChar, password.Length()) : password;
}

} // namespace UlmarEngine
