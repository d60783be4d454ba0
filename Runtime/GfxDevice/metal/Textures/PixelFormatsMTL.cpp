#include "Runtime/GfxDevice/metal/Textures/PixelFormatsMTL.h"
#include "Runtime/Images/Codecs/ImageDecoder.h"

using enum Mtl::PixelFormat;

UploadFormatMTL TextureFormatToMetalPixelFormat(TextureFormat format, bool isSRGB) {
    auto either = [=](Mtl::PixelFormat linear, Mtl::PixelFormat sRGB) { return isSRGB ? sRGB : linear; };
    switch (format) {
    case Alpha8: return {A8Unorm, format};
    case ARGB4444:
    case RGBA4444: return {ABGR4Unorm, RGBA4444};
    case RGB24:
    case BGR24:
    case ARGB32:
    case RGBA32: return {either(RGBA8Unorm, RGBA8Unorm_sRGB), RGBA32};
    case ARGBFloat: return {RGBA32Float, format}; // the upload moves alpha to the end
    case RGB565: return {B5G6R5Unorm, format};
    case LuminanceAlpha16: return {R16Unorm, format};
    case BGRA32: return {either(BGRA8Unorm, BGRA8Unorm_sRGB), format};
    case RGBAHalf: return {RGBA16Float, format};
    case PVRTC_RGB2: return {either(PVRTC_RGB_2BPP, PVRTC_RGB_2BPP_sRGB), format};
    case PVRTC_RGBA2: return {either(PVRTC_RGBA_2BPP, PVRTC_RGBA_2BPP_sRGB), format};
    case PVRTC_RGB4: return {either(PVRTC_RGB_4BPP, PVRTC_RGB_4BPP_sRGB), format};
    case PVRTC_RGBA4: return {either(PVRTC_RGBA_4BPP, PVRTC_RGBA_4BPP_sRGB), format};
    case EAC_R: return {EAC_R11Unorm, format};
    case EAC_R_SIGNED: return {EAC_R11Snorm, format};
    case EAC_RG: return {EAC_RG11Unorm, format};
    case EAC_RG_SIGNED: return {EAC_RG11Snorm, format};
    case ETC2_RGB: return {either(ETC2_RGB8, ETC2_RGB8_sRGB), format};
    case ETC2_RGBA1: return {either(ETC2_RGB8A1, ETC2_RGB8A1_sRGB), format};
    case ETC2_RGBA8: return {either(EAC_RGBA8, EAC_RGBA8_sRGB), format};
    default: return {Invalid, format};
    }
}

Mtl::PixelFormat RenderTextureFormatToMetalPixelFormat(RenderTextureFormat format, bool isSRGB) {
    switch (format) {
    case kRTFormatRGBA8:
    case kRTFormatBGRA8: return isSRGB ? BGRA8Unorm_sRGB : BGRA8Unorm;
    case kRTFormatRGBAHalf: return RGBA16Float;
    case kRTFormatRGB565: return B5G6R5Unorm;
    case kRTFormatRGBA4444: return ABGR4Unorm;
    case kRTFormatRGBA5551: return A1BGR5Unorm;
    case kRTFormatDefault: return isSRGB ? RGBA8Unorm_sRGB : RGBA8Unorm;
    case kRTFormatRGB10A2: return RGB10A2Unorm;
    case kRTFormatDefaultHDR: return RG11B10Float;
    case kRTFormatRGBAFloat: return RGBA32Float;
    case kRTFormatRGFloat: return RG32Float;
    case kRTFormatRGHalf: return RG16Float;
    case kRTFormatRFloat: return R32Float;
    case kRTFormatRHalf: return R16Float;
    case kRTFormatR8: return isSRGB ? R8Unorm_sRGB : R8Unorm;
    case kRTFormatRGBAInt: return RGBA32Sint;
    case kRTFormatRGInt: return RG32Sint;
    case kRTFormatRInt: return R32Sint;
    default: return Invalid;
    }
}

TextureFormat MetalPixelFormatToReadbackFormat(Mtl::PixelFormat format) {
    if (format == RGBA16Float) return RGBAHalf;
    if (format == RGBA8Unorm || format == RGBA8Unorm_sRGB) return RGBA32;
    return format == BGRA8Unorm || format == BGRA8Unorm_sRGB ? BGRA32 : TextureFormat();
}

bool DecodePVRTCForMetal(Mtl::PixelFormat format, int width, int height, const uint8_t* blocks, uint8_t* pixels) {
    for (TextureFormat candidate : {PVRTC_RGB2, PVRTC_RGBA2, PVRTC_RGB4, PVRTC_RGBA4})
        for (bool isSRGB : {false, true})
            if (TextureFormatToMetalPixelFormat(candidate, isSRGB).pixelFormat == format)
                return DecompressImage(candidate, width, height, blocks, width, height, pixels);
    return false;
}
