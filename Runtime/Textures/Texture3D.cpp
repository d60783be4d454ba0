#include "Runtime/Textures/Texture3D.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Images/Image.h"
#include "Runtime/Textures/PowerOfTwo.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>
#include <bit>
#include <cstring>

constexpr int kMaxSide3D = 1024;
constexpr TextureFormat kLastFormat = LuminanceAlpha16; // the compressed ones come after it

static bool IsPossible(int width, int height, int depth) {
    return std::min({width, height, depth}) >= 0 && std::max({width, height, depth}) <= kMaxSide3D;
}
static int64_t CalculateVolumeSize(int width, int height, int depth, TextureFormat format, bool hasMipMap) {
    int64_t size = 0;
    for (int mip = 0, count = hasMipMap ? CalculateMipMapCount(width, height, depth) : 1; mip < count; ++mip)
        size += int64_t(GetBytesPerPixel(format)) * std::max(1, width >> mip) * std::max(1, height >> mip) *
                std::max(1, depth >> mip);
    return size;
}

template <class Kind> void Texture3D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Width, "m_Width", kReadOnlyField);
    transfer.Transfer(m_Height, "m_Height", kReadOnlyField);
    transfer.Transfer(m_Depth, "m_Depth", kReadOnlyField);
    transfer.Transfer(m_Format, "m_Format", kReadOnlyField, "unsigned int");
    transfer.Transfer(m_MipMap, "m_MipMap", kReadOnlyField);
    transfer.Align();
    uint32_t dataSize = uint32_t(m_Image.GetSize()); // the pixels store it a second time
    transfer.Transfer(dataSize, "m_DataSize", kReadOnlyField);
    transfer.Transfer(m_Settings, "m_TextureSettings");
    m_Image.Transfer(transfer, m_Format);
    if constexpr (Kind::kIsReading) {
        Texture3D::UnloadFromGfxDevice(true);
        const bool isSound = IsPossible(m_Width, m_Height, m_Depth) && IsValidTextureFormat(m_Format) &&
                             m_Format <= kLastFormat &&
                             CalculateVolumeSize(m_Width, m_Height, m_Depth, m_Format, m_MipMap) <= m_Image.GetSize();
        if (m_Image ? !isSound : !IsPossible(m_Width, m_Height, m_Depth)) {
            ReportErrorAbout(GetInstanceID(), "Texture '%s' is damaged: its %d bytes don't hold %d x %d x %d pixels",
                             GetName(), m_Image.GetSize(), m_Width, m_Height, m_Depth);
            m_Image.Free();
            m_Width = m_Height = m_Depth = 0;
        }
        SetTexelSizeFrom(m_Width, m_Height);
    }
}
IMPLEMENT_TRANSFER(Texture3D)

Texture3D::~Texture3D() { Texture3D::ReleaseMainThreadResources(); }
void Texture3D::ReleaseMainThreadResources() {
    m_Image.Free();
    Texture3D::UnloadFromGfxDevice(true);
    Super::ReleaseMainThreadResources();
}
void Texture3D::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Settings = {};
}

bool Texture3D::Init(int width, int height, int depth, TextureFormat format, bool mipMap) {
    if (!IsPowerOfTwo(width) || !IsPowerOfTwo(height) || !IsPowerOfTwo(depth)) {
        ReportErrorAbout(GetInstanceID(), "Texture3D has non-power of two size");
        return false;
    }
    if (format > kLastFormat || !IsValidTextureFormat(format)) {
        ReportError("Invalid texture format for Texture3D");
        return false;
    }
    if (!IsPossible(width, height, depth)) {
        ReportError("Texture3D has out of range width / height / depth");
        return false;
    }
    if (!m_Image.Allocate(CalculateVolumeSize(width, height, depth, format, mipMap), format)) return false;
    memset(m_Image.GetBytes(), 0xCD, size_t(m_Image.GetSize()));
    UnloadFromGfxDevice(true);
    m_Width = width;
    m_Height = height;
    m_Depth = depth;
    m_Format = format;
    m_MipMap = mipMap;
    SetTexelSizeFrom(width, height);
    return true;
}

int Texture3D::CountMipmaps() const { return m_MipMap ? CalculateMipMapCount(m_Width, m_Height, m_Depth) : 1; }

void Texture3D::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    Upload(false);
}

void Texture3D::Upload(bool dontUseSubImage) {
    if (!gGraphicsCaps.hasTexture3D || !m_Image) return;
    GetGfxDevice().UploadTexture3D(GetTextureID(), m_Image.GetBytes(), m_Image.GetSize(), m_Width, m_Height, m_Depth,
                                   m_Format, CountMipmaps(), dontUseSubImage || !m_IsUploaded ? 1 : 0);
    ApplySettings();
    m_IsUploaded = true;
}

void Texture3D::Apply(bool updateMipmaps) {
    if (updateMipmaps && m_MipMap && m_Image) CreateMipMaps(m_Image.GetBytes(), m_Width, m_Height, m_Depth, m_Format);
    Upload(false);
}

void Texture3D::UnloadFromGfxDevice(bool) {
    if (std::exchange(m_IsUploaded, false)) GetGfxDevice().DeleteTexture(GetTextureID());
}

bool Texture3D::ExtractImage(const ImageView& destination, int) {
    if (!m_Image) return false;
    destination.BlitImage({m_Width, m_Height, GetRowBytes(m_Width, m_Format), m_Format, m_Image.GetBytes()},
                          kBlitBilinear);
    return true;
}
