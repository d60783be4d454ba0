/*
 * Translates Metal's pixel and vertex formats into the OpenGL ES enums, byte sizes and traits that
 * stand for them. Pixel formats are looked up in a constant table, and the result points into it,
 * so callers can keep the pointer without owning anything. Vertex formats need no table: their
 * type and size follow from their position in the enum. Neither lookup calls OpenGL or keeps state
 * between calls, so no context has to be current.
 */
#include "Platform/Metal/Emulation/Formats.h"
#include <GLES3/gl3.h>
// gl2ext.h needs the types of gl3.h, so it comes second.
#include <GLES2/gl2ext.h>

namespace Mtl {
const PixelFormatInfo* FindPixelFormatInfo(PixelFormat format) {
    using enum PixelFormat;
    using enum PixelFormatInfo::Trait;
    // The columns follow PixelFormatInfo's fields. Compressed rows leave channels and type at 0,
    // because glCompressedTexImage2D takes only the internal format. A8Unorm keeps its alpha in
    // the red channel.
    static constexpr PixelFormatInfo kFormats[] = {
        {A8Unorm, GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1, 0},
        {R8Unorm, GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1, kRenderable},
        {R8Unorm_sRGB, GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1, kRenderable}, // stored linearly: dark tones lose precision
        {R16Unorm, GL_R16_EXT, GL_RED, GL_UNSIGNED_SHORT, 2, 0},
        {R16Float, GL_R16F, GL_RED, GL_HALF_FLOAT, 2, kRenderable},
        {B5G6R5Unorm, GL_RGB565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5, 2, kRenderable},
        {A1BGR5Unorm, GL_RGB5_A1, GL_RGBA, GL_UNSIGNED_SHORT_5_5_5_1, 2, kRenderable},
        {ABGR4Unorm, GL_RGBA4, GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4, 2, kRenderable},
        {R32Sint, GL_R32I, GL_RED_INTEGER, GL_INT, 4, kRenderable | kUnfiltered},
        {R32Float, GL_R32F, GL_RED, GL_FLOAT, 4, kRenderable},
        {RG16Float, GL_RG16F, GL_RG, GL_HALF_FLOAT, 4, kRenderable},
        {RGBA8Unorm, GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, kRenderable},
        {RGBA8Unorm_sRGB, GL_SRGB8_ALPHA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, kRenderable},
        {BGRA8Unorm, GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, kRenderable | kSwapsRedAndBlue},
        {BGRA8Unorm_sRGB, GL_SRGB8_ALPHA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, kRenderable | kSwapsRedAndBlue},
        {RGB10A2Unorm, GL_RGB10_A2, GL_RGBA, GL_UNSIGNED_INT_2_10_10_10_REV, 4, kRenderable},
        {RG11B10Float, GL_R11F_G11F_B10F, GL_RGB, GL_UNSIGNED_INT_10F_11F_11F_REV, 4, kRenderable},
        {RG32Sint, GL_RG32I, GL_RG_INTEGER, GL_INT, 8, kRenderable | kUnfiltered},
        {RG32Float, GL_RG32F, GL_RG, GL_FLOAT, 8, kRenderable},
        {RGBA16Float, GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, 8, kRenderable},
        {RGBA32Sint, GL_RGBA32I, GL_RGBA_INTEGER, GL_INT, 16, kRenderable | kUnfiltered},
        {RGBA32Float, GL_RGBA32F, GL_RGBA, GL_FLOAT, 16, kRenderable},
        {PVRTC_RGB_2BPP, GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, 0}, // all PVRTC formats are decoded
        {PVRTC_RGB_2BPP_sRGB, GL_SRGB8_ALPHA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, 0},
        {EAC_R11Unorm, GL_COMPRESSED_R11_EAC, 0, 0, 8, kCompressed},
        {EAC_R11Snorm, GL_COMPRESSED_SIGNED_R11_EAC, 0, 0, 8, kCompressed},
        {EAC_RG11Unorm, GL_COMPRESSED_RG11_EAC, 0, 0, 16, kCompressed},
        {EAC_RG11Snorm, GL_COMPRESSED_SIGNED_RG11_EAC, 0, 0, 16, kCompressed},
        {EAC_RGBA8, GL_COMPRESSED_RGBA8_ETC2_EAC, 0, 0, 16, kCompressed},
        {EAC_RGBA8_sRGB, GL_COMPRESSED_SRGB8_ALPHA8_ETC2_EAC, 0, 0, 16, kCompressed},
        {ETC2_RGB8, GL_COMPRESSED_RGB8_ETC2, 0, 0, 8, kCompressed},
        {ETC2_RGB8_sRGB, GL_COMPRESSED_SRGB8_ETC2, 0, 0, 8, kCompressed},
        {ETC2_RGB8A1, GL_COMPRESSED_RGB8_PUNCHTHROUGH_ALPHA1_ETC2, 0, 0, 8, kCompressed},
        {ETC2_RGB8A1_sRGB, GL_COMPRESSED_SRGB8_PUNCHTHROUGH_ALPHA1_ETC2, 0, 0, 8, kCompressed},
        // The stencil values of a pass lie in the image of its depth texture.
        {Depth32Float, GL_DEPTH32F_STENCIL8, 0, 0, 0, kUnfiltered},
        {Stencil8, 0, 0, 0, 0, kUnfiltered},
    };
    // Two rows serve the whole PVRTC family, and an odd enum value selects the sRGB one. The
    // format in the result can therefore differ from the one asked for.
    if (IsPVRTC(format)) format = int(format) % 2 ? PVRTC_RGB_2BPP_sRGB : PVRTC_RGB_2BPP;
    for (const PixelFormatInfo& info : kFormats)
        if (info.format == format) return &info;
    return nullptr;
}

VertexFormatInfo GetVertexFormatInfo(VertexFormat format) {
    using enum VertexFormat;
    // Counts components by the distance from the first format of a family, so a family's enum
    // values must be consecutive. Two places after Float gives 2 + 1 = 3 components, and 3 * 4 =
    // 12 bytes.
    auto countFrom = [=](VertexFormat first, int firstCount, GLenum type, int componentBytes) {
        const int count = int(format) - int(first) + firstCount;
        return VertexFormatInfo{type, count, count * componentBytes};
    };
    // The families are tested from the highest enum value down, and each test relies on the ones
    // before it. With Half2 first, floats would be taken for halves.
    if (format >= Float) return countFrom(Float, 1, GL_FLOAT, 4);
    if (format >= Half2) return countFrom(Half2, 2, GL_HALF_FLOAT, 2);
    if (format >= Char2Normalized) return countFrom(Char2Normalized, 2, GL_BYTE, 1);
    // UChar4Normalized gets here only because its value lies below Char2Normalized.
    return format == UChar4Normalized ? VertexFormatInfo{GL_UNSIGNED_BYTE, 4, 4} : VertexFormatInfo{};
}
} // namespace Mtl
