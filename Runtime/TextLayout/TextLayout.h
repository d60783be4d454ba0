#pragma once
#include "Runtime/Fonts/TextFormat.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/TextLayout/LaidOutText.h"
#include "Runtime/TextLayout/TextAnchor.h"
#include <limits>
#include <string_view>

class Font;

struct TextLayoutSettings {
    static constexpr float kUnlimitedHeight = std::numeric_limits<float>::max();

    ColorRGBA32 color = {255, 255, 255, 255};
    uint8_t markupAlpha = 255; // multiplies the alpha of colours from markup; 255 keeps it
    int fontSize = 0;          // pixels per em; 0 for the font's own size
    int fontStyle = 0;
    float scaleFactor = 1; // multiplies the sizes that markup states
    float sizeScale = 1;   // multiplies all font sizes, those from markup included
    float lineSpacing = 1;
    float tabSize = 4; // in spaces
    LineAlignment lineAlignment = LineAlignment::Left;
    Vector2f extents = {0, kUnlimitedHeight}; // in pixels; with a width of 0, lines don't wrap
    bool richText = false;
    bool pixelCorrect = true;
    bool generateOutOfBounds = false; // lines below the extents are laid out too
};

/// Turns a text into glyph quads, in one pass: a pen advances with kerning and tab stops, and a word that passes the
/// right edge is moved to the next line. Lines begin at x = 0, or are centred on it, or end there.
///     TextLayout layout(font, text, settings, result);
///     layout.Prepare();
///     const bool fits = layout.Layout();
/// One object lays out one text. The font, the text and the result are borrowed. Main thread only.
class TextLayout {
public:
    static constexpr int kMaxCharacters = 16382; // the limit of 16-bit vertex indices; the rest is left out
    static constexpr int kMaxFontSize = 1000;

    TextLayout(Font& font, std::u16string_view text, const TextLayoutSettings& settings, LaidOutText& result);

    /// Reads the markup and has the font draw the glyphs, which may run scripts. Returns false if not even one line
    /// fits.
    bool Prepare();
    bool Layout(); // returns true if the whole text fits the height

    Rectf GetBounds() const;
    float GetLineHeight() const { return m_LineHeight; } // of the last line that was laid out

private:
    void ResolveSizesAndMaterials();
    float GetLineHeightAt(int size) const;
    float GetAdvance(char16_t code, const TextFormat& format) const;
    float GetKerning(char16_t code) const;
    float Snap(float value) const;
    int GetNextIndex() const { return int(m_Result.characters.size()); }

    void ApplyFormatChanges();
    void EmitEmpty(float advance = 0);
    void EmitWhiteSpace(float advance);
    void EmitImage(const TextFormatChange& quad);
    void ShowLastQuad(const Rectf& position, const Rectf& uv, bool isRotated);
    bool EmitTab();
    bool EmitGlyph(char16_t code);
    bool EmitLineBreak(bool endsText);

    bool WrapLine();
    float GetTallest(int begin, int end) const;
    void FinishLine(int end, float width, float height);
    void Shift(int begin, int end, Vector2f ofVertices, Vector2f ofCursors);

    Font& m_Font;
    std::u16string_view m_Text;
    const TextLayoutSettings m_Settings;
    LaidOutText& m_Result;

    TempVector<TextFormatChange> m_Changes;
    size_t m_NextChange = 0;
    TextFormatStack m_Formats;
    int m_BaseSize = 0;
    float m_BaseLineHeight = 0;   // at the smallest font size in the text
    float m_FormatLineHeight = 0; // at the size of the active format
    float m_TabWidth = 1;

    Vector2f m_Pen;
    char16_t m_PreviousGlyph = 0; // for kerning; 0 after white space, an image or a line break
    int m_LineStart = 0;
    int m_BreakPosition = 0;      // index after the line's last white space, where the line may wrap
    float m_WidthBeforeBreak = 0; // width of the line up to that white space
    bool m_IsInWhiteSpace = false;
    float m_LineHeight = 0;
    float m_MaxLineWidth = 0;
    bool m_Fits = true;
};
