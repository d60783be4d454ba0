#pragma once
#include "Runtime/Images/Image.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Textures/Texture.h"
#include "Runtime/Textures/TextureMemory.h"

/// An image from a file, or one that is made at run time. Changed pixels reach the device with Apply, or with one of
/// the other functions that upload. Rows are stored from the bottom up.
///     auto* texture = CreateObjectAsleep<Texture2D>();
///     if (texture->InitTexture(64, 64, RGBA32)) ...
class Texture2D : public Texture {
    ENGINE_CLASS(Texture2D, Texture, 28)
public:
    Texture2D();

    static constexpr uint32_t kInitMipMaps = 1;
    static constexpr uint32_t kInitKeepsDeviceCopy = 4; // the old image stays on the device until the next upload
    static constexpr uint32_t kInitUploadOption = 8;    // sets a flag of uploads that no device reads
    /// Allocates an image with undefined pixels, or wraps an existing texture of the device. Returns false and changes
    /// nothing when the size or format is invalid, or memory is short.
    virtual bool InitTexture(int width, int height, TextureFormat format, uint32_t flags = 0, int imageCount = 1,
                             NativeTexture nativeTexture = 0);
    virtual void UploadTexture(bool dontUseSubImage); // false allows it to update the device's texture in place
    virtual void RebuildMipMap();                     // computes the other levels from the largest
    void UpdateImageData();                           // mip maps, then the upload
    void UpdateImageDataDontTouchMipmaps() { UploadTexture(false); }
    void Apply(bool updateMipmaps, bool makeNoLongerReadable);
    bool Resize(int width, int height, TextureFormat format, bool hasMipMap); // the pixels are lost

    TextureFormat GetTextureFormat() const { return m_TextureFormat; }

    int CountDataMipmaps() const; // levels in memory
    bool IsReadable() const { return m_IsReadable; }
    bool IsUploaded() const { return m_IsUploaded; }
    void KeepPixelsInMemory() { m_IsReadable = true; }
    /// For owners that write to the device directly: the image in memory is never uploaded again.
    void KeepContentOnDeviceOnly() { m_IsUnreloadable = true; }
    using Texture::GetDeviceColorSpace;

    uint8_t* GetImageData(int image = 0, int mip = 0) const; // raw bytes in the texture's format
    /// Returns false for a compressed image, or when its pixels aren't in memory.
    bool GetImageView(ImageView& view, int image = 0, int mip = 0) const;

    // Access to pixels for scripts. `frame` selects an image: a face of a cube map, otherwise 0.
    bool HasPixels() const { return bool(m_Image); }
    bool CheckReadAllowed() const; // like HasPixels, but reports why not
    void SetPixel(int frame, int x, int y, const ColorRGBAf& color);
    void SetPixels(int x, int y, int blockWidth, int blockHeight, std::span<const ColorRGBAf> colors, int mip,
                   int frame = 0);
    ColorRGBAf GetPixelBilinear(int frame, float u, float v) const; // white when the pixels can't be read
    bool GetPixels(int x, int y, int blockWidth, int blockHeight, int mip, ColorRGBAf* colors, int frame = 0) const;
    bool GetPixels32(int mip, ColorRGBA32* colors) const; // decodes compressed formats too

    /// Returns an image file's bytes; none, with a report, for a compressed texture or one without pixels in memory.
    enum FileKind { kPNG, kJPEG };
    Vector<uint8_t, MemLabel::DynamicArray> EncodeTo(FileKind kind, int jpegQuality = 75) const;

    /// Copies pixels from the active render texture, or from the screen, into memory. Apply uploads them.
    void ReadPixels(int frame, int x, int y, int width, int height, int destX, int destY, bool flip,
                    bool recalculateMipMaps);

    /// Uploads the textures that the loading thread has read, which may wait for this. Main thread only.
    static void FlushPendingUploads();

    TextureDimension GetDimension() const override { return m_TextureDimension; }
    bool ExtractImage(const ImageView& destination, int imageIndex) override {
        return ExtractImage(destination, kStretch, imageIndex);
    }
    /// Like ExtractImage, but reads the file again when the pixels aren't in memory, which is slow. Returns false when
    /// there is no file either.
    bool ExtractStoredImage(const ImageView& destination);
    TextureID GetUnscaledTextureID() const override {
        return m_IsUnscaledUploaded ? m_UnscaledTextureID : GetTextureID();
    }
    int GetDataWidth() const override { return m_Width; }
    int GetDataHeight() const override { return m_Height; }
    bool IsNPOTSizeSupported() const override;
    int GetGLWidth() const override { return m_GLWidth; }
    int GetGLHeight() const override { return m_GLHeight; }
    bool HasMipMap() const override { return m_MipMap; }
    int CountMipmaps() const override;
    void ApplySettings() override;
    void UnloadFromGfxDevice(bool forceUnloadAll) override;
    void UploadToGfxDevice() override;

    void ResetToDefaults() override;
    void AwakeAfterThreadedLoad() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;
    size_t GetExtraMemoryUsed() const override { return size_t(m_Image.GetSize()); }

protected:
    ~Texture2D() override;
    void ForgetPixelsUnlessReadable(); // frees the copy in memory after an upload

    TextureMemory m_Image; // all images, each with its mip levels
    int m_CompleteImageSize = 0;
    int m_ImageCount = 0;
    bool m_IsUploaded = false;

private:
    enum Fit { kStretch, kPad };
    bool CanBeUploadedAgain() const;
    void FetchPixels(); // reads them from the file unless they are in memory; ForgetPixelsUnlessReadable frees them
    static int GetLevelSide(int side, int mip) { return side >> mip ? side >> mip : side > 0; } // an empty image's is 0
    int GetLevelWidth(int mip) const { return GetLevelSide(m_Width, mip); }
    int GetLevelHeight(int mip) const { return GetLevelSide(m_Height, mip); }
    int FindLevelFor(int width, int height) const;
    bool ExtractImage(const ImageView& destination, Fit fit, int imageIndex) const;
    void PadCompressedImage(uint8_t* destination, int width, int height) const;
    bool FitsDevice() const;
    void SendFittingImage(TextureID texture, Fit fit, bool replaceTexture) const;
    void SendImage(TextureID texture, const uint8_t* pixels, int size, int width, int height, TextureFormat format,
                   bool replaceTexture) const;
    void SetDeviceSize();
    bool IsImageComplete() const;
    bool CheckFrame(int frame, const char* caller) const;
    bool CheckMip(int mip) const;
    bool CheckImageView(ImageView& view, int frame) const;
    void LeavePendingUploads();

    int m_Width = 0, m_Height = 0;
    TextureFormat m_TextureFormat = ARGB32;
    TextureID m_UnscaledTextureID;
    TextureDimension m_TextureDimension = kTexDimNone;
    int m_GLWidth = 0, m_GLHeight = 0;
    uint32_t m_InitFlags = 0;
    bool m_MipMap = false;
    bool m_IsUnscaledUploaded = false;
    bool m_IsReadable = true;      // the pixels stay in memory after an upload
    bool m_ReadAllowed = true;     // only kept for the file
    bool m_IsUnreloadable = false; // neither memory nor a file has the image
    bool m_IsPendingUpload = false;
    bool m_IsBeingExtracted = false; // FetchPixels is at work: the upload must not free the pixels
};
