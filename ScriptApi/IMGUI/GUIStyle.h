#pragma once
#include "ScriptApi/Graphics/TextGenerationSettings.h"
#include "ScriptApi/IMGUI/GUIContent.h"
#include "ScriptApi/IMGUI/GUIStyleState.h"
#include "ScriptApi/IMGUI/RectOffset.h"

namespace UlmarEngine {

enum class ImagePosition { ImageLeft, ImageAbove, ImageOnly, TextOnly };

/// How a control looks, and how large it is: backgrounds and text colours by state, edges, font and alignment. All
/// values live in the engine. Sizes are in pixels. Fields of this type are stored with their script.
class GUIStyle : public ScriptObject {
public:
    static void Describe(Description<GUIStyle>& type);
    GUIStyle();
    GUIStyle(const GUIStyle&) = delete;
    ~GUIStyle() override;

    static const Ref<GUIStyle>& none();                ///< draws nothing; controls recognise it by identity
    static Ref<GUIStyle> FromName(const String& name); ///< a style of the current skin, or GUISkin::error()
    /// Used by styles without a font; null selects the built-in font.
    static void SetDefaultFont(const Ref<Font>& font);

    String name() const;
    void SetName(const String& name);

    // States. One without a background is skipped. Those with "on" are for checked toggles and the focused window.
    const Ref<GUIStyleState>& normal() { return GetState(0); }
    const Ref<GUIStyleState>& hover() { return GetState(1); }
    const Ref<GUIStyleState>& active() { return GetState(2); }
    const Ref<GUIStyleState>& focused() { return GetState(3); }
    const Ref<GUIStyleState>& onNormal() { return GetState(4); }
    const Ref<GUIStyleState>& onHover() { return GetState(5); }
    const Ref<GUIStyleState>& onActive() { return GetState(6); }
    const Ref<GUIStyleState>& onFocused() { return GetState(7); }

    // Edges
    const Ref<RectOffset>& border() { return GetOffset(kBorder); }   ///< margins of the background that don't stretch
    const Ref<RectOffset>& margin() { return GetOffset(kMargin); }   ///< distance to neighbours in a layout
    const Ref<RectOffset>& padding() { return GetOffset(kPadding); } ///< space around the content
    void SetMargin(const Ref<RectOffset>& margin);                   ///< copies the values

    // Content
    ImagePosition imagePosition() const;
    void SetAlignment(TextAnchor alignment);
    bool wordWrap() const;
    void SetWordWrap(bool wrap);
    void SetContentOffset(const Vector2& offset);
    void SetFontSize(int32_t size); ///< 0 means the font's own size
    void SetFontStyle(FontStyle style);
    float lineHeight() const;

    // Size
    float fixedWidth() const; ///< 0 if the width isn't fixed
    float fixedHeight() const;
    void SetFixedHeight(float height);
    bool stretchWidth() const;
    void SetStretchWidth(bool stretch);
    bool stretchHeight() const;
    void SetStretchHeight(bool stretch);
    bool isHeightDependantOnWidth() const;

    // Drawing, only during Repaint. Given a control ID, Draw finds out whether the control is hovered, active or
    // focused.
    void Draw(const Rect& position, bool isHover, bool isActive, bool on, bool hasKeyboardFocus) const;
    void Draw(const Rect& position, const Ref<GUIContent>& content, int32_t controlID, bool on = false) const;

    // Measuring; the padding is included
    Vector2 CalcSize(const Ref<GUIContent>& content) const;
    float CalcHeight(const Ref<GUIContent>& content, float width) const;
    float CalcHeight(const GUIContent& content, float width) const;
    void CalcMinMaxWidth(const Ref<GUIContent>& content, float& minWidth, float& maxWidth) const;
    void CalcMinMaxWidth(const GUIContent& content, float& minWidth, float& maxWidth) const;
    Vector2 GetCursorPixelPosition(const Rect& position, const Ref<GUIContent>& content, int32_t cursorIndex) const;

    /// What scripts change between controls that share a style, and what decides the size of their texts.
    struct TextLook {
        int32_t skinFont = 0; ///< instance ID of the font for styles without one; 0 is the built-in font
        int32_t fontSize = 0;
        FontStyle fontStyle = FontStyle::Normal;
        bool wordWrap = false;
    };
    TextLook textLook() const;
    void SetTextLook(const TextLook& look);

    void CreateObjectReferences(); ///< references the stored font and backgrounds, so that they count as used
    String ToString() const override;

    void* m_Ptr; ///< the engine object behind this one, for natives

private:
    enum OffsetIndex { kBorder, kMargin, kPadding, kOffsetCount };
    static constexpr int kStateCount = 8;
    const Ref<GUIStyleState>& GetState(int index);
    const Ref<RectOffset>& GetOffset(OffsetIndex index);

    Ref<GUIStyleState> m_States[kStateCount]; ///< views of the engine's states, each made on first use
    Ref<RectOffset> m_Offsets[kOffsetCount];
    Ref<Font> m_FontInternal;
    static inline Ref<GUIStyle> s_None;
};

} // namespace UlmarEngine
