#include "Runtime/Images/TextureFormat.h"
#include <algorithm>
#include <array>
#include <bit>
#include <climits>

namespace {
enum class Storage : uint8_t { Invalid, Pixels, Blocks, PVRTC, ASTC, Unknown };

struct FormatInfo {
    Storage storage = Storage::Invalid;
    uint8_t bytes = 0; // per pixel or block
    uint8_t side = 1;  // width and height of a block in pixels; for PVRTC, the least width of an image
};

constexpr auto kFormats = [] {
    std::array<FormatInfo, kTextureFormatCount> formats;
    auto set = [&](FormatInfo info, std::initializer_list<TextureFormat> list) {
        for (TextureFormat format : list) formats[format] = info;
    };
    set({Storage::Pixels, 1}, {Alpha8});
    set({Storage::Pixels, 2}, {ARGB4444, RGBA4444, RGB565, LuminanceAlpha16});
    set({Storage::Pixels, 3}, {RGB24, BGR24});
    set({Storage::Pixels, 4}, {RGBA32, ARGB32, BGRA32});
    set({Storage::Pixels, 8}, {RGBAHalf});
    set({Storage::Pixels, 16}, {ARGBFloat});
    set({Storage::Blocks, 8, 4}, {DXT1, ETC_RGB4, ATC_RGB4, EAC_R, EAC_R_SIGNED, ETC2_RGB, ETC2_RGBA1});
    set({Storage::Blocks, 16, 4}, {DXT3, DXT5, ATC_RGBA8, EAC_RG, EAC_RG_SIGNED, ETC2_RGBA8});
    set({Storage::PVRTC, 8, 16}, {PVRTC_RGB2, PVRTC_RGBA2});
    set({Storage::PVRTC, 8, 8}, {PVRTC_RGB4, PVRTC_RGBA4});
    set({Storage::Unknown}, {ATF_RGB_DXT1, ATF_RGBA_JPG, ATF_RGB_JPG});
    int format = ASTC_RGB_4x4;
    for (int alpha = 0; alpha < 2; ++alpha)
        for (uint8_t side : {4, 5, 6, 8, 10, 12}) formats[format++] = {Storage::ASTC, 16, side};
    return formats;
}();

FormatInfo GetInfo(TextureFormat format) {
    return size_t(format) < kFormats.size() ? kFormats[size_t(format)] : FormatInfo();
}
} // namespace

bool IsValidTextureFormat(TextureFormat format) { return GetInfo(format).storage != Storage::Invalid; }
bool IsCompressedTextureFormat(TextureFormat format) { return GetInfo(format).storage > Storage::Pixels; }

int GetBytesPerPixel(TextureFormat format) {
    FormatInfo info = GetInfo(format);
    return info.storage == Storage::Pixels ? info.bytes : 0;
}

int GetRowBytes(int width, TextureFormat format) {
    return int(std::min<int64_t>(int64_t(width) * GetBytesPerPixel(format), INT_MAX));
}

int GetTextureFormatBlockSize(TextureFormat format) { return GetInfo(format).storage == Storage::Blocks ? 4 : 1; }

int GetFormatBlockAlignment(TextureFormat format) {
    FormatInfo info = GetInfo(format);
    return info.storage == Storage::Blocks || info.storage == Storage::PVRTC ? info.side : 1;
}

int64_t CalculateImageSize(int imageWidth, int imageHeight, TextureFormat format) {
    // No real image has such sides. Clamping them keeps the result in range, and still too large to be allocated.
    constexpr int kLongestSide = 1 << 28;
    int64_t width = std::clamp(imageWidth, 0, kLongestSide), height = std::clamp(imageHeight, 0, kLongestSide);
    FormatInfo info = GetInfo(format);
    switch (info.storage) {
    case Storage::Pixels: return width * height * info.bytes;
    case Storage::Blocks:
    case Storage::ASTC:
        return (width + info.side - 1) / info.side * ((height + info.side - 1) / info.side) * info.bytes;
    case Storage::PVRTC:
        return (std::max<int64_t>(width, info.side) * std::max<int64_t>(height, 8) * 32 / info.side + 7) / 8;
    default: return 0;
    }
}

int64_t CalculateUploadImageSize(int width, int height, TextureFormat format) {
    return CalculateImageSize(width, height, format == RGB24 || format == BGR24 ? ARGB32 : format);
}

int64_t CalculateImageMipMapSize(int width, int height, TextureFormat format, int mipCount) {
    if (width <= 0 || height <= 0) return 0;
    int64_t size = 0;
    for (; mipCount > 0; --mipCount) {
        int64_t level = CalculateImageSize(width, height, format);
        if (width == 1 && height == 1) return size + level * mipCount;
        size += level;
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
    return size;
}

int64_t CalculateFullMipChainSize(int width, int height, TextureFormat format) {
    return CalculateImageMipMapSize(width, height, format, CalculateMipMapCount(width, height, 1));
}

int CalculateMipMapCount(int width, int height, int depth) {
    return int(std::bit_width(unsigned(std::max({width, height, depth, 0}))));
}
