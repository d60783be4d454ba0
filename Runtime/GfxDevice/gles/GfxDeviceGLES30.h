#pragma once
#include "Runtime/GfxDevice/Skinning/GPUSkinningInfo.h"
#include "Runtime/GfxDevice/gles/Buffers/ConstantBuffersGLES30.h"
#include "Runtime/GfxDevice/gles/Buffers/DynamicGLES3VBO.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES.h"
#include "Runtime/GfxDevice/gles/Skinning/SkinningQueue.h"
#include "Runtime/GfxDevice/gles/Targets/FramebufferCacheGLES30.h"

/// Draws with OpenGL ES 3, in the context that is current when the device is created. The framebuffer that is bound at
/// that moment is the back buffer until the shell sets another.
class GfxDeviceGLES30 final : public GfxDeviceGLES {
public:
    GfxDeviceGLES30();
    ~GfxDeviceGLES30() override;

    void InvalidateState() override;
    void SetViewport(const RectInt& rect) override;
    void SetScissorRect(const RectInt& rect) override;
    void SetTexture(ShaderStage stage, int unit, int samplerUnit, TextureID texture, TextureDimension dimension,
                    float mipBias) override;
    void SetConstantBufferInfo(FastPropertyName name, int size) override { m_ConstantBuffers.Declare(name, size); }

    VBO* CreateVBO() override;
    DynamicVBO& GetDynamicVBO() override { return m_DynamicVBO; }
    GPUSkinningInfo* CreateGPUSkinningInfo() override;
    void DeleteGPUSkinningInfo(GPUSkinningInfo* info) override { delete info; }
    void SkinOnGPU(GPUSkinningInfo* info, bool lastThisFrame) override { info->SkinMesh(lastThisFrame); }
    void UpdateSkinSourceData(GPUSkinningInfo* info, const void* vertices, const void* boneInfluences,
                              bool dirty) override {
        info->UpdateSourceData(vertices, boneInfluences, dirty);
    }
    void UpdateSkinBonePoses(GPUSkinningInfo* info, int boneCount, const Matrix4x4f poses[]) override {
        info->UpdateSourceBones(boneCount, poses);
    }

    void UploadTexture3D(TextureID texture, const uint8_t* data, int dataSize, int width, int height, int depth,
                         TextureFormat format, int mipCount, uint32_t uploadFlags) override;

    void DeleteTexture(TextureID texture) override;

    // Render targets.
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
    void ResolveDepthIntoTexture(RenderSurfaceHandle color, RenderSurfaceHandle depth) override;
    void DiscardContents(RenderSurfaceHandle& surface) override;
    RenderSurfaceHandle GetActiveRenderColorSurface(int index) override;
    RenderSurfaceHandle GetActiveRenderDepthSurface() override { return m_Current->key.depth; }

    // The shell's surfaces.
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
    void RecreateResourcesAfterContextLoss() override;

private:
    bool HasTargetColor() override { return m_Current->HasColor(); }
    ConstantBuffersGLES30* GetConstantBuffers() override { return &m_ConstantBuffers; }
    void DrawImmediate(std::span<const ImmediateVertexGLES> vertices, PrimitiveTopology topology) override;

    RenderSurfaceHandle Register(RenderSurfaceGLES30* surface);
    void ForgetFramebuffersOf(RenderSurfaceGLES30* surface); // leaves the surface first if it is the current target
    void TakeBoundFramebuffer();                             // adopts it as the back buffer
    FramebufferGLES30& GetBackBuffer();
    bool BindFramebuffer(FramebufferGLES30& framebuffer); // returns false if it was already bound

    // The colours that pixels are read from. See GfxDeviceGLES30Reading.cpp.
    struct ReadSource {
        uint32_t framebuffer = 0;
        int attachment = -1; // index of the colour attachment; -1 means that there is none
        uint32_t format = 0; // internal format
        bool isMultisampled = false;
    };
    ReadSource GetReadSource();
    ReadSource Resolve(const ReadSource& source, int width, int height);
    ReadSource ConvertToBytes(ReadSource source);
    bool ReadBytes(ReadSource source, const RectInt& rect, uint8_t* rgba);
    void Blit(const ReadSource& from, const RectInt& rect, uint32_t toFramebuffer, uint32_t bits);

    ConstantBuffersGLES30 m_ConstantBuffers;

    MemberList<RenderSurfaceGLES30> m_Surfaces;
    FramebufferCacheGLES30 m_Framebuffers;
    DummyRenderSurfaceGLES30 m_FirstColor{0, 0}, m_FirstDepth{0, 0}; // the framebuffer bound at creation
    FramebufferGLES30* m_Current = nullptr;

    DynamicGLES3VBO m_DynamicVBO{m_QuadIndices};
    SkinningQueue m_Skinning;
};

/// Null when the shell has no context to draw in.
GfxDevice* CreateGfxDeviceGLES30();
