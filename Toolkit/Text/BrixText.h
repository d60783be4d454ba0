#pragma once
#include "ScriptApi/Graphics/CharacterInfo.h"
#include "ScriptApi/Math/Color32.h"
#include "ScriptApi/Math/Vector3.h"
#include "Toolkit/Core/BetterList.h"

namespace UlmarEngine {
class Font;
}

namespace UlmarEngine::Brix {

class BMSymbol;
class UIFont;

/// The text engine: measures, wraps and prints marked-up text (Docs/Toolkit.md) in a bitmap or a dynamic font.
/// There is one, and it is not reentrant: a caller loads all settings, calls Update, and then any of the operations.
/// Lengths are pixels of a label's local space; y points up, and is 0 at the top of the first line. Characters and
/// their indices are UTF-16 units.
class BrixText {
public:
    enum class Alignment { Automatic, Left, Center, Right, Justified };
    enum class SymbolStyle { None, Normal, Colored };
    static constexpr int kUnlimited = 1000000; ///< a width, a height or a number of lines without a limit
    static constexpr int kDefaultFontSize = 16;
    static constexpr int kThinSpace = 0x2009, kZeroWidthSpace = 0x200B; ///< the range of narrow spaces

    struct GlyphInfo {
        Vector2 v0, v1; ///< opposite corners, relative to the pen
        /// Texture coordinates (pixels for a bitmap font) of the corners (v0.x, v0.y), (v0.x, v1.y), (v1.x, v1.y) and
        /// (v1.x, v0.y).
        Vector2 u0, u1, u2, u3;
        float advance = 0;
        int channel = 0; ///< as in BMGlyph
    };

    /// The text style that markup codes switch.
    struct Style {
        enum Shift { kOnLine, kSubscript, kSuperscript };
        Shift sub = kOnLine;
        bool bold = false, italic = false, underline = false, strike = false;
        bool ignoreColor = false; ///< colour codes replace the tint, but keep its alpha
    };

    static void Describe(Description<BrixText>& type);

    // --- Settings
    static Ref<UIFont> bitmapFont; ///< the last of its chain of replacements; never a dynamic one
    static Ref<Font> dynamicFont;
    static inline int fontSize = kDefaultFontSize;
    static inline float fontScale = 1;
    /// Dynamic glyphs are rasterised at fontSize / pixelDensity, and scaled back.
    static inline float pixelDensity = 1;
    static inline FontStyle fontStyle = FontStyle::Normal;
    static inline Alignment alignment = Alignment::Left;
    static inline Color tint = Color::white();
    static inline int rectWidth = kUnlimited, rectHeight = kUnlimited;     ///< the area in which lines are aligned
    static inline int regionWidth = kUnlimited, regionHeight = kUnlimited; ///< the area to which text is wrapped
    static inline int maxLines = 0;                                        ///< 0 means unlimited
    static inline bool gradient = false;
    static inline Color gradientBottom = Color::white(), gradientTop = Color::white();
    static inline bool encoding = false; ///< whether markup is read
    static inline float spacingX = 0, spacingY = 0;
    static inline bool premultiply = false;
    static inline SymbolStyle symbolStyle = SymbolStyle::None;
    static void ClearFonts(); ///< to be called at the end, so that no font stays loaded

    // --- Results of Update
    static inline int finalSize = 0;
    static inline float finalSpacingX = 0, finalLineHeight = 0;
    static inline float baseline = 0; ///< the dynamic font's baseline, which only Update(true) finds
    static inline bool useSymbols = false;
    static void Update(bool request = true);

    // --- Glyphs
    static void Prepare(const String& text); ///< rasterises a dynamic font's glyphs, which may move all others
    static BMSymbol* GetSymbol(const String& text, int index, int textLength);
    static float GetGlyphWidth(int ch, int prev); ///< 0 if the font lacks the character
    static GlyphInfo* GetGlyph(int ch, int prev); ///< `glyph`, or null if the font lacks the character
    static GlyphInfo glyph;
    static bool IsSpace(int ch) { return ch == ' ' || (ch >= kThinSpace && ch <= kZeroWidthSpace); }

