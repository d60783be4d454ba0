#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include <cstddef>
#include <cstdint>

/// Fonts store these numbers.
enum class FontRenderingMode : int { Smooth, HintedSmooth, HintedRaster, SystemDefault };

struct GlyphSettings {
    int size;  // pixels per em
    int style; // what the face lacks of it is imitated: bold by widening, italic by shearing
    FontRenderingMode mode;
    float ascent;  // the quad is measured from this height above the base line
    int sizeLimit; // of the bitmap's sides
};

/// 8-bit coverage, top row first. The pixels last until the next glyph is rendered.
struct GlyphBitmap {
    const uint8_t* pixels = nullptr; // null for a blank
    int width = 0, rows = 0, pitch = 0;
    Rectf vert; // as in CharacterInfo
    float advance = 0;

    const uint8_t* GetRow(int row) const { return pixels + ptrdiff_t(row) * pitch; }
};
