#pragma once
#include "ScriptCore/Dictionary.h"
#include "Toolkit/Text/BMGlyph.h"

namespace UlmarEngine::Brix {

/// The glyph table of a bitmap font, stored inside its UIFont. The index by character is built on first use.
class BMFont : public ScriptObject {
public:
    static void Describe(Description<BMFont>& type);

    int charSize() const { return mSize; } ///< in pixels
    void SetCharSize(int size) { mSize = size; }
    int baseOffset() const { return mBase; }
    void SetBaseOffset(int offset) { mBase = offset; }
    // The size in pixels of the image that the glyphs' rectangles refer to.
    int texWidth() const { return mWidth; }
    void SetTexWidth(int width) { mWidth = width; }
    int texHeight() const { return mHeight; }
    void SetTexHeight(int height) { mHeight = height; }
    const String& spriteName() const { return mSpriteName; } ///< names the glyphs' image, if that is in an atlas
    void SetSpriteName(const String& name) { mSpriteName = name; }

    List<BMGlyph>& glyphs() { return mSaved; }
    bool isValid() const { return !mSaved.empty(); }
    int glyphCount() const { return mSaved.Count(); }
    BMGlyph* GetGlyph(int index, bool createIfMissing = false); ///< null if missing; valid until a glyph is added
    void Clear();
    void Trim(int xMin, int yMin, int xMax, int yMax);

private:
    int mSize = 16, mBase = 0, mWidth = 0, mHeight = 0;
    String mSpriteName;
    List<BMGlyph> mSaved;
    Dictionary<int, int> mDict; ///< maps characters to indices of mSaved
};

} // namespace UlmarEngine::Brix
