#pragma once

namespace UlmarEngine {

/// How the pixels of a texture are stored.
enum class TextureFormat {
    Alpha8 = 1,
    ARGB4444,
    RGB24,
    RGBA32,
    ARGB32,
    RGB565 = 7,
    DXT1 = 10,
    DXT5 = 12,
    RGBA4444,
    BGRA32,
    PVRTC_RGB2 = 30,
    PVRTC_RGBA2,
    PVRTC_RGB4,
    PVRTC_RGBA4,
    ETC_RGB4,
    ATC_RGB4,
    ATC_RGBA8,
    ATF_RGB_DXT1 = 38,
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
    PVRTC_2BPP_RGB [[deprecated("Use PVRTC_RGB2")]] = PVRTC_RGB2,
    PVRTC_2BPP_RGBA [[deprecated("Use PVRTC_RGBA2")]] = PVRTC_RGBA2,
    PVRTC_4BPP_RGB [[deprecated("Use PVRTC_RGB4")]] = PVRTC_RGB4,
    PVRTC_4BPP_RGBA [[deprecated("Use PVRTC_RGBA4")]] = PVRTC_RGBA4
};

} // namespace UlmarEngine
