#pragma once
#include "Runtime/Textures/Texture.h"
#include "Runtime/Textures/TextureMemory.h"

/// A volume of pixels, stored slice after slice. Devices without 3D textures leave it in memory only.
class Texture3D : public Texture {
    ENGINE_CLASS(Texture3D, Texture, 117)
public:
    /// Allocates undefined pixels. Returns false and changes nothing when the size or format is invalid.
    bool Init(int width, int height, int depth, TextureFormat format, bool mipMap);
    void Upload(bool dontUseSubImage);
    void Apply(bool updateMipmaps); // uploads changed pixels
    uint8_t* GetPixels() const { return m_Image.GetBytes(); }
    int GetDepth() const { return m_Depth; }
    bool IsUploaded() const { return m_IsUploaded; }

    TextureDimension GetDimension() const override { return kTexDim3D; }
    bool ExtractImage(const ImageView& destination, int imageIndex) override; // scales the first slice
    int GetDataWidth() const override { return m_Width; }
    int GetDataHeight() const override { return m_Height; }
    bool HasMipMap() const override { return m_MipMap; }
    int CountMipmaps() const override;
    void UnloadFromGfxDevice(bool forceUnloadAll) override;
    void UploadToGfxDevice() override { Upload(true); }

    void ResetToDefaults() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;
    size_t GetExtraMemoryUsed() const override { return size_t(m_Image.GetSize()); }

protected:
    ~Texture3D() override;

private:
    int m_Width = 0, m_Height = 0, m_Depth = 0;
    TextureFormat m_Format = ARGB32;
    TextureMemory m_Image;
    bool m_MipMap = false, m_IsUploaded = false;
};
