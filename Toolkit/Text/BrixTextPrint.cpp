// Turns text into quads, and aligns finished lines.
#include "Toolkit/Text/BrixText.h"
#include "Toolkit/Text/UIFont.h"
#include <cassert>

namespace UlmarEngine::Brix {

static constexpr float kLeastJustifiedFill = 0.65f; ///< fraction of the width; shorter lines aren't justified
static constexpr float kScriptScale = 0.75f;        ///< the size of subscripts and superscripts
static constexpr float kSubscriptDrop = 0.4f, kSuperscriptRise = 0.05f; ///< fractions of the font size
static constexpr float kItalicSlant = 0.1f; ///< shifts a glyph's top and bottom; fraction of its height
/// A bold glyph is drawn four times, at these offsets in pixels.
static constexpr Vector2 kBoldOffsets[] = {{-0.25f, 0}, {0.25f, 0}, {0, -0.25f}, {0, 0.25f}};
/// A packed font's vertex colour holds the colour in the lower half of each channel's range. The channel that the glyph
/// is read from is marked by the upper half.
static constexpr float kPackedColorScale = 0.49f, kPackedChannelMark = 0.51f;
enum Channel { kNoChannel = 0, kBlue = 1, kGreen = 2, kRed = 4, kAlpha = 8, kAllChannels = 15 };

// ---- Alignment

static void Shift(BetterList<Vector3>& verts, int indexOffset, float x) {
    for (int i = indexOffset; i < verts.size; ++i) verts[i].x += x;
}

/// Each character keeps its width. Its anchor moves from its left edge, for the first, to its right edge, for the last.
static void Justify(BetterList<Vector3>& verts, int indexOffset, float scale, int elements) {
    const int characters = (verts.size - indexOffset) / elements;
    const int firstOfRight = elements / 2;
    for (int k = 1; k < characters; ++k) {
        const int first = indexOffset + k * elements;
        const float x0 = verts[first].x, x1 = verts[first + firstOfRight].x, width = x1 - x0;
        const float t = float(k) * (1 / float(characters - 1));
        const float left = Mathf::Round(Mathf::Lerp(x0 * scale, x1 * scale - width, t));
        const float right = Mathf::Round(Mathf::Lerp(x0 * scale + width, x1 * scale, t));
        for (int i = 0; i < elements; ++i) verts[first + i].x = i == 0 || i < firstOfRight ? left : right;
    }
}

void BrixText::Align(BetterList<Vector3>& verts, int indexOffset, float printedWidth, int elements) {
    const float width = float(rectWidth), room = width - printedWidth;
    if (!(room >= 0)) return;
    switch (alignment) {
    case Alignment::Right: Shift(verts, indexOffset, room); break;
    case Alignment::Center: {
        const bool isBetweenPixels = ((Mathf::RoundToInt(room) ^ rectWidth) & 1) != 0;
        Shift(verts, indexOffset, room * 0.5f + (isBetweenPixels ? 0.5f * fontScale : 0));
        break;
    }
    case Alignment::Justified:
        if (printedWidth >= width * kLeastJustifiedFill && room * 0.5f >= 1)
            Justify(verts, indexOffset, width / printedWidth, elements);
        break;
    default: break;
    }
}

// ---- Printing

class BrixText::Printer {
public:
    Printer(BetterList<Vector3>& verts, BetterList<Vector2>* uvs, BetterList<Color32>* cols)
        : mVerts(verts),
          mUVs(uvs),
          mCols(cols),
          mLineStart(verts.size) {
        if (!bitmapFont) return;
        const Rect uvRect = bitmapFont->uvRect();
        mImageOrigin = {uvRect.xMin(), uvRect.yMax()};
        mUVPerPixel = {uvRect.width / float(bitmapFont->texWidth()), -uvRect.height / float(bitmapFont->texHeight())};
    }

