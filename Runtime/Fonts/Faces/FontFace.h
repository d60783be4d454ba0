#pragma once
#include "Runtime/Fonts/CharacterInfo.h"
#include <memory>
#include <span>
#include <string>

struct FT_FaceRec_;
struct GlyphBitmap;
struct GlyphSettings;

/// Names and flags of a face. The flags have FreeType's values.
struct FontFaceInfo {
    static constexpr uint32_t kStyleItalic = 1, kStyleBold = 2;
    static constexpr uint32_t kFaceScalable = 1;

    std::string familyName, styleName; // empty if the face has none
    uint32_t styleFlags = 0, faceFlags = 0;

    int GetStyle() const {
        return (styleFlags & kStyleBold ? kFontStyleBold : 0) | (styleFlags & kStyleItalic ? kFontStyleItalic : 0);
    }
};

/// An open FreeType face, or none. Only one that is open may be asked for anything. Close it before FontLibrary::Stop.
class FontFace {
public:
    static FontFace OpenBytes(std::span<const char> file); // borrows the bytes for as long as it is open
    static FontFace OpenFile(const std::string& path, int faceIndex);
    explicit operator bool() const { return bool(m_Face); }

    FontFaceInfo GetInfo() const;
    int GetFaceCount() const; // faces in the same file
    // In ems; 0 for a face that is not scalable. The ascent is all that a line has above its base line, the font's gap
    // between lines included: below the letters, the gap would lift a caption above the middle of its button.
    float GetAscent() const;
    float GetLineHeight() const;

    bool HasCharacter(uint32_t code) const;
    float GetKerning(uint32_t left, uint32_t right) const; // in ems, from the font's 'kern' table
    /// Returns false, without rasterising, if the glyph is larger than the limit. A glyph that can't be drawn leaves
    /// the bitmap as it was, and the result is true.
    bool RenderGlyph(uint32_t code, const GlyphSettings& settings, GlyphBitmap& glyph);

private:
    struct Closer {
        void operator()(FT_FaceRec_* face) const;
    };
    std::unique_ptr<FT_FaceRec_, Closer> m_Face;
};
