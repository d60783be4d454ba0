// The stored data of bitmap fonts: the table, its glyphs and its symbols.
#include "Toolkit/Text/BMFont.h"
#include "ScriptApi/Graphics/Texture.h"
#include "Toolkit/Images/UIAtlas.h"
#include "Toolkit/Text/BMSymbol.h"
#include "Toolkit/Utilities/BrixMath.h"

namespace UlmarEngine::Brix {

// ---- BMGlyph

void BMGlyph::Describe(Description<BMGlyph>& type) {
    type.Struct("BMGlyph", Serializable());
    type.Field("index", &BMGlyph::index);
    type.Field("x", &BMGlyph::x);
    type.Field("y", &BMGlyph::y);
    type.Field("width", &BMGlyph::width);
    type.Field("height", &BMGlyph::height);
    type.Field("offsetX", &BMGlyph::offsetX);
    type.Field("offsetY", &BMGlyph::offsetY);
    type.Field("advance", &BMGlyph::advance);
    type.Field("channel", &BMGlyph::channel);
    type.Field("kerning", &BMGlyph::kerning);
}

int BMGlyph::GetKerning(int previousChar) const {
    if (previousChar == 0) return 0;
    for (int i = 0; i + 1 < kerning.Count(); i += 2)
        if (kerning[i] == previousChar) return kerning[i + 1];
    return 0;
}

void BMGlyph::SetKerning(int previousChar, int amount) {
    if (kerning.Count() % 2 != 0) kerning.pop_back(); // half a pair would shift all that follow
    for (int i = 0; i < kerning.Count(); i += 2) {
        if (kerning[i] != previousChar) continue;
        kerning[i + 1] = amount;
        return;
    }
    kerning.Add(previousChar);
    kerning.Add(amount);
}

/// Along one axis. Stored numbers may be anything, so the sums are wide.
static void TrimSpan(int& start, int& length, int& offset, int min, int max) {
    const int64_t end = std::min(int64_t(start) + length, int64_t(max));
    if (start < min) {
        offset = int(int64_t(offset) + min - start);
        start = min;
    }
    length = int(std::max(end - start, int64_t(0)));
}

void BMGlyph::Trim(int xMin, int yMin, int xMax, int yMax) {
    TrimSpan(x, width, offsetX, xMin, xMax);
    TrimSpan(y, height, offsetY, yMin, yMax);
}

// ---- BMFont

void BMFont::Describe(Description<BMFont>& type) {
    type.Class<ScriptObject>("BMFont", Serializable());
    type.Field("mSize", &BMFont::mSize, SerializeField());
    type.Field("mBase", &BMFont::mBase, SerializeField());
    type.Field("mWidth", &BMFont::mWidth, SerializeField());
    type.Field("mHeight", &BMFont::mHeight, SerializeField());
    type.Field("mSpriteName", &BMFont::mSpriteName, SerializeField());
    type.Field("mSaved", &BMFont::mSaved, SerializeField());
}

BMGlyph* BMFont::GetGlyph(int index, bool createIfMissing) {
    if (mDict.Count() == 0)
        for (int i = 0; i < mSaved.Count(); ++i) mDict.Set(mSaved[i].index, i);
    if (const int* position = mDict.Find(index)) return &mSaved[*position];
    if (!createIfMissing) return nullptr;

    mDict.Set(index, mSaved.Count());
    BMGlyph& glyph = mSaved.emplace_back();
    glyph.index = index;
    return &glyph;
}

void BMFont::Clear() {
    mDict.Clear();
    mSaved.Clear();
}

void BMFont::Trim(int xMin, int yMin, int xMax, int yMax) {
    for (BMGlyph& glyph : mSaved) glyph.Trim(xMin, yMin, xMax, yMax);
}

// ---- BMSymbol

void BMSymbol::Describe(Description<BMSymbol>& type) {
    type.Class<ScriptObject>("BMSymbol", Serializable());
    type.Field("sequence", &BMSymbol::sequence);
    type.Field("spriteName", &BMSymbol::spriteName);
}

bool BMSymbol::Validate(const Ref<UIAtlas>& atlas) {
    if (!atlas) return false;
    if (mIsValid) return true;
    if (String::IsNullOrEmpty(spriteName)) return false;
    const Ref<UISpriteData> sprite = atlas->GetSprite(spriteName);
    const Ref<Texture> texture = atlas->texture();
    if (!sprite || !texture) return false;

    const Rect pixels{float(sprite->x), float(sprite->y), float(sprite->width), float(sprite->height)};
    mUV = BrixMath::ConvertToTexCoords(pixels, texture->width(), texture->height());
    mOffsetX = sprite->paddingLeft;
    mOffsetY = sprite->paddingTop;
    mWidth = sprite->width;
    mHeight = sprite->height;
    mAdvance = int(int64_t(sprite->paddingLeft) + sprite->width + sprite->paddingRight);
    mIsValid = true;
    return true;
}

} // namespace UlmarEngine::Brix
