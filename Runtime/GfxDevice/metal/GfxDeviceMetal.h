#pragma once
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionInputs.h"
#include "Runtime/GfxDevice/GfxThreadableDevice.h"
#include "Runtime/GfxDevice/metal/Geometry/DynamicMetalVBO.h"
#include "Runtime/GfxDevice/metal/PipelineCacheMTL.h"
#include "Runtime/GfxDevice/metal/Programs/FixedFunctionProgramsMTL.h"
#include "Runtime/GfxDevice/metal/Programs/FogMTL.h"
#include "Runtime/GfxDevice/metal/Programs/MetalUniformRing.h"
#include "Runtime/GfxDevice/metal/Targets/QuadsMTL.h"
#include "Runtime/GfxDevice/metal/Textures/TexturesMTL.h"

/// The Metal device. Setters only record state; ApplyDrawState sends what changed to the encoder, right before a draw.
/// The shell owns the screen and the frame: it calls StartFrameMTL, hands its drawable over as the back buffer, and
/// commits what TakeCommandBufferMTL returns. Only read-backs, and uploads to textures in use, wait for the GPU.
///
/// Render textures are drawn with an inverted projection, so that their lowest row comes first, as on OpenGL ES.
/// Changing targets, reading back and presenting reset programs, textures and render states.
class GfxDeviceMetal final : public GfxThreadableDevice {
public:
    /// Needs the capabilities (InitMetalDeviceCaps). There can be only one such device at a time.
    GfxDeviceMetal(std::shared_ptr<Mtl::Device> device, std::shared_ptr<Mtl::CommandQueue> queue,
                   bool isAtLeastVersion81);
    ~GfxDeviceMetal() override;

    // For the shell.

    void StartFrameMTL(RenderSurfaceHandle color, RenderSurfaceHandle depth, int frameIndex); // indices count up from 1
    Mtl::CommandBuffer& CurrentCommandBufferMTL() { return m_Passes.EnsureCommandBufferMTL(); }
    std::shared_ptr<Mtl::CommandBuffer> TakeCommandBufferMTL();                          // null when there is none
    void OnFrameCompleted(int frameIndex) { m_Frames.lastCompleted = frameIndex; }       // callable on any thread
    void SetBackBufferSurfacesMTL(RenderSurfaceHandle color, RenderSurfaceHandle depth); // copies them
    void SetShellSurface(RenderSurfaceMTL& surface, const RenderSurfaceDescriptionMTL& description, TextureMTL texture,
                         TextureMTL secondTexture);
    void MarkUntouchedMTL(RenderSurfaceHandle surface) { m_Passes.MarkUntouched(*ToMTL(surface)); }
    bool IsUntouchedMTL(RenderSurfaceHandle surface) const { return m_Passes.IsUntouched(*ToMTL(surface)); }
    void DestroyRenderSurfaceMTL(RenderSurfaceMTL* surface);
    void BlitRenderingTargetMTL(const TextureMTL& texture, const RectInt& from, const RectInt& to); // into the target

    // For its programs and vertex buffers.

    const std::shared_ptr<Mtl::Device>& GetDevice() const { return m_Device; }
    const FrameIndicesMTL& GetFrames() const { return m_Frames; }
    MetalUniformRing& GetUniforms() { return m_Uniforms; }
    ScratchRingMTL& GetScratchIndices() { return m_ScratchIndices; }
    const RenderPassesMTL& GetPasses() const { return m_Passes; }
    PipelineCacheMTL& GetPipelines() { return m_Pipelines; }
    void ForgetProgram(const GpuProgramMetal* program);

    Mtl::RenderCommandEncoder* GetEncoder(); // opens the pass; null when there is nothing to draw into
    void SetVertexStream(const std::shared_ptr<Mtl::Buffer>& buffer, size_t offset, int stream);
    const VertexDescriptorEntryMTL& GetMeshVertexDescriptor(const VertexChannelBindings& channels,
                                                            const VertexLayoutMTL& layout);
    /// False when the draw has to be skipped: there is no target, no program or no pipeline.
    bool ApplyDrawState(const VertexDescriptorEntryMTL& descriptor, const VertexChannelBindings& channels);

    // GfxDevice

    void InvalidateState() override;
    void Clear(uint32_t clearFlags, const ColorRGBAf& color, float depth, int stencil) override;
    void SetInvertProjectionMatrix(bool invert) override;

