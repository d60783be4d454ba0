#include "Runtime/Images/ImagePixels.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Images/Codecs/DXTBlock.h"
#include "Runtime/Math/Geometry/Rect.h"
#include <algorithm>
#include <cmath>
#include <cstring>

namespace {
constexpr ColorRGBA32 kWhite = {255, 255, 255, 255};

bool IsIn(TextureFormat format, std::initializer_list<TextureFormat> formats) {
    return std::find(formats.begin(), formats.end(), format) != formats.end();
}
bool HasByteChannels(TextureFormat format) { return IsIn(format, {Alpha8, RGB24, RGBA32, ARGB32, BGRA32}); }
bool CanWrite(TextureFormat format) { return IsIn(format, {Alpha8, RGB24, RGBA32, ARGB32, RGB565}); }

void ReportUnreadable() {
    ReportError("Unsupported texture format - needs to be ARGB32, RGBA32, BGRA32, RGB24, Alpha8 or DXT");
}
void ReportUnwritable() { ReportError("Unsupported texture format - needs to be ARGB32, RGBA32, RGB24 or Alpha8"); }

ColorRGBA32 ReadPixel(TextureFormat format, const uint8_t* p) {
    auto getWord = [&] { return uint32_t(p[0] | p[1] << 8); };
    auto widen = [&](int lowest) { return uint8_t((getWord() >> lowest & 15) * 17); };
    switch (format) {
    case Alpha8: return {255, 255, 255, p[0]};
    case RGB24: return {p[0], p[1], p[2], 255};
    case RGBA32: return {p[0], p[1], p[2], p[3]};
    case ARGB32: return {p[1], p[2], p[3], p[0]};
    case BGRA32: return {p[2], p[1], p[0], p[3]};
    case RGB565: return ExpandRGB565(getWord());
    case ARGB4444: return {widen(8), widen(4), widen(0), widen(12)};
    case RGBA4444: return {widen(12), widen(8), widen(4), widen(0)};
    default: ReportUnreadable(); return kWhite;
    }
}

void WritePixel(TextureFormat format, uint8_t* p, const ColorRGBAf& color) {
    ColorRGBA32 c = ColorRGBA32::FromColorRGBAf(color);
    auto put = [&](auto... bytes) { ((*p++ = bytes), ...); };
    switch (format) {
    case Alpha8: return put(c.a);
    case RGB24: return put(c.r, c.g, c.b);
    case RGBA32: return put(c.r, c.g, c.b, c.a);
    case ARGB32: return put(c.a, c.r, c.g, c.b);
    default: break;
    }
    auto pack = [](float value, int highest) { return FloatToInt<uint16_t>(std::min(value, 1.f) * highest + 0.5f); };
    int word = pack(color.r, 31) << 11 | pack(color.g, 63) << 5 | pack(color.b, 31);
    put(uint8_t(word), uint8_t(word >> 8));
}

int Resolve(int64_t at, int size, bool clamp) {
    return int(clamp ? std::clamp<int64_t>(at, 0, size - 1) : (at % size + size) % size);
}
size_t GetOffset(int x, int y, int width, TextureFormat format) {
    return (size_t(y) * size_t(width) + size_t(x)) * size_t(GetBytesPerPixel(format));
}

void DecodeBlockAt(const uint8_t* pixels, int width, TextureFormat format, int x, int y, ColorRGBA32* block) {
    size_t blocksAcross = size_t(width + 3) / 4, blockSize = size_t(CalculateImageSize(4, 4, format));
    DecodeDXTBlock(format, pixels + (size_t(y / 4) * blocksAcross + size_t(x / 4)) * blockSize, block);
}

ColorRGBA32 GetPixel(const uint8_t* pixels, int width, int height, TextureFormat format, bool clamp, int64_t atX,
                     int64_t atY) {
    if (width <= 0 || height <= 0) return kWhite;
    int x = Resolve(atX, width, clamp), y = Resolve(atY, height, clamp);
    if (!IsDXTFormat(format)) return ReadPixel(format, pixels + GetOffset(x, y, width, format));
    ColorRGBA32 block[16];
    DecodeBlockAt(pixels, width, format, x, y, block);
    return block[y % 4 * 4 + x % 4];
}
} // namespace

ColorRGBA32 GetImagePixel(const uint8_t* pixels, int width, int height, TextureFormat format, bool clamp, int x,
                          int y) {
    return GetPixel(pixels, width, height, format, clamp, x, y);
}

