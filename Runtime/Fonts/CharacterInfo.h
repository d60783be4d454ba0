#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include <cstdint>
#include <tuple>

// Bits of a font style.
constexpr int kFontStyleBold = 1, kFontStyleItalic = 2;

/// One glyph of a font in one size and style. Lengths are in pixels.
struct CharacterInfo {
    static constexpr const char* kTypeName = "CharacterInfo";
    static constexpr uint32_t kNoIndex = ~0u; // such a stored record gets its position in the list as its index

    uint32_t index = kNoIndex; // the character's code, less the font's start offset
    Rectf uv = {};             // in a dynamic font the height is negative: y is the glyph's bottom edge
    Rectf vert = {};           // from the pen, y up: y is the top edge and the height is negative
    float width = 0;           // the advance
    int32_t size = 0;          // pixels per em; 0 for the font's own size
    int32_t style = 0;
    uint32_t addedFrame = 0;
    /// The glyph is stored turned: the texture's columns are the glyph's rows from the bottom up, and the texture's
    /// rows are its columns from the right.
    bool flipped = false;

    auto GetKey() const { return std::tuple(index, size, style); }

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.SetVersion(2);
        transfer.Transfer(index, "index");
        transfer.Transfer(uv, "uv");
        transfer.Transfer(vert, "vert");
        transfer.Transfer(width, "width");
        transfer.Transfer(flipped, "flipped");
        transfer.Align();
    }
};