    void Run(const String& text) {
        const std::u16string_view characters = text.View();
        const int length = int(characters.size());
        for (int i = 0; i < length;) {
            const char16_t ch = characters[size_t(i)];
            if (ch < ' ') {
                if (ch == '\n') TakeLineFeed();
                ++i;
            } else if (encoding && ch == '[' && ParseSymbol(text, i, &mColors, premultiply, mStyle)) {
                UpdateColors();
            } else if (const BMSymbol* symbol = useSymbols ? GetSymbol(text, i, length) : nullptr) {
                if (!PrintSymbol(*symbol)) return;
                i += symbol->length();
            } else {
                if (!PrintCharacter(ch)) return;
                ++i;
            }
        }
        AlignLine();
    }

private:
    struct Quad {
        Vector2 v0, v1; ///< relative to the pen
        Vector2 uvs[4];
        Color32 at0, at1; ///< the colours at v0.y and v1.y
        float slant = 0;
    };

    void AlignLine() {
        Align(mVerts, mLineStart, mPen.x - finalSpacingX);
        mLineStart = mVerts.size;
    }
    void BreakLine() {
        AlignLine();
        mPen = {0, mPen.y - finalLineHeight};
    }
    void TakeLineFeed() {
        BreakLine();
        mPrev = 0;
    }
    /// Breaks the line if the width does not fit. Returns false if not even an empty line is wide enough.
    bool MakeRoom(float width) {
        if (FitsOnLine(mPen.x, width)) return true;
        if (mPen.x == 0) return false;
        BreakLine();
        return true;
    }

    void UpdateColors() {
        Color color = mColors[mColors.size - 1];
        color = mStyle.ignoreColor ? Color(color.r, color.g, color.b, color.a * tint.a) : color * tint;
        color.a *= mAlpha;
        mColor = color;
        if (!gradient) return;
        color.a *= GetOuterAlpha();
        mBottom = gradientBottom * color;
        mTop = gradientTop * color;
    }

    /// The product of all alphas in the stack but the top two. A code pushes or pops one colour at most, so the running
    /// products are kept, and deep nesting costs nothing.
    float GetOuterAlpha() {
        const int count = std::max(mColors.size - 2, 0);
        if (count < mSizes.size) mSizes.Pop();
        const float product = mSizes.size > 0 ? mSizes[mSizes.size - 1] : 1;
        if (count == mSizes.size) return product;
        mSizes.Add(product * mColors[count - 1].a);
        return mSizes[count - 1];
    }

    bool PrintSymbol(const BMSymbol& symbol) {
        const float advance = float(symbol.advance()) * fontScale;
        if (!MakeRoom(advance)) return false;
        const Rect& uv = symbol.uvRect();
        const Vector2 topLeft = Vector2{float(symbol.offsetX()), -float(symbol.offsetY())} * fontScale;
        const Color32 color = symbolStyle == SymbolStyle::Colored ? mColor : Color32{255, 255, 255, mColor.a};
        Emit({{topLeft.x, topLeft.y - float(symbol.height()) * fontScale},
              {topLeft.x + float(symbol.width()) * fontScale, topLeft.y},
              {{uv.xMin(), uv.yMin()}, {uv.xMin(), uv.yMax()}, {uv.xMax(), uv.yMax()}, {uv.xMax(), uv.yMin()}},
              color,
              color},
             mPen);
        mPen.x += finalSpacingX + advance;
        mPrev = 0;
        return true;
    }

    bool PrintCharacter(char16_t ch) {
        GlyphInfo* found = GetGlyph(ch, mPrev);
        if (!found) return true;
        mPrev = ch;
        if (!MakeRoom(found->advance)) return false;

        float advance = finalSpacingX + found->advance;
        if (mStyle.sub != Style::kOnLine) {
            ShiftOffLine(*found);
            advance *= kScriptScale;
        }
        const bool hasLine = mStyle.underline || mStyle.strike;
        if (hasLine || !IsSpace(ch)) PrintGlyph(*found);
        if (hasLine) PrintLine(ch, advance);
        mPen.x += advance;
        return true;
    }

    void ShiftOffLine(GlyphInfo& g) const {
        const float rise = mStyle.sub == Style::kSubscript ? -kSubscriptDrop : kSuperscriptRise;
        const Vector2 shift{0, fontScale * float(fontSize) * rise};
        g.v0 = g.v0 * kScriptScale + shift;
        g.v1 = g.v1 * kScriptScale + shift;
    }

