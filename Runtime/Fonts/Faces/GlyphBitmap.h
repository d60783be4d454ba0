#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include <cstddef>
#include <cstdint>

/// Fonts store these numbers.
enum class FontRenderingMode : int { Smooth, HintedSmooth, HintedRaster, SystemDefault };

struct GlyphSettings {
    int size;  // pixels per em
    int style; // a style that the face lacks is synthesised: bold by widening, italic by shearing
    FontRenderingMode mode;
    float ascent;  // in pixels above the baseline: the top from which `vert` is measured
    int sizeLimit; // largest width and height of the bitmap, in pixels
};

/// 8-bit coverage, top row first. The pixels last until the next glyph is rendered.
struct GlyphBitmap {
    const uint8_t* pixels = nullptr; // null for a blank glyph
    int width = 0, rows = 0, pitch = 0;
    Rectf vert; // the quad, as in CharacterInfo
    float advance = 0;

    const uint8_t* GetRow(int row) const { return pixels + ptrdiff_t(row) * pitch; }
};
