#pragma once
#include "Runtime/Images/Blit/PixelLayout.h"
#include "Runtime/Math/Geometry/Rect.h"
#include <optional>

/// What to do when two images differ in size.
enum BlitMode : int {
    kBlitCopy, // no scaling: fill the top left part that both have
    kBlitNearest,
    kBlitBilinear, // between different layouts of integers, the nearest pixels will do
};

/// Pixels in memory and how to read them. ImageView is the same for those who think in texture formats.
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

/// Copies an image, converting and scaling it as needed.
void Blit(const BlitSurface& destination, const BlitSurface& source, BlitMode mode);
/// Puts the source's top left corner at this place, which may lie outside.
void BlitAt(const BlitSurface& destination, int x, int y, const BlitSurface& source);
void FlipSurfaceVertically(const BlitSurface& surface);

std::optional<RectInt> IntersectRects(const RectInt& a, const RectInt& b);
