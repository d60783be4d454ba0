#pragma once
#include <cstdint>

/// How the pixels of an image are stored. Files and scripts know the numbers. Formats of 16 bits are little-endian
/// words with the first channel on top; the others name their bytes in order.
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
    ATF_RGB_DXT1 = 38, // these three have no size that could be calculated: it counts as 0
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

bool IsValidTextureFormat(TextureFormat format);
bool IsCompressedTextureFormat(TextureFormat format);

/// 0 for compressed formats, as are the bytes of a row.
int GetBytesPerPixel(TextureFormat format);
int GetRowBytes(int width, TextureFormat format);

/// The pixels that a part of an image must start and end at: 4 for the formats of 4x4 blocks, else 1.
int GetTextureFormatBlockSize(TextureFormat format);
/// What the sides of the image that DecompressImage fills must be multiples of.
int GetFormatBlockAlignment(TextureFormat format);

/// Sizes in bytes. They are exact for whatever a file may state, so compare them before you narrow them.
int64_t CalculateImageSize(int width, int height, TextureFormat format);
int64_t CalculateUploadImageSize(int width, int height, TextureFormat format); // for devices without 24-bit formats
int64_t CalculateImageMipMapSize(int width, int height, TextureFormat format, int mipCount); // of the first levels
int64_t CalculateFullMipChainSize(int width, int height, TextureFormat format);
int CalculateMipMapCount(int width, int height, int depth);
