/*
 * Pins down the size arithmetic and the classification of texture formats with plain numbers.
 * ImageSizes and MipMaps check byte counts of single images and mip chains, and
 * SizesOfGarbageStayTooLarge feeds absurd dimensions to the same functions. Sets walks the raw
 * enum values and compares the predicates with ranges written out by hand, so a new or moved
 * format has to be entered there too.
 */
#include "Runtime/Images/TextureFormat.h"
#include <gtest/gtest.h>

TEST(TextureFormat, ImageSizes) {
    struct Case {
        TextureFormat format;
        int width, height;
        int64_t size;
    };
    // Block formats round up to whole blocks: DXT5 at 5x5 takes 2x2 blocks of 16 bytes, which is
    // 64. PVRTC has a minimum size, so 1x1 still costs 32. Unknown formats and negative dimensions
    // give 0.
    for (auto [format, width, height, size] : std::initializer_list<Case>{
             {RGB24, 3, 2, 18},
             {ARGBFloat, 1, 1, 16},
             {RGBAHalf, 2, 1, 16},
             {LuminanceAlpha16, 3, 1, 6},
             {DXT1, 1, 1, 8},
             {DXT5, 5, 5, 64},
             {ETC_RGB4, 5, 5, 32},
             {EAC_RG, 2, 2, 16},
             {PVRTC_RGB2, 1, 1, 32},
             {PVRTC_RGBA2, 8, 8, 32},
             {PVRTC_RGB2, 32, 8, 64},
             {PVRTC_RGBA4, 1, 1, 32},
             {PVRTC_RGB4, 32, 32, 512},
             {ASTC_RGB_8x8, 17, 17, 144},
             {ASTC_RGBA_10x10, 20, 10, 32},
             {ASTC_RGBA_12x12, 1, 1, 16},
             {ATF_RGB_JPG, 64, 64, 0},
             {TextureFormat(0), 4, 4, 0},
             {TextureFormat(60), 4, 4, 0},
             {TextureFormat(-1), 4, 4, 0},
             {RGBA32, -4, 4, 0},
         })
        EXPECT_EQ(CalculateImageSize(width, height, format), size) << format << ' ' << width << 'x' << height;
    // Four RGB24 pixels are 12 bytes in memory but count as 16 for the upload, four per pixel.
    EXPECT_EQ(CalculateUploadImageSize(2, 2, RGB24), 16);
    EXPECT_EQ(CalculateUploadImageSize(2, 2, RGB565), 8);
}

TEST(TextureFormat, MipMaps) {
    EXPECT_EQ(CalculateMipMapCount(0, 0, 0), 0);
    EXPECT_EQ(CalculateMipMapCount(1, 1, 1), 1);
    EXPECT_EQ(CalculateMipMapCount(3, 1, 1), 2);
    EXPECT_EQ(CalculateMipMapCount(256, 1000, 1024), 11);

    EXPECT_EQ(CalculateImageMipMapSize(4, 4, RGBA32, 0), 0);
    EXPECT_EQ(CalculateImageMipMapSize(4, 4, RGBA32, 2), 80);
    // 64 + 16 + 4, then 4 for each of the two surplus levels, makes 92.
    EXPECT_EQ(CalculateImageMipMapSize(4, 4, RGBA32, 5), 92) << "more levels than there are count as single pixels";
    EXPECT_EQ(CalculateFullMipChainSize(8, 2, DXT1), 16 + 8 + 8 + 8);
    EXPECT_EQ(CalculateFullMipChainSize(0, 4, PVRTC_RGB4), 0);
}

TEST(TextureFormat, SizesOfGarbageStayTooLarge) {
    for (TextureFormat format : {RGB24, ARGBFloat, DXT5, PVRTC_RGB2, ASTC_RGB_12x12})
        for (int width : {1 << 20, 1 << 30, INT32_MAX}) {
            // The product must be formed in 64 bits; a wrapped 32-bit result could look like a
            // small, acceptable size.
            EXPECT_GT(CalculateImageSize(width, 1 << 20, format), INT32_MAX) << format;
            EXPECT_GT(CalculateImageMipMapSize(width, INT32_MAX, format, INT32_MAX), INT32_MAX) << format;
        }
    // The row size is an int, so it saturates instead of overflowing.
    EXPECT_EQ(GetRowBytes(INT32_MAX, RGBA32), INT32_MAX);
}

TEST(TextureFormat, Sets) {
    // Starts below zero and runs past the last format, so the gaps and both ends are covered.
    for (int i = -1; i < 100; ++i) {
        auto format = TextureFormat(i);
        bool isPlain = (i >= 1 && i <= 9) || i == 13 || i == 14 || i == 17;
        bool isCompressed = (i >= 10 && i <= 12) || (i >= 30 && i <= 36) || (i >= 38 && i <= 59);
        bool hasBlocks = (i >= 10 && i <= 12) || (i >= 34 && i <= 36) || (i >= 41 && i <= 47);
        EXPECT_EQ(IsValidTextureFormat(format), isPlain || isCompressed) << i;
        EXPECT_EQ(IsCompressedTextureFormat(format), isCompressed) << i;
        EXPECT_EQ(GetBytesPerPixel(format) > 0, isPlain) << i;
        EXPECT_EQ(GetTextureFormatBlockSize(format), hasBlocks ? 4 : 1) << i;
        EXPECT_EQ(GetFormatBlockAlignment(format), i == 30 || i == 31   ? 16
                                                   : i == 32 || i == 33 ? 8
                                                   : hasBlocks          ? 4
                                                                        : 1)
            << i;
    }
}
