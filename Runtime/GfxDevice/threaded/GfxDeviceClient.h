#pragma once
#include "Runtime/GfxDevice/threaded/GfxCommandSender.h"
#include "Runtime/GfxDevice/threaded/ThreadedDynamicVBO.h"

/// A device in front of the real one, which turns each call into a command (GfxCommandList.h). A threaded client sends
/// them through a ring buffer to the worker's thread, and runs at most one frame ahead of it. A direct client performs
/// them at once. Both can record them into a display list instead.
///
/// Getters answer from mirrored state, and new objects are returned as records (ClientRecords.h), so the main thread
/// waits only for results, for fences and at the start of a frame. Main thread only. CreateClientGfxDevice creates it.
class GfxDeviceClient final : public GfxDevice {
public:
    /// The ring's size is in bytes, and 0 makes a direct client. The ring lies in the caller's block if there is one.
    GfxDeviceClient(uint32_t ringSize, void* block, bool hasWorker);
    ~GfxDeviceClient() override;
    /// Creates the real device, or returns false if there is none of that kind. If it starts no thread, the caller must
    /// run GfxDeviceWorker::ThreadMain on one.
    bool StartGfxDeviceWorker(GfxRenderer kind, bool startsThread);
    void StartWithoutWorker(); // waits until the ring's reader has replied with the device's capabilities

    bool IsThreaded() const { return m_Ring.IsRing(); }
    GfxDeviceWorker* GetWorker() const { return m_Worker.get(); }
    GfxCommandSender& GetCommands() { return m_Commands; }

    /// Records calls until EndRecording, which then performs them once. Returns false if a recording is already open.
    bool BeginRecording();
    /// The caller releases the list. Returns false and a null list if it recorded a call that can't be replayed.
    bool EndRecording(ThreadedDisplayList** list);
    // For display lists: mirrors the state that a replay has changed.
    void NoteFog(const GfxFogParams& fog) {
        m_FogParams = fog;
        m_RecordingState.fogOffset = DisplayListRecordingState::kNoFogCommand; // overrides fog that was recorded before
    }
    void NoteFogDisabled() {
        GfxFogParams fog = m_FogParams;
        fog.mode = kFogDisabled;
        fog.density = 0;
        NoteFog(fog);
    }
    void NoteShaderStages(const ShaderStageRecord& stages) { m_ShaderStageRecord = stages; }

    // State and transforms (GfxDeviceClientState.cpp)
    void InvalidateState() override;
    void BeforePluginEvent() override {}
    void AfterPluginEvent() override {}
    void SetInvertProjectionMatrix(bool invert) override;
    const DeviceBlendState* CreateBlendState(const GfxBlendState& state) override;
    const DeviceDepthState* CreateDepthState(const GfxDepthState& state) override;
    const DeviceStencilState* CreateStencilState(const GfxStencilState& state) override;
    const DeviceRasterState* CreateRasterState(const GfxRasterState& state) override;
    void SetBlendState(const DeviceBlendState* state, float alphaRef) override {
        Send<GfxCommand::SetBlendState>(state, alphaRef);
    }
    void SetRasterState(const DeviceRasterState* state) override { Send<GfxCommand::SetRasterState>(state); }
    void SetDepthState(const DeviceDepthState* state) override { Send<GfxCommand::SetDepthState>(state); }
    void SetStencilState(const DeviceStencilState* state, int stencilRef) override {
        Send<GfxCommand::SetStencilState>(state, stencilRef);
    }
    void SetSRGBWrite(bool on) override { Send<GfxCommand::SetSRGBWrite>(m_SRGBWrite = on); }
    bool GetSRGBWrite() override { return m_SRGBWrite; }
    void SetUserBackfaceMode(bool flipped) override { Send<GfxCommand::SetUserBackfaceMode>(flipped); }
    void SetWireframe(bool on) override { Send<GfxCommand::SetWireframe>(m_Wireframe = on); }
    bool GetWireframe() override { return m_Wireframe; }

