#include "Runtime/GfxDevice/gles/Textures/TextureFormatsGLES.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/GLExtensions.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include <array>

namespace {
struct Row {
    GLenum internalFormat = 0, sRGBFormat = 0;
    GLenum pixelFormat = 0, type = 0; // 0 for compressed formats
    TextureFormat convertTo = {};     // for formats that OpenGL ES lacks
};
using Table = std::array<Row, kTextureFormatCount>;

constexpr void AddCompressed(Table& rows) {
    rows[DXT1] = {GL_COMPRESSED_RGB_S3TC_DXT1_EXT, GL_COMPRESSED_SRGB_S3TC_DXT1_EXT};
    rows[DXT3] = {GL_COMPRESSED_RGBA_S3TC_DXT3_EXT, GL_COMPRESSED_SRGB_ALPHA_S3TC_DXT3_EXT};
    rows[DXT5] = {GL_COMPRESSED_RGBA_S3TC_DXT5_EXT, GL_COMPRESSED_SRGB_ALPHA_S3TC_DXT5_EXT};
    rows[PVRTC_RGB2] = {GL_COMPRESSED_RGB_PVRTC_2BPPV1_IMG};
    rows[PVRTC_RGBA2] = {GL_COMPRESSED_RGBA_PVRTC_2BPPV1_IMG};
    rows[PVRTC_RGB4] = {GL_COMPRESSED_RGB_PVRTC_4BPPV1_IMG};
    rows[PVRTC_RGBA4] = {GL_COMPRESSED_RGBA_PVRTC_4BPPV1_IMG};
    rows[ATC_RGB4] = {GL_ATC_RGB_AMD};
    rows[ATC_RGBA8] = {GL_ATC_RGBA_INTERPOLATED_ALPHA_AMD};
}

/// OpenGL ES 2 has no sized formats: the internal format is that of the pixels.
constexpr Table kRows20 = [] {
    Table rows;
    auto add = [&](TextureFormat format, GLenum linear, GLenum sRGB, GLenum type) {
        rows[format] = {linear, sRGB, linear, type};
    };
    add(Alpha8, GL_ALPHA, GL_ALPHA, GL_UNSIGNED_BYTE);
    add(RGB24, GL_RGB, GL_SRGB_EXT, GL_UNSIGNED_BYTE);
    add(RGBA32, GL_RGBA, GL_SRGB_ALPHA_EXT, GL_UNSIGNED_BYTE);
    add(RGB565, GL_RGB, GL_RGB, GL_UNSIGNED_SHORT_5_6_5);
    add(RGBA4444, GL_RGBA, GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4);
    add(BGRA32, GL_BGRA_EXT, GL_BGRA_EXT, GL_UNSIGNED_BYTE);
    add(RGBAHalf, GL_RGBA, GL_RGBA, GL_HALF_FLOAT_OES);
    AddCompressed(rows);
    rows[ETC_RGB4] = {GL_ETC1_RGB8_OES};
    rows[ARGB4444].convertTo = RGBA4444;
    rows[BGR24].convertTo = RGB24;
    rows[LuminanceAlpha16].convertTo = Alpha8;
    rows[ARGBFloat].convertTo = RGBAHalf;
    return rows;
}();

constexpr Table kRows30 = [] {
    Table rows;
    rows[Alpha8] = {GL_ALPHA, 0, GL_ALPHA, GL_UNSIGNED_BYTE};
    rows[RGB24] = {GL_RGB8, GL_SRGB8, GL_RGB, GL_UNSIGNED_BYTE};
    rows[RGBA32] = {GL_RGBA8, GL_SRGB8_ALPHA8, GL_RGBA, GL_UNSIGNED_BYTE};
    rows[RGB565] = {GL_RGB565, 0, GL_RGB, GL_UNSIGNED_SHORT_5_6_5};
    rows[LuminanceAlpha16] = {GL_LUMINANCE_ALPHA, 0, GL_LUMINANCE_ALPHA, GL_UNSIGNED_BYTE};
    rows[RGBA4444] = {GL_RGBA4, 0, GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4};
    rows[BGRA32] = {GL_BGRA_EXT, 0, GL_BGRA_EXT, GL_UNSIGNED_BYTE};
    rows[RGBAHalf] = {GL_RGBA16F, 0, GL_RGBA, GL_HALF_FLOAT};
    AddCompressed(rows);
    rows[ETC_RGB4] = rows[ETC2_RGB] = {GL_COMPRESSED_RGB8_ETC2}; // a superset of ETC1
    rows[ETC2_RGBA1] = {GL_COMPRESSED_RGB8_PUNCHTHROUGH_ALPHA1_ETC2};
    rows[ETC2_RGBA8] = {GL_COMPRESSED_RGBA8_ETC2_EAC};
    rows[EAC_R] = {GL_COMPRESSED_R11_EAC};
    rows[EAC_R_SIGNED] = {GL_COMPRESSED_SIGNED_R11_EAC};
    rows[EAC_RG] = {GL_COMPRESSED_RG11_EAC};
    rows[EAC_RG_SIGNED] = {GL_COMPRESSED_SIGNED_RG11_EAC};
    constexpr GLenum kASTC[] = {GL_COMPRESSED_RGBA_ASTC_4x4_KHR,   GL_COMPRESSED_RGBA_ASTC_5x5_KHR,
                                GL_COMPRESSED_RGBA_ASTC_6x6_KHR,   GL_COMPRESSED_RGBA_ASTC_8x8_KHR,
                                GL_COMPRESSED_RGBA_ASTC_10x10_KHR, GL_COMPRESSED_RGBA_ASTC_12x12_KHR};
    for (int i = 0; i < 6; ++i) rows[ASTC_RGB_4x4 + i] = rows[ASTC_RGBA_4x4 + i] = {kASTC[i]};
    rows[ARGB4444].convertTo = RGBA4444;
    rows[ARGB32].convertTo = RGBA32;
    rows[BGR24].convertTo = RGB24;
    rows[ARGBFloat].convertTo = RGBAHalf;
    return rows;
}();

const char* GetFamilyName(TextureFormat format) {
    if (format >= PVRTC_RGB2 && format <= PVRTC_RGBA4) return "PVRTC";
    if (format >= DXT1 && format <= DXT5) return "DXT";
    if (format == ETC_RGB4) return "ETC1";
    if (format == ATC_RGB4 || format == ATC_RGBA8) return "ATC";
    if (format >= ETC2_RGB && format <= ETC2_RGBA8) return "ETC2";
    if (format >= EAC_R && format <= EAC_RG_SIGNED) return "EAC";
    return "UNKNOWN";
}

const Row& GetRow(bool es3, TextureFormat format) { return (es3 ? kRows30 : kRows20)[size_t(format)]; }

bool CanUpload(bool es3, TextureFormat format) {
    const Row& row = GetRow(es3, format);
    if (!row.internalFormat) return false;
    // The capabilities tell which formats callers may choose for textures. Half floats aren't among them.
    if (format == RGBAHalf) return es3 || IsGLExtensionSupported("GL_OES_texture_half_float");
    return gGraphicsCaps.supportsTextureFormat[format];
}

TextureFormat FindSubstitute(bool es3, TextureFormat format) {
    const TextureFormat nearest = GetRow(es3, format).convertTo;
    return nearest && CanUpload(es3, nearest) ? nearest : RGBA32;
}

void WarnOfSubstitute(bool es3, TextureFormat format, TextureFormat substitute) {
    const bool isCompressed = IsCompressedTextureFormat(format);
    if (es3 && !isCompressed)
        PrintToConsole("WARNING: no native support for texture format %d, converting to %d!\n", format, substitute);
    if (es3 && isCompressed)
        PrintToConsole("WARNING: %s compressed texture format not supported, decompressing!\n", GetFamilyName(format));
    if (!es3 && isCompressed && format <= ATC_RGBA8)
        PrintToConsole("WARNING: %s texture format is not supported, decompressing texture\n",
                       format == ETC_RGB4 ? "ETC" : GetFamilyName(format));
}

/// Fills in what the library is told of the pixels.
void SetLibraryFormats(TextureUploadFormatGLES& upload, bool es3, bool wantsSRGB) {
    const Row& row = GetRow(es3, upload.format);
    upload.isCompressed = !row.type;
    const bool isSRGB = wantsSRGB && (es3 || upload.isCompressed || IsGLExtensionSupported("GL_EXT_sRGB"));
    upload.internalFormat = isSRGB && (row.sRGBFormat || !es3) ? row.sRGBFormat : row.internalFormat;
    upload.pixelFormat = es3 || upload.isCompressed ? row.pixelFormat : upload.internalFormat;
    upload.type = row.type;
    // APPLE's extension takes GL_RGBA as the internal format of BGRA pixels, EXT's and IMG's take GL_BGRA_EXT.
    if (upload.format == BGRA32 && IsGLExtensionSupported("GL_APPLE_texture_format_BGRA8888"))
        upload.internalFormat = GL_RGBA;
}
} // namespace

TextureUploadFormatGLES ChooseTextureUploadFormatGLES(TextureFormat format, int colorSpace) {
    const bool es3 = GetExecutingGfxDevice().GetRenderer() == kGfxRendererOpenGLES30;
    TextureUploadFormatGLES result;
    result.format = format;
    if (!IsValidTextureFormat(format)) return result;
    if (!CanUpload(es3, format)) {
        result.way = IsCompressedTextureFormat(format) ? result.kDecoded : result.kConverted;
        result.format = FindSubstitute(es3, format);
        WarnOfSubstitute(es3, format, result.format);
    }
    SetLibraryFormats(result, es3, colorSpace == 1 || colorSpace == 2);
    return result;
}
