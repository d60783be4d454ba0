/*
 * Keeps a font's glyphs in a serialised list and finds them by character through a dictionary of
 * list positions. The dictionary is not among the described fields, so a lookup that finds it
 * empty fills it from the list.
 */
#include "Toolkit/Text/BMFont.h"

namespace UlmarEngine::Brix {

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

    // Before the append the count equals the new glyph's position: with 3 glyphs saved, the new
    // one goes to position 3.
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

} // namespace UlmarEngine::Brix
