#pragma once
#include "Runtime/GfxDevice/Properties/BindableTexture.h"
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Textures/TextureSettings.h"

struct ImageView;

/// Callbacks for when all textures are reloaded: procedural materials generate theirs anew, and sprites refresh what
/// they cache of their textures.
struct TextureReloadListeners {
    void (*reloadProceduralMaterials)(bool unload, bool upload) = nullptr;
    void (*refreshSprites)() = nullptr;
    void (*rebuildFontTextures)() = nullptr; // called only after a lost context
};

/// Base of all textures: the device's handle, the sampler settings, and the material slots that show the texture.
class Texture : public NamedObject, public BindableTexture {
    ENGINE_CLASS(Texture, NamedObject, 27)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Texture;

    TextureID GetTextureID() const { return m_TextureID; }
    virtual TextureDimension GetDimension() const = 0;
    /// Scales one of the images into the destination. Returns false when its pixels aren't in memory.
    virtual bool ExtractImage(const ImageView& destination, int imageIndex) = 0;
    /// On devices that need powers of two: the copy of the image that is padded, not stretched, to such a size.
    virtual TextureID GetUnscaledTextureID() const { return m_TextureID; }
    virtual int GetDataWidth() const = 0;
    virtual int GetDataHeight() const = 0;
    virtual bool IsNPOTSizeSupported() const { return false; }
    virtual int GetGLWidth() const { return GetDataWidth(); } // on the device
    virtual int GetGLHeight() const { return GetDataHeight(); }
    virtual bool HasMipMap() const = 0;
    virtual int CountMipmaps() const = 0;                      // levels on the device, the largest included
    virtual void ApplySettings();                              // passes them to the device and to the bound slots
    virtual void UnloadFromGfxDevice(bool forceUnloadAll) = 0; // forced: even if it can't be uploaded again
    virtual void UploadToGfxDevice() = 0;

    const GLTextureSettings& GetSettings() const { return m_Settings; }
    void SetFilterMode(int mode) { ChangeSetting(m_Settings.filterMode, mode); }
    void SetWrapMode(int mode) { ChangeSetting(m_Settings.wrapMode, mode); }
    void SetAnisoLevel(int level) { ChangeSetting(m_Settings.aniso, level); }
    void SetMipMapBias(float bias) { ChangeSetting(m_Settings.mipBias, bias); }

    /// What the image is for, as a number that files store. Images with kPaddedUsage are padded and never stretched.
    static constexpr int kPaddedUsage = 6;
    int GetUsageMode() const { return m_UsageMode; }
    void SetUsageMode(int mode) { ChangeSetting(m_UsageMode, mode); }

    int GetStoredColorSpace() const { return m_ColorSpace; } // 1 means sRGB
    void SetStoredColorSpace(int colorSpace) { m_ColorSpace = colorSpace; }
    void SetColorSpace(int colorSpace) { ChangeSetting(m_ColorSpace, colorSpace); }

    Vector2f GetTexelSize() const { return m_TexelSize; }
    void SetTexelSizeYFlipped(bool flipped); // on devices whose render textures are upside down
    Vector4f GetTexelSizeVector() const;     // for shaders: 1 / width, 1 / height, width, height
    Vector2f GetUVScale() const { return m_UVScale; }
    Binding GetBinding() const final;

    void ResetToDefaults() override;
    void CheckConsistency() override;
    void ReleaseMainThreadResources() override;

    // Settings of all textures.
    static void SetAnisotropicFilteringMode(int mode, bool force = false); // an AnisotropicFiltering
    /// How many of the largest mip levels are left out of uploads.
    static void SetGlobalMipLimit(int limit, bool reloadTextures);
    static int GetGlobalMipLimit();
    static void ReloadAllToGfxDevice(bool unload, bool upload, bool forceUnloadAll);

    static inline TextureReloadListeners reloadListeners;

protected:
    Texture();
    ~Texture() override;

    bool IsInFile() const;           // false once its asset bundle is unloaded
    int GetDeviceColorSpace() const; // 0 while the engine works in gamma space
    void SetUVScale(Vector2f scale); // the part of the device's image that is filled
    void SetTexelSizeFrom(int width, int height);
    void NotifyMipBiasChanged();

    GLTextureSettings m_Settings;
    int m_UsageMode = 0;
    int m_ColorSpace = 0;
    Vector2f m_TexelSize = {1, 1};

private:
    template <class T> void ChangeSetting(T& setting, T value) {
        if (setting == value) return;
        setting = value;
        ApplySettings();
    }

    TextureID m_TextureID;
    Vector2f m_UVScale = {1, 1};
};
