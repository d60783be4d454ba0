#pragma once
#include "Runtime/Images/Blit/PixelLayout.h"
#include "Runtime/Math/Geometry/Rect.h"
#include <optional>

/// How to copy between images of different sizes.
enum BlitMode : int {
    kBlitCopy, // copies the top left part that fits both, without scaling
    kBlitNearest,
    kBlitBilinear, // falls back to the nearest pixels between different layouts of integers
};

/// Pixels in memory, with their layout. The caller owns them. ImageView is the same with a texture format.
struct BlitSurface {
    int width = 0, height = 0;
    int rowBytes = 0;
    PixelLayout layout;
    uint8_t* pixels = nullptr;

    bool IsEmpty() const { return width <= 0 || height <= 0 || !pixels; }
    uint8_t* GetPixel(int x, int y) const {
        return pixels + ptrdiff_t(y) * rowBytes + ptrdiff_t(x) * layout.bytesPerPixel;
    }
};

/// Copies an image, and converts and scales it as needed. The two must not overlap in memory.
void Blit(const BlitSurface& destination, const BlitSurface& source, BlitMode mode);
/// Copies the source without scaling, with its top left corner at (x, y). Pixels outside of the destination are
/// skipped.
void BlitAt(const BlitSurface& destination, int x, int y, const BlitSurface& source);
void FlipSurfaceVertically(const BlitSurface& surface);

std::optional<RectInt> IntersectRects(const RectInt& a, const RectInt& b);