ColorRGBAf GetImagePixelBilinear(const uint8_t* pixels, int width, int height, TextureFormat format, bool clamp,
                                 float u, float v) {
    if (!HasByteChannels(format) && !IsDXTFormat(format)) {
        ReportUnreadable();
        return kWhite.ToColorRGBAf();
    }
    float x = float(width) * u, y = float(height) * v, left = std::floor(x), top = std::floor(y);
    auto get = [&](int right, int below) {
        return GetPixel(pixels, width, height, format, clamp, FloatToInt(left) + int64_t(right),
                        FloatToInt(top) + int64_t(below))
            .ToColorRGBAf();
    };
    return Lerp(Lerp(get(0, 0), get(1, 0), x - left), Lerp(get(0, 1), get(1, 1), x - left), y - top);
}

void SetImagePixel(const ImageView& image, int x, int y, bool clamp, const ColorRGBAf& color) {
    if (!CanWrite(image.format)) return ReportUnwritable();
    if (!image.pixels) return;
    WritePixel(image.format, image.GetPixel(Resolve(x, image.width, clamp), Resolve(y, image.height, clamp)), color);
}

static bool IsReadableArea(const RectInt& area, int width, int height) {
    const auto [x, y, areaWidth, areaHeight] = area;
    if (areaWidth <= 0 || areaHeight <= 0)
        ReportError("Width and height must be positive");
    else if (int64_t(y) + areaHeight > height)
        ReportError("Texture rectangle is out of bounds (%d + %d > %d)", y, areaHeight, height);
    else if (int64_t(x) + areaWidth > width)
        ReportError("Texture rectangle is out of bounds (%d + %d > %d)", x, areaWidth, width);
    else if (x < 0 || y < 0)
        ReportError("Texture rectangle is out of bounds (%d < 0)", y < 0 ? y : x);
    else
        return true;
    return false;
}

static void ReadArea(const uint8_t* pixels, int width, TextureFormat format, const RectInt& area, ColorRGBAf* colors) {
    for (int row = area.y; row < area.y + area.height; ++row) {
        const uint8_t* pixel = pixels + GetOffset(area.x, row, width, format);
        for (int i = 0; i < area.width; ++i, pixel += GetBytesPerPixel(format))
            *colors++ = ReadPixel(format, pixel).ToColorRGBAf();
    }
}

/// Decodes each of the blocks that the area touches once.
static void DecodeArea(const uint8_t* pixels, int width, TextureFormat format, const RectInt& area,
                       ColorRGBAf* colors) {
    const int right = area.x + area.width, bottom = area.y + area.height;
    for (int blockY = area.y / 4 * 4; blockY < bottom; blockY += 4)
        for (int blockX = area.x / 4 * 4; blockX < right; blockX += 4) {
            ColorRGBA32 block[16];
            DecodeBlockAt(pixels, width, format, blockX, blockY, block);
            for (int y = std::max(blockY, area.y); y < std::min(blockY + 4, bottom); ++y)
                for (int x = std::max(blockX, area.x); x < std::min(blockX + 4, right); ++x)
                    colors[size_t(y - area.y) * size_t(area.width) + size_t(x - area.x)] =
                        block[y % 4 * 4 + x % 4].ToColorRGBAf();
        }
}

bool GetImagePixelBlock(const uint8_t* pixels, int width, int height, TextureFormat format, int x, int y,
                        int blockWidth, int blockHeight, ColorRGBAf* colors) {
    const RectInt area = {x, y, blockWidth, blockHeight};
    if (!IsReadableArea(area, width, height)) return false;
    if (IsDXTFormat(format)) {
        DecodeArea(pixels, width, format, area, colors);
    } else if (HasByteChannels(format) || format == RGB565) {
        ReadArea(pixels, width, format, area, colors);
    } else {
        ReportUnreadable();
        return false;
    }
    return true;
}

bool SetImagePixelBlock(uint8_t* pixels, int width, int height, TextureFormat format, int x, int y, int blockWidth,
                        int blockHeight, std::span<const ColorRGBAf> colors) {
    if (IsCompressedTextureFormat(format)) {
        ReportUnwritable();
        return false;
    }
    if (blockWidth <= 0 || blockHeight <= 0) {
        ReportError("Width and height must be positive");
        return false;
    }
    if (colors.size() < size_t(blockWidth) * size_t(blockHeight)) {
        ReportError("Array size must be at least width*height");
        return false;
    }
    if (x < 0 || y < 0 || int64_t(x) + blockWidth > width || int64_t(y) + blockHeight > height) {
        ReportError("Texture rectangle is out of bounds");
        return false;
    }
    if (!CanWrite(format)) {
        ReportUnwritable();
        return false;
    }

    const ColorRGBAf* color = colors.data();
    for (int row = y; row < y + blockHeight; ++row) {
        uint8_t* pixel = pixels + GetOffset(x, row, width, format);
        for (int i = 0; i < blockWidth; ++i, pixel += GetBytesPerPixel(format)) WritePixel(format, pixel, *color++);
    }
    return true;
}
