#pragma once
#include "Runtime/GfxDevice/gles/Buffers/DynamicGLES2VBO.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES.h"

/// Draws with OpenGL ES 2.
class GfxDeviceGLES20 final : public GfxDeviceGLES {
public:
    GfxDeviceGLES20(); // needs a current context, whose capabilities InitGLES20Caps has queried
    ~GfxDeviceGLES20() override;

    void InvalidateState() override;
    void BeforePluginEvent() override;
    void Clear(uint32_t clearFlags, const ColorRGBAf& color, float depth, int stencil) override;
    void SetViewport(const RectInt& rect) override;
    void SetScissorRect(const RectInt& rect) override;

    void SetTexture(ShaderStage stage, int unit, int samplerUnit, TextureID texture, TextureDimension dimension,
                    float mipBias) override;
    void SetTextureParams(TextureID texture, TextureDimension dimension, TextureFilterMode filter, TextureWrapMode wrap,
                          int anisoLevel, bool hasMipMaps, int colorSpace) override;
    void UploadTexture3D(TextureID texture, const uint8_t* data, int dataSize, int width, int height, int depth,
                         TextureFormat format, int mipCount, uint32_t uploadFlags) override;

    VBO* CreateVBO() override;
    DynamicVBO& GetDynamicVBO() override { return m_DynamicVBO; }
    GPUSkinningInfo* CreateGPUSkinningInfo() override { return nullptr; }
    void DeleteGPUSkinningInfo(GPUSkinningInfo*) override {}
    void SkinOnGPU(GPUSkinningInfo*, bool) override {}
    void UpdateSkinSourceData(GPUSkinningInfo*, const void*, const void*, bool) override {}
    void UpdateSkinBonePoses(GPUSkinningInfo*, int, const Matrix4x4f[]) override {}

    RenderSurfaceHandle CreateRenderColorSurface(TextureID texture, int width, int height, int samples, int depth,
                                                 TextureDimension dimension, RenderTextureFormat format,
                                                 uint32_t createFlags) override;
    RenderSurfaceHandle CreateRenderDepthSurface(TextureID texture, int width, int height, int samples,
                                                 TextureDimension dimension, DepthBufferFormat format,
                                                 uint32_t createFlags) override;
    void DestroyRenderSurface(RenderSurfaceHandle& surface) override;
    void SetRenderTargets(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth, int mipLevel,
                          int cubeFace) override;
    void ResolveColorSurface(RenderSurfaceHandle source, RenderSurfaceHandle destination) override;
    void DiscardContents(RenderSurfaceHandle& surface) override;
    RenderSurfaceHandle GetActiveRenderColorSurface(int index) override;
    RenderSurfaceHandle GetActiveRenderDepthSurface() override;
    RenderTextureFormat GetDefaultRenderTextureFormat() override;
    RenderTextureFormat GetDefaultHDRRenderTextureFormat() override;
    RenderSurfaceHandle SetShellSurface(RenderSurfaceHandle surface, const ShellBufferGLES& buffer) override;
    void DestroyShellSurface(RenderSurfaceHandle surface) override;
    void SetShellFramebuffer(RenderSurfaceHandle color, RenderSurfaceHandle depth, uint32_t framebuffer) override;
    void SetBackBuffer(RenderSurfaceHandle color, RenderSurfaceHandle depth) override;

    bool CaptureScreenshot(int left, int bottom, int width, int height, uint8_t* rgba) override;
    bool ReadbackImage(ImageView& image, int left, int bottom, int width, int height, int destX, int destY) override;
    void GrabIntoRenderTexture(RenderSurfaceHandle color, RenderSurfaceHandle depth, int x, int y, int width,
                               int height) override;

    void BeginFrame() override;
    void EndFrame() override;
    void BeforeDrawCall(bool immediateMode) override;
    void RecreateResourcesAfterContextLoss() override;

private:
    bool HasTargetColor() override;
    bool IsTargetMultisampled() override;

    DynamicGLES2VBO m_DynamicVBO{m_QuadIndices};
};

/// Null when the shell has no context to draw in.
GfxDevice* CreateGfxDeviceGLES20();