    const DeviceBlendState* CreateBlendState(const GfxBlendState& state) override { return m_BlendStates.Get(state); }
    const DeviceDepthState* CreateDepthState(const GfxDepthState& state) override { return m_DepthStates.Get(state); }
    const DeviceStencilState* CreateStencilState(const GfxStencilState& state) override {
        return m_StencilStates.Get(state);
    }
    const DeviceRasterState* CreateRasterState(const GfxRasterState& state) override {
        return m_RasterStates.Get(state);
    }
    void SetBlendState(const DeviceBlendState* state, float alphaRef) override;
    void SetRasterState(const DeviceRasterState* state) override { Change(m_Raster, state, m_Sent.raster); }
    void SetDepthState(const DeviceDepthState* state) override { Change(m_Depth, state, m_Sent.depthStencil); }
    void SetStencilState(const DeviceStencilState* state, int stencilRef) override;
    void SetSRGBWrite(bool) override {}
    bool GetSRGBWrite() override { return false; }
    void SetUserBackfaceMode(bool flipped) override { Change(m_UserBackface, flipped, m_Sent.raster); }
    void SetWireframe(bool on) override { Change(m_Wireframe, on, m_Sent.raster); }
    bool GetWireframe() override { return m_Wireframe; }

    void SetWorldMatrix(const Matrix4x4f& matrix) override;
    void SetViewMatrix(const Matrix4x4f& matrix) override;
    void SetProjectionMatrix(const Matrix4x4f& matrix) override;
    void GetWorldViewMatrix(Matrix4x4f& out) override { out = UpdateWorldView(); }
    const Matrix4x4f& GetWorldMatrix() override { return m_World; }
    const Matrix4x4f& GetViewMatrix() override { return m_BuiltinParamValues.View(); }
    const Matrix4x4f& GetProjectionMatrix() override { return m_Projection; }
    const Matrix4x4f& GetDeviceProjectionMatrix() override { return m_BuiltinParamValues.Projection(); }
    void SetNormalizationBackface(NormalizationMode mode, bool backface) override;

    void SetViewport(const RectInt& rect) override;
    RectInt GetViewport() override { return m_Viewport; }
    void SetScissorRect(const RectInt& rect) override;
    void DisableScissor() override { m_Passes.DisableScissorMTL(); }
    bool IsScissorEnabled() override { return false; }
    RectInt GetScissorRect() override { return m_ScissorRect; }

    void SetFFLighting(bool on, bool separateSpecular, ColorMaterialMode colorMaterial) override;
    void SetMaterial(const ColorRGBAf& ambient, const ColorRGBAf& diffuse, const ColorRGBAf& specular,
                     const ColorRGBAf& emissive, float shininess) override;
    void SetColor(const ColorRGBAf& color) override;
    void DisableLights(int startIndex) override;
    void SetLight(int index, const GfxVertexLight& light) override;
    void SetAmbient(const ColorRGBAf& color) override;
    void EnableFog(const GfxFogParams& fog) override;
    void DisableFog() override;

    TextureCombinersHandle CreateTextureCombiners(int count, const ShadeWork::TextureStage stages[],
                                                  const ShadeWork::PropertySheet* sheet, bool vertexDataNeeded,
                                                  bool separateSpecular) override;
    void DeleteTextureCombiners(TextureCombinersHandle& combiners) override;
    void SetTextureCombiners(TextureCombinersHandle combiners, const ShadeWork::PropertySheet* sheet) override;
    void SetTextureCombinersThreadable(TextureCombinersHandle combiners, const TextureStageBinding bindings[],
                                       const Vector4f colors[]) override;
    void SetTextureTransform(int unit, TextureDimension dimension, TexGenMode texGen, bool identity,
                             const Matrix4x4f& matrix) override;
    bool IsPositionRequiredForTexGen(int unit) override {
        return GeneratesCoordinates(m_FixedFunction.positionMask, unit);
    }
    bool IsNormalRequiredForTexGen(int unit) override { return GeneratesCoordinates(m_FixedFunction.normalMask, unit); }
    bool IsPositionRequiredForAnyTexGen() override {
        return !m_Programs.vertex.program && m_FixedFunction.positionMask;
    }
    bool IsNormalRequiredForAnyTexGen() override { return !m_Programs.vertex.program && m_FixedFunction.normalMask; }

