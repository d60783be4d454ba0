#include "Runtime/IMGUI/GUIStyle.h"
#include "Runtime/Camera/GUI/DrawGUITexture.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/IMGUI/GUIContentRecord.h"
#include "Runtime/IMGUI/GUIRendering.h"
#include "Runtime/IMGUI/GUIState.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/Texture.h"

namespace {
constexpr float kTabSize = 16;       // in spaces
constexpr float kNarrowestWrap = 32; // least width that wrapped text asks for, in pixels
constexpr float kGapBehindImage = 1; // pixels
constexpr float kDisabledOpacity = 0.5f;

InstanceID s_DefaultFont;

float Snap(float value) { return std::floor(value + 0.5f); }

/// Returns null if the file refers to an object that is no texture.
Texture* GetBackground(const GUIStyleState& state) {
    return DynamicCast<Texture>(static_cast<Object*>(state.m_Background));
}

Vector2f GetSize(const TextMeshGenerator* text) {
    return text ? Vector2f{text->GetTextRect().width, text->GetTextRect().height} : Vector2f{};
}

/// Scales an image down to fit the room, never up.
Vector2f FitImage(Vector2f image, Vector2f room) {
    if (image.x <= 0 || image.y <= 0) return {};
    const float scale = std::clamp(std::min(room.x / image.x, room.y / image.y), 0.f, 1.f);
    return {Snap(image.x * scale), Snap(image.y * scale)};
}

ColorRGBAf GetTint(const GUIAppearance& appearance, const ColorRGBAf& partColor) {
    return appearance.color * partColor * ColorRGBAf{1, 1, 1, appearance.enabled ? 1 : kDisabledOpacity};
}

/// Clips an axis-aligned quad, whose corners are in circular order, and its texture coordinates. A quad outside the
/// clip becomes empty.
void ClipQuad(std::span<ColoredVertex, 4> corners, const Rectf& clip) {
    const ColoredVertex first = corners[0];
    const float width = corners[1].position.x - first.position.x, height = corners[3].position.y - first.position.y;
    const Vector2f alongX = width != 0 ? (corners[1].uv - first.uv) / width : Vector2f{};
    const Vector2f alongY = height != 0 ? (corners[3].uv - first.uv) / height : Vector2f{};
    for (ColoredVertex& corner : corners) {
        corner.position.x = std::clamp(corner.position.x, clip.x, clip.GetXMax());
        corner.position.y = std::clamp(corner.position.y, clip.y, clip.GetYMax());
        corner.uv = first.uv + alongX * (corner.position.x - first.position.x) +
                    alongY * (corner.position.y - first.position.y);
    }
}

/// A null clip means no clipping.
void DrawText(GUIDrawQueue& draws, const TextMeshGenerator& text, const Rectf& rect, const Rectf* clip,
              const Font& font) {
    Material* material = GetGUITextClipMaterial();
    Texture* glyphs = font.GetTexture();
    if (Material* ofFont = font.GetMaterial(); !glyphs && ofFont)
        glyphs = ofFont->GetTexture(FastPropertyName("_MainTex"));
    if (!material || !glyphs) return;
    const LaidOutText& result = text.GetResult();
    const Vector2f origin = text.GetOrigin(rect);
    if (!clip) return draws.Add(*material, *glyphs, origin, result.vertices, result.indices);

    // Clipped on the CPU rather than by the shader, so that texts with different clips still share a draw call.
    TempVector<ColoredVertex> vertices(result.vertices.begin(), result.vertices.end());
    const Rectf localClip = {clip->x - origin.x, clip->y - origin.y, clip->width, clip->height};
    for (size_t i = 0; i < vertices.size(); i += 4) ClipQuad(std::span(vertices).subspan(i).first<4>(), localClip);
    draws.Add(*material, *glyphs, origin, vertices, result.indices);
}

void DrawImage(GUIDrawQueue& draws, Texture* image, const Rectf& rect, const RectOffset& border,
               const ColorRGBAf& color) {
    Material* material = image ? GetGUITextureClipMaterial() : nullptr;
    if (!material) return;
    const GUITextureMesh mesh =
        MakeGUITextureMesh(rect, *image, {0, 0, 1, 1}, {border.left, border.right, border.top, border.bottom},
                           ColorRGBA32::FromColorRGBAf(color));
    const std::span<const uint16_t> indices(mesh.indices, mesh.indexCount);
    draws.Add(*material, *image, {}, {mesh.vertices, mesh.vertexCount}, std::span(&indices, 1));
}
} // namespace

