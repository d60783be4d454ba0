#include "Runtime/GfxDevice/gles/Textures/FormatsGLES30.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include <algorithm>
#include <iterator>

uint32_t GetGLES3RenderTextureInternalFormat(RenderTextureFormat format) {
    switch (format) {
    case kRTFormatDepth:
    case kRTFormatShadowMap: return 0;
    case kRTFormatRGBAHalf: return GL_RGBA16F;
    case kRTFormatRGB565: return GL_RGB565;
    case kRTFormatRGBA4444: return GL_RGBA4;
    case kRTFormatRGBA5551: return GL_RGB5_A1;
    case kRTFormatRGB10A2: return GL_RGB10_A2;
    case kRTFormatDefaultHDR: return GL_R11F_G11F_B10F;
    case kRTFormatRGBAFloat: return GL_RGBA32F;
    case kRTFormatRGFloat: return GL_RG32F;
    case kRTFormatRGHalf: return GL_RG16F;
    case kRTFormatRFloat: return GL_R32F;
    case kRTFormatRHalf: return GL_R16F;
    case kRTFormatR8: return GL_R8;
    case kRTFormatRGBAInt: return GL_RGBA32I;
    case kRTFormatRGInt: return GL_RG32I;
    case kRTFormatRInt: return GL_R32I;
    default: return GL_RGBA8;
    }
}

uint32_t GetGLES3DepthInternalFormat(DepthBufferFormat format) {
    switch (format) {
    case kDepthFormat16: return GL_DEPTH_COMPONENT16;
    case kDepthFormat24: return GL_DEPTH_COMPONENT24;
    default: return 0;
    }
}

uint32_t GetGLES3DepthStencilInternalFormat(DepthBufferFormat format) {
    switch (format) {
    case kDepthFormatNone: return GL_STENCIL_INDEX8;
    case kDepthFormat16:
    case kDepthFormat24: return GL_DEPTH24_STENCIL8;
    default: return 0;
    }
}

uint32_t GetGLES3CurrentColorFormat() {
    static constexpr struct {
        GLint bits[4];
        uint32_t format;
    } kFormats[] = {{{8, 8, 8, 8}, GL_RGBA8},
                    {{8, 8, 8, 0}, GL_RGB8},
                    {{5, 6, 5, 0}, GL_RGB565},
                    {{5, 5, 5, 1}, GL_RGB5_A1},
                    {{4, 4, 4, 4}, GL_RGBA4}};
    static constexpr GLenum kChannels[] = {GL_RED_BITS, GL_GREEN_BITS, GL_BLUE_BITS, GL_ALPHA_BITS};
    GLint bits[4] = {};
    for (int i = 0; i < 4; ++i) gl.GetIntegerv(kChannels[i], &bits[i]);
    for (const auto& known : kFormats)
        if (std::equal(bits, bits + 4, known.bits)) return known.format;
    return 0;
}

