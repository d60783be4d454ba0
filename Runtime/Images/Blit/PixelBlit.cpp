#include "Runtime/Images/Blit/PixelBlit.h"
#include "Runtime/Images/Blit/PixelBlitFloat.h"
#include "Runtime/Images/Blit/PixelConverter.h"
#include "Runtime/Images/Blit/PixelScaler.h"
#include <algorithm>
#include <cstring>

static void CopyOverlap(const BlitSurface& to, const BlitSurface& from) {
    size_t rowBytes = size_t(std::min(to.width, from.width)) * size_t(to.layout.bytesPerPixel);
    for (int y = 0; y < std::min(to.height, from.height); ++y) memcpy(to.GetPixel(0, y), from.GetPixel(0, y), rowBytes);
}

static void ConvertOverlap(const BlitSurface& to, const BlitSurface& from) {
    PixelConverter converter(to.layout, from.layout);
    for (int y = 0; y < std::min(to.height, from.height); ++y)
        converter.ConvertRow(to.GetPixel(0, y), from.GetPixel(0, y), std::min(to.width, from.width));
}

static void ScaleNearest(const BlitSurface& to, const BlitSurface& from) {
    constexpr int kStrip = 64;
    uint8_t strip[kStrip * 4]; // sampled pixels in the source's layout, of at most four bytes each
    PixelConverter converter(to.layout, from.layout);
    PixelSteps columns = PixelSteps::Nearest(from.width, to.width), rows = PixelSteps::Nearest(from.height, to.height);
    for (int y = 0; y < to.height; ++y) {
        const uint8_t* source = from.GetPixel(0, int(rows.Get(y) >> 16));
        if (to.layout == from.layout) {
            SampleRow(to.GetPixel(0, y), source, to.layout.bytesPerPixel, to.width, columns);
            continue;
        }
        for (int x = 0; x < to.width; x += kStrip) {
            int count = std::min(kStrip, to.width - x);
            SampleRow(strip, source, from.layout.bytesPerPixel, count, {columns.Get(x), columns.step});
            converter.ConvertRow(to.GetPixel(x, y), strip, count);
        }
    }
}

static void ScaleBilinear(const BlitSurface& to, const BlitSurface& from) {
    BilinearScaler scaler(to.layout);
    PixelSteps columns = PixelSteps::Bilinear(from.width, to.width),
               rows = PixelSteps::Bilinear(from.height, to.height);
    for (int i = 0; i < to.height; ++i) {
        int64_t y = rows.Get(i);
        int row = int(y >> 16), nextRow = std::min(row + 1, from.height - 1);
        scaler.ScaleRow(to.GetPixel(0, i), to.width, columns, from.GetPixel(0, row), from.GetPixel(0, nextRow),
                        from.width, int(y & 0xFFFF));
    }
}

void Blit(const BlitSurface& to, const BlitSurface& from, BlitMode mode) {
    if (to.IsEmpty() || from.IsEmpty()) return;
    bool scale = mode != kBlitCopy && (to.width != from.width || to.height != from.height);
    bool convert = !(to.layout == from.layout);
    if (!scale && !convert)
        CopyOverlap(to, from);
    else if (to.layout.component != PixelLayout::kInteger || from.layout.component != PixelLayout::kInteger)
        BlitFloat(to, from, scale);
    else if (!scale)
        ConvertOverlap(to, from);
    else if (convert || mode == kBlitNearest)
        ScaleNearest(to, from);
    else
        ScaleBilinear(to, from);
}

std::optional<RectInt> IntersectRects(const RectInt& a, const RectInt& b) {
    int x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    int64_t right = std::min(int64_t(a.x) + a.width, int64_t(b.x) + b.width);
    int64_t bottom = std::min(int64_t(a.y) + a.height, int64_t(b.y) + b.height);
    if (right <= x || bottom <= y) return {};
    return RectInt{x, y, int(right - x), int(bottom - y)};
}

void BlitAt(const BlitSurface& to, int x, int y, const BlitSurface& from) {
    auto common = IntersectRects({0, 0, to.width, to.height}, {x, y, from.width, from.height});
    if (!common || to.IsEmpty() || from.IsEmpty()) return;
    auto cut = [&](const BlitSurface& surface, int left, int top) {
        return BlitSurface{common->width, common->height, surface.rowBytes, surface.layout,
                           surface.GetPixel(left, top)};
    };
    Blit(cut(to, common->x, common->y), cut(from, common->x - x, common->y - y), kBlitCopy);
}

void FlipSurfaceVertically(const BlitSurface& surface) {
    if (surface.IsEmpty()) return;
    size_t rowBytes = size_t(surface.width) * size_t(surface.layout.bytesPerPixel);
    for (int top = 0, bottom = surface.height - 1; top < bottom; ++top, --bottom) {
        uint8_t *a = surface.GetPixel(0, top), *b = surface.GetPixel(0, bottom), strip[1024];
        for (size_t at = 0; at < rowBytes; at += sizeof strip) {
            size_t size = std::min(sizeof strip, rowBytes - at);
            memcpy(strip, a + at, size);
            memcpy(a + at, b + at, size);
            memcpy(b + at, strip, size);
        }
    }
}
