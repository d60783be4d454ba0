/*
 * Turns a string into glyph quads for the canvas and tells the layout system how much room it
 * would like. Setters store a value and mark what is stale; OnFillVBO later regenerates the
 * glyphs. Drawing and measuring each have a cached generator, but both take their settings from
 * GetGenerationSettings. Generators work in pixels, so their results are divided by pixelsPerUnit
 * to get local units. FontTextureChanged discards the drawn layout when glyphs may have moved in
 * the font's texture.
 */
#include "ScriptApi/UI/Text/Text.h"
#include "ScriptApi/UI/CanvasUpdateRegistry.h"
#include "ScriptApi/UI/Text/FontUpdateTracker.h"

namespace UlmarEngine::UI {

void Text::Describe(Description<Text>& type) {
    type.Class<MaskableGraphic>("UlmarEngine.UI.Text");
    type.Implements<ILayoutElement>();
    type.Field("m_FontData", &Text::m_FontData, SerializeField());
    type.Field("m_Text", &Text::m_Text, SerializeField());
    type.Property("text", &Text::text, &Text::SetText);
    type.Property("font", &Text::font, &Text::SetFont);
    type.Property("fontSize", &Text::fontSize, &Text::SetFontSize);
    type.Property("fontStyle", &Text::fontStyle, &Text::SetFontStyle);
    type.Property("supportRichText", &Text::supportRichText, &Text::SetSupportRichText);
    type.Property("lineSpacing", &Text::lineSpacing, &Text::SetLineSpacing);
    type.Property("alignment", &Text::alignment, &Text::SetAlignment);
    type.Property("horizontalOverflow", &Text::horizontalOverflow, &Text::SetHorizontalOverflow);
    type.Property("verticalOverflow", &Text::verticalOverflow, &Text::SetVerticalOverflow);
    type.Property("resizeTextForBestFit", &Text::resizeTextForBestFit, &Text::SetResizeTextForBestFit);
    type.Property("resizeTextMinSize", &Text::resizeTextMinSize, &Text::SetResizeTextMinSize);
    type.Property("resizeTextMaxSize", &Text::resizeTextMaxSize, &Text::SetResizeTextMaxSize);
    type.Method("FontTextureChanged", &Text::FontTextureChanged);
    type.Method("CalculateLayoutInputHorizontal", &Text::CalculateLayoutInputHorizontal);
    type.Method("CalculateLayoutInputVertical", &Text::CalculateLayoutInputVertical);
    type.ResetStatics([] { s_DefaultText = nullptr; });
    RegisterTypes<FontUpdateTracker>();
}

void Text::OnEnable() {
    MaskableGraphic::OnEnable();
    cachedTextGenerator()->Invalidate(); // it wasn't told of font rebuilds while disabled
    FontUpdateTracker::TrackText(this);
}

void Text::OnDisable() {
    FontUpdateTracker::UntrackText(this);
    MaskableGraphic::OnDisable();
}

void Text::SetText(const String& text) {
    if (text.View() == m_Text.View()) return;
    const bool isEmpty = String::IsNullOrEmpty(text);
    m_Text = isEmpty ? "" : text;
    SetVerticesDirty();
    if (!isEmpty) SetLayoutDirty(); // a cleared text keeps its room, which games may rely on
}

void Text::SetFont(const Ref<Font>& font) {
    if (m_FontData.font == font) return;
    // Untracking runs while the old font is still set, and tracking once the new one is, so each
    // call sees the font it concerns.
    FontUpdateTracker::UntrackText(this);
    m_FontData.font = font;
    FontUpdateTracker::TrackText(this);
    // mainTexture depends on the font, so more than the vertices and the layout is stale.
    SetAllDirty();
}

Ref<Material> Text::defaultMaterial() const {
    // Fetched on first use and shared by all texts until the statics are reset.
    if (!s_DefaultText) s_DefaultText = Canvas::GetDefaultCanvasTextMaterial();
    return s_DefaultText;
}

Ref<Texture> Text::mainTexture() const {
    // The font's glyph texture takes precedence, even over that of a custom material.
    if (const Ref<Material> ofFont = font() ? font()->material() : nullptr)
        if (const Ref<Texture> glyphs = ofFont->mainTexture()) return glyphs;
    return m_Material ? m_Material->mainTexture() : MaskableGraphic::mainTexture();
}

// ---- Generating

const Ref<TextGenerator>& Text::cachedTextGenerator() const {
    if (!m_TextCache)
        m_TextCache = String::IsNullOrEmpty(m_Text) ? New<TextGenerator>() : New<TextGenerator>(m_Text.Length());
    return m_TextCache;
}

const Ref<TextGenerator>& Text::cachedTextGeneratorForLayout() const {
    // Kept apart from the drawn layout, because measuring uses other extents and would overwrite
    // it.
    if (!m_TextCacheForLayout) m_TextCacheForLayout = New<TextGenerator>();
    return m_TextCacheForLayout;
}

Vector2 Text::GetTextAnchorPivot(TextAnchor anchor) {
    // The unsigned cast makes negative values huge, so one comparison rejects both ends of the
    // range.
    const auto index = uint32_t(anchor);
    if (index > uint32_t(TextAnchor::LowerRight)) return {};
    // Anchors count in rows of three from the top left: index 5 has column 2 and row 1, which
    // gives (1, 0.5).
    return {float(index % 3) / 2, 1 - float(index / 3) / 2};
}

float Text::pixelsPerUnit() const {
    const Ref<Canvas> drawnOn = canvas();
    if (!drawnOn) return 1;
    if (!font() || font()->dynamic()) return drawnOn->scaleFactor();
    // Glyphs of a non-dynamic font have a fixed size: a font of size 32 shown at 16 gives 2, which
    // halves the generated positions. Sizes below 1 would divide by zero or flip the sign.
    return fontSize() < 1 || font()->fontSize() < 1 ? 1 : float(font()->fontSize()) / float(fontSize());
}

TextGenerationSettings Text::GetGenerationSettings(const Vector2& extents) const {
    TextGenerationSettings settings;
    settings.generationExtents = extents;
    // Other fonts keep the default sizes in the settings, and are scaled through pixelsPerUnit
    // instead.
    if (font() && font()->dynamic()) {
        settings.fontSize = fontSize();
        settings.resizeTextMinSize = resizeTextMinSize();
        settings.resizeTextMaxSize = resizeTextMaxSize();
    }
    settings.textAnchor = alignment();
    settings.scaleFactor = pixelsPerUnit();
    settings.color = color();
    settings.font = font();
    settings.pivot = rectTransform()->pivot();
    settings.richText = supportRichText();
    settings.lineSpacing = lineSpacing();
    settings.fontStyle = fontStyle();
    settings.resizeTextForBestFit = resizeTextForBestFit();
    settings.horizontalOverflow = horizontalOverflow();
    settings.verticalOverflow = verticalOverflow();
    return settings;
}

void Text::FontTextureChanged() {
    if (IsDestroyed()) return FontUpdateTracker::UntrackText(this);
    if (m_DisableFontTextureChangedCallback) return;
    // Done before the check for activity, so that an inactive text doesn't keep outdated glyphs
    // either.
    cachedTextGenerator()->Invalidate();
    if (!IsActive()) return;
    // A canvas update that is running may take no more elements, and this frame would show wrong glyphs.
    if (CanvasUpdateRegistry::IsRebuildingGraphics() || CanvasUpdateRegistry::IsRebuildingLayout())
        UpdateGeometry();
    else
        SetAllDirty();
}

void Text::OnFillVBO(List<UIVertex>& vbo) {
    if (!font()) return;
    const Rect rect = rectTransform()->rect();
    const TextGenerationSettings settings = GetGenerationSettings(rect.size());
    // Populate can make the font rebuild its texture and so call FontTextureChanged, which would
    // invalidate the generator while it is being filled.
    m_DisableFontTextureChangedCallback = true;
    cachedTextGenerator()->Populate(m_Text, settings);
    m_DisableFontTextureChangedCallback = false;

    // Glyphs are placed at whole pixels relative to each other, so snapping one corner snaps them all.
    const Vector2 pivot = GetTextAnchorPivot(alignment());
    // Centred anchors have a pivot of 0.5 and use the left or top edge: a middle right text snaps
    // its upper right corner.
    const Vector2 corner(pivot.x == 1 ? rect.xMax() : rect.xMin(), pivot.y == 0 ? rect.yMin() : rect.yMax());
    const Vector2 snap = PixelAdjustPoint(corner) - corner;
    // At a scale of 2, a vertex at pixel 10 lands at 5 units. A scale of 0 must not divide.
    const float unitsPerPixel = settings.scaleFactor > 0 ? 1 / settings.scaleFactor : 1;
    // Each vertex is a copy, so the cached ones stay in pixels and can be converted again.
    for (UIVertex vertex : cachedTextGenerator()->verts()) {
        vertex.position = vertex.position * unitsPerPixel + Vector3(snap.x, snap.y, 0);
        vbo.Add(vertex);
    }
}

float Text::preferredWidth() const {
    return cachedTextGeneratorForLayout()->GetPreferredWidth(m_Text, GetGenerationSettings({})) / pixelsPerUnit();
}

float Text::preferredHeight() const {
    // Wrapping depends on the current width, so a layout must set the width before it asks for the
    // height.
    const TextGenerationSettings settings = GetGenerationSettings({rectTransform()->rect().width, 0});
    return cachedTextGeneratorForLayout()->GetPreferredHeight(m_Text, settings) / pixelsPerUnit();
}

} // namespace UlmarEngine::UI