    void PrintGlyph(const GlyphInfo& g) {
        Quad quad = MakeQuad(g);
        if (g.channel != kNoChannel && g.channel != kAllChannels) quad.at0 = quad.at1 = GetPackedColor(g.channel);
        if (mStyle.italic) quad.slant = kItalicSlant * (g.v1.y - g.v0.y);
        EmitStyled(quad);
    }

    /// An underline or a strike: the middle column of a dash, stretched.
    void PrintLine(char16_t ch, float advance) {
        const GlyphInfo* dash = GetGlyph(mStyle.strike ? '-' : '_', ch);
        if (!dash) return;
        Quad quad = MakeQuad(*dash);
        quad.v0.x = 0;
        quad.v1.x = advance;
        const Vector2 first = (quad.uvs[0] + quad.uvs[3]) * 0.5f, second = (quad.uvs[1] + quad.uvs[2]) * 0.5f;
        quad.uvs[0] = quad.uvs[3] = first;
        quad.uvs[1] = quad.uvs[2] = second;
        EmitStyled(quad);
    }

    Quad MakeQuad(const GlyphInfo& g) const {
        Quad quad{g.v0, g.v1, {g.u0, g.u1, g.u2, g.u3}, mColor, mColor};
        if (bitmapFont)
            for (Vector2& uv : quad.uvs) uv = mImageOrigin + Vector2::Scale(uv, mUVPerPixel);
        if (gradient) {
            quad.at0 = GetGradientAt(g.v0.y);
            quad.at1 = GetGradientAt(g.v1.y);
        }
        return quad;
    }

    Color32 GetGradientAt(float y) const {
        const float size = float(finalSize) * pixelDensity;
        return Color::Lerp(mBottom, mTop, (size + y / fontScale) / size);
    }

    Color32 GetPackedColor(int channel) const {
        Color color = Color(mColor) * kPackedColorScale;
        if (channel == kBlue) color.b += kPackedChannelMark;
        if (channel == kGreen) color.g += kPackedChannelMark;
        if (channel == kRed) color.r += kPackedChannelMark;
        if (channel == kAlpha) color.a += kPackedChannelMark;
        return color;
    }

    void EmitStyled(const Quad& quad) {
        if (!mStyle.bold) return Emit(quad, mPen);
        for (const Vector2& offset : kBoldOffsets) Emit(quad, mPen + offset);
    }

    void Emit(const Quad& quad, Vector2 pen) {
        const Vector2 v0 = quad.v0 + pen, v1 = quad.v1 + pen;
        mVerts.Add({v0.x - quad.slant, v0.y, 0});
        mVerts.Add({v0.x + quad.slant, v1.y, 0});
        mVerts.Add({v1.x + quad.slant, v1.y, 0});
        mVerts.Add({v1.x - quad.slant, v0.y, 0});
        if (mUVs)
            for (const Vector2& uv : quad.uvs) mUVs->Add(uv);
        if (mCols)
            for (const Color32& color : {quad.at0, quad.at1, quad.at1, quad.at0}) mCols->Add(color);
    }

    BetterList<Vector3>& mVerts;
    BetterList<Vector2>* const mUVs;
    BetterList<Color32>* const mCols;
    int mLineStart; ///< the first vertex of the line
    Vector2 mPen;   ///< the position of the next character, at the top of its line
    int mPrev = 0;
    Style mStyle;
    Color32 mColor = tint;
    Color mBottom = tint * gradientBottom, mTop = tint * gradientTop;
    Vector2 mImageOrigin, mUVPerPixel; ///< convert a bitmap font's pixels to texture coordinates
};

void BrixText::Print(const String& text, BetterList<Vector3>& verts, BetterList<Vector2>* uvs,
                     BetterList<Color32>* cols) {
    if (String::IsNullOrEmpty(text)) return;
    Prepare(text);
    assert(mColors.size == 0 && "The text engine is not reentrant.");
    mColors.Add(Color::white());
    mAlpha = 1;
    Printer(verts, uvs, cols).Run(text);
    mColors.Clear();
    mSizes.Clear();
}

} // namespace UlmarEngine::Brix
