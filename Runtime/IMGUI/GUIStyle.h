#pragma once
#include "Runtime/IMGUI/RectOffset.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/TextLayout/TextAnchor.h"
#include <string>

class Font;
class GUIState;
class TextMeshGenerator;
struct GUIContentRecord;

enum class ImagePosition : int32_t { ImageLeft, ImageAbove, ImageOnly, TextOnly };

/// The state of a control, which decides which GUIStyleState is drawn.
struct GUIDrawFlags {
    bool isHover = false, isActive = false, on = false, hasKeyboardFocus = false;
};

struct GUIStyleState {
    static constexpr const char* kTypeName = "GUIStyleState";
    PPtr<Object> m_Background;
    ColorRGBAf m_TextColor{0, 0, 0, 1};

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_Background, "m_Background", kNoMetaFlags, "PPtr<Texture2D>");
        t.Transfer(m_TextColor, "m_TextColor");
    }
};

/// How a control of the immediate-mode GUI looks: a nine-slice background by state, and an image and a text inside the
/// padding. Lengths are in pixels, with y downwards.
struct GUIStyle {
    static constexpr const char* kTypeName = "GUIStyle";
    std::string m_Name;
    GUIStyleState m_Normal, m_Hover, m_Active, m_Focused, m_OnNormal, m_OnHover, m_OnActive, m_OnFocused;
    RectOffset m_Border, m_Margin, m_Padding, m_Overflow;
    PPtr<Object> m_Font;
    int32_t m_FontSize = 0, m_FontStyle = 0, m_Alignment = 0; // 0 means the font's own size, normal style, UpperLeft
    bool m_WordWrap = false, m_RichText = true;
    int32_t m_TextClipping = 0, m_ImagePosition = 0; // 0 means that text may overflow, and ImageLeft
    Vector2f m_ContentOffset;
    float m_FixedWidth = 0, m_FixedHeight = 0; // 0 means not fixed
    bool m_StretchWidth = true, m_StretchHeight = false;

    static void SetDefaultFont(Font* font); // for styles without one; null for the built-in font
    static Font* GetDefaultFont();          // null for the built-in font
    Font* GetFont() const;                  // reports and returns null if not even the built-in font exists
    float GetLineHeight() const;

    // Measuring, with the padding included
    Vector2f CalcSize(const GUIContentRecord& content) const;
    float CalcHeight(const GUIContentRecord& content, float width) const;
    void CalcMinMaxWidth(const GUIContentRecord& content, float& minWidth, float& maxWidth) const;
    Vector2f GetCursorPixelPosition(const Rectf& position, const GUIContentRecord& content, int cursorIndex) const;

    // Drawing, inside the current clip
    const GUIStyleState& ChooseState(const GUIState& state, GUIDrawFlags flags) const;
    void Draw(GUIState& state, const Rectf& position, const GUIContentRecord& content, GUIDrawFlags flags) const;
    void Draw(GUIState& state, const Rectf& position, const GUIContentRecord& content, int controlID, bool on) const;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_Name, "m_Name");
        t.Align();
        t.Transfer(m_Normal, "m_Normal");
        t.Transfer(m_Hover, "m_Hover");
        t.Transfer(m_Active, "m_Active");
        t.Transfer(m_Focused, "m_Focused");
        t.Transfer(m_OnNormal, "m_OnNormal");
        t.Transfer(m_OnHover, "m_OnHover");
        t.Transfer(m_OnActive, "m_OnActive");
        t.Transfer(m_OnFocused, "m_OnFocused");
        t.Transfer(m_Border, "m_Border");
        t.Transfer(m_Margin, "m_Margin");
        t.Transfer(m_Padding, "m_Padding");
        t.Transfer(m_Overflow, "m_Overflow");
        t.Transfer(m_Font, "m_Font", kNoMetaFlags, "PPtr<Font>");
        t.Transfer(m_FontSize, "m_FontSize");
        t.Transfer(m_FontStyle, "m_FontStyle");
        t.Transfer(m_Alignment, "m_Alignment");
        t.Transfer(m_WordWrap, "m_WordWrap");
        t.Transfer(m_RichText, "m_RichText");
        t.Align();
        t.Transfer(m_TextClipping, "m_TextClipping");
        t.Transfer(m_ImagePosition, "m_ImagePosition");
        t.Transfer(m_ContentOffset, "m_ContentOffset");
        t.Transfer(m_FixedWidth, "m_FixedWidth");
        t.Transfer(m_FixedHeight, "m_FixedHeight");
        t.Transfer(m_StretchWidth, "m_StretchWidth");
        t.Transfer(m_StretchHeight, "m_StretchHeight");
        t.Align();
    }

private:
    static constexpr int32_t kClipText = 1;
    ImagePosition GetImagePosition() const { return ImagePosition(m_ImagePosition); }
    Vector2f GetImageSize(const GUIContentRecord& content) const;
    Vector2f Combine(Vector2f imageSize, Vector2f textSize) const;
    TextMeshGenerator* GetTextGenerator(const Rectf& contentRect, const GUIContentRecord& content,
                                        ColorRGBA32 color = {255, 255, 255, 255}, uint8_t markupAlpha = 255) const;
    void DrawContent(GUIState& state, const Rectf& contentRect, const GUIContentRecord& content,
                     const ColorRGBAf& textColor) const;
};
