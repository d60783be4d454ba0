#include "Platform/Metal/Texture.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"
#include "Runtime/GfxDevice/metal/Textures/PixelFormatsMTL.h"
#include "Runtime/Images/Codecs/ImageDecoder.h"
#include "Runtime/Images/Image.h"

// Texture uploads. data holds all mip levels, the largest first; null creates the texture without contents.

constexpr int kSRGBColorSpace = 1;

static int GetLevelSide(int side, int level) { return std::max(side >> level, 1); }

static bool HasEnoughData(const uint8_t* data, int64_t available, int64_t needed) {
    if (!data || available >= needed) return true;
    ReportError("A texture needs %lld bytes, but its data has only %lld.", (long long)needed, (long long)available);
    return false;
}

/// Metal lacks DXT, which is decoded, and ETC1, which is uploaded as its superset ETC2, as on OpenGL ES.
static UploadFormatMTL GetUploadFormat(TextureFormat format, bool isSRGB) {
    if (format >= DXT1 && format <= DXT5) return TextureFormatToMetalPixelFormat(RGBA32, isSRGB);
    if (format == ETC_RGB4) return {TextureFormatToMetalPixelFormat(ETC2_RGB, isSRGB).pixelFormat, format};
    return TextureFormatToMetalPixelFormat(format, isSRGB);
}

static Mtl::PixelFormat ChoosePixelFormat(TextureFormat format, int colorSpace) {
    const Mtl::PixelFormat chosen = GetUploadFormat(format, colorSpace == kSRGBColorSpace).pixelFormat;
    if (chosen == Mtl::PixelFormat::Invalid)
        ReportError("Metal has no textures of format %d. Store the image as PVRTC, ETC2 or plain pixels.", format);
    return chosen;
}

/// Turns ARGB floats into RGBA floats.
static void MoveAlphaToEnd(const ImageBuffer& image) {
    constexpr int kPixelBytes = 4 * sizeof(float);
    for (uint8_t* pixel = image.pixels; pixel < image.GetPixel(0, image.height); pixel += kPixelBytes)
        std::rotate(pixel, pixel + sizeof(float), pixel + kPixelBytes);
}

static bool ConvertPixels(const uint8_t* data, TextureFormat format, ImageBuffer& converted) {
    const int width = converted.width, height = converted.height;
    if (IsCompressedTextureFormat(format))
        return DecompressImage(format, width, height, data, width, height, converted.pixels);
    converted.BlitImage({width, height, GetRowBytes(width, format), format, data});
    if (format == ARGBFloat) MoveAlphaToEnd(converted);
    return true;
}

static void UploadTextureMipMTL(Mtl::Texture& texture, const Mtl::Region& region, int level, int slice,
                                const uint8_t* data, TextureFormat format) {
    const int width = region.width, height = region.height;
    const TextureFormat dataFormat = GetUploadFormat(format, false).dataFormat;
    const int rowBytes = Mtl::IsPVRTC(texture.GetPixelFormat()) ? 0 : int(CalculateImageSize(width, 1, dataFormat));
    ImageBuffer converted;
    if (dataFormat != format || format == ARGBFloat) {
        converted.SetSize(width, height, dataFormat);
        if (!converted.pixels) return;
        if (!ConvertPixels(data, format, converted)) return ReportError("Decompressing level %d failed!", level);
        data = converted.pixels;
    }
    texture.ReplaceRegion(region, level, slice, data, rowBytes);
}

/// Uploads all mip levels of one slice, with all layers of 3D textures.
static void UploadLevels(Mtl::Texture* texture, int slice, const uint8_t* data, TextureFormat format) {
    if (!texture || !data) return;
    const Mtl::TextureDescriptor& shape = texture->GetDescriptor();
    for (int level = 0; level < shape.mipmapLevelCount; ++level) {
        Mtl::Region region = {0, 0, texture->GetWidth(level), texture->GetHeight(level)};
        for (; region.z < GetLevelSide(shape.depth, level); ++region.z) {
            UploadTextureMipMTL(*texture, region, level, slice, data, format);
            data += CalculateImageSize(region.width, region.height, format);
        }
    }
}

static int CountSkippedLevels(int width, int height, int mipCount, int wanted) {
    constexpr int kSmallestTopSide = 8;
    int skipped = std::clamp(wanted, 0, mipCount - 1);
    while (skipped > 0 && std::min(width, height) >> skipped < kSmallestTopSide) --skipped;
    while (skipped < mipCount - 1 && std::max(width, height) >> skipped > gGraphicsCaps.maxTextureSize) ++skipped;
    return skipped;
}

/// The CPU writes a texture at once, and encoded draws run later. Unlike a buffer it can't be replaced by a fresh one:
/// an upload may change only a part, and plug-ins keep its address.
void GfxDeviceMetal::FinishDrawsThatRead(TextureID texture) {
    if (!m_Frames.IsInFlight(m_Textures.TakeLastDrawnFrame(texture))) return;
    m_Passes.InterruptPass();
    m_Passes.CommitAndWait();
}

