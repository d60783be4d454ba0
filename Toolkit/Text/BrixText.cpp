// The text engine's settings, its glyphs, and measuring.
#include "Toolkit/Text/BrixText.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Text/UIFont.h"

namespace UlmarEngine::Brix {

Ref<UIFont> BrixText::bitmapFont;
Ref<Font> BrixText::dynamicFont;
BrixText::GlyphInfo BrixText::glyph;

void BrixText::Describe(Description<BrixText>& type) {
    type.Struct("BrixText");
    type.ResetStatics(ResetStatics);
}

// The values repeat the initialisers in the class. A setting added there needs its line here too,
// or it would keep its old value across a reset.
void BrixText::ResetStatics() {
    ClearFonts();
    fontSize = kDefaultFontSize;
    fontScale = pixelDensity = mAlpha = 1;
    fontStyle = FontStyle::Normal;
    alignment = Alignment::Left;
    tint = gradientBottom = gradientTop = Color::white();
    rectWidth = rectHeight = regionWidth = regionHeight = kUnlimited;
    maxLines = finalSize = 0;
    gradient = encoding = premultiply = useSymbols = false;
    spacingX = spacingY = finalSpacingX = finalLineHeight = baseline = 0;
    symbolStyle = SymbolStyle::None;
    glyph = {};
    mColors = {};
    mSizes = {};
}

void BrixText::ClearFonts() {
    bitmapFont = nullptr;
    dynamicFont = nullptr;
}

/// Has the dynamic font rasterise a text, and measures one of its characters.
static bool Probe(const String& text, char16_t ch, CharacterInfo& info) {
    // The request must come first and use the same size and style as the query below, because a
    // dynamic font only knows characters that were rasterised that way.
    BrixText::Prepare(text);
    return BrixText::dynamicFont->GetCharacterInfo(ch, info, BrixText::finalSize, BrixText::fontStyle);
}

/// The baseline that centres a tall glyph in its line.
static float FindBaseline() {
    static const String kFirstProbe = FixedTexts::kFirstProbe, kSecondProbe = FixedTexts::kSecondProbe;
    CharacterInfo info;
    // A bracket without height is as useless for centring as a missing one, so both lead to the
    // second probe. If that fails too, the baseline is 0.
    const bool hasBracket = Probe(kFirstProbe, u')', info) && info.vert.height != 0;
    if (!hasBracket && !Probe(kSecondProbe, u'A', info)) return 0;
    const float yMax = info.vert.yMax(), yMin = info.vert.yMin();
    // This equals half the sum of finalSize, yMax and yMin, so it does not matter which of the two
    // edges is the upper one. Edges at 12 and -2 with a size of 20 give 15, which leaves 3 pixels
    // above and 3 below the glyph.
    return Mathf::Round(yMax + (float(BrixText::finalSize) - yMax + yMin) * 0.5f);
}

void BrixText::Update(bool request) {
    // This comes first because FindBaseline rasterises at finalSize. A font size of 20 at a
    // density of 0.5 is rasterised at 40.
    finalSize = Mathf::RoundToInt(float(fontSize) / pixelDensity);
    finalSpacingX = spacingX * fontScale;
    finalLineHeight = (float(fontSize) + spacingY) * fontScale;
    useSymbols = bitmapFont && bitmapFont->hasSymbols() && encoding && symbolStyle != SymbolStyle::None;
    // Without a request the baseline of an earlier call stays in place.
    if (dynamicFont && request) baseline = FindBaseline();
}

// ---- Glyphs

void BrixText::Prepare(const String& text) {
    if (dynamicFont) dynamicFont->RequestCharactersInTexture(text, finalSize, fontStyle);
}

BMSymbol* BrixText::GetSymbol(const String& text, int index, int textLength) {
    return bitmapFont ? bitmapFont->MatchSymbol(text, index, textLength) : nullptr;
}

// Bitmap fonts have no thin space, so half a space is used.
static const BMGlyph* FindBitmapGlyph(int ch) {
    const Ref<BMFont>& table = BrixText::bitmapFont->bmFont();
    return table ? table->GetGlyph(ch == BrixText::kThinSpace ? ' ' : ch) : nullptr;
}
static float GetAdvance(const BMGlyph& glyph, int ch) {
    return float(ch == BrixText::kThinSpace ? glyph.advance >> 1 : glyph.advance);
}

float BrixText::GetGlyphWidth(int ch, int prev) {
    if (bitmapFont) {
        const BMGlyph* found = FindBitmapGlyph(ch);
        return found ? fontScale * (GetAdvance(*found, ch) + float(found->GetKerning(prev))) : 0;
    }
    CharacterInfo info;
    if (!dynamicFont || !dynamicFont->GetCharacterInfo(char16_t(ch), info, finalSize, fontStyle)) return 0;
    // The font reports widths at the rasterised size. A width of 18 at size 40 and density 0.5
    // counts as 9 when fontScale is 1. Kerning is not applied to dynamic fonts, so prev goes
    // unused here.
    return info.width * fontScale * pixelDensity;
}

// Both kinds of font write to the one shared glyph, so a caller must use or copy the result before
// asking for the next.
BrixText::GlyphInfo* BrixText::GetGlyph(int ch, int prev) {
    if (bitmapFont) return GetBitmapGlyph(ch, prev);
    return dynamicFont ? GetDynamicGlyph(ch) : nullptr;
}

BrixText::GlyphInfo* BrixText::GetBitmapGlyph(int ch, int prev) {
    const BMGlyph* found = FindBitmapGlyph(ch);
    if (!found) return nullptr;
    const float kerning = float(found->GetKerning(prev));
    const float width = float(found->width), height = float(found->height);
    const float left = float(found->offsetX) + kerning, top = -float(found->offsetY);
    // Offsets count down while y points up, hence the negated top. An offset of 3 and a height of
    // 10 put the corners at -3 and -13 before scaling. Kerning shifts the quad as well as the
    // advance.
    glyph.v0 = Vector2{left, top - height} * fontScale;
    glyph.v1 = Vector2{left + width, top} * fontScale;

    const float u = float(found->x), v = float(found->y);
    // Image rows count down from the top, so the lower corners have the larger v.
    glyph.u0 = {u, v + height};
    glyph.u1 = {u, v};
    glyph.u2 = {u + width, v};
    glyph.u3 = {u + width, v + height};
    glyph.advance = (kerning + GetAdvance(*found, ch)) * fontScale;
    glyph.channel = found->channel;
    return &glyph;
}

BrixText::GlyphInfo* BrixText::GetDynamicGlyph(int ch) {
    CharacterInfo info;
    if (!dynamicFont->GetCharacterInfo(char16_t(ch), info, finalSize, fontStyle)) return nullptr;
    const float scale = fontScale * pixelDensity;
    const float x0 = info.vert.xMin(), y0 = info.vert.yMax() - baseline;
    // Rounding happens in rasterised pixels, before the scale is applied. The second corner's
    // height works out as yMin minus the baseline.
    glyph.v0 = Vector2{Mathf::Round(x0), Mathf::Round(y0)} * scale;
    glyph.v1 = Vector2{Mathf::Round(x0 + info.vert.width), Mathf::Round(y0 - info.vert.height)} * scale;

    glyph.u0 = {info.uv.xMin(), info.uv.yMin()};
    glyph.u1 = {info.uv.xMin(), info.uv.yMax()};
    glyph.u2 = {info.uv.xMax(), info.uv.yMax()};
    glyph.u3 = {info.uv.xMax(), info.uv.yMin()};
    // A flipped glyph lies turned in the texture. Exchanging these two opposite corners mirrors
    // the coordinates about the other diagonal and so sets it upright.
    if (info.flipped) std::swap(glyph.u1, glyph.u3);
    glyph.advance = info.width * scale;
    glyph.channel = 0;
    return &glyph;
}

BrixText::Cell BrixText::Measure(const String& text, int index, int prev) {
    const std::u16string_view characters = text.View();
    // Symbols take precedence over single characters. A symbol reports 0 as its kerning character,
    // so what follows it is not kerned, and its flag keeps it from counting as missing even at
    // width 0.
    if (const BMSymbol* symbol = useSymbols ? GetSymbol(text, index, int(characters.size())) : nullptr)
        return {float(symbol->advance()) * fontScale, symbol->length(), 0, true};
    const int ch = characters[size_t(index)];
    return {GetGlyphWidth(ch, prev), 1, ch, false};
}

// ---- Measuring

Vector2 BrixText::CalculatePrintedSize(const String& marked) {
    if (String::IsNullOrEmpty(marked)) return Vector2::zero();
    // Codes are removed before measuring so that they take up no width. A font's symbols stay in
    // the text and are measured whole.
    const String text = encoding ? StripSymbols(marked) : marked;
    Prepare(text);

    const std::u16string_view characters = text.View();
    float x = 0, y = 0, maxX = 0;
    int prev = 0;
    for (int i = 0; i < std::ssize(characters); ++i) {
        if (characters[size_t(i)] == '\n') {
            maxX = Mathf::Max(maxX, x);
            x = 0;
            y += finalLineHeight;
        }
        // A line feed also ends up here, after its line has been closed above.
        if (characters[size_t(i)] < ' ') continue;
        const Cell cell = Measure(text, i, prev);
        if (cell.IsMissing()) continue;

        const float width = cell.width + finalSpacingX;
        if (IsBeyondRegion(x + width)) {
            if (x > maxX) maxX = x - finalSpacingX;
            x = 0;
            y += finalLineHeight;
        }
        x += width;
        // The loop itself adds the remaining 1.
        i += cell.length - 1;
        prev = cell.kerningCharacter;
    }
    // The spacing behind the last character does not count: three characters of 8 pixels with a
    // spacing of 1 bring x to 27, and the width is 26. The last line adds its height even if it is
    // empty.
    return {x > maxX ? x - finalSpacingX : maxX, y + finalLineHeight};
}

int BrixText::CalculateOffsetToFit(const String& text) {
    if (String::IsNullOrEmpty(text) || regionWidth < 1) return 0;
    Prepare(text);

    // One entry for each character, so that the result is an index into the text.
    mSizes.Clear();
    for (int i = 0, prev = 0; i < text.Length();) {
        const Cell cell = Measure(text, i, prev);
        mSizes.Add(cell.IsMissing() ? 0 : cell.width + finalSpacingX);
        for (int further = 1; further < cell.length; ++further) mSizes.Add(0);
        i += cell.length;
        prev = cell.kerningCharacter;
    }

    // Widths are taken from the end until the region is used up. For three entries of 10 and a
    // region of 25, what remains goes 15, 5, -5. The entry that went below 0 does not fit, so the
    // result is 1. With a region of 20 it stops at exactly 0, and the result is again 1.
    float remaining = float(regionWidth);
    int first = mSizes.size;
    while (first > 0 && remaining > 0) remaining -= mSizes[--first];
    mSizes.Clear();
    return remaining < 0 ? first + 1 : first;
}

String BrixText::GetEndOfLineThatFits(const String& text) { return text.Substring(CalculateOffsetToFit(text)); }

} // namespace UlmarEngine::Brix