// ---- Fonts

void GUIStyle::SetDefaultFont(Font* font) { s_DefaultFont = font ? font->GetInstanceID() : 0; }
Font* GUIStyle::GetDefaultFont() { return PPtr<Font>(s_DefaultFont); }

Font* GUIStyle::GetFont() const {
    if (Font* own = DynamicCast<Font>(static_cast<Object*>(m_Font))) return own;
    if (Font* ofSkin = GetDefaultFont()) return ofSkin;
    Font* builtin = GetBuiltinFont();
    if (!builtin) ReportError("Couldn't load default font or font material!");
    return builtin;
}

float GUIStyle::GetLineHeight() const {
    const Font* font = GetFont();
    return font ? font->GetLineSpacing(m_FontSize) : 0;
}

/// Returns null if the style shows no text or there is no font.
TextMeshGenerator* GUIStyle::GetTextGenerator(const Rectf& contentRect, const GUIContentRecord& content,
                                              ColorRGBA32 color, uint8_t markupAlpha) const {
    Font* font = GetImagePosition() != ImagePosition::ImageOnly ? GetFont() : nullptr;
    if (!font) return nullptr;
    float wrapWidth = m_WordWrap ? contentRect.width : 0;
    if (m_WordWrap && GetImagePosition() == ImagePosition::ImageLeft)
        wrapWidth -= FitImage(GetImageSize(content), {contentRect.width, contentRect.height}).x;
    return GetTextMeshGenerator(content.text, font,
                                {.anchor = TextAnchor(GetAnchorIndex(TextAnchor(m_Alignment))),
                                 .richText = m_RichText,
                                 .color = color,
                                 .markupAlpha = markupAlpha,
                                 .fontSize = m_FontSize,
                                 .fontStyle = m_FontStyle,
                                 .wrapWidth = wrapWidth,
                                 .tabSize = kTabSize});
}

// ---- Measuring

Vector2f GUIStyle::GetImageSize(const GUIContentRecord& content) const {
    const Texture* image = GetImagePosition() != ImagePosition::TextOnly ? content.image : PPtr<Texture>();
    return image ? Vector2f{float(image->GetDataWidth()), float(image->GetDataHeight())} : Vector2f{};
}

/// Returns the size of image and text side by side or stacked. A part that the style doesn't show has no size.
Vector2f GUIStyle::Combine(Vector2f image, Vector2f text) const {
    if (GetImagePosition() == ImagePosition::ImageAbove) return {std::max(image.x, text.x), image.y + text.y};
    return {image.x + text.x, std::max(image.y, text.y)};
}

Vector2f GUIStyle::CalcSize(const GUIContentRecord& content) const {
    if (m_FixedWidth != 0 && m_FixedHeight != 0) return {m_FixedWidth, m_FixedHeight};
    const Vector2f image = GetImageSize(content);
    Vector2f size = Combine(image, content.text.empty() ? Vector2f{} : GetSize(GetTextGenerator({}, content)));
    if (content.text.empty() && image == Vector2f{} && GetImagePosition() != ImagePosition::ImageOnly)
        size.y = GetLineHeight();
    return {m_FixedWidth != 0 ? m_FixedWidth : size.x + m_Padding.GetHorizontal(),
            m_FixedHeight != 0 ? m_FixedHeight : size.y + m_Padding.GetVertical()};
}

