// Editing an input field in place: the caret, the keys, and which characters are accepted.
#include "ScriptApi/IMGUI/TextEditor.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/UI/Text/InputField.h"
#include "ScriptCore/Unicode.h"

namespace UlmarEngine::UI {
namespace {
// Turns key events and pasted text into changes of m_Text and of the selection. OnUpdateSelected
// drains the event queue, and KeyPressed sends each key to a shortcut, a caret move, a deletion or
// TypeCharacter; accepted characters go one by one through Append, Filter and Insert.
// m_CaretPosition is the anchor of the selection and m_CaretSelectPosition its moving end, and a
// plain caret has both in one place. Positions count UTF-16 units, and ClampPos keeps them inside
// the text and out of surrogate pairs. MoveCaret doesn't refresh the label, so an UpdateLabel has
// to follow it.
constexpr std::u16string_view kSeparators = u" .,";
constexpr std::u16string_view kEmailSpecialCharacters = u"!#$%&'*+-/=?^_`{|}~";
constexpr char16_t kEndOfText = 3, kDelete = 127; // some keyboards send code 3 for Enter

int32_t GetCompositionLength() { return Input::compositionString().Length(); }

bool IsAsciiDigit(char16_t c) { return c >= '0' && c <= '9'; }
bool IsAsciiAlphanumeric(char16_t c) { return IsAsciiDigit(c) || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

/// A place between two characters of a text.
struct Gap {
    const String& text;
    int32_t pos;
    // At the start of the text a space stands in for the missing character, so FitIntoName treats
    // the start like the beginning of a word.
    char16_t Before() const { return pos > 0 && pos <= text.Length() ? text[pos - 1] : ' '; }
    // At the end a line break stands in, which the checks below can't mistake for a minus, a
    // point, an apostrophe or a space.
    char16_t After() const { return pos >= 0 && pos < text.Length() ? text[pos] : '\n'; }
    bool TextHas(char16_t c) const { return text.IndexOf(c) >= 0; }
};

bool FitsNumber(const Gap& gap, char16_t c, bool allowsPoint) {
    // Nothing may go in front of a leading minus: at position 0 of "-5" even a digit is refused.
    if (gap.pos == 0 && gap.After() == '-') return false;
    return IsAsciiDigit(c) || (c == '-' && gap.pos == 0) || (c == '.' && allowsPoint && !gap.TextHas('.'));
}

bool FitsEmailAddress(const Gap& gap, char16_t c) {
    if (c == '@') return !gap.TextHas('@');
    // Two points may not touch. In "a.b" another point is refused at positions 1 and 2, but
    // accepted at 0 and 3.
    if (c == '.') return gap.Before() != '.' && gap.After() != '.';
    return IsAsciiAlphanumeric(c) || kEmailSpecialCharacters.find(c) != std::u16string_view::npos;
}

/// Makes each word begin with a capital, and allows one apostrophe. Returns 0 to reject the character.
char16_t FitIntoName(const Gap& gap, char16_t c) {
    const bool beginsPart = gap.Before() == ' ' || gap.Before() == '\'';
    if (Char::IsLetter(c)) {
        if (Char::IsLower(c) && gap.Before() == ' ') return Char::ToUpper(c);
        // A capital inside a word is lowered, so typing "ANNA" gives "Anna". After an apostrophe
        // the letter stays as typed, which allows both "D'or" and "D'Or".
        return Char::IsUpper(c) && !beginsPart ? Char::ToLower(c) : c;
    }
    // Only a letter may follow a space, an apostrophe or the start of the text, and only a letter
    // may be put before an apostrophe.
    if (beginsPart || gap.After() == '\'') return 0;
    return (c == '\'' && !gap.TextHas('\'')) || (c == ' ' && gap.After() != ' ') ? c : 0;
}

EventModifiers GetShortcutModifier() {
    const RuntimePlatform platform = Application::platform();
    const bool hasCommandKey = platform == RuntimePlatform::OSXEditor || platform == RuntimePlatform::OSXPlayer ||
                               platform == RuntimePlatform::OSXWebPlayer;
    return hasCommandKey ? EventModifiers::Command : EventModifiers::Control;
}

String GetClipboard() {
    // A temporary TextEditor is the way to the clipboard: after pasting into an empty one, its
    // content is the clipboard's text.
    TextEditor editor;
    editor.Paste();
    return editor.content->text();
}

void SetClipboard(const String& text) {
    TextEditor editor;
    editor.content->SetText(text);
    // Copy takes what is selected in the editor, and gaining the focus is what selects the new
    // text.
    editor.OnFocus();
    editor.Copy();
}
} // namespace

// ---- The caret

int32_t InputField::caretPositionInternal() const { return m_CaretPosition + GetCompositionLength(); }
// Text that an input method is still composing is shown in the label but isn't in m_Text yet, so
// drawing positions lie behind it. The selection bounds below refer to m_Text and leave it out.
int32_t InputField::caretSelectPositionInternal() const { return m_CaretSelectPosition + GetCompositionLength(); }
// The moving end may lie before the anchor, as after a drag to the left, so the smaller one is the
// start. Clamping at each read also covers positions left behind by a text that has become
// shorter.
int32_t InputField::GetSelectionStart() const { return ClampPos(Mathf::Min(m_CaretPosition, m_CaretSelectPosition)); }
int32_t InputField::GetSelectionEnd() const { return ClampPos(Mathf::Max(m_CaretPosition, m_CaretSelectPosition)); }

void InputField::SetCaretPosition(int32_t position) {
    // The composed text is inserted at the caret, so the caret has to stay in place until the
    // composition ends.
    if (GetCompositionLength() != 0) return;
    MoveCaret(position, false);
    UpdateLabel();
}
void InputField::SetSelectionAnchorPosition(int32_t position) {
    if (GetCompositionLength() != 0) return;
    m_CaretPosition = ClampPos(position);
    UpdateLabel();
}
void InputField::SetSelectionFocusPosition(int32_t position) {
    if (GetCompositionLength() != 0) return;
    MoveCaret(position, true);
    UpdateLabel();
}

/// Returns the nearest position in the text, or the one before a character that the position would halve.
int32_t InputField::ClampPos(int32_t position) const {
    const String whole = text();
    position = Mathf::Clamp(position, 0, whole.Length());
    // For a letter followed by an emoji, position 2 lies between the emoji's two units and becomes
    // 1. Cutting or inserting at a clamped position thus can't split a character.
    return Char::IsWithinPair(whole.View(), position) ? position - 1 : position;
}

void InputField::MoveCaret(int32_t position, bool keepAnchor) {
    m_CaretSelectPosition = ClampPos(position);
    // Moving the anchor along drops the selection. With keepAnchor it stays, and the text between
    // the two ends is selected.
    if (!keepAnchor) m_CaretPosition = m_CaretSelectPosition;
}

void InputField::SelectAll() {
    // The anchor goes to the end and the moving end to the start. UpdateLabel scrolls to the
    // moving end, so a long text is shown from its beginning.
    m_CaretPosition = text().Length();
    m_CaretSelectPosition = 0;
}

void InputField::MoveTextStart(bool shift) {
    MoveCaret(0, shift);
    UpdateLabel();
}

void InputField::MoveTextEnd(bool shift) {
    MoveCaret(text().Length(), shift);
    UpdateLabel();
}

void InputField::MoveLeft(bool shift, bool ctrl) {
    // Without Shift an arrow only collapses the selection to its end on that side: with 2 to 5
    // selected, left goes to 2 and right to 5.
    if (HasTextSelection() && !shift) return MoveCaret(GetSelectionStart(), false);
    // One unit back is enough even behind an emoji, as ClampPos then moves on to the front of the
    // pair.
    MoveCaret(ctrl ? FindtPrevWordBegin() : m_CaretSelectPosition - 1, shift);
}

void InputField::MoveRight(bool shift, bool ctrl) {
    if (HasTextSelection() && !shift) return MoveCaret(GetSelectionEnd(), false);
    // Forwards the clamp works against the step: from 1, in front of an emoji, position 2 would be
    // pulled back to 1 and the caret would be stuck. Hence two units here.
    const int32_t step = Char::IsWithinPair(text().View(), m_CaretSelectPosition + 1) ? 2 : 1;
    MoveCaret(ctrl ? FindtNextWordBegin() : m_CaretSelectPosition + step, shift);
}

void InputField::MoveUp(bool shift) {
    // With Shift the moving end travels. Otherwise the move begins at the upper end of the
    // selection, and in MoveDown at the lower end.
    const int32_t from = shift ? m_CaretSelectPosition : GetSelectionStart();
    MoveCaret(multiLine() ? FindPositionInNeighbourLine(from, -1) : 0, shift);
}

void InputField::MoveDown(bool shift) {
    const int32_t from = shift ? m_CaretSelectPosition : GetSelectionEnd();
    MoveCaret(multiLine() ? FindPositionInNeighbourLine(from, 1) : text().Length(), shift);
}

int32_t InputField::FindtPrevWordBegin() const {
    // Below 2 the index in the search would be negative and turn into a huge size_t.
    if (m_CaretSelectPosition < 2) return 0;
    // Starting two units back skips a separator right before the caret. In "one two" the caret
    // goes from 7 to 4, behind the space at index 3, and from 4 to 0, because no separator is
    // left.
    const size_t separator = text().View().find_last_of(kSeparators, size_t(m_CaretSelectPosition - 2));
    return separator == std::u16string_view::npos ? 0 : int32_t(separator + 1);
}

int32_t InputField::FindtNextWordBegin() const {
    // From 0 in "one two" the space at index 3 is found, and the caret goes to 4. A search that
    // starts behind the last character finds nothing and gives the end of the text.
    const size_t separator = text().View().find_first_of(kSeparators, size_t(m_CaretSelectPosition + 1));
    return separator == std::u16string_view::npos ? text().Length() : int32_t(separator + 1);
}

/// Returns the first position in the line above or below that isn't further left than the given one. Above the first
/// line that is the start of the text, below the last line its end.
int32_t InputField::FindPositionInNeighbourLine(int32_t position, int32_t lineStep) const {
    // This generator holds the layout of the whole text, not just of the shown part, so positions
    // are used without subtracting m_DrawStart.
    TextGenerator& generator = *cachedInputTextGenerator();
    const List<UICharInfo>& characters = generator.characters();
    const int32_t line = DetermineCharacterLine(position, generator) + lineStep;
    if (line < 0 || line >= generator.lineCount() || position >= characters.Count())
        return lineStep < 0 ? 0 : text().Length();

    const int32_t last = GetLastPositionInLine(generator, line);
    // Steps right until a glyph is no longer left of the starting column. In a shorter line it
    // stops at the last place.
    int32_t index = GetLineStartPosition(generator, line);
    while (index < last && characters[index].cursorPos.x < characters[position].cursorPos.x) ++index;
    return index;
}

// ---- Keys

/// Whether a key of the keyboard is down.
static bool IsAnyKeyHeld() {
    // Mouse and pad buttons come after the keyboard's keys in KeyCode, so the loop ends before the
    // first of them.
    for (int key = int(KeyCode::Backspace); key < int(KeyCode::Mouse0); ++key)
        if (Input::GetKey(KeyCode(key))) return true;
    return false;
}

void InputField::OnUpdateSelected(const Ref<BaseEventData>& eventData) {
    if (!isFocused()) return;
    if (!m_ProcessingEvent) m_ProcessingEvent = New<Event>();
    bool hasTyped = false;
    // The focus is tested before each event because Enter or Escape can end the editing halfway.
    // The events behind it then stay in the queue.
    while (isFocused() && Event::PopEvent(m_ProcessingEvent)) {
        if (m_ProcessingEvent->rawType() != EventType::KeyDown) continue;
        hasTyped = true;
        if (KeyPressed(*m_ProcessingEvent) == EditState::Finish) DeactivateInputField();
        UpdateLabel(); // the next key may need the new line breaks
    }
    // Typed letters and arrows may also be on the axes that move the selection. Only a pad may do that now: it has no
    // other way to leave the field.
    if (hasTyped || IsAnyKeyHeld()) eventData->Use();
}

InputField::EditState InputField::KeyPressed(const Event& event) {
    auto isHeld = [&](EventModifiers modifier) { return (event.modifiers() & modifier) != EventModifiers::None; };
    const bool shift = isHeld(EventModifiers::Shift), ctrl = isHeld(GetShortcutModifier());
    // Some keyboard layouts report AltGr as Control with Alt, and such keys type characters.
    // Leaving out Alt lets them go on to the switch.
    if (ctrl && !shift && !isHeld(EventModifiers::Alt) && HandleShortcut(event.keyCode())) return EditState::Continue;

    switch (event.keyCode()) {
    case KeyCode::Backspace: Backspace(); break;
    case KeyCode::Delete: ForwardSpace(); break;
    case KeyCode::Home: MoveTextStart(shift); break;
    case KeyCode::End: MoveTextEnd(shift); break;
    case KeyCode::LeftArrow: MoveLeft(shift, ctrl); break;
    case KeyCode::RightArrow: MoveRight(shift, ctrl); break;
    case KeyCode::UpArrow: MoveUp(shift); break;
    case KeyCode::DownArrow: MoveDown(shift); break;
    // Set before returning, because the caller deactivates the field as soon as it gets Finish.
    case KeyCode::Escape: m_WasCanceled = true; return EditState::Finish;
    case KeyCode::Return:
    case KeyCode::KeypadEnter:
        // Just in MultiLineNewline does Enter fall through and get typed as a line break. The
        // other line types finish the editing.
        if (m_LineType != LineType::MultiLineNewline) return EditState::Finish;
        [[fallthrough]];
    default: TypeCharacter(event.character());
    }
    return EditState::Continue;
}

/// Returns false if the key is no shortcut.
bool InputField::HandleShortcut(KeyCode key) {
    switch (key) {
    case KeyCode::A: SelectAll(); return true;
    case KeyCode::C: CopySelection(); return true;
    case KeyCode::V: Append(GetClipboard()); return true;
    case KeyCode::X:
        CopySelection();
        // Delete neither calls listeners nor refreshes the label, so the next call has to do both.
        Delete();
        SendOnValueChangedAndUpdateLabel();
        return true;
    default: return false;
    }
}

void InputField::CopySelection() const {
    if (m_InputType == InputType::Password || !HasTextSelection()) return;
    SetClipboard(text().Substring(GetSelectionStart(), GetSelectionEnd() - GetSelectionStart()));
}

void InputField::TypeCharacter(char16_t character) {
    // Done first, so that the test for single-line fields below catches all forms of Enter.
    if (character == '\r' || character == kEndOfText) character = '\n';
    if (!multiLine() && (character == '\t' || character == '\n')) return;
    if (IsValidChar(character)) Append(character);
    if (character == 0 && GetCompositionLength() > 0) UpdateLabel();
}

bool InputField::IsValidChar(char16_t character) const {
    if (character == 0 || character == kDelete) return false;
    // Accepted before the font is asked, since a font needn't have glyphs for these two.
    if (character == '\t' || character == '\n') return true;
    return m_TextComponent && m_TextComponent->font() && m_TextComponent->font()->HasCharacter(character);
}

// ---- Changing the text

void InputField::Append(const String& input) {
    for (char16_t character : input.View()) {
        // Other control characters are dropped. Without further validation, pasting "a", CR, LF,
        // "b" gives two lines in MultiLineNewline and "ab" in the other line types.
        const bool isBreak = character == '\n' || character == '\t';
        if (character >= ' ' || (isBreak && m_LineType == LineType::MultiLineNewline)) Append(character);
    }
}

void InputField::Append(char16_t input) {
    if (!InPlaceEditing()) return;
    // Validation sees the text without the selection, which the character replaces.
    const int32_t start = GetSelectionStart();
    // If "1.5" is selected as a whole and a point is typed in a Decimal field, the check sees an
    // empty text and accepts it. Checked against the old text, the point would be refused as a
    // second one.
    const String rest = HasTextSelection() ? text().Remove(start, GetSelectionEnd() - start) : text();
    if (const char16_t accepted = Filter(rest, start, input)) Insert(accepted);
}

char16_t InputField::Filter(const String& text, int32_t pos, char16_t character) const {
    if (character == '\r' || character == kEndOfText) character = '\n';
    // A custom validator replaces the built-in rules entirely. Either one may return a different
    // character from the one typed, or 0 to reject it.
    return m_OnValidateInput != nullptr ? m_OnValidateInput(text, pos, character) : Validate(text, pos, character);
}

char16_t InputField::Validate(const String& text, int32_t pos, char16_t character) const {
    if (!enabled()) return character;
    const Gap gap{text, pos};
    switch (m_CharacterValidation) {
    case CharacterValidation::None: return character;
    case CharacterValidation::Integer: return FitsNumber(gap, character, false) ? character : 0;
    case CharacterValidation::Decimal: return FitsNumber(gap, character, true) ? character : 0;
    case CharacterValidation::Alphanumeric: return IsAsciiAlphanumeric(character) ? character : 0;
    case CharacterValidation::Name: return FitIntoName(gap, character);
    case CharacterValidation::EmailAddress: return FitsEmailAddress(gap, character) ? character : 0;
    }
    return 0;
}

void InputField::Insert(char16_t character) {
    // Has to be read before Delete clears the selection. Listeners must hear of the deletion even
    // if the new character is then refused.
    const bool replaces = HasTextSelection();
    Delete();
    const int32_t position = GetSelectionStart();
    // The halves of an emoji come one by one. The first needs room for both, and the second is nothing without it.
    const int32_t units = Char::IsHighSurrogate(character) ? 2 : 1;
    const bool lacksFirstHalf =
        Char::IsLowSurrogate(character) && (position == 0 || !Char::IsHighSurrogate(text()[position - 1]));
    // A limit of 0 or less means no limit. With a limit of 5 and 4 units in the text a letter
    // fits, but the first half of an emoji would need 6. Its second half is then refused because
    // no first half stands before it.
    const bool hasRoom = m_CharacterLimit <= 0 || text().Length() + units <= m_CharacterLimit;
    const bool isInserted = hasRoom && !lacksFirstHalf;
    if (isInserted) {
        m_Text = text().Insert(position, String(character));
        MoveCaret(position + 1, false);
    }
    if (isInserted || replaces) SendOnValueChanged();
}

/// Deletes the selection, without calling listeners.
void InputField::Delete() {
    if (!HasTextSelection()) return;
    const int32_t start = GetSelectionStart();
    m_Text = text().Remove(start, GetSelectionEnd() - start);
    // The old end may lie beyond the shortened text, so both ends go to the start of the gap.
    MoveCaret(start, false);
}

void InputField::Backspace() {
    // Selecting one step to the left first lets Delete remove an emoji as a whole. At the start of
    // the text the step selects nothing, and no listener is called.
    if (!HasTextSelection()) MoveLeft(true, false);
    if (!HasTextSelection()) return;
    Delete();
    SendOnValueChangedAndUpdateLabel();
}

void InputField::ForwardSpace() {
    // The same to the right, where the step also covers both units of a pair. At the end of the
    // text nothing gets selected or deleted.
    if (!HasTextSelection()) MoveRight(true, false);
    if (!HasTextSelection()) return;
    Delete();
    SendOnValueChangedAndUpdateLabel();
}

} // namespace UlmarEngine::UI
