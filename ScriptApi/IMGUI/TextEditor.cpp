/*
 * Holds the text, cursor and selection of one field and keeps the cursor visible. Edits go through
 * DeleteSelection and ReplaceSelection, which leave pos and selectPos equal, meaning that nothing
 * is selected. Focus is a cached flag that ClampPos compares with the keyboard control, so
 * controlID has to be set before that call.
 */
#include "ScriptApi/IMGUI/TextEditor.h"
#include "ScriptApi/IMGUI/GUIUtility.h"

namespace UlmarEngine {

void TextEditor::Describe(Description<TextEditor>& type) { type.Class<ScriptObject>("UlmarEngine.TextEditor"); }

void TextEditor::OnFocus() {
    if (multiline)
        pos = selectPos = 0;
    else
        SelectAll();
    m_HasFocus = true;
}

void TextEditor::OnLostFocus() {
    m_HasFocus = false;
    // The field shows its beginning again; the selection is left as it is.
    scrollOffset = {};
}

void TextEditor::ClampPos() {
    const bool isKeyboardControl = controlID == GUIUtility::keyboardControl();
    if (m_HasFocus && !isKeyboardControl) OnLostFocus();
    if (!m_HasFocus && isKeyboardControl) OnFocus();
    // Comes after the focus change, which may move the positions. The text may also have become
    // shorter since they were set.
    pos = Mathf::Clamp(pos, 0, Length());
    selectPos = Mathf::Clamp(selectPos, 0, Length());
    m_iAltCursorPos = Mathf::Min(m_iAltCursorPos, Length());
}

void TextEditor::SaveBackup() {
    oldText = content->text();
    oldPos = pos;
    oldSelectPos = selectPos;
}

void TextEditor::ClearCursorPos() {
    hasHorizontalCursorPos = false;
    m_iAltCursorPos = -1;
}

void TextEditor::SelectAll() {
    // The cursor goes to the start, so scrolling to it shows the beginning of a long text.
    pos = 0;
    selectPos = Length();
    ClearCursorPos();
}

bool TextEditor::DeleteSelection() {
    pos = Mathf::Min(pos, Length());
    selectPos = Mathf::Min(selectPos, Length());
    if (pos == selectPos) return false;
    // The selection may run either way: in "hello", pos 4 and selectPos 1 remove three units from
    // 1, which leaves "ho" with both at 1.
    const int32_t start = Mathf::Min(pos, selectPos);
    content->SetText(content->text().Remove(start, Mathf::Abs(pos - selectPos)));
    pos = selectPos = start;
    ClearCursorPos();
    return true;
}

void TextEditor::ReplaceSelection(const String& replacement) {
    // Also brings pos within the text, so the insertion is valid when nothing was selected.
    DeleteSelection();
    content->SetText(content->text().Insert(pos, replacement));
    pos = selectPos = pos + replacement.Length();
    ClearCursorPos();
    // An editor that only serves the copy buffer has no rectangle, and needs no glyphs.
    if (position != Rect()) UpdateScrollOffset();
    m_TextHeightPotentiallyChanged = true;
}

void TextEditor::Copy() {
    // The positions must already lie within the text; unlike DeleteSelection, this doesn't limit
    // them.
    if (pos == selectPos || isPasswordField) return;
    GUIUtility::SetSystemCopyBuffer(content->text().Substring(Mathf::Min(pos, selectPos), Mathf::Abs(pos - selectPos)));
}

bool TextEditor::Paste() {
    const String text = GUIUtility::systemCopyBuffer();
    if (text == "") return false;
    ReplaceSelection(text);
    return true;
}

void TextEditor::UpdateScrollOffsetIfNeeded() {
    // Clears the flag while reading it, so an edit causes one update here.
    if (std::exchange(m_TextHeightPotentiallyChanged, false)) UpdateScrollOffset();
}

void TextEditor::UpdateScrollOffset() {
    // Measured at the origin without scrolling, so the cursor can be compared with scrollOffset
    // below.
    graphicalCursorPos = style->GetCursorPixelPosition({0, 0, position.width, position.height}, content, pos);
    const Vector2 cursor = graphicalCursorPos;
    const RectOffset& padding = *style->padding();
    const Rect view = padding.Remove(position);
    const Vector2 contentSize(style->CalcSize(content).x, style->CalcHeight(content, position.width));
    const float left = float(padding.left()), top = float(padding.top());

    if (contentSize.x < position.width) {
        scrollOffset.x = 0;
    } else {
        // The extra pixel leaves room for the cursor. In a view 100 wide, a cursor at 130 scrolls
        // to 30.
        if (cursor.x + 1 > scrollOffset.x + view.width) scrollOffset.x = cursor.x - view.width;
        if (cursor.x < scrollOffset.x + left) scrollOffset.x = cursor.x - left;
    }

    if (contentSize.y < view.height) {
        scrollOffset.y = 0;
    } else {
        const float cursorBottom = cursor.y + style->lineHeight();
        if (cursorBottom > scrollOffset.y + view.height + top) scrollOffset.y = cursorBottom - view.height - top;
        if (cursor.y < scrollOffset.y + top) scrollOffset.y = cursor.y - top;
        // Takes back empty space below the text, for instance after lines were deleted.
        if (scrollOffset.y > 0 && contentSize.y - scrollOffset.y < view.height)
            scrollOffset.y = contentSize.y - view.height - float(padding.vertical());
    }
    // The step above can go below zero: contents of 64 in a view of 60 with padding of 8 give -4.
    scrollOffset.y = Mathf::Max(scrollOffset.y, 0.f);
}

} // namespace UlmarEngine