float GUIStyle::CalcHeight(const GUIContentRecord& content, float width) const {
    if (m_FixedHeight != 0) return m_FixedHeight;
    constexpr float kAmpleHeight = 1000; // high enough that no image is scaled down to fit
    const Vector2f text = GetSize(GetTextGenerator(m_Padding.Remove({0, 0, width, kAmpleHeight}), content));
    return Combine(GetImageSize(content), text).y + m_Padding.GetVertical();
}

void GUIStyle::CalcMinMaxWidth(const GUIContentRecord& content, float& minWidth, float& maxWidth) const {
    minWidth = maxWidth = m_FixedWidth;
    if (m_FixedWidth != 0) return;

    float textWidth = 0;
    if (Font* font = GetImagePosition() != ImagePosition::ImageOnly ? GetFont() : nullptr) {
        auto measure = [&](int fontSize, int fontStyle) {
            const TextMeshSettings settings = {.anchor = TextAnchor::Any,
                                               .richText = m_RichText,
                                               .fontSize = fontSize,
                                               .fontStyle = fontStyle,
                                               .tabSize = kTabSize};
            return GetSize(GetTextMeshGenerator(content.text, font, settings)).x;
        };
        textWidth = measure(m_FontSize, m_FontStyle);
        // Kept as existing layouts rely on it: small text in a default font gets the room of the font's own size.
        if (font->GetInstanceID() != m_Font.GetInstanceID()) textWidth = std::max(textWidth, measure(0, 0));
    }
    auto withImageAndPadding = [&](float width) {
        return Combine(GetImageSize(content), {width, 0}).x + m_Padding.GetHorizontal();
    };
    minWidth = withImageAndPadding(m_WordWrap ? std::min(textWidth, kNarrowestWrap) : textWidth);
    maxWidth = withImageAndPadding(textWidth);
}

Vector2f GUIStyle::GetCursorPixelPosition(const Rectf& position, const GUIContentRecord& content, int index) const {
    const Rectf contentRect = m_Padding.Remove(position);
    const TextMeshGenerator* text = GetTextGenerator(contentRect, content);
    return text ? text->GetCursorPosition(contentRect, index) + m_ContentOffset : Vector2f{};
}

// ---- Drawing

const GUIStyleState& GUIStyle::ChooseState(const GUIState& state, GUIDrawFlags flags) const {
    const GUIStyleState& hover = flags.on ? m_OnHover : m_Hover;
    const GUIStyleState& focused = flags.on ? m_OnFocused : m_Focused;
    const GUIStyleState& active = flags.on ? m_OnActive : m_Active;
    const bool isHover = flags.isHover && state.hoverAllowed;
    if (state.appearance.enabled) {
        if (flags.isActive && isHover && GetBackground(active)) return active;
        if (flags.hasKeyboardFocus && GetBackground(focused)) return focused;
        if ((flags.hasKeyboardFocus || isHover) && GetBackground(hover)) return hover;
    }
    return flags.on && GetBackground(m_OnNormal) ? m_OnNormal : m_Normal;
}

void GUIStyle::Draw(GUIState& state, const Rectf& position, const GUIContentRecord& content, int controlID,
                    bool on) const {
    const bool isHot = controlID == state.hotControl;
    const bool isInside = RectContainsPoint(position, state.GetEvent().mousePosition);
    const bool isUnderPointer = isInside && state.clip.IsMouseInsideClip();
    const bool isEnabled = state.appearance.enabled;
    const GUIDrawFlags flags = {.isHover = isUnderPointer && (isHot || state.hotControl == 0),
                                .isActive = isHot && isInside && isEnabled,
                                .on = on,
                                .hasKeyboardFocus =
                                    controlID == state.keyboardControl && isEnabled && state.focusAllowed};
    state.mouseUsed |= isUnderPointer;
    Draw(state, position, content, flags);

    if (content.tooltip.empty()) return;
    if (isHot || flags.isHover) state.mouseTooltip = content.tooltip;
    if (flags.hasKeyboardFocus) state.keyboardTooltip = content.tooltip;
}

