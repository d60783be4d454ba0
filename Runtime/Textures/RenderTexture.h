#pragma once
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include "Runtime/GfxDevice/RenderSurface.h"
#include "Runtime/Textures/Texture.h"
#include <span>

class GfxDevice;

/// A texture that is drawn into. What the device needs for that is made when it is first used, and can be given back
/// and made again at any time. Its size and formats can't change in between.
class RenderTexture : public Texture {
    ENGINE_CLASS(RenderTexture, Texture, 84)
public:
    RenderTexture();

    bool Create();
    bool IsCreated() const { return m_ColorSurface || m_DepthSurface; }
    RenderTexture* EnsureCreated(); // null when that can't be
    void Release();
    static void ReleaseAll(); // the device was lost, or is about to be

    enum ActivationFlags : uint32_t {
        kKeepViewport = 1,
        kResolveAll = 2, // also those that stay targets
        kDeviceFlags = 12,
    };
    /// What is drawn goes there from now on: to a texture (-1 when it has no faces), or to the screen for null. False
    /// when it went there already.
    static bool SetActive(RenderTexture* texture, int mipLevel = 0, int cubeFace = -1, uint32_t flags = 0);
    /// The same for up to four at once, and for surfaces of different textures. Those of the screen have none.
    static bool SetActiveTargets(std::span<const RenderSurfaceHandle> colors, RenderSurfaceHandle depth,
                                 std::span<RenderTexture* const> textures, int mipLevel, int cubeFace, uint32_t flags);

    void DiscardContents() { DiscardContents(this, true, true); } // nobody will read them
    static void DiscardContents(RenderTexture* texture, bool discardColor, bool discardDepth);
    void ResolveAntiAliasedSurface();
    void GrabPixels(int x, int y, int width, int height); // of what is drawn into now
    static void ApplySRGBWrite(const RenderTexture* texture);
    ShadeWork::TexEnv& SetupProperties(FastPropertyName property); // shows it to all shaders under that name

    // These report and do nothing once it is created.
    void SetWidth(int width);
    void SetHeight(int height);
    void SetDepthFormat(DepthBufferFormat format);
    void SetColorFormat(RenderTextureFormat format);
    void SetDimension(TextureDimension dimension);
    void SetAntiAliasing(int samples);
    void SetMipMap(bool hasMipMap);
    void SetSRGBReadWrite(bool isSRGB);

    int GetAntiAliasing() const { return m_AntiAliasing; }
    DepthBufferFormat GetDepthFormat() const { return m_DepthFormat; }
    RenderTextureFormat GetColorFormat() const { return m_ColorFormat; }
    void ResetSettings(); // to what it was made with
    bool IsSRGB() const { return m_SRGB; }
    RenderSurfaceHandle GetColorSurface() const { return m_ColorSurface; }
    RenderSurfaceHandle GetDepthSurface() const { return m_DepthSurface; }
    TextureID GetDepthTextureID() const { return m_DepthTextureID; } // readable when HasDepthTexture
    bool HasDepthTexture() const { return m_HasDepthTexture; }

    // For those who pass textures on, such as the pool of temporary ones.
    bool keepsContents = true;   // from one use to the next
    bool hasDepthOption = false; // for the device, as is the next
    bool hasColorOption = false;
    bool flipsProjection = true; // where render textures are upside down

    static int64_t GetMemoryOfCreated(); // bytes on the device, by estimate

    TextureDimension GetDimension() const override { return m_Dimension; }
    bool ExtractImage(const ImageView&, int) override { return false; }
    int GetDataWidth() const override { return m_Width; }
    int GetDataHeight() const override { return m_Height; }
    bool HasMipMap() const override { return m_MipMap; }
    int CountMipmaps() const override { return 1; }
    void ApplySettings() override;
    void UnloadFromGfxDevice(bool) override {}
    void UploadToGfxDevice() override {}

    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;
    size_t GetExtraMemoryUsed() const override;

protected:
    ~RenderTexture() override;

private:
    void FitSettingsToFormat();
    bool FitSizeToDevice();
    const char* FindObstacle() const;
    void CreateSurfaces(GfxDevice& device);
    void DestroySurfaces();
    bool RefuseWhenCreated(const char* complaint) const;

    int m_Width = 256, m_Height = 256;
    int m_AntiAliasing = 1; // samples
    int m_VolumeDepth = 1;
    RenderTextureFormat m_ColorFormat = kRTFormatRGBA8;
    DepthBufferFormat m_DepthFormat = kDepthFormat24;
    TextureDimension m_Dimension = kTexDim2D;
    bool m_MipMap = false, m_GenerateMips = true;
    bool m_SRGB = false;
    bool m_HasDepthTexture = false;
    TextureID m_DepthTextureID;
    RenderSurfaceHandle m_ColorSurface = nullptr, m_DepthSurface = nullptr;
    RenderSurfaceHandle m_ResolveSurface = nullptr; // what a colour surface with several samples becomes
    int64_t m_MemorySize = 0;
};

bool RenderTexturesAvailable();
RenderTexture* GetActiveRenderTexture(); // null while the screen is drawn

int64_t RenderTextureMemoryEstimate(int width, int height, int depth, RenderTextureFormat colorFormat,
                                    DepthBufferFormat depthFormat, TextureDimension dimension, bool hasMipMap);
