// The caret and the selection highlight of an input field, drawn in the label's space from its glyph positions.
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Services/Time.h"
#include "ScriptApi/UI/CanvasUpdateRegistry.h"
#include "ScriptApi/UI/Layout/LayoutElement.h"
#include "ScriptApi/UI/Text/InputField.h"

namespace UlmarEngine::UI {

// Draws the caret or the selection highlight as bars on a CanvasRenderer of its own.
// MarkGeometryAsDirty asks the canvas registry for a rebuild, Rebuild passes it to UpdateGeometry,
// and OnFillVBO then chooses between GenerateCursor and GenerateHightlight. Glyph positions come
// from the label's generator, which knows just the shown part of the text, so positions in the
// whole text are first reduced by m_DrawStart. CaretBlink runs beside this as a coroutine: it
// toggles m_CaretVisible and calls UpdateGeometry directly.
static constexpr float kCaretWidth = 1; // in units, but at least a pixel

static void AddBar(List<UIVertex>& vbo, const Vector2& upperLeft, const Vector2& size, const Color& color) {
    UIVertex vertex = UIVertex::simpleVert;
    vertex.color = color;
    // The corners go round from the lower left. corner.y is subtracted because y grows upwards and
    // the bar hangs down from upperLeft: at (10, 20) with size (1, 16) the first vertex is (10,
    // 4).
    for (const Vector2 corner : {Vector2(0, 1), Vector2(1, 1), Vector2(1, 0), Vector2(0, 0)}) {
        vertex.position = {upperLeft.x + corner.x * size.x, upperLeft.y - corner.y * size.y, 0};
        vbo.Add(vertex);
    }
}

void InputField::MarkGeometryAsDirty() {
    if (!IsDestroyed() && IsActive()) CanvasUpdateRegistry::RegisterCanvasElementForGraphicRebuild(Ref(this));
}

void InputField::Rebuild(CanvasUpdate update) {
    if (update == CanvasUpdate::LatePreRender) UpdateGeometry(); // the label's glyphs are ready at this stage
}

void InputField::UpdateGeometry() {
    if (!InPlaceEditing() && !shouldHideMobileInput()) return; // the keyboard's text line shows the caret
    if (!m_CachedInputRenderer && m_TextComponent && isFocused()) CreateCaretObject();
    if (!m_CachedInputRenderer) return;
    if (m_TextComponent) // with the label's material, masks clip the caret as they clip the text
        m_CachedInputRenderer->SetMaterial(m_TextComponent->materialForRendering(), Texture2D::whiteTexture());
    // Without focus OnFillVBO adds nothing, and handing over the empty list is what removes the
    // last caret or highlight from the screen.
    m_Vbo.Clear();
    OnFillVBO(m_Vbo);
    m_CachedInputRenderer->SetVertices(m_Vbo);
}

void InputField::CreateCaretObject() {
    const Ref<GameObject> caret = New<GameObject>(name() + " Input Caret");
    caret->SetHideFlags(HideFlags::DontSave);
    caret->SetLayer(gameObject()->layer());
    caretRectTrans = caret->AddComponent<RectTransform>();
    // The object becomes a sibling of the label, so a layout group on their parent would otherwise
    // reserve a place for it and shift the label.
    caret->AddComponent<LayoutElement>()->SetIgnoreLayout(true);
    caretRectTrans->SetParent(m_TextComponent->transform()->parent());
    // The first sibling is drawn first, so the highlight lies behind the glyphs instead of
    // covering them.
    caretRectTrans->SetAsFirstSibling();
    m_CachedInputRenderer = caret->AddComponent<CanvasRenderer>();
    AssignPositioningIfNeeded();
}

void InputField::AssignPositioningIfNeeded() {
    // Bars are computed in the label's space, so the caret object needs the same placement as the
    // label. Copying local values and anchors is enough because both have the same parent.
    if (!m_TextComponent || !caretRectTrans) return;
    RectTransform& caret = *caretRectTrans;
    const RectTransform& label = *m_TextComponent->rectTransform();
    if (caret.localPosition() == label.localPosition() && caret.localRotation() == label.localRotation() &&
        caret.localScale() == label.localScale() && caret.anchorMin() == label.anchorMin() &&
        caret.anchorMax() == label.anchorMax() && caret.anchoredPosition() == label.anchoredPosition() &&
        caret.sizeDelta() == label.sizeDelta() && caret.pivot() == label.pivot())
        return;
    caret.SetLocalPosition(label.localPosition());
    caret.SetLocalRotation(label.localRotation());
    caret.SetLocalScale(label.localScale());
    caret.SetAnchorMin(label.anchorMin());
    caret.SetAnchorMax(label.anchorMax());
    caret.SetAnchoredPosition(label.anchoredPosition());
    caret.SetSizeDelta(label.sizeDelta());
    caret.SetPivot(label.pivot());
}

void InputField::OnFillVBO(List<UIVertex>& vbo) {
    if (!isFocused() || !m_TextComponent) return;
    const Rect rect = m_TextComponent->rectTransform()->rect();
    const Vector2 pivot = Text::GetTextAnchorPivot(m_TextComponent->alignment());
    const Vector2 toAnchor(rect.width * pivot.x, rect.height * pivot.y), anchor = rect.position() + toAnchor;
    const Vector2 offset = m_TextComponent->PixelAdjustPoint(anchor) - anchor + toAnchor;
    // Keeps the distance from the nearest whole number, from -0.5 to just below 0.5: an offset of
    // 80.25 gives 0.25, and 80.75 gives -0.25.
    const Vector2 fraction(offset.x - Mathf::Floor(offset.x + 0.5f), offset.y - Mathf::Floor(offset.y + 0.5f));
    // Comes before the choice below, so an input method learns the position even with a selection
    // or while the caret is in its dark phase.
    PlaceComposition();
    if (HasTextSelection())
        GenerateHightlight(vbo, fraction);
    else
        GenerateCursor(vbo, fraction);
}

/// Returns the caret's upper end, in the label's space.
Vector2 InputField::GetCaretTop() const {
    const Text& label = *m_TextComponent;
    // With the caret at 12 and m_DrawStart at 10 this is glyph 2. The internal position includes
    // text that is still being composed, which the label shows too.
    const int32_t index = Mathf::Max(0, caretPositionInternal() - m_DrawStart);
    const List<UICharInfo>& characters = label.cachedTextGenerator()->characters();
    const Vector2 top = index < characters.Count() ? characters[index].cursorPos / label.pixelsPerUnit() : Vector2();
    return {Mathf::Min(top.x, label.rectTransform()->rect().xMax()), top.y};
}

void InputField::GenerateCursor(List<UIVertex>& vbo, const Vector2& roundingOffset) {
    if (!m_CaretVisible) return;
    const Text& label = *m_TextComponent;
    TextGenerator& generator = *label.cachedTextGenerator();
    // Best fit chooses its own size, in pixels, so that one is converted to units. The configured
    // font size is in units already.
    const float height = label.resizeTextForBestFit()
                             ? float(generator.fontSizeUsedForBestFit()) / label.pixelsPerUnit()
                             : float(label.fontSize());
    const Ref<Canvas> canvas = label.canvas();
    // At a scale factor of 0.5 one unit covers half a pixel, so the width becomes 1 / 0.5 = 2
    // units. At a factor of 2 it stays 1.
    const float width = canvas ? Mathf::Max(kCaretWidth, 1 / canvas->scaleFactor()) : kCaretWidth;
    AddBar(vbo, GetCaretTop() + roundingOffset, {width, height}, label.color());
}

/// An input method lists its candidates below the caret.
void InputField::PlaceComposition() const {
    const Text& label = *m_TextComponent;
    const Ref<Canvas> canvas = label.canvas();
    if (!canvas) return;
    const Vector2 caret = GetCaretTop();
    Vector3 point = label.transform()->TransformPoint({caret.x, caret.y - float(label.fontSize()), 0});
    if (canvas->renderMode() != RenderMode::ScreenSpaceOverlay && canvas->worldCamera())
        point = canvas->worldCamera()->WorldToScreenPoint(point);
    // Screen points count y from the bottom, this position counts it from the top: 100 on a screen
    // 720 high becomes 620.
    Input::SetCompositionCursorPos({point.x, float(Screen::height()) - point.y});
}

/// Adds one bar for each selected line.
void InputField::GenerateHightlight(List<UIVertex>& vbo, const Vector2& roundingOffset) {
    const Text& label = *m_TextComponent;
    TextGenerator& generator = *label.cachedTextGenerator();
    const float scale = 1 / label.pixelsPerUnit();
    const Rect rect = label.rectTransform()->rect();
    // Both ends are cut to the shown part. With m_DrawStart at 10, a selection from 4 to 15
    // becomes 0 to 5, and one from 4 to 8 gives an end of -2, so the loop doesn't run.
    int32_t start = Mathf::Max(0, GetSelectionStart() - m_DrawStart);
    const int32_t end = Mathf::Min(GetSelectionEnd() - m_DrawStart, generator.characterCountVisible());

    // start is the first selected character that has no bar yet. After each bar it moves to the
    // end of that line, so the next bar begins with the next line's first glyph.
    for (int32_t line = 0; start < end && line < generator.lineCount(); ++line) {
        const int32_t lineEnd = Mathf::Min(GetLineEndPosition(generator, line), end);
        if (lineEnd <= start) continue;
        const Vector2 upperLeft = generator.characters()[start].cursorPos * scale;
        const UICharInfo& last = generator.characters()[lineEnd - 1];
        float right = (last.cursorPos.x + last.charWidth) * scale;
        if (right > rect.xMax() || right < rect.xMin()) right = rect.xMax();
        const Vector2 size(right - upperLeft.x, float(generator.lines()[line].height) * scale);
        AddBar(vbo, upperLeft + roundingOffset, size, m_SelectionColor);
        start = lineEnd;
    }
}

// ---- Blinking

void InputField::SetCaretVisible() {
    if (!isFocused()) return;
    m_CaretVisible = true;
    // Restarting the phase keeps the caret lit for half a period after each label update, so it
    // doesn't vanish while someone types.
    m_BlinkStartTime = Time::unscaledTime();
    SetCaretActive();
}

void InputField::SetCaretActive() {
    if (!isFocused()) return;
    if (m_CaretBlinkRate > 0) {
        if (m_BlinkCoroutine == nullptr) m_BlinkCoroutine = StartCoroutine(CaretBlink());
    } else if (!std::exchange(m_CaretVisible, true)) {
        MarkGeometryAsDirty();
    }
}

Coroutine InputField::CaretBlink() {
    m_CaretVisible = true;
    co_yield nullptr;
    while (isFocused() && m_CaretBlinkRate > 0) {
        const float period = 1 / m_CaretBlinkRate;
        // At a rate of 2 the period is 0.5 seconds: lit for 0.25, dark for 0.25. Unscaled time
        // keeps the caret blinking while the game's time is stopped.
        const bool isVisible = std::fmod(Time::unscaledTime() - m_BlinkStartTime, period) < period / 2;
        if (std::exchange(m_CaretVisible, isVisible) != isVisible) UpdateGeometry();
        co_yield nullptr;
    }
    // SetCaretActive starts a coroutine only while this is null, so a handle left here would keep
    // the caret from blinking at the next focus.
    m_BlinkCoroutine = nullptr;
}

} // namespace UlmarEngine::UI
