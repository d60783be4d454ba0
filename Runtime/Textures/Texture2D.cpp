#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Textures/PowerOfTwo.h"
#include "Runtime/Transfer/Transfer.h"
#include <bit>
#include <cstring>

constexpr int kMaxSize = 10000;

template <class Kind> void Texture2D::Transfer(Kind& transfer) {
    const bool isCopied = transfer.IsWriting() && m_IsUploaded;
    if (isCopied) {
        FetchPixels();
        CheckReadAllowed(); // reports that the copy will be blank
    }
    Super::Transfer(transfer);
    transfer.Transfer(m_Width, "m_Width", kReadOnlyField);
    transfer.Transfer(m_Height, "m_Height", kReadOnlyField);
    transfer.Transfer(m_CompleteImageSize, "m_CompleteImageSize", kReadOnlyField);
    transfer.Transfer(m_TextureFormat, "m_TextureFormat", kHiddenField);
    transfer.Transfer(m_MipMap, "m_MipMap", kReadOnlyField);
    transfer.Transfer(m_IsReadable, "m_IsReadable");
    transfer.Transfer(m_ReadAllowed, "m_ReadAllowed", kReadOnlyField);
    transfer.Align();
    transfer.Transfer(m_ImageCount, "m_ImageCount", kReadOnlyField);
    transfer.Transfer(m_TextureDimension, "m_TextureDimension", kHiddenField);
    transfer.Transfer(m_Settings, "m_TextureSettings");
    transfer.Transfer(m_UsageMode, "m_LightmapFormat");
    transfer.Transfer(m_ColorSpace, "m_ColorSpace");
    m_Image.Transfer(transfer, m_TextureFormat);
    if (isCopied) ForgetPixelsUnlessReadable();
    if constexpr (Kind::kIsReading) {
        Texture2D::UnloadFromGfxDevice(true);
        const bool isSizePossible = uint32_t(m_Width) <= kMaxSize && uint32_t(m_Height) <= kMaxSize;
        if (m_Image ? !IsImageComplete() : !isSizePossible) {
            ReportErrorAbout(GetInstanceID(), "Texture '%s' is damaged: its %d bytes don't hold %d images of %d x %d",
                             GetName(), m_Image.GetSize(), m_ImageCount, m_Width, m_Height);
            m_Image.Free();
            m_Width = m_Height = 0;
        }
        if (m_TextureDimension < kTexDimNone || m_TextureDimension > kTexDimCube) m_TextureDimension = kTexDim2D;
        SetDeviceSize();
    }
}
IMPLEMENT_TRANSFER(Texture2D)

Texture2D::Texture2D() : m_UnscaledTextureID(GetGfxDevice().CreateTextureID()) {}
Texture2D::~Texture2D() { Texture2D::ReleaseMainThreadResources(); }

void Texture2D::ReleaseMainThreadResources() {
    LeavePendingUploads();
    m_Image.Free();
    if (m_UnscaledTextureID != TextureID::None) {
        Texture2D::UnloadFromGfxDevice(true);
        GetGfxDevice().FreeTextureID(std::exchange(m_UnscaledTextureID, TextureID::None));
    }
    Super::ReleaseMainThreadResources();
}

void Texture2D::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Settings = {};
}

static int64_t CalculateSize(int width, int height, TextureFormat format, bool hasMipMap) {
    return hasMipMap ? CalculateFullMipChainSize(width, height, format) : CalculateImageSize(width, height, format);
}

/// Whether the pixels suffice for the size, format and mip levels that a file states.
bool Texture2D::IsImageComplete() const {
    return m_Width > 0 && m_Height > 0 && m_Width <= kMaxSize && m_Height <= kMaxSize && m_ImageCount > 0 &&
           IsValidTextureFormat(m_TextureFormat) && m_CompleteImageSize >= 0 &&
           m_CompleteImageSize >= CalculateSize(m_Width, m_Height, m_TextureFormat, m_MipMap) &&
           int64_t(m_CompleteImageSize) * m_ImageCount <= m_Image.GetSize();
}