FormatAndTypeGLES GetGLES3FormatAndType(uint32_t internalFormat) {
    static constexpr struct {
        uint32_t internalFormat;
        FormatAndTypeGLES pixels;
    } kFormats[] = {
        {GL_R8, {GL_RED, GL_UNSIGNED_BYTE}},
        {GL_R8_SNORM, {GL_RED, GL_BYTE}},
        {GL_R16F, {GL_RED, GL_HALF_FLOAT}},
        {GL_R32F, {GL_RED, GL_FLOAT}},
        {GL_R8UI, {GL_RED_INTEGER, GL_UNSIGNED_BYTE}},
        {GL_R8I, {GL_RED_INTEGER, GL_BYTE}},
        {GL_R16UI, {GL_RED_INTEGER, GL_UNSIGNED_SHORT}},
        {GL_R16I, {GL_RED_INTEGER, GL_SHORT}},
        {GL_R32UI, {GL_RED_INTEGER, GL_UNSIGNED_INT}},
        {GL_R32I, {GL_RED_INTEGER, GL_INT}},
        {GL_RG8, {GL_RG, GL_UNSIGNED_BYTE}},
        {GL_RG8_SNORM, {GL_RG, GL_BYTE}},
        {GL_RG16F, {GL_RG, GL_HALF_FLOAT}},
        {GL_RG32F, {GL_RG, GL_FLOAT}},
        {GL_RG8UI, {GL_RG_INTEGER, GL_UNSIGNED_BYTE}},
        {GL_RG8I, {GL_RG_INTEGER, GL_BYTE}},
        {GL_RG16UI, {GL_RG_INTEGER, GL_UNSIGNED_SHORT}},
        {GL_RG16I, {GL_RG_INTEGER, GL_SHORT}},
        {GL_RG32UI, {GL_RG_INTEGER, GL_UNSIGNED_INT}},
        {GL_RG32I, {GL_RG_INTEGER, GL_INT}},
        {GL_RGB8, {GL_RGB, GL_UNSIGNED_BYTE}},
        {GL_SRGB8, {GL_RGB, GL_UNSIGNED_BYTE}},
        {GL_RGB565, {GL_RGB, GL_UNSIGNED_SHORT_5_6_5}},
        {GL_RGB8_SNORM, {GL_RGB, GL_BYTE}},
        {GL_R11F_G11F_B10F, {GL_RGB, GL_UNSIGNED_INT_10F_11F_11F_REV}},
        {GL_RGB9_E5, {GL_RGB, GL_UNSIGNED_INT_5_9_9_9_REV}},
        {GL_RGB16F, {GL_RGB, GL_HALF_FLOAT}},
        {GL_RGB32F, {GL_RGB, GL_FLOAT}},
        {GL_RGB8UI, {GL_RGB_INTEGER, GL_UNSIGNED_BYTE}},
        {GL_RGB8I, {GL_RGB_INTEGER, GL_BYTE}},
        {GL_RGB16UI, {GL_RGB_INTEGER, GL_UNSIGNED_SHORT}},
        {GL_RGB16I, {GL_RGB_INTEGER, GL_SHORT}},
        {GL_RGB32UI, {GL_RGB_INTEGER, GL_UNSIGNED_INT}},
        {GL_RGB32I, {GL_RGB_INTEGER, GL_INT}},
        {GL_RGBA8, {GL_RGBA, GL_UNSIGNED_BYTE}},
        {GL_SRGB8_ALPHA8, {GL_RGBA, GL_UNSIGNED_BYTE}},
        {GL_RGBA8_SNORM, {GL_RGBA, GL_BYTE}},
        {GL_RGB5_A1, {GL_RGBA, GL_UNSIGNED_SHORT_5_5_5_1}},
        {GL_RGBA4, {GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4}},
        {GL_RGB10_A2, {GL_RGBA, GL_UNSIGNED_INT_2_10_10_10_REV}},
        {GL_RGBA16F, {GL_RGBA, GL_HALF_FLOAT}},
        {GL_RGBA32F, {GL_RGBA, GL_FLOAT}},
        {GL_RGBA8UI, {GL_RGBA_INTEGER, GL_UNSIGNED_BYTE}},
        {GL_RGBA8I, {GL_RGBA_INTEGER, GL_BYTE}},
        {GL_RGB10_A2UI, {GL_RGBA_INTEGER, GL_UNSIGNED_INT_2_10_10_10_REV}},
        {GL_RGBA16UI, {GL_RGBA_INTEGER, GL_UNSIGNED_SHORT}},
        {GL_RGBA16I, {GL_RGBA_INTEGER, GL_SHORT}},
        {GL_RGBA32I, {GL_RGBA_INTEGER, GL_INT}},
        {GL_RGBA32UI, {GL_RGBA_INTEGER, GL_UNSIGNED_INT}},
        {GL_DEPTH_COMPONENT16, {GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT}},
        {GL_DEPTH_COMPONENT24, {GL_DEPTH_COMPONENT, GL_UNSIGNED_INT}},
        {GL_DEPTH_COMPONENT32F, {GL_DEPTH_COMPONENT, GL_FLOAT}},
        {GL_DEPTH24_STENCIL8, {GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8}},
        {GL_DEPTH32F_STENCIL8, {GL_DEPTH_STENCIL, GL_FLOAT_32_UNSIGNED_INT_24_8_REV}},
    };
    for (const auto& known : kFormats)
        if (known.internalFormat == internalFormat) return known.pixels;
    return {};
}
