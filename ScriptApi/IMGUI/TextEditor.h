#pragma once
#include "ScriptApi/IMGUI/GUIStyle.h"
#include "ScriptApi/Input/TouchScreenKeyboard.h"

namespace UlmarEngine {

/// The editing state of one text field. Typing happens in the on-screen keyboard, so it handles no keys. Positions
/// count UTF-16 units. A fresh one also reaches the copy buffer:
///     TextEditor editor;                         TextEditor editor;
///     editor.content = New<GUIContent>(text);    editor.Paste();
///     editor.OnFocus();                          text = editor.content->text();
///     editor.Copy();
class TextEditor : public ScriptObject {
public:
    static void Describe(Description<TextEditor>& type);

    void OnFocus(); ///< selects the whole text of a single-line field
    void OnLostFocus();
    void ClampPos(); ///< brings the focus in line with the keyboard control, and the positions with the text
    void SaveBackup();

    void SelectAll();
    bool DeleteSelection(); ///< false when nothing is selected
    void ReplaceSelection(const String& replacement);
    void Copy();  ///< copies the selection, unless it is empty or a password
    bool Paste(); ///< false when the copy buffer is empty

    void UpdateScrollOffset(); ///< scrolls the cursor into view
    void UpdateScrollOffsetIfNeeded();

    Ref<TouchScreenKeyboard> keyboardOnScreen;
    String typedText;      ///< the keyboard's text as the game got it last
    int32_t pos = 0;       ///< cursor position
    int32_t selectPos = 0; ///< the other end of the selection
    int32_t controlID = 0;
    Ref<GUIContent> content = New<GUIContent>();
    Ref<GUIStyle> style = GUIStyle::none();
    Rect position;
    bool multiline = false;
    bool hasHorizontalCursorPos = false;
    bool isPasswordField = false;
    Vector2 scrollOffset;
    Vector2 graphicalCursorPos;

private:
    void ClearCursorPos();
    int32_t Length() const { return int32_t(content->text().View().size()); }

    bool m_HasFocus = false;
    bool m_TextHeightPotentiallyChanged = false;
    int32_t m_iAltCursorPos = -1;
    String oldText;
    int32_t oldPos = 0, oldSelectPos = 0;
};

} // namespace UlmarEngine
