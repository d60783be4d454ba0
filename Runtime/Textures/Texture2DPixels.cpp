#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Images/Codecs/ImageDecoder.h"
#include "Runtime/Images/Codecs/JPEG.h"
#include "Runtime/Images/Codecs/PNG.h"
#include "Runtime/Images/ImagePixels.h"
#include "Runtime/Screen/WindowRect.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Runtime/Textures/Texture2D.h"
#include <algorithm>

// Texture2D's functions that give scripts access to pixels.

bool Texture2D::CheckReadAllowed() const {
    if (m_Image) return true;
    if (m_IsReadable)
        ReportError("Texture '%s' has no data", GetName());
    else
        ReportError("Texture '%s' is not readable, the texture memory can not be accessed from scripts. You can make "
                    "the texture readable in the Texture Import Settings.",
                    GetName());
    return false;
}

bool Texture2D::CheckFrame(int frame, const char* caller) const {
    if (frame >= 0 && frame < m_ImageCount) return true;
    ReportError("%s called on an undefined image (valid values are 0 - %d", caller, m_ImageCount - 1);
    return false;
}
bool Texture2D::CheckMip(int mip) const {
    if (mip >= 0 && mip < CountDataMipmaps()) return true;
    ReportError("Invalid mip level");
    return false;
}

bool Texture2D::CheckImageView(ImageView& view, int frame) const {
    if (GetImageView(view, frame)) return true;
    ReportError(IsCompressedTextureFormat(m_TextureFormat)
                    ? "Unsupported texture format - needs to be ARGB32, RGBA32, RGB24 or Alpha8"
                    : "Unable to retrieve image reference");
    return false;
}

void Texture2D::SetPixel(int frame, int x, int y, const ColorRGBAf& color) {
    ImageView view;
    if (!CheckReadAllowed() || !CheckFrame(frame, "SetPixel") || !CheckImageView(view, frame)) return;
    SetImagePixel(view, x, y, m_Settings.wrapMode == kTexWrapClamp, color);
}

void Texture2D::SetPixels(int x, int y, int blockWidth, int blockHeight, std::span<const ColorRGBAf> colors, int mip,
                          int frame) {
    if (blockWidth == 0 || blockHeight == 0) return;
    if (!CheckReadAllowed() || !CheckMip(mip) || !CheckFrame(frame, "SetPixels")) return;
    SetImagePixelBlock(GetImageData(frame, mip), GetLevelWidth(mip), GetLevelHeight(mip), m_TextureFormat, x, y,
                       blockWidth, blockHeight, colors);
}

ColorRGBAf Texture2D::GetPixelBilinear(int frame, float u, float v) const {
    if (!CheckReadAllowed() || !CheckFrame(frame, "GetPixelBilinear")) return {1, 1, 1, 1};
    return GetImagePixelBilinear(GetImageData(frame, 0), m_Width, m_Height, m_TextureFormat,
                                 m_Settings.wrapMode == kTexWrapClamp, u, v);
}

bool Texture2D::GetPixels(int x, int y, int blockWidth, int blockHeight, int mip, ColorRGBAf* colors, int frame) const {
    if (blockWidth == 0 || blockHeight == 0) return true;
    if (!CheckReadAllowed() || !CheckMip(mip) || !CheckFrame(frame, "GetPixels")) return false;
    return GetImagePixelBlock(GetImageData(frame, mip), GetLevelWidth(mip), GetLevelHeight(mip), m_TextureFormat, x, y,
                              blockWidth, blockHeight, colors);
}

bool Texture2D::GetPixels32(int mip, ColorRGBA32* colors) const {
    if (!m_Image || !CheckMip(mip)) return false;
    const int width = GetLevelWidth(mip), height = GetLevelHeight(mip);
    ImageView view;
    if (!GetImageView(view, 0, mip))
        return DecompressImage(m_TextureFormat, width, height, GetImageData(0, mip), width, height, colors);
    ImageView(width, height, GetRowBytes(width, RGBA32), RGBA32, colors).BlitImage(view);
    return true;
}

Vector<uint8_t, MemLabel::DynamicArray> Texture2D::EncodeTo(FileKind kind, int jpegQuality) const {
    Vector<uint8_t, MemLabel::DynamicArray> file;
    ImageView view;
    if (!CheckImageView(view, 0)) return file;
    file = kind == kPNG ? EncodePNG(view) : EncodeJPEG(view, jpegQuality);
    if (file.empty()) ReportError("Failed to encode to %s", kind == kPNG ? "PNG" : "JPG");
    return file;
}

/// Clips a range to the source's pixels, and to fit the room in the destination.
static void ClipSide(int64_t& position, int64_t& size, int64_t sourceEnd, int64_t room) {
    size = std::min(size + std::min<int64_t>(position, 0), room);
    position = std::max<int64_t>(position, 0);
    size = std::min(size, sourceEnd - position);
}

void Texture2D::ReadPixels(int frame, int left, int bottom, int readWidth, int readHeight, int destX, int destY,
                           bool flip, bool recalculateMipMaps) {
    if (destX < 0 || destY < 0 || destX >= m_Width || destY >= m_Height)
        return ReportError("Trying to read pixels out of bounds");
    if (readWidth < 0 || readHeight < 0) return ReportError("Negative read pixels rectangle width|height");
    GfxDevice& device = GetGfxDevice();
    RenderTexture* const target = GetActiveRenderTexture(); // null for the screen
    if (!target && !device.IsInsideFrame())
        ReportError("ReadPixels was called to read pixels from system frame buffer, while not inside drawing frame.");
    if (frame < 0 || frame >= m_ImageCount)
        return ReportError("ReadPixels called on undefined image %d (valid values are 0 - %d", frame, m_ImageCount - 1);
    const bool canReadAlpha = device.GetRenderer() != kGfxRendererNone;
    if (m_TextureFormat != RGB24 && m_TextureFormat != ARGB32 && !(m_TextureFormat == Alpha8 && canReadAlpha))
        return ReportError("Unsupported image format - the texture needs to be ARGB32 or RGB24");
    ImageView view;
    if (!CheckImageView(view, frame)) return;

    const RectInt source = target ? RectInt{0, 0, target->GetDataWidth(), target->GetDataHeight()} : GetWindowRect();
    int64_t x = int64_t(source.x) + left, y = int64_t(source.y) + bottom, width = readWidth, height = readHeight;
    ClipSide(x, width, source.x + source.width, m_Width - destX);
    ClipSide(y, height, source.y + source.height, m_Height - destY);
    if (width <= 0 || height <= 0) return;
    device.ReadbackImage(view, int(x), int(y), int(width), int(height), destX, destY);
    if (flip) view.GetSubImage(destX, destY, int(width), int(height)).FlipVertically();
    if (recalculateMipMaps) RebuildMipMap();
}
