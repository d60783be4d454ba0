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

/// The text engine: measures, wraps and prints marked-up text (Docs/ToolkitMarkup.md) in a bitmap or a dynamic font.
/// There is one, and it is not reentrant: a caller loads all settings, calls Update, and then any of the operations.
/// Lengths are pixels of a label's local space; y points up, and is 0 at the top of the first line. Characters and
/// their indices are UTF-16 units.
class BrixText {
public:
    enum class Alignment { Automatic, Left, Center, Right, Justified };
    enum class SymbolStyle { None, Normal, Colored };
    static constexpr int kUnlimited = 1000000; ///< as a width, a height or a number of lines
    static constexpr int kDefaultFontSize = 16;
    static constexpr int kThinSpace = 0x2009, kZeroWidthSpace = 0x200B; ///< the hair space lies between them

    struct GlyphInfo {
        Vector2 v0, v1; ///< opposite corners, from the pen
        Vector2 u0, u1, u2,
            u3; ///< at (v0.x, v0.y), (v0.x, v1.y), (v1.x, v1.y), (v1.x, v0.y); a bitmap font's in pixels
        float advance = 0;
        int channel = 0;
    };

    /// What the codes read so far have switched on.
    struct Style {
        enum Shift { kOnLine, kSubscript, kSuperscript };
        Shift sub = kOnLine;
        bool bold = false, italic = false, underline = false, strike = false;
        bool ignoreColor = false; ///< the tint is left out
    };

    static void Describe(Description<BrixText>& type);

    // --- Settings
    static Ref<UIFont> bitmapFont; ///< the last of its chain, and not dynamic
    static Ref<Font> dynamicFont;
    static inline int fontSize = kDefaultFontSize;
    static inline float fontScale = 1;
    /// Dynamic glyphs are rasterised at fontSize / pixelDensity, and scaled back.
    static inline float pixelDensity = 1;
    static inline FontStyle fontStyle = FontStyle::Normal;
    static inline Alignment alignment = Alignment::Left;
    static inline Color tint = Color::white();
    static inline int rectWidth = kUnlimited, rectHeight = kUnlimited;     ///< lines are aligned in this
    static inline int regionWidth = kUnlimited, regionHeight = kUnlimited; ///< and broken to fit in this
    static inline int maxLines = 0;                                        ///< 0 for any number
    static inline bool gradient = false;
    static inline Color gradientBottom = Color::white(), gradientTop = Color::white();
    static inline bool encoding = false; ///< markup is read
    static inline float spacingX = 0, spacingY = 0;
    static inline bool premultiply = false;
    static inline SymbolStyle symbolStyle = SymbolStyle::None;
    static void ClearFonts(); ///< when done, so that no font is kept loaded

    // --- What Update derives from them
    static inline int finalSize = 0;
    static inline float finalSpacingX = 0, finalLineHeight = 0;
    static inline float baseline = 0; ///< of a dynamic font; derived only on request
    static inline bool useSymbols = false;
    static void Update(bool request = true);

    // --- Glyphs
    static void Prepare(const String& text); ///< has a dynamic font rasterise it, which may move all its glyphs
    static BMSymbol* GetSymbol(const String& text, int index, int textLength);
    static float GetGlyphWidth(int ch, int prev); ///< 0 when the font lacks it
    static GlyphInfo* GetGlyph(int ch, int prev); ///< null when the font lacks it, else `glyph`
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
    /// Reads the code at the index and moves the index past it; false when none begins there.
    static bool ParseSymbol(const String& text, int& index);
    static bool ParseSymbol(const String& text, int& index, BetterList<Color>* colors, bool premultiply, Style& style);
    static String StripSymbols(const String& text); ///< without its codes; a font's symbols stay

    // --- Layout
    static Vector2 CalculatePrintedSize(const String& text);
    static int
    CalculateOffsetToFit(const String& text); ///< how many leading characters must go for one line to hold it
    static String GetEndOfLineThatFits(const String& text);
    /// Breaks lines at spaces, up to the region's height and maxLines; true when all of it fits. With keepCharCount a
    /// break only ever replaces a space, so indices stay valid. With wrapLineColors, and symbols in use, each line
    /// closes its colours and the next reopens them.
    static bool WrapText(const String& text, String& finalText, bool keepCharCount, bool wrapLineColors,
                         bool useEllipsis);
    static bool WrapText(const String& text, String& finalText, bool wrapLineColors = false) {
        return WrapText(text, finalText, false, wrapLineColors, false);
    }

    // --- Printing. It only appends, and breaks lines again where they are too wide.
    static void Print(const String& text, BetterList<Vector3>& verts, BetterList<Vector2>* uvs,
                      BetterList<Color32>* cols);
    /// Aligns the line that begins at indexOffset and has `elements` vertices for each character.
    static void Align(BetterList<Vector3>& verts, int indexOffset, float printedWidth, int elements = 4);
    /// A point before and one after each character, at half the height of its line.
    static void PrintApproximateCharacterPositions(const String& text, BetterList<Vector3>& verts,
                                                   BetterList<int>& indices);
    static int GetApproximateCharacterIndex(const BetterList<Vector3>& verts, const BetterList<int>& indices,
                                            Vector2 pos);
    /// The lower left and the upper right corner of each character.
    static void PrintExactCharacterPositions(const String& text, BetterList<Vector3>& verts, BetterList<int>& indices);
    /// 0 when no character holds the point.
    static int GetExactCharacterIndex(const BetterList<Vector3>& verts, const BetterList<int>& indices, Vector2 pos);
    /// A quad for the caret before `end`, and one for each line's run of characters between `start` and `end`.
    static void PrintCaretAndSelection(const String& text, int start, int end, BetterList<Vector3>* caret,
                                       BetterList<Vector3>* highlight);

private:
    class Wrapper;
    class Printer;

    /// A character or a symbol, as layout sees it.
    struct Cell {
        float width;          ///< without spacing
        int length;           ///< in characters
        int kerningCharacter; ///< what the next one is kerned against
        bool isSymbol;
        bool IsMissing() const { return width == 0 && !isSymbol; }
    };
    static Cell Measure(const String& text, int index, int prev);
    static bool IsBeyondRegion(float x) { return Mathf::RoundToInt(x) > regionWidth; }
    static String PrepareOrPlaceholder(const String& text); ///< an empty text still has a line
    static GlyphInfo* GetBitmapGlyph(int ch, int prev);
    static GlyphInfo* GetDynamicGlyph(int ch);
    static void ResetStatics();

    // Both lists are empty between calls, and kept for their memory.
    static inline BetterList<Color> mColors; ///< the colour stack
    static inline BetterList<float> mSizes;  ///< widths while measuring, products of alphas while printing
    static inline float mAlpha = 1;          ///< of the last alpha code
};

} // namespace UlmarEngine::Brix
