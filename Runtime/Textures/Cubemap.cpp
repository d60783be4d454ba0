#include "Runtime/Textures/Cubemap.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Transfer/Transfer.h"
#include <bit>

template <class Kind> void Cubemap::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_SourceTextures, "m_SourceTextures");
    transfer.Align();
}
IMPLEMENT_TRANSFER(Cubemap)

bool Cubemap::InitTexture(int width, int height, TextureFormat format, uint32_t flags, int,
                          NativeTexture nativeTexture) {
    if (!std::has_single_bit(unsigned(width)) || !std::has_single_bit(unsigned(height))) {
        ReportErrorAbout(GetInstanceID(), "Texture has non-power of two size");
        return false;
    }
    if (width != height) {
        ReportErrorAbout(GetInstanceID(), "Cubemap faces must be square");
        return false;
    }
    return Super::InitTexture(width, width, format, flags, 6, nativeTexture);
}

void Cubemap::UploadTexture(bool dontUseSubImage) {
    if (!m_Image) return ReportErrorAbout(GetInstanceID(), "No Texture memory available to upload");
    // A damaged file may state another shape, and the device would read beyond the pixels.
    if (GetGLWidth() != GetGLHeight() || m_ImageCount != 6 || GetGLWidth() != GetDataWidth())
        return ReportErrorAbout(GetInstanceID(), "GetGLWidth() != GetGLHeight() || m_ImageCount != 6");
    GetGfxDevice().UploadTextureCube(GetTextureID(), m_Image.GetBytes(), 6 * m_CompleteImageSize, m_CompleteImageSize,
                                     GetGLWidth(), GetTextureFormat(), CountMipmaps(),
                                     dontUseSubImage || !m_IsUploaded ? 1 : 0, GetDeviceColorSpace());
    m_Settings.wrapMode = kTexWrapClamp;
    ApplySettings();
    m_IsUploaded = true;
    ForgetPixelsUnlessReadable();
}

void Cubemap::RebuildMipMap() {
    if (m_Image && HasMipMap() && !IsCompressedTextureFormat(GetTextureFormat()) && m_ImageCount != 6)
        return ReportErrorAbout(GetInstanceID(), "Cubemap must have 6 faces");
    Super::RebuildMipMap();
}