    // --- Markup
    static bool IsHex(char16_t ch);
    static float ParseAlpha(const String& text, int index); ///< the two digits after the index
    static Color ParseColor(const String& text, int offset) { return ParseColor24(text, offset); }
    static Color ParseColor24(const String& text, int offset);
    static Color ParseColor32(const String& text, int offset);
    static String EncodeAlpha(float a);
    static String EncodeColor(const Color& c) { return EncodeColor24(c); }
    static String EncodeColor24(const Color& c);
    static String EncodeColor32(const Color& c);
    static String EncodeColor(const String& text, const Color& c); ///< the text, marked up to be drawn in that colour
    /// Reads the code at the index and moves the index past it. Returns false if no code begins there.
    static bool ParseSymbol(const String& text, int& index);
    static bool ParseSymbol(const String& text, int& index, BetterList<Color>* colors, bool premultiply, Style& style);
    static String StripSymbols(const String& text); ///< removes markup codes, but not a font's symbols

    // --- Layout
    static Vector2 CalculatePrintedSize(const String& text);
    /// Returns how many characters must be dropped from the beginning for the rest to fit into one line.
    static int CalculateOffsetToFit(const String& text);
    static String GetEndOfLineThatFits(const String& text);
    /// Breaks lines at spaces, up to the region's height and maxLines. Returns true if the whole text fits. With
    /// keepCharCount a break only ever replaces a space, so indices stay valid. With wrapLineColors, if markup is
    /// read, each line closes its colours and the next reopens them.
    static bool WrapText(const String& text, String& finalText, bool keepCharCount, bool wrapLineColors,
                         bool useEllipsis);
    static bool WrapText(const String& text, String& finalText, bool wrapLineColors = false) {
        return WrapText(text, finalText, false, wrapLineColors, false);
    }

    // --- Printing. Results are appended to the lists. Lines that are too wide are broken again.
    static void Print(const String& text, BetterList<Vector3>& verts, BetterList<Vector2>* uvs,
                      BetterList<Color32>* cols);
    /// Aligns the line that begins at indexOffset and has `elements` vertices for each character.
    static void Align(BetterList<Vector3>& verts, int indexOffset, float printedWidth, int elements = 4);
    /// Gives a point before and one after each character, at half the height of its line.
    static void PrintApproximateCharacterPositions(const String& text, BetterList<Vector3>& verts,
                                                   BetterList<int>& indices);
    static int GetApproximateCharacterIndex(const BetterList<Vector3>& verts, const BetterList<int>& indices,
                                            Vector2 pos);
    /// Gives the lower left and the upper right corner of each character.
    static void PrintExactCharacterPositions(const String& text, BetterList<Vector3>& verts, BetterList<int>& indices);
    /// Returns 0 if the point lies in no character.
    static int GetExactCharacterIndex(const BetterList<Vector3>& verts, const BetterList<int>& indices, Vector2 pos);
    /// Gives a quad for the caret before `end`, and one for each line's characters between `start` and `end`.
    static void PrintCaretAndSelection(const String& text, int start, int end, BetterList<Vector3>* caret,
                                       BetterList<Vector3>* highlight);

private:
    class Wrapper;
    class Printer;

    /// The measures of a character or a symbol.
    struct Cell {
        float width;          ///< excludes the spacing
        int length;           ///< the number of characters
        int kerningCharacter; ///< the next character is kerned against this one; 0 for none
        bool isSymbol;
        bool IsMissing() const { return width == 0 && !isSymbol; }
    };
    static Cell Measure(const String& text, int index, int prev);
    static bool IsBeyondRegion(float x) { return Mathf::RoundToInt(x) > regionWidth; }
    /// Whether a printed line has room for a character at x. The spacing after it may lie outside.
    static bool FitsOnLine(float x, float width) {
        return !IsBeyondRegion(x + width + Mathf::Min(finalSpacingX, 0.0f));
    }
    static String PrepareOrPlaceholder(const String& text); ///< an empty text becomes a space, which has a line
    static GlyphInfo* GetBitmapGlyph(int ch, int prev);
    static GlyphInfo* GetDynamicGlyph(int ch);
    static void ResetStatics();

    // Scratch memory: both lists are empty between calls.
    static inline BetterList<Color> mColors; ///< the colour stack
    static inline BetterList<float> mSizes;  ///< widths while measuring, products of alphas while printing
    static inline float mAlpha = 1;          ///< set by the last alpha code
};

} // namespace UlmarEngine::Brix