    void SetWorldMatrix(const Matrix4x4f& matrix) override;
    void SetViewMatrix(const Matrix4x4f& matrix) override;
    void SetProjectionMatrix(const Matrix4x4f& matrix) override;
    void GetWorldViewMatrix(Matrix4x4f& out) override;
    const Matrix4x4f& GetWorldMatrix() override { return m_WorldMatrix; }
    const Matrix4x4f& GetViewMatrix() override { return m_BuiltinParamValues.View(); }
    const Matrix4x4f& GetProjectionMatrix() override { return m_ProjectionMatrix; }
    const Matrix4x4f& GetDeviceProjectionMatrix() override { return m_BuiltinParamValues.Projection(); }
    void SetInverseScale(float scale) override;
    void SetNormalizationBackface(NormalizationMode mode, bool backface) override {
        Send<GfxCommand::SetNormalizationBackface>(mode, backface);
    }

    void SetFFLighting(bool on, bool separateSpecular, ColorMaterialMode colorMaterial) override {
        Send<GfxCommand::SetFFLighting>(on, separateSpecular, colorMaterial);
    }
    void SetMaterial(const ColorRGBAf& ambient, const ColorRGBAf& diffuse, const ColorRGBAf& specular,
                     const ColorRGBAf& emissive, float shininess) override {
        Send<GfxCommand::SetMaterial>(ambient, diffuse, specular, emissive, shininess);
    }
    void SetColor(const ColorRGBAf& color) override { Send<GfxCommand::SetColor>(color); }
    void DisableLights(int startIndex) override;
    void SetLight(int index, const GfxVertexLight& light) override;
    void SetAmbient(const ColorRGBAf& color) override;
    void EnableFog(const GfxFogParams& fog) override;
    void DisableFog() override;

    void SetViewport(const RectInt& rect) override { Send<GfxCommand::SetViewport>(m_Viewport = rect); }
    RectInt GetViewport() override { return m_Viewport; }
    void SetScissorRect(const RectInt& rect) override;
    void DisableScissor() override;
    bool IsScissorEnabled() override { return m_IsScissorEnabled; }
    RectInt GetScissorRect() override { return m_ScissorRect; }

    // Materials: calls that read property sheets (GfxDeviceClientMaterials.cpp)
    void RecordSetBlendState(const DeviceBlendState* state, const FloatPropertyRef& alphaRef,
                             const ShadeWork::PropertySheet* sheet) override;
    void RecordSetMaterial(const VectorPropertyRef& ambient, const VectorPropertyRef& diffuse,
                           const VectorPropertyRef& specular, const VectorPropertyRef& emissive,
                           const FloatPropertyRef& shininess, const ShadeWork::PropertySheet* sheet) override;
    void RecordSetColor(const VectorPropertyRef& color, const ShadeWork::PropertySheet* sheet) override;
    void RecordEnableFog(FogMode mode, const FloatPropertyRef& start, const FloatPropertyRef& end,
                         const FloatPropertyRef& density, const VectorPropertyRef& color,
                         const ShadeWork::PropertySheet* sheet) override;
    TextureCombinersHandle CreateTextureCombiners(int count, const ShadeWork::TextureStage stages[],
                                                  const ShadeWork::PropertySheet* sheet, bool vertexDataNeeded,
                                                  bool separateSpecular) override;
    void DeleteTextureCombiners(TextureCombinersHandle& combiners) override;
    void SetTextureCombiners(TextureCombinersHandle combiners, const ShadeWork::PropertySheet* sheet) override;
    void SetTextureTransform(int unit, TextureDimension dimension, TexGenMode texGen, bool identity,
                             const Matrix4x4f& matrix) override;
    bool IsPositionRequiredForTexGen(int unit) override { return GetTexGenUnits(m_TexGenPositionMask) >> unit & 1; }
    bool IsNormalRequiredForTexGen(int unit) override { return GetTexGenUnits(m_TexGenNormalMask) >> unit & 1; }
    bool IsPositionRequiredForAnyTexGen() override { return GetTexGenUnits(m_TexGenPositionMask); }
    bool IsNormalRequiredForAnyTexGen() override { return GetTexGenUnits(m_TexGenNormalMask); }
    void SetMaterialProperties(const MaterialPropertyBlock& block) override {
        Send<GfxCommand::SetMaterialProperties>(block.properties, block.values);
    }
    GpuProgram* CreateGpuProgram(const std::string& source, CreateGpuProgramOutput& output) override;
    void SetShadersMainThread(CompiledPassProgram* const programs[kShaderStageCount],
                              const ShadeWork::PropertySheet* sheet) override;
    bool IsShaderActive(ShaderStage stage) override { return m_ShaderStageRecord[stage]; }
    void DestroySubProgram(CompiledPassProgram* program) override { Send<GfxCommand::DestroySubProgram>(program); }
    void DestroyGpuProgram(GpuProgram* program) override { Send<GfxCommand::DestroyGpuProgram>(program); }
    void SetConstantBufferInfo(FastPropertyName name, int size) override {
        Send<GfxCommand::SetConstantBufferInfo>(name, size);
    }

