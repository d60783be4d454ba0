#pragma once
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include "Runtime/GfxDevice/RenderSurface.h"
#include "Runtime/Textures/Texture.h"
#include <span>

class GfxDevice;

/// A texture that can be drawn into. Its surfaces on the device are created on first use, and can be released and
/// created again at any time. Size and formats can't change while the surfaces exist.
class RenderTexture : public Texture {
    ENGINE_CLASS(RenderTexture, Texture, 84)
public:
    RenderTexture();

    bool Create();
    bool IsCreated() const { return m_ColorSurface || m_DepthSurface; }
    RenderTexture* EnsureCreated(); // null when creation fails
    void Release();
    static void ReleaseAll(); // for a device that was lost, or is about to be

    enum ActivationFlags : uint32_t {
        kKeepViewport = 1,
        kResolveAll = 2, // also resolve surfaces that stay render targets
        // Hints for tile-based GPUs: the targets' old contents need not be loaded from memory.
        kDontRestoreColor = 4,
        kDontRestoreDepth = 8,
    };
    /// Makes the texture the render target, or the screen for null. `cubeFace` is -1 for textures without faces.
    /// Returns false if it was the render target already.
    static bool SetActive(RenderTexture* texture, int mipLevel = 0, int cubeFace = -1, uint32_t flags = 0);
    /// Like SetActive, for up to four colour surfaces, which may belong to different textures. `textures` has the owner
    /// of each, null for the screen.
    static bool SetActiveTargets(std::span<const RenderSurfaceHandle> colors, RenderSurfaceHandle depth,
                                 std::span<RenderTexture* const> textures, int mipLevel, int cubeFace, uint32_t flags);

    /// A hint for tile-based GPUs: whether old contents are loaded from memory each time it becomes the render target.
    enum class Restoring : uint32_t { AsActivationSays = 0, Never = 2 };
    void SetRestoring(Restoring restoring);
    void DiscardContents() { DiscardContents(this, true, true); } // tells the device that nothing will read them
    static void DiscardContents(RenderTexture* texture, bool discardColor, bool discardDepth);
    void ResolveAntiAliasedSurface();
    void GrabPixels(int x, int y, int width, int height); // copies a part of the active render target
    void GrabDepth(); // copies the depths of the active render target, which has the same size
    static void ApplySRGBWrite(const RenderTexture* texture);
    ShadeWork::TexEnv& SetupProperties(FastPropertyName property); // binds it to a global shader property

    // While the surfaces exist, these report an error and change nothing.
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
    void ResetSettings(); // sampler settings of a new render texture
    bool IsSRGB() const { return m_SRGB; }
    RenderSurfaceHandle GetColorSurface() const { return m_ColorSurface; }
    RenderSurfaceHandle GetDepthSurface() const { return m_DepthSurface; }
    TextureID GetDepthTextureID() const { return m_DepthTextureID; } // shaders can read it if HasDepthTexture()
    bool HasDepthTexture() const { return m_HasDepthTexture; }

    // Set by owners that reuse textures, such as RenderBufferManager.
    bool keepsContents = true;   // between two uses
    bool hasDepthOption = false; // a surface flag that no device reads, like the next
    bool hasColorOption = false;
    bool flipsProjection = true; // on devices whose render textures are upside down

    static int64_t GetMemoryOfCreated(); // estimated size of all surfaces on the device, in bytes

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
    bool m_IsUntouched = false; // the surfaces are new, and hold whatever was in the device's memory
    TextureID m_DepthTextureID;
    RenderSurfaceHandle m_ColorSurface = nullptr, m_DepthSurface = nullptr;
    RenderSurfaceHandle m_ResolveSurface = nullptr; // single-sample copy of a multisampled colour surface
    int64_t m_MemorySize = 0;
};

bool RenderTexturesAvailable();
RenderTexture* GetActiveRenderTexture(); // null while the screen is the render target

/// In bytes.
int64_t RenderTextureMemoryEstimate(int width, int height, int depth, RenderTextureFormat colorFormat,
                                    DepthBufferFormat depthFormat, TextureDimension dimension, bool hasMipMap);