    void SetTexture(ShaderStage stage, int unit, int samplerUnit, TextureID texture, TextureDimension, float) override {
        m_Textures.Bind(stage, unit, samplerUnit, texture);
    }
    void SetTextureParams(TextureID texture, TextureDimension, TextureFilterMode filter, TextureWrapMode wrap,
                          int anisoLevel, bool, int) override {
        m_Textures.SetSampler(texture, {filter, wrap, anisoLevel});
    }
    void SetTextureName(TextureID texture, const char* name) override;
    void UploadTexture2D(TextureID texture, TextureDimension dimension, const uint8_t* data, int dataSize, int width,
                         int height, TextureFormat format, int mipCount, uint32_t uploadFlags, int skipMipLevels,
                         int usageMode, int colorSpace) override;
    void UploadTextureSubData2D(TextureID texture, const uint8_t* data, int dataSize, int mipLevel, int x, int y,
                                int width, int height, TextureFormat format, int colorSpace) override;
    void UploadTextureCube(TextureID texture, const uint8_t* data, int dataSize, int faceDataSize, int size,
                           TextureFormat format, int mipCount, uint32_t uploadFlags, int colorSpace) override;
    void UploadTexture3D(TextureID texture, const uint8_t* data, int dataSize, int width, int height, int depth,
                         TextureFormat format, int mipCount, uint32_t uploadFlags) override;
    void DeleteTexture(TextureID texture) override { UnregisterNativeTexture(texture); }
    /// A native texture is an Mtl::Texture, which the device then keeps alive. Null gives the ID a small black one, as
    /// a webcam has before its first frame.
    void UpdateExternalTexture(TextureID texture, NativeTexture native) override {
        RegisterNativeTexture(texture, native);
    }
    void RegisterNativeTexture(TextureID texture, NativeTexture native) override;
    void UnregisterNativeTexture(TextureID texture) { m_Textures.UnregisterNativeTextureMTL(texture); }
    void* GetNativeTexturePointer(TextureID texture) override { return m_Textures.GetNativeTextureMTL(texture); }
    void* GetNativeDevicePointer() override { return m_Device.get(); }

    bool IsShaderActive(ShaderStage stage) override;
    void SetShadersThreadable(const VertexChannelBindings* channels, GpuProgram* const programs[kShaderStageCount],
                              const GpuProgramParameters* const parameters[kShaderStageCount],
                              const uint8_t* const values[kShaderStageCount]) override;
    void BeforeDrawCall(bool immediateMode) override;

    VBO* CreateVBO() override;
    void DeleteVBO(VBO* buffer) override;
    DynamicVBO& GetDynamicVBO() override { return m_DynamicVBO; }
    GPUSkinningInfo* CreateGPUSkinningInfo() override { return nullptr; }
    void DeleteGPUSkinningInfo(GPUSkinningInfo*) override {}
    void SkinOnGPU(GPUSkinningInfo*, bool) override {}
    void UpdateSkinSourceData(GPUSkinningInfo*, const void*, const void*, bool) override {}
    void UpdateSkinBonePoses(GPUSkinningInfo*, int, const Matrix4x4f[]) override {}

    void ImmediateVertex(float x, float y, float z) override;
    void ImmediateNormal(float x, float y, float z) override { m_ImmediateVertex.normal = {x, y, z}; }
    void ImmediateColor(float r, float g, float b, float a) override;
    void ImmediateTexCoordAll(float x, float y, float z) override;
    void ImmediateTexCoord(int unit, float x, float y, float z) override;
    void ImmediateBegin(PrimitiveTopology topology) override;
    void ImmediateEnd() override;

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
    void SetSurfaceFlags(RenderSurfaceHandle, uint32_t, uint32_t) override {}
    RenderSurfaceHandle GetActiveRenderColorSurface(int index) override;
    RenderSurfaceHandle GetActiveRenderDepthSurface() override { return m_Passes.GetTargets().depth; }
    void SetBackBufferColorSurface(RenderSurfaceHandle surface) override {
        CopyShellSurface(m_BackBufferColor, surface);
    }
    void SetBackBufferDepthSurface(RenderSurfaceHandle surface) override {
        CopyShellSurface(m_BackBufferDepth, surface);
    }
    int GetActiveTargetWidth() override;
    int GetActiveTargetHeight() override;

    bool CaptureScreenshot(int left, int bottom, int width, int height, uint8_t* rgba) override;
    bool ReadbackImage(ImageView& image, int left, int bottom, int width, int height, int destX, int destY) override;
    void GrabIntoRenderTexture(RenderSurfaceHandle color, RenderSurfaceHandle depth, int x, int y, int width,
                               int height) override;