void GfxDeviceMetal::UploadTexture2D(TextureID texture, TextureDimension dimension, const uint8_t* data, int dataSize,
                                     int width, int height, TextureFormat format, int mipCount, uint32_t,
                                     int skipMipLevels, int, int colorSpace) {
    if (width <= 0 || height <= 0) return;
    mipCount = std::clamp(mipCount, 1, CalculateMipMapCount(width, height, 1));
    if (!HasEnoughData(data, dataSize, CalculateImageMipMapSize(width, height, format, mipCount))) return;

    const int skipped = CountSkippedLevels(width, height, mipCount, skipMipLevels);
    if (data && skipped) data += CalculateImageMipMapSize(width, height, format, skipped);
    width = GetLevelSide(width, skipped);
    height = GetLevelSide(height, skipped);
    if (std::max(width, height) > gGraphicsCaps.maxTextureSize) {
        static constexpr uint8_t kPlaceholder[] = {0xFF, 0x80, 0x80, 0xFF};
        return UploadTexture2D(texture, dimension, kPlaceholder, sizeof kPlaceholder, 1, 1, ARGB32, 1, 0, 0, 0,
                               colorSpace);
    }
    const Mtl::TextureDescriptor shape = {.pixelFormat = ChoosePixelFormat(format, colorSpace),
                                          .width = width,
                                          .height = height,
                                          .mipmapLevelCount = mipCount - skipped};
    FinishDrawsThatRead(texture);
    UploadLevels(m_Textures.Provide(texture, shape, CalculateUploadImageSize(width, height, format)), 0, data, format);
}

void GfxDeviceMetal::UploadTextureSubData2D(TextureID texture, const uint8_t* data, int dataSize, int mipLevel, int x,
                                            int y, int width, int height, TextureFormat format, int) {
    Mtl::Texture* native = m_Textures.GetNativeTextureMTL(texture);
    if (!native || !data || width <= 0 || height <= 0) return;
    auto isFormat = [&](bool isSRGB) {
        return native->GetPixelFormat() == GetUploadFormat(format, isSRGB).pixelFormat;
    };
    if (!isFormat(false) && !isFormat(true)) return ReportError("A part of a texture can't have another format.");
    if (!HasEnoughData(data, dataSize, CalculateImageSize(width, height, format))) return;
    FinishDrawsThatRead(texture);
    UploadTextureMipMTL(*native, {x, y, width, height}, mipLevel, 0, data, format);
}

void GfxDeviceMetal::UploadTextureCube(TextureID texture, const uint8_t* data, int dataSize, int faceDataSize, int size,
                                       TextureFormat format, int mipCount, uint32_t, int colorSpace) {
    constexpr int kFaceCount = 6, kPVRTCBlockSide = 16;
    if (size <= 0) return;
    const Mtl::PixelFormat pixelFormat = ChoosePixelFormat(format, colorSpace);
    const int blockSide = Mtl::IsPVRTC(pixelFormat) ? kPVRTCBlockSide : GetFormatBlockAlignment(format);
    mipCount = std::min(mipCount, CalculateMipMapCount(size, size, 1));
    // Levels smaller than a block are left out.
    const int levelCount = std::max(mipCount - CalculateMipMapCount(blockSide, blockSide, 1) + 1, 1);
    if (!HasEnoughData(data, faceDataSize, CalculateImageMipMapSize(size, size, format, levelCount)) ||
        !HasEnoughData(data, dataSize, int64_t(faceDataSize) * kFaceCount))
        return;

    const Mtl::TextureDescriptor shape = {.textureType = Mtl::TextureType::TypeCube,
                                          .pixelFormat = pixelFormat,
                                          .width = size,
                                          .height = size,
                                          .mipmapLevelCount = levelCount};
    FinishDrawsThatRead(texture);
    Mtl::Texture* native =
        m_Textures.Provide(texture, shape, CalculateUploadImageSize(size, size, format) * kFaceCount);
    for (int face = 0; data && face < kFaceCount; ++face)
        UploadLevels(native, face, data + ptrdiff_t(face) * faceDataSize, format);
}

void GfxDeviceMetal::UploadTexture3D(TextureID texture, const uint8_t* data, int dataSize, int width, int height,
                                     int depth, TextureFormat format, int mipCount, uint32_t) {
    if (std::min({width, height, depth}) <= 0) return;
    mipCount = std::clamp(mipCount, 1, CalculateMipMapCount(width, height, depth));
    int64_t needed = 0;
    for (int level = 0; level < mipCount; ++level)
        needed += CalculateImageSize(GetLevelSide(width, level), GetLevelSide(height, level), format) *
                  GetLevelSide(depth, level);
    if (!HasEnoughData(data, dataSize, needed)) return;

    const Mtl::TextureDescriptor shape = {.textureType = Mtl::TextureType::Type3D,
                                          .pixelFormat = ChoosePixelFormat(format, 0),
                                          .width = width,
                                          .height = height,
                                          .depth = depth,
                                          .mipmapLevelCount = mipCount};
    const int64_t topLevelBytes = CalculateUploadImageSize(width, height, format) * depth;
    FinishDrawsThatRead(texture);
    UploadLevels(m_Textures.Provide(texture, shape, topLevelBytes), 0, data, format);
}

void GfxDeviceMetal::SetTextureName(TextureID texture, const char* name) {
    if (Mtl::Texture* native = m_Textures.GetNativeTextureMTL(texture)) native->label = name;
}

void GfxDeviceMetal::RegisterNativeTexture(TextureID texture, NativeTexture native) {
    if (native)
        m_Textures.RegisterNativeTextureMTL(texture, reinterpret_cast<Mtl::Texture*>(native)->shared_from_this());
    else
        m_Textures.SetWebCamPlaceholderTextureMTL(texture);
}
