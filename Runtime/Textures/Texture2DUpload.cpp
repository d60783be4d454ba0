#include "Runtime/Core/Report.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Core/Time.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Images/Codecs/ImageDecoder.h"
#include "Runtime/Images/ImageBlocks.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Runtime/Textures/EarlyUploads.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Threads/Mutex.h"
#include <algorithm>
#include <bit>
#include <cassert>

// Texture2D's uploads, and the conversion of images that the device can't take as they are.

void Texture2D::UploadTexture(bool dontUseSubImage) {
    if (!m_Image) return ReportErrorAbout(GetInstanceID(), "No Texture memory available to upload");
    if (m_Width == 0 || m_Height == 0) return;
    m_TextureDimension = kTexDim2D; // a damaged file may state another one

    const bool replaceTexture = dontUseSubImage || !m_IsUploaded;
    if (FitsDevice()) {
        SetTexelSizeFrom(m_Width, m_Height);
        SendImage(GetTextureID(), m_Image.GetBytes(), m_CompleteImageSize, m_Width, m_Height, m_TextureFormat,
                  replaceTexture);
    } else if (m_UsageMode == kPaddedUsage) {
        SendFittingImage(GetTextureID(), kPad, replaceTexture);
    } else {
        SendFittingImage(GetTextureID(), kStretch, replaceTexture);
        SendFittingImage(m_UnscaledTextureID, kPad, dontUseSubImage || !m_IsUnscaledUploaded);
        m_IsUnscaledUploaded = true;
    }
    m_IsUploaded = true;
    ForgetPixelsUnlessReadable();
}

void Texture2D::ForgetPixelsUnlessReadable() {
    if (m_IsReadable || m_IsBeingExtracted) return;
    m_Image.Free();
    m_CompleteImageSize = 0;
}

void Texture2D::SendImage(TextureID texture, const uint8_t* pixels, int size, int width, int height,
                          TextureFormat format, bool replaceTexture) const {
    const int mipCount = CountMipmaps(), colorSpace = GetDeviceColorSpace();
    constexpr uint32_t kReplaceTexture = 1, kUploadOption = 2; // no device depends on these
    const uint32_t flags =
        (replaceTexture ? kReplaceTexture : 0) | (m_InitFlags & kInitUploadOption ? kUploadOption : 0);
    GetGfxDevice().UploadTexture2D(texture, GetDimension(), pixels, size, width, height, format, mipCount, flags,
                                   std::min(GetGlobalMipLimit(), mipCount - 1), m_UsageMode, colorSpace);
    m_Settings.Apply(texture, GetDimension(), m_MipMap, colorSpace);
}

/// Uploads the image in a size that the device takes. Stretching a compressed image decompresses it.
void Texture2D::SendFittingImage(TextureID texture, Fit fit, bool replaceTexture) const {
    const bool decompress = fit == kStretch && IsCompressedTextureFormat(m_TextureFormat);
    const TextureFormat format = decompress ? RGBA32 : m_TextureFormat;
    const int mipCount = CountMipmaps();
    auto getOffset = [&](int mip) { return size_t(CalculateImageMipMapSize(m_GLWidth, m_GLHeight, format, mip)); };
    Vector<uint8_t, MemLabel::Texture> pixels(getOffset(mipCount));
    for (int mip = 0; mip < mipCount; ++mip) {
        const int width = std::max(1, m_GLWidth >> mip), height = std::max(1, m_GLHeight >> mip);
        uint8_t* level = &pixels[getOffset(mip)];
        if (IsCompressedTextureFormat(format))
            PadCompressedImage(level, width, height);
        else
            ExtractImage(ImageView(width, height, GetRowBytes(width, format), format, level), fit, 0);
    }
    SendImage(texture, pixels.data(), int(pixels.size()), m_GLWidth, m_GLHeight, format, replaceTexture);
}

// Taking an image out

uint8_t* Texture2D::GetImageData(int image, int mip) const {
    return m_Image.GetBytes() + size_t(image) * size_t(m_CompleteImageSize) +
           CalculateImageMipMapSize(m_Width, m_Height, m_TextureFormat, mip);
}

bool Texture2D::GetImageView(ImageView& view, int image, int mip) const {
    if (!m_Image || IsCompressedTextureFormat(m_TextureFormat)) return false;
    const int width = GetLevelWidth(mip);
    view = {width, GetLevelHeight(mip), GetRowBytes(width, m_TextureFormat), m_TextureFormat, GetImageData(image, mip)};
    return true;
}

/// The smallest mip level that needn't be enlarged, by the sides' next powers of two.
int Texture2D::FindLevelFor(int width, int height) const {
    auto getLog2 = [](int size) { return std::bit_width(std::bit_ceil(unsigned(std::max(size, 1)))); };
    const int level = std::max(getLog2(m_Width) - getLog2(width), getLog2(m_Height) - getLog2(height));
    return std::clamp(level, 0, CountDataMipmaps() - 1);
}

bool Texture2D::ExtractImage(const ImageView& destination, Fit fit, int imageIndex) const {
    if (!m_Image) {
        ReportErrorAbout(GetInstanceID(), "Texture is not accessible.");
        return false;
    }
    const int level = FindLevelFor(destination.width, destination.height);
    const int width = GetLevelWidth(level), height = GetLevelHeight(level);
    ImageBuffer decoded;
    ImageView source;
    if (!GetImageView(source, imageIndex, level)) {
        decoded.SetSize(width, height, RGBA32);
        if (!DecompressImage(m_TextureFormat, width, height, GetImageData(imageIndex, level), width, height,
                             decoded.pixels))
            return false;
        source = decoded;
    }
    destination.BlitImage(source, fit == kStretch ? kBlitBilinear : kBlitCopy);
    if (fit == kPad) PadImageEdges(destination, width, height);
    return true;
}