    bool IsFrameStatsResetDeferred() override { return true; }
    void BeginFrame() override;
    void EndFrame() override { m_InsideFrame = false; }
    void PresentFrame() override;
    bool IsValidState() override { return true; }
    void FinishRendering() override {}
    void RecreateResourcesAfterContextLoss() override {}

private:
    /// State that the open encoder already has.
    struct SentState {
        uint64_t pass = 0;
        const Mtl::RenderPipelineState* pipeline = nullptr;
        std::pair<const Mtl::Buffer*, size_t> streams[kVertexStreamCount] = {}; // the command buffer keeps them alive
        bool raster = false, depthStencil = false, defaultAttributes = false, fog = false;
    };
    struct PixelSource;

    template <class T> static void Change(T& state, T value, bool& isSent) {
        isSent = isSent && state == value;
        state = value;
    }
    bool HasPrograms() const { return m_Programs.IsComplete(); }
    bool GeneratesCoordinates(uint32_t unitMask, int unit) const;
    const Matrix4x4f& UpdateWorldView();
    void OnFrameStarted(int frameIndex);
    void ForgetEncoderState();
    void FinishDrawsThatRead(TextureID texture);

    FixedFunctionState BuildFixedFunctionState(const VertexChannelBindings& channels);
    ProgramPairMTL PrepareFixedFunctionPrograms(const VertexChannelBindings& channels);
    void LayOutUniforms(const ProgramPairMTL& programs);
    void WriteBuiltinValues(ShaderStage stage, const GpuProgramParameters& parameters);
    void ApplyMaterialProperties(ShaderStage stage, const GpuProgramParameters& parameters);
    void SendRenderStates(Mtl::RenderCommandEncoder& encoder,
                          const std::shared_ptr<Mtl::RenderPipelineState>& pipeline);
    void SendRasterState(Mtl::RenderCommandEncoder& encoder);
    void SendFog(Mtl::RenderCommandEncoder& encoder);

    void CopyShellSurface(RenderSurfaceMTL& copy, RenderSurfaceHandle surface);
    void InterruptPassToRead();
    PixelSource PreparePixelSource(RenderSurfaceMTL* surface, const RectInt& rect);
    bool ReadbackSurfaceMTL(RenderSurfaceMTL* surface, const RectInt& rect, const ImageView& image, int destX,
                            int destY);

    const std::shared_ptr<Mtl::Device> m_Device;
    FrameIndicesMTL m_Frames;
    int m_StartedFrame = 0, m_BegunFrame = 0; // the last frames for which StartFrameMTL and BeginFrame were called
    RenderPassesMTL m_Passes;
    RenderSurfaceMTL m_BackBufferColor, m_BackBufferDepth;
    SentState m_Sent;

    RenderStateCache<DeviceBlendState> m_BlendStates;
    RenderStateCache<DeviceDepthState> m_DepthStates;
    RenderStateCache<DeviceStencilState> m_StencilStates;
    RenderStateCache<DeviceRasterState> m_RasterStates;
    PipelineCacheMTL m_Pipelines;
    VertexDescriptorsMTL m_VertexDescriptors;
    FixedFunctionProgramsMTL m_FixedFunctionPrograms;
    TexturesMTL m_Textures;
    QuadsMTL m_Quads;

    MetalUniformRing m_Uniforms;
    ScratchRingMTL m_ScratchIndices, m_FogRecords;
    DynamicMetalVBO m_DynamicVBO;
    std::shared_ptr<Mtl::Buffer> m_DefaultAttributes;

    // State of the next draw.
    const DeviceBlendState* m_Blend = nullptr;
    const DeviceDepthState* m_Depth = nullptr;
    const DeviceStencilState* m_Stencil = nullptr;
    const DeviceRasterState* m_Raster = nullptr;
    int m_StencilReference = -1;
    bool m_IsMirrored = false, m_UserBackface = false, m_Wireframe = false;
    RectInt m_Viewport, m_ScissorRect;
    Matrix4x4f m_World, m_Projection, m_WorldView;
    bool m_IsWorldViewCurrent = false;
    NormalizationMode m_Normalization = kNormalsKeep;
    ProgramPairMTL m_Programs;        // the shader's; null for fixed-function materials
    ProgramPairMTL m_DrawingPrograms; // m_Programs, or generated ones
    VertexChannelBindings m_ShaderChannels;
    FixedFunctionInputs m_FixedFunction;
    FogRecordMTL m_FogRecord;

    PrimitiveTopology m_ImmediateTopology = kPrimitiveTriangles;
    ImmediateVertexMTL m_ImmediateVertex;
    Vector<ImmediateVertexMTL, MemLabel::GfxDevice> m_ImmediateVertices;
};

GfxDevice* CreateGfxDeviceMetal();   // over the shell's Metal device; null when it has none
GfxDeviceMetal* GetMetalGfxDevice(); // the current device; null if it isn't a Metal device