    // Textures (GfxDeviceClientResources.cpp)
    void SetTexture(ShaderStage stage, int unit, int samplerUnit, TextureID texture, TextureDimension dimension,
                    float mipBias) override {
        Send<GfxCommand::SetTexture>(stage, unit, samplerUnit, texture, dimension, mipBias);
    }
    void SetTextureParams(TextureID texture, TextureDimension dimension, TextureFilterMode filter, TextureWrapMode wrap,
                          int anisoLevel, bool hasMipMaps, int colorSpace) override {
        Send<GfxCommand::SetTextureParams>(texture, dimension, filter, wrap, anisoLevel, hasMipMaps, colorSpace);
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
    void DeleteTexture(TextureID texture) override { Send<GfxCommand::DeleteTexture>(texture); }
    NativeTexture CreateExternalTexture(NativeTexture texture) override;
    void UpdateExternalTexture(TextureID texture, NativeTexture native) override;
    void* GetNativeDevicePointer() override;
    void* GetNativeTexturePointer(TextureID texture) override;
    uint32_t GetNativeTextureID(TextureID texture) override;
    void IssuePluginEvent(int eventID) override { Send<GfxCommand::IssuePluginEvent>(eventID); }

    // Geometry (GfxDeviceClientGeometry.cpp)
    VBO* CreateVBO() override;
    void DeleteVBO(VBO* buffer) override { delete buffer; }
    DynamicVBO& GetDynamicVBO() override;
    void BeginSkinning(int jobCount) override;
    bool SkinMesh(const SkinningJobInfo& job, VBO* target) override;
    void EndSkinning() override;
    void BeginStaticBatching(const VertexChannelBindings& channels, PrimitiveTopology topology) override;
    void StaticBatchMesh(uint32_t firstVertex, uint32_t vertexCount, const IndexBufferData& indices,
                         uint32_t firstIndexByte, uint32_t indexCount) override;
    void EndStaticBatching(VBO& buffer, const Matrix4x4f& matrix, int transformType, int reserved) override;
    bool BeginDynamicBatching(const VertexChannelBindings& channels, uint32_t channelMask, uint32_t maxVertices,
                              uint32_t maxIndices, PrimitiveTopology topology) override;
    void DynamicBatchMesh(const Matrix4x4f& matrix, const VertexBufferData& vertices, uint32_t firstVertex,
                          uint32_t vertexCount, const IndexBufferData& indices, uint32_t firstIndexByte,
                          uint32_t indexCount) override;
    void DynamicBatchSprite(const Matrix4x4f& matrix, const SpriteVertex* vertices, uint32_t vertexCount,
                            const uint16_t* indices, uint32_t indexCount, ColorRGBA32 color) override;
    void EndDynamicBatching(int transformType) override;
    void AddBatchingStats(int batchedTriangles, int batchedVertices, int batchedCalls) override {
        Send<GfxCommand::AddBatchingStats>(batchedTriangles, batchedVertices, batchedCalls);
    }
    GPUSkinningInfo* CreateGPUSkinningInfo() override;
    void DeleteGPUSkinningInfo(GPUSkinningInfo* info) override;
    void SkinOnGPU(GPUSkinningInfo* info, bool lastThisFrame) override;
    void UpdateSkinSourceData(GPUSkinningInfo* info, const void* vertices, const void* boneInfluences,
                              bool dirty) override;
    void UpdateSkinBonePoses(GPUSkinningInfo* info, int boneCount, const Matrix4x4f poses[]) override;

    void ImmediateVertex(float x, float y, float z) override { Send<GfxCommand::ImmediateVertex>(x, y, z); }
    void ImmediateNormal(float x, float y, float z) override { Send<GfxCommand::ImmediateNormal>(x, y, z); }
    void ImmediateColor(float r, float g, float b, float a) override { Send<GfxCommand::ImmediateColor>(r, g, b, a); }
    void ImmediateTexCoordAll(float x, float y, float z) override { Send<GfxCommand::ImmediateTexCoordAll>(x, y, z); }
    void ImmediateTexCoord(int unit, float x, float y, float z) override {
        Send<GfxCommand::ImmediateTexCoord>(unit, x, y, z);
    }
    void ImmediateBegin(PrimitiveTopology topology) override { Send<GfxCommand::ImmediateBegin>(topology); }
    void ImmediateEnd() override;

    // Render targets (GfxDeviceClientTargets.cpp)
    void Clear(uint32_t clearFlags, const ColorRGBAf& color, float depth, int stencil) override;
    void BeforeDrawCall(bool) override {
        if (!m_AreTargetsRenderedTo) NoteRendering();
    }
    RenderSurfaceHandle CreateRenderColorSurface(TextureID texture, int width, int height, int samples, int depth,
                                                 TextureDimension dimension, RenderTextureFormat format,
                                                 uint32_t createFlags) override;
    RenderSurfaceHandle CreateRenderDepthSurface(TextureID texture, int width, int height, int samples,
                                                 TextureDimension dimension, DepthBufferFormat format,
                                                 uint32_t createFlags) override;
    void DestroyRenderSurface(RenderSurfaceHandle& surface) override;
    void SetRenderTargets(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth, int mipLevel,
                          int cubeFace) override {
        Send<GfxCommand::SetRenderTargets>(NoteTargets(count, colors, depth, mipLevel, cubeFace));
    }
    void SetRenderTargetsWithFlags(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth,
                                   int mipLevel, int cubeFace, uint32_t flags) override {
        Send<GfxCommand::SetRenderTargetsWithFlags>(NoteTargets(count, colors, depth, mipLevel, cubeFace), flags);
    }
    void ResolveColorSurface(RenderSurfaceHandle source, RenderSurfaceHandle destination) override {
        Send<GfxCommand::ResolveColorSurface>(ToRef(source), ToRef(destination));
    }
    void ResolveDepthIntoTexture(RenderSurfaceHandle color, RenderSurfaceHandle depth) override {
        Send<GfxCommand::ResolveDepthIntoTexture>(ToRef(color), ToRef(depth));
    }
    void DiscardContents(RenderSurfaceHandle& surface) override { Send<GfxCommand::DiscardContents>(ToRef(surface)); }
    void SetSurfaceFlags(RenderSurfaceHandle surface, uint32_t flags, uint32_t keepMask) override {
        Send<GfxCommand::SetSurfaceFlags>(ToRef(surface), flags, keepMask);
    }
    void GrabIntoRenderTexture(RenderSurfaceHandle color, RenderSurfaceHandle depth, int x, int y, int width,
                               int height) override {
        Send<GfxCommand::GrabIntoRenderTexture>(ToRef(color), ToRef(depth), x, y, width, height);
    }
    void IgnoreNextUnresolveOnActiveTargets() override { SetContentsOfTargets(kClearAll, SurfaceContents::Nothing); }
    void IgnoreNextUnresolveOnSurface(RenderSurfaceHandle surface) override {
        SetContents(surface, SurfaceContents::Nothing);
    }
    RenderSurfaceHandle GetActiveRenderColorSurface(int index) override;
    RenderSurfaceHandle GetActiveRenderDepthSurface() override { return m_ActiveDepthSurface; }
    int GetActiveTargetWidth() override { return GetActiveTargetExtent(&RenderSurfaceBase::width); }
    int GetActiveTargetHeight() override { return GetActiveTargetExtent(&RenderSurfaceBase::height); }
    void SetBackBufferColorSurface(RenderSurfaceHandle shells) override;
    void SetBackBufferDepthSurface(RenderSurfaceHandle shells) override;
    bool IsRenderTargetSizeSupported(int width, int height) override;
    RenderTextureFormat GetDefaultRenderTextureFormat() override { return GetDefaultFormats().normal; }
    RenderTextureFormat GetDefaultHDRRenderTextureFormat() override { return GetDefaultFormats().hdr; }
    bool CaptureScreenshot(int left, int bottom, int width, int height, uint8_t* rgba) override {
        return Send<GfxCommand::CaptureScreenshot>(left, bottom, width, height, rgba);
    }
    bool ReadbackImage(ImageView& image, int left, int bottom, int width, int height, int destX, int destY) override {
        return Send<GfxCommand::ReadbackImage>(image, left, bottom, width, height, destX, destY);
    }

    // Frames and threads (GfxDeviceClient.cpp)
    void BeginFrame() override;
    void EndFrame() override;
    void PresentFrame() override { PresentFrameWithParams(nullptr); }
    void PresentFrameWithParams(const PresentParameters* parameters) override;
    bool IsValidState() override { return !m_RealDevice || m_RealDevice->IsValidState(); }
    bool HandleInvalidState() override;
    void RecreateResourcesAfterContextLoss() override {}
    void FinishRendering() override { Send<GfxCommand::FinishRendering>(); }
    uint32_t InsertCPUFence() override;
    uint32_t GetNextCPUFence() override { return IsThreaded() ? m_CPUFence + 1 : 0; }
    void WaitOnCPUFence(uint32_t fence) override;
    void AcquireThreadOwnership() override;
    void ReleaseThreadOwnership() override;

    bool IsFrameStatsResetDeferred() override { return IsThreaded() || m_RealDevice->IsFrameStatsResetDeferred(); }
    void ResetFrameStats() override;
    void BeginFrameTiming() override;
    void EndFrameTiming() override;
    const GfxDeviceStats& GetFrameStats() override;
    const GfxDeviceStats& RestoreFrameStats() override;
    void SynchronizeStats() override;

    // Forwarded, though no device implements them (GfxDeviceClientResources.cpp)
    void SetDeviceModeValue(int value) override { Send<GfxCommand::SetDeviceModeValue>(m_DeviceModeValue = value); }
    std::pair<int, int> QueryTextureSupport(TextureID texture, int width, int height, int format, int mipCount,
                                            int colorSpace) override {
        return Send<GfxCommand::QueryTextureSupport>(texture, width, height, format, mipCount, colorSpace);
    }
    void UploadTextureData(TextureID texture, int x, int y, int width, int height, const void* data, int size,
                           int mipLevel) override;
    void SetStereoTarget(int eye) override { Send<GfxCommand::SetStereoTarget>(eye); }
    void SetCameraStereoHook(int value) override { Send<GfxCommand::SetCameraStereoHook>(value); }
    void ReservedHookA() override;
    void ReservedHookC(uint64_t value) override { Send<GfxCommand::ReservedHookC>(value); }
    void SetBufferData(GfxBufferID buffer, const void* data, int size) override;
    void ReadBufferData(GfxBufferID buffer, void* out, int size) override {
        Send<GfxCommand::ReadBufferData>(buffer, out, size);
    }
    void CopyBufferValue(GfxBufferID source, GfxBufferID destination, int offset) override {
        Send<GfxCommand::CopyBufferValue>(source, destination, offset);
    }
    void BindWritableTexture(int index, TextureID texture) override {
        Send<GfxCommand::BindWritableTexture>(index, texture);
    }
    void BindWritableBuffer(int index, GfxBufferID buffer) override {
        Send<GfxCommand::BindWritableBuffer>(index, buffer);
    }
    void UnbindWritableTargets() override { Send<GfxCommand::UnbindWritableTargets>(); }
    GfxComputeProgram* CreateProgramFromBlob(const void* blob, int size) override;
    void DestroyProgramHandle(GfxComputeProgram*& program) override;
    void CreateConstantBuffers(int count, const int sizes[], GfxConstantBuffer* out[]) override;
    void DestroyConstantBuffers(int count, GfxConstantBuffer* buffers[]) override;
    void CreateDataBuffer(GfxBufferID buffer, int count, int stride, uint32_t flags) override {
        Send<GfxCommand::CreateDataBuffer>(buffer, count, stride, flags);
    }
    void DestroyDataBuffer(GfxBufferID buffer) override { Send<GfxCommand::DestroyDataBuffer>(buffer); }
    void UpdateConstantBuffers(std::span<const ConstantBufferUpdate> updates, const void* data, int size) override;
    void BindProgramResources(const ProgramResources& resources) override;
    void DispatchProgram(GfxComputeProgram* program, int x, int y, int z) override;
    void DrawWithoutVertexData(PrimitiveTopology topology, int vertexCount, int instanceCount) override {
        Send<GfxCommand::DrawWithoutVertexData>(topology, vertexCount, instanceCount);
    }
    void DrawWithoutVertexDataIndirect(PrimitiveTopology topology, GfxBufferID arguments, int offset) override {
        Send<GfxCommand::DrawWithoutVertexDataIndirect>(topology, arguments, offset);
    }

private:
    template <class Command, class... Arguments> typename Command::Reply Send(Arguments&&... arguments) {
        return m_Commands.Send<Command>(arguments...);
    }
    template <class Result, class... Parameters>
    Result CallAsOwner(Result (GfxDevice::*function)(Parameters...), Parameters... arguments);
    void AttachRealDevice();

    GfxValueWriter StartValues(void* buffer, const ShadeWork::PropertySheet* sheet);
    void EndValues(size_t size, bool arePatchable = true);
    void NoteTexGen(int unit, TexGenMode mode);
    uint32_t GetTexGenUnits(uint32_t mask) const { return m_ShaderStageRecord[kShaderStageVertex] ? 0 : mask; }
    void UpdateDeviceProjection();
    void NoteWorldMatrix(const Matrix4x4f& matrix) {
        m_WorldMatrix = matrix;
        m_IsWorldViewDirty = true;
    }

    SurfaceRef ToRef(RenderSurfaceHandle surface) const;
    GfxDeviceWorker::RenderTargets NoteTargets(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth,
                                               int mipLevel, int cubeFace);
    void NoteBackBufferAsTarget();
    void NoteRendering();
    void SetContents(RenderSurfaceHandle surface, SurfaceContents contents);
    void SetContentsOfTargets(uint32_t clearFlags, SurfaceContents contents);
    void ForgetBackBufferContents();
    int GetActiveTargetExtent(int RenderSurfaceBase::*extent) const;
    DefaultRenderTextureFormats GetDefaultFormats();

    ThreadedCommandBuffer m_Ring; // empty in a direct client
    std::unique_ptr<GfxDeviceWorker> m_Worker;
    GfxThreadableDevice* m_RealDevice = nullptr; // the worker's. A threaded client calls only getters of constants.
    GfxCommandSender m_Commands;
    ThreadedDynamicVBO m_DynamicVBO{*this};
    int m_OwnershipCount = 0;
    uint32_t m_CPUFence = 0; // the number of the last fence that was inserted
    bool m_PresentPending = false;

    DisplayListRecordingState m_RecordingState;
    PatchTable m_NewPatches; // collected between StartValues and EndValues

    RenderStateCache<ClientBlendState> m_BlendStates;
    RenderStateCache<ClientDepthState> m_DepthStates;
    RenderStateCache<ClientStencilState> m_StencilStates;
    RenderStateCache<ClientRasterState> m_RasterStates;

    // Mirrors of the real device's state.
    Matrix4x4f m_WorldMatrix, m_ProjectionMatrix, m_WorldViewMatrix;
    bool m_IsWorldViewDirty = true;
    RectInt m_Viewport, m_ScissorRect;
    bool m_IsScissorEnabled = false, m_Wireframe = false, m_SRGBWrite = false;
    ShaderStageRecord m_ShaderStageRecord = {};
    uint32_t m_TexGenPositionMask = 0, m_TexGenNormalMask = 0; // one bit for each texture unit

    ClientRenderSurface m_BackBufferColorRecord, m_BackBufferDepthRecord; // used until the shell sets its own surfaces
    RenderSurfaceHandle m_ActiveColorSurfaces[kMaxRenderTargets] = {}, m_ActiveDepthSurface = nullptr;
    int m_ActiveMipLevel = 0;
    bool m_AreTargetsRenderedTo = false; // the records of all active targets already say SurfaceContents::Rendered
};