bool Texture2D::InitTexture(int width, int height, TextureFormat format, uint32_t flags, int imageCount,
                            NativeTexture nativeTexture) {
    if (uint32_t(width) > kMaxSize || uint32_t(height) > kMaxSize) {
        ReportErrorAbout(GetInstanceID(), "Texture has out of range width / height");
        return false;
    }
    if (!IsValidTextureFormat(format)) {
        ReportErrorAbout(GetInstanceID(), "TextureFormat is invalid!");
        return false;
    }

    const bool hasMipMap = flags & kInitMipMaps;
    const int64_t imageSize = CalculateSize(width, height, format, hasMipMap);
    if (nativeTexture) {
        if (imageSize > INT32_MAX) return false;
        m_Image.Free();
    } else {
        if (!m_Image.Allocate(imageSize * imageCount, format)) return false;
        memset(m_Image.GetBytes(), 0xCD, size_t(m_Image.GetSize()));
    }
    if (!(flags & kInitKeepsDeviceCopy)) Texture2D::UnloadFromGfxDevice(true);
    if (nativeTexture) {
        GfxDevice& device = GetGfxDevice();
        device.UpdateExternalTexture(GetTextureID(), device.CreateExternalTexture(nativeTexture));
    }

    m_TextureDimension = kTexDim2D;
    m_Width = width;
    m_Height = height;
    m_TextureFormat = format;
    m_CompleteImageSize = int(imageSize);
    m_MipMap = hasMipMap;
    m_InitFlags = flags;
    m_ImageCount = imageCount;
    m_IsUnreloadable |= !m_IsReadable; // its file still has the old image
    SetDeviceSize();
    return true;
}

bool Texture2D::Resize(int width, int height, TextureFormat format, bool hasMipMap) {
    if (!m_IsReadable) {
        ReportError("Texture is not readable.");
        return false;
    }
    if (IsCompressedTextureFormat(format)) {
        ReportErrorAbout(GetInstanceID(), "Can't resize to a compressed texture format");
        return false;
    }
    return InitTexture(width, height, format, hasMipMap ? kInitMipMaps : 0);
}

// Sizes

static int RoundUp(int size, int step) { return (size + step - 1) / step * step; }

/// Some devices take compressed textures only in powers of two.
static bool TakesAnySize(bool hasMipMap, TextureFormat format) {
    const bool isRestricted = gGraphicsCaps.npotSupport != NPOTSupport::Full &&
                              gGraphicsCaps.compressedNPOTRestricted && IsCompressedTextureFormat(format);
    return HasNPOTSupport(hasMipMap) && !isRestricted;
}

/// The side of the device's texture: whole blocks, and a power of two where the device needs one.
static int GetGLSize(int size, bool hasMipMap, TextureFormat format) {
    size = RoundUp(size, GetTextureFormatBlockSize(format));
    return TakesAnySize(hasMipMap, format) || size == 0 ? size : int(std::bit_ceil(unsigned(size)));
}

void Texture2D::SetDeviceSize() {
    const bool isPowerOfTwo = IsPowerOfTwo(m_Width) && IsPowerOfTwo(m_Height);
    if (!isPowerOfTwo && !m_MipMap && gGraphicsCaps.npotSupport == NPOTSupport::Restricted)
        m_Settings.wrapMode = kTexWrapClamp;
    m_GLWidth = GetGLSize(m_Width, m_MipMap, m_TextureFormat);
    m_GLHeight = GetGLSize(m_Height, m_MipMap, m_TextureFormat);
    SetTexelSizeFrom(m_GLWidth, m_GLHeight);
}

bool Texture2D::IsNPOTSizeSupported() const { return TakesAnySize(HasMipMap(), m_TextureFormat); }

bool Texture2D::FitsDevice() const {
    const int block = GetTextureFormatBlockSize(m_TextureFormat);
    return m_Width % block == 0 && m_Height % block == 0 &&
           ((IsPowerOfTwo(m_Width) && IsPowerOfTwo(m_Height)) || IsNPOTSizeSupported());
}

int Texture2D::CountMipmaps() const { return m_MipMap ? CalculateMipMapCount(m_GLWidth, m_GLHeight, 1) : 1; }
int Texture2D::CountDataMipmaps() const { return m_MipMap ? CalculateMipMapCount(m_Width, m_Height, 1) : 1; }
