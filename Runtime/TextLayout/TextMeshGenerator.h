#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Objects/ClassRegistry.h"
#include "Runtime/TextLayout/LaidOutText.h"
#include "Runtime/TextLayout/TextAnchor.h"
#include <string>

class Font;

using UTF16String = std::u16string;

/// All settings that affect the layout of a text, besides the font.
struct TextMeshSettings {
    TextAnchor anchor = TextAnchor::UpperLeft;
    LineAlignment lineAlignment = LineAlignment::FromAnchor;
    bool richText = true;
    bool pixelCorrect = true;
    ColorRGBA32 color = {255, 255, 255, 255};
    uint8_t markupAlpha = 255;       // multiplies the alpha of colours from markup; 255 keeps it
    int fontSize = 0, fontStyle = 0; // for dynamic fonts only
    float wrapWidth = 0;             // in pixels; 0 for no wrapping
    float tabSize = 4;               // in spaces
    float lineSpacing = 1;

    bool operator==(const TextMeshSettings&) const = default;
};

/// A text that is laid out and ready to draw, in pixels with y downwards.
class TextMeshGenerator : public Labeled<MemLabel::Font> {
public:
    TextMeshGenerator(std::u16string_view text, Font& font, const TextMeshSettings& settings);

    const Rectf& GetTextRect() const { return m_TextRect; } // relative to the origin
    Vector2f GetOrigin(const Rectf& rect) const; // where the text's origin goes, to align its anchor in the rectangle
    Vector2f GetCursorPosition(const Rectf& rect, int index) const;
    const LaidOutText& GetResult() const { return m_Result; } // relative to the origin

private:
    friend class TextMeshGeneratorCache;

    const UTF16String m_Text;
    const InstanceID m_Font;
    const TextMeshSettings m_Settings;
    LaidOutText m_Result;
    Rectf m_TextRect;
    uint32_t m_LastUsedFrame;
};

Font* GetBuiltinFont(); // null if the game's data lacks it

/// Finds the text in a cache or lays it out, so that a label that is drawn every frame is laid out once. The result is
/// valid until the next request for any text or glyph, which may flush the cache. A null font stands for the built-in
/// one; returns null if that is missing too.
TextMeshGenerator* GetTextMeshGenerator(std::u16string_view text, Font* font, TextMeshSettings settings);
void UpdateTextMeshGeneratorCache(); // call once a frame: drops texts that went unused for more than five frames
void FlushTextMeshGeneratorCache();
size_t CountCachedTextMeshes();