void GUIStyle::Draw(GUIState& state, const Rectf& position, const GUIContentRecord& content, GUIDrawFlags flags) const {
    const float right = position.x + (m_FixedWidth != 0 ? m_FixedWidth : position.width);
    const float bottom = position.y + (m_FixedHeight != 0 ? m_FixedHeight : position.height);
    const Vector2f corner = {Snap(position.x), Snap(position.y)};
    const Rectf rect = {corner.x, corner.y, Snap(right) - corner.x, Snap(bottom) - corner.y};
    const Rectf& visible = state.clip.GetVisibleLocalRect();
    // Saves time in long lists, where most rows are out of view.
    if (rect.GetYMax() < visible.y || rect.y > visible.GetYMax()) return;

    const GUIStyleState& look = ChooseState(state, flags);
    DrawImage(state.draws, GetBackground(look), m_Overflow.Add(rect), m_Border,
              GetTint(state.appearance, state.appearance.backgroundColor));
    DrawContent(state, m_Padding.Remove(rect), content, look.m_TextColor);
    if (state.onGUIDepth == 0) state.draws.Draw(); // outside OnGUI, the caller may hold the device already
}

void GUIStyle::DrawContent(GUIState& state, const Rectf& contentRect, const GUIContentRecord& content,
                           const ColorRGBAf& textColor) const {
    const ColorRGBAf tint = GetTint(state.appearance, state.appearance.contentColor);
    const ColorRGBA32 color = ColorRGBA32::FromColorRGBAf(textColor * tint);
    TextMeshGenerator* text = content.text.empty()
                                  ? nullptr
                                  : GetTextGenerator(contentRect, content, color, ColorRGBA32::FromColorRGBAf(tint).a);

    // The image gets the room that the text leaves, and both are anchored as one block.
    const bool isStacked = GetImagePosition() == ImagePosition::ImageAbove;
    const Vector2f room = {contentRect.width, contentRect.height}, textSize = GetSize(text);
    const Vector2f imageSize =
        FitImage(GetImageSize(content), room - (isStacked ? Vector2f{0, textSize.y} : Vector2f{textSize.x, 0}));
    const Vector2f size = Combine(imageSize, textSize);
    const auto anchor = TextAnchor(m_Alignment);
    const float x = Snap(contentRect.x + GetAnchorFactorX(anchor) * (room.x - size.x) + m_ContentOffset.x);
    const float y = Snap(contentRect.y + GetAnchorFactorY(anchor) * (room.y - size.y) + m_ContentOffset.y);
    auto place = [&](Vector2f part, float offset) -> Rectf {
        if (isStacked) return {Snap(x + (size.x - part.x) / 2), y + offset, part.x, part.y};
        return {x + offset, y + (size.y - part.y) / 2, part.x, part.y};
    };
    const float textOffset = isStacked ? imageSize.y : imageSize.x > 0 ? imageSize.x + kGapBehindImage : 0;

    const Rectf& visible = state.clip.GetVisibleLocalRect();
    const bool clips = m_TextClipping == kClipText && (size.x > room.x || size.y > room.y);
    const Rectf shown = IntersectGUIRects(
        {contentRect.x + m_ContentOffset.x, contentRect.y + m_ContentOffset.y, room.x, room.y}, visible);
    if (clips && (shown.width == 0 || shown.height == 0)) return;
    if (const Font* font = textSize.x > 0 ? GetFont() : nullptr)
        DrawText(state.draws, *text, place(textSize, textOffset), clips ? &shown : nullptr, *font);
    if (imageSize.x > 0) {
        if (clips) SetGUIClipRect(shown);
        DrawImage(state.draws, content.image, place(imageSize, 0), {}, tint);
        if (clips) SetGUIClipRect(visible);
    }
}
