// How an input field chooses the part of its text that the label shows, and how it handles the pointer.
#include "ScriptApi/EventSystems/EventSystem.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Math/Plane.h"
#include "ScriptApi/Object/RectTransformUtility.h"
#include "ScriptApi/UI/Text/InputField.h"

namespace UlmarEngine::UI {

// Seconds between the steps by which a selection grows while the pointer is dragged outside of the label.
static constexpr float kHScrollSpeed = 0.05f, kVScrollSpeed = 0.1f;

// ---- Lines

const Ref<TextGenerator>& InputField::cachedInputTextGenerator() const {
    // Created on first use and separate from the label's own generator: this one lays out the
    // whole text, the label's just the part it shows.
    if (!m_InputTextCache) m_InputTextCache = New<TextGenerator>();
    return m_InputTextCache;
}

int32_t InputField::GetLineStartPosition(TextGenerator& generator, int32_t line) {
    const List<UILineInfo>& lines = generator.lines();
    // Before the first layout there are no lines, and the answer is 0. A line number out of range
    // means the nearest line.
    return lines.empty() ? 0 : lines[Mathf::Clamp(line, 0, lines.Count() - 1)].startCharIdx;
}

int32_t InputField::GetLineEndPosition(TextGenerator& generator, int32_t line) {
    const int32_t next = Mathf::Max(line, 0) + 1;
    // A line ends where the next one starts. With lines starting at 0 and 6 and 10 visible
    // characters, the ends are 6 and 10.
    return next < generator.lineCount() ? generator.lines()[next].startCharIdx : generator.characterCountVisible();
}

/// Returns the last caret position in a line. The line's end already belongs to the next line, if there is one.
int32_t InputField::GetLastPositionInLine(TextGenerator& generator, int32_t line) {
    const int32_t end = GetLineEndPosition(generator, line);
    // With lines starting at 0 and 6, the last place in the first line is 5, since a caret at 6 is
    // drawn at the start of the second.
    return line + 1 < generator.lineCount() ? end - 1 : end;
}

int32_t InputField::DetermineCharacterLine(int32_t position, TextGenerator& generator) const {
    if (!multiLine()) return 0;
    int32_t line = 0;
    while (line + 1 < generator.lineCount() && generator.lines()[line + 1].startCharIdx <= position) ++line;
    return line;
}

// ---- The draw range

void InputField::UpdateLabel() {
    if (IsDestroyed() || !m_TextComponent || !m_TextComponent->font() || m_PreventFontCallback) return;
    String shown = text();
    const String composed = isFocused() ? Input::compositionString() : "";
    // The composed text goes into this local copy only. m_Text stays unchanged until the
    // characters arrive as input.
    if (composed != "") shown = shown.Insert(ClampPos(m_CaretPosition), composed);
    // Masking comes after the insertion and gives one mask character for each UTF-16 unit, so
    // caret positions mean the same in the masked text.
    if (m_InputType == InputType::Password) shown = String(m_AsteriskChar, shown.Length());
    if (m_Placeholder) m_Placeholder->SetEnabled(shown == "");

    // With focus the previous range is kept, so that the label doesn't jump at each key, but it is
    // cut to the new length. Without focus the text is shown from its start.
    m_DrawEnd = isFocused() ? Mathf::Min(m_DrawEnd, shown.Length()) : shown.Length();
    m_DrawStart = isFocused() ? Mathf::Min(m_DrawStart, m_DrawEnd) : 0;
    TextGenerationSettings settings =
        m_TextComponent->GetGenerationSettings(m_TextComponent->rectTransform()->rect().size());
    // Without this the generator would stop at the label's edge, and there would be no glyphs to
    // measure when scrolling further.
    settings.generateOutOfBounds = true;
    m_PreventFontCallback = true; // otherwise a rebuild of the font's texture calls this function again
    cachedInputTextGenerator()->Populate(shown, settings);
    m_PreventFontCallback = false;

    // Needs the layout just made, and has to come before the label's text is cut out, because it
    // sets both ends of the range. The moving end counts, so the label follows a growing
    // selection.
    SetDrawRangeToContainCaretPosition(*cachedInputTextGenerator(), m_CaretSelectPosition + composed.Length());
    SetCaretVisible();
    m_TextComponent->SetText(shown.Substring(m_DrawStart, m_DrawEnd - m_DrawStart));
    MarkGeometryAsDirty();
}

/// Scrolls the shown range just far enough to contain the caret, then extends it to fill the label.
void InputField::SetDrawRangeToContainCaretPosition(TextGenerator& generator, int32_t caret) {
    const int32_t count = generator.characterCountVisible();
    caret = Mathf::Clamp(caret, 0, count);
    // A caret before the shown range pulls the start back to itself. The functions below can then
    // rely on a start that isn't behind the caret.
    m_DrawStart = Mathf::Min(m_DrawStart, caret);
    // An empty layout has no glyph or line to measure, so the fitting functions must not be
    // called.
    if (count == 0)
        m_DrawEnd = 0;
    else if (multiLine())
        FitLinesAround(generator, caret);
    else
        FitCharactersAround(generator, caret);
}

void InputField::FitCharactersAround(TextGenerator& generator, int32_t caret) {
    const List<UICharInfo>& characters = generator.characters();
    const int32_t count = generator.characterCountVisible();
    float room = generator.rectExtents().width;
    // Takes the glyph's width out of the remaining room if it fits. Each loop below ends at the
    // first glyph that doesn't.
    auto take = [&](int32_t index) {
        const bool fits = characters[index].charWidth <= room;
        if (fits) room -= characters[index].charWidth;
        return fits;
    };
    const int32_t oldStart = m_DrawStart;
    // The range grows from the caret: left to the old start, then right, and left again if the end
    // of the text leaves room. With glyphs 10 wide, room for 50, an old start of 3 and the caret
    // at the end of 6 characters, it first goes back to 3 and then to 1.
    m_DrawStart = m_DrawEnd = caret;
    while (m_DrawStart > oldStart && take(m_DrawStart - 1)) --m_DrawStart;
    while (m_DrawEnd < count && take(m_DrawEnd)) ++m_DrawEnd;
    while (m_DrawEnd == count && m_DrawStart > 0 && take(m_DrawStart - 1)) --m_DrawStart;
}

void InputField::FitLinesAround(TextGenerator& generator, int32_t caret) {
    const List<UILineInfo>& lines = generator.lines();
    const int32_t oldFirst = DetermineCharacterLine(m_DrawStart, generator), lastOfText = lines.Count() - 1;
    int32_t first = DetermineCharacterLine(caret, generator), last = first;
    // The caret's line is taken without a test, so it is shown even in a label that is too low for
    // it. With a height of 50 and lines of 16, 34 remain, enough for two more lines.
    int32_t room = Mathf::FloorToInt(generator.rectExtents().height) - lines[first].height;
    auto take = [&](int32_t line) {
        const bool fits = lines[line].height <= room;
        if (fits) room -= lines[line].height;
        return fits;
    };
    while (first > oldFirst && take(first - 1)) --first;
    while (last < lastOfText && take(last + 1)) ++last;
    while (last == lastOfText && first > 0 && take(first - 1)) --first;
    // Written only now, as the old start was needed above to find the first line shown before.
    m_DrawStart = GetLineStartPosition(generator, first);
    m_DrawEnd = GetLineEndPosition(generator, last);
}

// ---- From the pointer to a character

Vector2 InputField::ScreenToLocal(const Vector2& screen) const {
    const Ref<Canvas> canvas = m_TextComponent->canvas();
    if (!canvas) return screen;
    const Ref<Transform> label = m_TextComponent->transform();
    Vector3 world(screen.x, screen.y, 0);
    // On an overlay canvas world units are screen pixels. Elsewhere a screen point is a ray from
    // the camera, and the point meant is where it meets the label's plane.
    if (canvas->renderMode() != RenderMode::ScreenSpaceOverlay) {
        if (!canvas->worldCamera()) return {};
        const Ray ray = canvas->worldCamera()->ScreenPointToRay(world);
        float distance = 0;
        Plane(label->forward(), label->position()).Raycast(ray, distance);
        world = ray.GetPoint(distance);
    }
    const Vector3 local = label->InverseTransformPoint(world);
    return {local.x, local.y};
}

/// Returns -1 above the first line, and the number of lines below the last one.
int32_t InputField::GetUnclampedCharacterLineFromPosition(const Vector2& position, TextGenerator& generator) const {
    if (!multiLine()) return 0;
    const float y = position.y * m_TextComponent->pixelsPerUnit();
    float top = generator.characters()[0].cursorPos.y;
    if (y > top) return -1;
    int32_t line = 0;
    for (; line < generator.lineCount(); ++line) {
        top -= float(generator.lines()[line].height);
        if (y > top) break;
    }
    return line;
}

/// Returns an index into the part of the text that the label shows.
int32_t InputField::GetCharacterIndexFromPosition(const Vector2& position) const {
    TextGenerator& generator = *m_TextComponent->cachedTextGenerator();
    if (generator.lineCount() == 0) return 0;
    const int32_t line = GetUnclampedCharacterLineFromPosition(position, generator);
    if (line < 0) return 0;
    if (line >= generator.lineCount()) return generator.characterCountVisible();

    const float x = position.x * m_TextComponent->pixelsPerUnit();
    // Stopping at the last place keeps a press to the right of a short line in that line. The
    // line's end would put the caret at the start of the next one.
    const int32_t last = GetLastPositionInLine(generator, line);
    int32_t index = GetLineStartPosition(generator, line);
    for (; index < last; ++index) {
        const UICharInfo& character = generator.characters()[index];
        // The middle of the glyph decides. For one at 10 with a width of 8, a pointer at 13 puts
        // the caret before it and one at 15 behind it.
        if (x < character.cursorPos.x + character.charWidth / 2) break;
    }
    return index;
}

// ---- Pressing and dragging

bool InputField::MayDrag(const PointerEventData& eventData) const {
    return TakesInput() && eventData.IsLeftButton() && m_TextComponent && !m_Keyboard;
}

Vector2 InputField::GetLocalPointer(const PointerEventData& eventData) const {
    Vector2 local;
    RectTransformUtility::ScreenPointToLocalPointInRectangle(m_TextComponent->rectTransform(), eventData.position,
                                                             eventData.pressEventCamera(), local);
    return local;
}

void InputField::OnPointerDown(const Ref<PointerEventData>& eventData) {
    if (!MayDrag(*eventData)) return;
    if (const auto events = EventSystems::EventSystem::current())
        events->SetSelectedGameObject(gameObject(), eventData);
    const bool wasFocused = isFocused();
    Selectable::OnPointerDown(eventData);
    if (!InPlaceEditing()) return OnSelect(eventData);

    // A press that gives the field the focus selects all text instead of moving the caret.
    if (wasFocused) MoveCaret(GetCharacterIndexFromPosition(ScreenToLocal(eventData->position)) + m_DrawStart, false);
    UpdateLabel();
    eventData->Use();
}

void InputField::OnBeginDrag(const Ref<PointerEventData>& eventData) {
    if (MayDrag(*eventData)) m_UpdateDrag = true;
}

void InputField::OnEndDrag(const Ref<PointerEventData>& eventData) {
    // Doesn't ask MayDrag: the flag has to fall even if the field stopped taking input during the
    // drag, or MouseDragOutsideRect would go on.
    if (eventData->IsLeftButton()) m_UpdateDrag = false;
}

void InputField::OnDrag(const Ref<PointerEventData>& eventData) {
    if (!MayDrag(*eventData)) return;
    // The index counts from the first shown character, so m_DrawStart turns it into a position in
    // the whole text. The anchor stays where the drag began.
    MoveCaret(GetCharacterIndexFromPosition(GetLocalPointer(*eventData)) + m_DrawStart, true);
    MarkGeometryAsDirty();
    m_DragPositionOutOfBounds = !RectTransformUtility::RectangleContainsScreenPoint(
        m_TextComponent->rectTransform(), eventData->position, eventData->pressEventCamera());
    // Drag events come when the pointer moves, so a coroutine keeps the selection growing while it
    // rests outside. The null test allows one at a time.
    if (m_DragPositionOutOfBounds && m_DragCoroutine == nullptr)
        m_DragCoroutine = StartCoroutine(MouseDragOutsideRect(eventData));
    eventData->Use();
}

// The reference is taken by value, so the event lives as long as the coroutine, which reads its
// position again at each step.
Coroutine InputField::MouseDragOutsideRect(Ref<PointerEventData> eventData) {
    while (m_UpdateDrag && m_DragPositionOutOfBounds && m_TextComponent) {
        const Vector2 pointer = GetLocalPointer(*eventData);
        const Rect label = m_TextComponent->rectTransform()->rect();
        if (multiLine()) {
            if (pointer.y > label.yMax()) MoveUp(true);
            if (pointer.y < label.yMin()) MoveDown(true);
        } else {
            if (pointer.x < label.xMin()) MoveLeft(true, false);
            if (pointer.x > label.xMax()) MoveRight(true, false);
        }
        // Scrolls the moved end into view, so that the selection can go on past what the label
        // showed before.
        UpdateLabel();
        const float delay = multiLine() ? kVScrollSpeed : kHScrollSpeed;
        // The first step happens at once, and the wait follows it. The delays allow up to about 20
        // characters or 10 lines a second.
        co_yield WaitForSeconds(delay);
    }
    // Lets OnDrag start a new coroutine the next time the pointer leaves the label.
    m_DragCoroutine = nullptr;
}

} // namespace UlmarEngine::UI