void Texture2D::FetchPixels() {
    if (m_Image || m_IsReadable) return;
    m_IsBeingExtracted = true;
    UploadToGfxDevice(); // reads the file again
    m_IsBeingExtracted = false;
}

bool Texture2D::ExtractStoredImage(const ImageView& destination) {
    FetchPixels();
    const bool isExtracted = m_Image && ExtractImage(destination, kStretch, 0);
    if (m_IsUploaded) ForgetPixelsUnlessReadable();
    return isExtracted;
}

void Texture2D::PadCompressedImage(uint8_t* destination, int width, int height) const {
    const int level = FindLevelFor(width, height);
    CopyCompressedImageBlocks(m_TextureFormat, GetImageData(0, level), GetLevelWidth(level), GetLevelHeight(level),
                              destination, width, height, true);
}

// Changes

void Texture2D::RebuildMipMap() {
    if (!m_Image || !m_MipMap) return;
    if (IsCompressedTextureFormat(m_TextureFormat))
        return ReportErrorAbout(GetInstanceID(), "Rebuilding mipmaps of compressed textures is not supported");
    for (int image = 0; image < m_ImageCount; ++image)
        CreateMipMaps(m_Image.GetBytes() + size_t(image) * size_t(m_CompleteImageSize), m_Width, m_Height, 1,
                      m_TextureFormat);
}

void Texture2D::UpdateImageData() {
    RebuildMipMap();
    UploadTexture(false);
}

void Texture2D::Apply(bool updateMipmaps, bool makeNoLongerReadable) {
    if (makeNoLongerReadable) {
        m_IsReadable = false;
        m_IsUnreloadable = true;
    }
    if (updateMipmaps && !IsCompressedTextureFormat(m_TextureFormat))
        UpdateImageData();
    else
        UpdateImageDataDontTouchMipmaps();
}

void Texture2D::ApplySettings() {
    if (m_IsUnscaledUploaded) m_Settings.Apply(m_UnscaledTextureID, GetDimension(), HasMipMap(), GetDeviceColorSpace());
    Super::ApplySettings();
}

bool Texture2D::CanBeUploadedAgain() const { return !m_IsUnreloadable && (m_Image || m_IsReadable || IsInFile()); }

void Texture2D::UnloadFromGfxDevice(bool forceUnloadAll) {
    if (!forceUnloadAll && !CanBeUploadedAgain()) return;
    if (std::exchange(m_IsUploaded, false)) GetGfxDevice().DeleteTexture(GetTextureID());
    if (std::exchange(m_IsUnscaledUploaded, false)) GetGfxDevice().DeleteTexture(m_UnscaledTextureID);
}

void Texture2D::UploadToGfxDevice() {
    if (!CanBeUploadedAgain()) return;
    if (m_Image || m_IsReadable) return UploadTexture(true);
    const GLTextureSettings settings = m_Settings; // scripts may have changed them
    GetPersistentManager().ReloadFromDisk(*this);
    m_Settings = settings;
    ApplySettings();
}

// Loading

constexpr int64_t kSmallBatch = 512 << 10; // in bytes

// Textures from the loading thread, which the main thread uploads before they wake. Until then each is in one of these
// lists: it waits, has been uploaded, or has lost its upload with the graphics context.
static Mutex s_PendingMutex; // guards all three
static std::vector<Texture2D*> s_PendingUploads, s_EarlyUploads, s_LostUploads;

void MarkEarlyUploadsLost() {
    AutoLock lock(s_PendingMutex);
    for (Texture2D* texture : std::exchange(s_EarlyUploads, {})) s_LostUploads.push_back(texture);
}

/// Returns true if the texture's early upload was lost with the graphics context.
static bool LeaveEarlyUploads(Texture2D* texture) {
    AutoLock lock(s_PendingMutex);
    std::erase(s_EarlyUploads, texture);
    return std::erase(s_LostUploads, texture);
}

void Texture2D::AwakeAfterThreadedLoad() {
    {
        AutoLock lock(s_PendingMutex);
        s_PendingUploads.push_back(this);
        m_IsPendingUpload = true;
    }
    SleepSeconds(0.001); // lets the main thread upload it before more memory is taken
}

void Texture2D::FlushPendingUploads() {
    assert(IsMainThread());
    s_PendingMutex.Lock();
    const std::vector<Texture2D*> textures = std::exchange(s_PendingUploads, {});
    int64_t size = 0;
    for (Texture2D* texture : textures) {
        texture->m_IsPendingUpload = false;
        s_EarlyUploads.push_back(texture);
        size += texture->m_CompleteImageSize;
    }
    const bool isSmall = size <= kSmallBatch;
    if (isSmall) s_PendingMutex.Unlock(); // a large batch blocks the loading thread until its memory is free
    for (Texture2D* texture : textures)
        if (texture->m_Image) texture->UploadTexture(false);
    if (!isSmall) s_PendingMutex.Unlock();
}

void Texture2D::LeavePendingUploads() {
    LeaveEarlyUploads(this);
    if (!m_IsPendingUpload) return;
    AutoLock lock(s_PendingMutex);
    std::erase(s_PendingUploads, this);
    m_IsPendingUpload = false;
}

void Texture2D::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (LeaveEarlyUploads(this)) {
        UnloadFromGfxDevice(true);
        return UploadToGfxDevice();
    }
    const bool isBlank = !m_Image && !(mode & ~kAwakeCreated); // whoever has created it has yet to give it an image
    const bool isUploadedEarly = mode & kAwakeThreadedPartHasRun && m_IsUploaded;
    if (isBlank || isUploadedEarly) return;
    LeavePendingUploads();
    UploadTexture(false);
}
