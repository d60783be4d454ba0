#pragma once
#include <cstdint>

/// How the pixels of an image are stored. Files and scripts use the numbers. The names of 16-bit formats list the
/// channels of a little-endian word from the highest bits down. Other names list the bytes in memory order.
enum TextureFormat : int {
    Alpha8 = 1,
    ARGB4444,
    RGB24,
    RGBA32,
    ARGB32,
    ARGBFloat,
    RGB565,
    BGR24,
    LuminanceAlpha16,
    DXT1,
    DXT3,
    DXT5,
    RGBA4444,
    BGRA32,
    RGBAHalf = 17,

    PVRTC_RGB2 = 30,
    PVRTC_RGBA2,
    PVRTC_RGB4,
    PVRTC_RGBA4,
    ETC_RGB4,
    ATC_RGB4,
    ATC_RGBA8,
    ATF_RGB_DXT1 = 38, // the size of the three ATF formats can't be calculated, and counts as 0
    ATF_RGBA_JPG,
    ATF_RGB_JPG,
    EAC_R,
    EAC_R_SIGNED,
    EAC_RG,
    EAC_RG_SIGNED,
    ETC2_RGB,
    ETC2_RGBA1,
    ETC2_RGBA8,
    ASTC_RGB_4x4,
    ASTC_RGB_5x5,
    ASTC_RGB_6x6,
    ASTC_RGB_8x8,
    ASTC_RGB_10x10,
    ASTC_RGB_12x12,
    ASTC_RGBA_4x4,
    ASTC_RGBA_5x5,
    ASTC_RGBA_6x6,
    ASTC_RGBA_8x8,
    ASTC_RGBA_10x10,
    ASTC_RGBA_12x12,
};
constexpr int kTextureFormatCount = ASTC_RGBA_12x12 + 1; // the length of tables that a format is an index into

bool IsValidTextureFormat(TextureFormat format);
bool IsCompressedTextureFormat(TextureFormat format);

/// Both return 0 for compressed formats.
int GetBytesPerPixel(TextureFormat format);
int GetRowBytes(int width, TextureFormat format);

/// Rectangles in an image must start and end at multiples of this: 4 for formats with blocks of 4x4 pixels, else 1.
int GetTextureFormatBlockSize(TextureFormat format);
/// Width and height of the image that DecompressImage fills must be multiples of this.
int GetFormatBlockAlignment(TextureFormat format);

/// Sizes in bytes. They don't overflow for any width and height that a file may state: check them before narrowing.
int64_t CalculateImageSize(int width, int height, TextureFormat format);
int64_t CalculateUploadImageSize(int width, int height, TextureFormat format); // counts 24-bit pixels as 32-bit ones
int64_t CalculateImageMipMapSize(int width, int height, TextureFormat format, int mipCount);
int64_t CalculateFullMipChainSize(int width, int height, TextureFormat format);
int CalculateMipMapCount(int width, int height, int depth);
