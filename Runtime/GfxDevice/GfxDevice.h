#pragma once
#include "Runtime/GfxDevice/Geometry/VBO.h"
#include "Runtime/GfxDevice/GfxDeviceStats.h"
#include "Runtime/GfxDevice/MaterialPropertyBlock.h"
#include "Runtime/GfxDevice/Programs/BuiltinShaderParamValues.h"
#include "Runtime/GfxDevice/Programs/GpuProgram.h"
#include "Runtime/GfxDevice/Properties/PropertyRefs.h"
#include "Runtime/GfxDevice/RenderStates.h"
#include "Runtime/GfxDevice/RenderSurface.h"
#include "Runtime/Math/Geometry/Rect.h"
#include <memory>
#include <utility>

class DynamicVBO;
class GPUSkinningInfo;
class GfxThreadableDevice;
class RenderTexture;
class StaticBatch;
class DynamicBatch;
class SkinningPass;
struct CompiledPassProgram;
struct GfxComputeProgram;
struct GfxConstantBuffer;
struct ImageView;
struct PresentParameters;
struct SkinningJobInfo;
struct SpriteVertex;
namespace ShadeWork {
struct TextureStage;
}

using TextureCombinersHandle = struct TextureCombiners*;

constexpr int kMaxRenderTargets = 4;

/// The one way to the graphics processor: everything that draws goes through here. GetGfxDevice() gives it.
///
/// One thread at a time may use a device. Setting what is set already costs nothing. What a device can't do, it accepts
/// and leaves; what it can't create is null.
class GfxDevice : public Labeled<MemLabel::GfxDevice> {
public:
    virtual ~GfxDevice();
    GfxDevice(const GfxDevice&) = delete;

    /// Somebody else used the graphics library: forget what is set there.
    virtual void InvalidateState() = 0;
    virtual void BeforePluginEvent() { InvalidateState(); }
    virtual void AfterPluginEvent() { InvalidateState(); }
    virtual void SetDeviceModeValue(int value) { m_DeviceModeValue = value; }

    virtual void Clear(uint32_t clearFlags, const ColorRGBAf& color, float depth, int stencil) = 0;
    /// Render textures are upside down on some devices.
    virtual void SetInvertProjectionMatrix(bool invert);
    bool GetInvertProjectionMatrix() const { return m_InvertProjection; }

    // Render state. Record...: while a display list is recorded, for values that may change until it plays.
    virtual const DeviceBlendState* CreateBlendState(const GfxBlendState& state) = 0;
    virtual const DeviceDepthState* CreateDepthState(const GfxDepthState& state) = 0;
    virtual const DeviceStencilState* CreateStencilState(const GfxStencilState& state) = 0;
    virtual const DeviceRasterState* CreateRasterState(const GfxRasterState& state) = 0;
    virtual void RecordSetBlendState(const DeviceBlendState* state, const FloatPropertyRef& alphaRef,
                                     const ShadeWork::PropertySheet* sheet);
    virtual void SetBlendState(const DeviceBlendState* state, float alphaRef) = 0;
    virtual void SetRasterState(const DeviceRasterState* state) = 0;
    virtual void SetDepthState(const DeviceDepthState* state) = 0;
    virtual void SetStencilState(const DeviceStencilState* state, int stencilRef) = 0;
    virtual void SetSRGBWrite(bool on) = 0;
    virtual bool GetSRGBWrite() = 0;
    virtual void SetUserBackfaceMode(bool flipped) = 0;
    virtual void SetWireframe(bool on) = 0;
    virtual bool GetWireframe() = 0;

    // Transforms. A new view makes the world matrix the identity.
    virtual void SetWorldMatrixAndType(const Matrix4x4f& matrix, int transformType); // TransformType
    virtual void SetWorldMatrix(const Matrix4x4f& matrix) = 0;
    virtual void SetViewMatrix(const Matrix4x4f& matrix) = 0;
    virtual void SetProjectionMatrix(const Matrix4x4f& matrix) = 0;
    virtual void GetWorldViewMatrix(Matrix4x4f& out) = 0;
    virtual const Matrix4x4f& GetWorldMatrix() = 0;
    virtual const Matrix4x4f& GetViewMatrix() = 0;
    virtual const Matrix4x4f& GetProjectionMatrix() = 0;
    virtual const Matrix4x4f& GetDeviceProjectionMatrix() = 0; // as the graphics processor gets it
    virtual void SetInverseScale(float scale);
    virtual void SetNormalizationBackface(NormalizationMode mode, bool backface) = 0;

    // Materials without programs.
    virtual void SetFFLighting(bool on, bool separateSpecular, ColorMaterialMode colorMaterial) = 0;
    virtual void RecordSetMaterial(const VectorPropertyRef& ambient, const VectorPropertyRef& diffuse,
                                   const VectorPropertyRef& specular, const VectorPropertyRef& emissive,
                                   const FloatPropertyRef& shininess, const ShadeWork::PropertySheet* sheet);
    virtual void SetMaterial(const ColorRGBAf& ambient, const ColorRGBAf& diffuse, const ColorRGBAf& specular,
                             const ColorRGBAf& emissive, float shininess) = 0;
    virtual void RecordSetColor(const VectorPropertyRef& color, const ShadeWork::PropertySheet* sheet);
    virtual void SetColor(const ColorRGBAf& color) = 0;

    // In pixels, from the lower left corner.
    virtual void SetViewport(const RectInt& rect) = 0;
    virtual RectInt GetViewport() = 0;
    virtual void SetScissorRect(const RectInt& rect) = 0;
    virtual void DisableScissor() = 0;
    virtual bool IsScissorEnabled() = 0;
    virtual RectInt GetScissorRect() = 0;

    // Textures. The stages stay the caller's, and have to live as long as the combiners.
    virtual TextureCombinersHandle CreateTextureCombiners(int count, const ShadeWork::TextureStage stages[],
                                                          const ShadeWork::PropertySheet* sheet, bool vertexDataNeeded,
                                                          bool separateSpecular) = 0;
    virtual void DeleteTextureCombiners(TextureCombinersHandle& combiners) = 0;
    virtual void SetTextureCombiners(TextureCombinersHandle combiners, const ShadeWork::PropertySheet* sheet) = 0;
    virtual void SetTexture(ShaderStage stage, int unit, int samplerUnit, TextureID texture, TextureDimension dimension,
                            float mipBias) = 0;
    virtual void SetTextureParams(TextureID texture, TextureDimension dimension, TextureFilterMode filter,
                                  TextureWrapMode wrap, int anisoLevel, bool hasMipMaps, int colorSpace) = 0;
    virtual void SetTextureTransform(int unit, TextureDimension dimension, TexGenMode texGen, bool identity,
                                     const Matrix4x4f& matrix) = 0;
    virtual void SetTextureName(TextureID texture, const char* name) = 0; // for debuggers

    /// A renderer's own values, for the next draw call.
    virtual void SetMaterialProperties(const MaterialPropertyBlock& block);

    // Programs.
    virtual GpuProgram* CreateGpuProgram(const std::string& source, CreateGpuProgramOutput& output);
    virtual void SetShadersMainThread(CompiledPassProgram* const programs[kShaderStageCount],
                                      const ShadeWork::PropertySheet* sheet) = 0;
    virtual bool IsShaderActive(ShaderStage stage) = 0;
    virtual void DestroySubProgram(CompiledPassProgram* program) = 0;
    virtual void DestroyGpuProgram(GpuProgram* program);
    virtual void SetConstantBufferInfo(FastPropertyName /*name*/, int /*size*/) {}

    // Lights and fog for materials without programs.
    virtual void DisableLights(int startIndex) = 0; // that one and all after it
    virtual void SetLight(int index, const GfxVertexLight& light) = 0;
    virtual void SetAmbient(const ColorRGBAf& color) = 0;
    virtual void RecordEnableFog(FogMode mode, const FloatPropertyRef& start, const FloatPropertyRef& end,
                                 const FloatPropertyRef& density, const VectorPropertyRef& color,
                                 const ShadeWork::PropertySheet* sheet);
    virtual void EnableFog(const GfxFogParams& fog) = 0;
    virtual void DisableFog() = 0;

    // Geometry.
    virtual VBO* CreateVBO() = 0;
    virtual void DeleteVBO(VBO* buffer) = 0;
    virtual DynamicVBO& GetDynamicVBO() = 0;

    /// Skins meshes on all processors: begin, queue each mesh, end. With a target, the vertices go to its first stream.
    virtual void BeginSkinning(int jobCount);
    virtual bool SkinMesh(const SkinningJobInfo& job, VBO* target); // false: the target has no memory to write to
    virtual void EndSkinning();

    /// Parts of one vertex buffer, drawn at once.
    virtual void BeginStaticBatching(const VertexChannelBindings& channels, PrimitiveTopology topology);
    virtual void StaticBatchMesh(uint32_t firstVertex, uint32_t vertexCount, const IndexBufferData& indices,
                                 uint32_t firstIndexByte, uint32_t indexCount);
    virtual void EndStaticBatching(VBO& buffer, const Matrix4x4f& matrix, int transformType, int reserved);

    /// Small meshes or sprites, moved into place one by one and drawn at once. After false, draw them one by one.
    virtual bool BeginDynamicBatching(const VertexChannelBindings& channels, uint32_t channelMask, uint32_t maxVertices,
                                      uint32_t maxIndices, PrimitiveTopology topology);
    virtual void DynamicBatchMesh(const Matrix4x4f& matrix, const VertexBufferData& vertices, uint32_t firstVertex,
                                  uint32_t vertexCount, const IndexBufferData& indices, uint32_t firstIndexByte,
                                  uint32_t indexCount);
    virtual void EndDynamicBatching(int transformType);
    virtual void DynamicBatchSprite(const Matrix4x4f& matrix, const SpriteVertex* vertices, uint32_t vertexCount,
                                    const uint16_t* indices, uint32_t indexCount, ColorRGBA32 color);
    virtual void AddBatchingStats(int batchedTriangles, int batchedVertices, int batchedCalls);

    /// Null where the device can't: skin on the processor then.
    virtual GPUSkinningInfo* CreateGPUSkinningInfo() = 0;
    virtual void DeleteGPUSkinningInfo(GPUSkinningInfo* info) = 0;
    virtual void SkinOnGPU(GPUSkinningInfo* info, bool lastThisFrame) = 0;
    virtual void UpdateSkinSourceData(GPUSkinningInfo* info, const void* vertices, const void* boneInfluences,
                                      bool dirty) = 0;
    virtual void UpdateSkinBonePoses(GPUSkinningInfo* info, int boneCount, const Matrix4x4f poses[]) = 0;

    // Render targets.
    virtual RenderSurfaceHandle CreateRenderColorSurface(TextureID texture, int width, int height, int samples,
                                                         int depth, TextureDimension dimension,
                                                         RenderTextureFormat format, uint32_t createFlags) = 0;
    virtual RenderSurfaceHandle CreateRenderDepthSurface(TextureID texture, int width, int height, int samples,
                                                         TextureDimension dimension, DepthBufferFormat format,
                                                         uint32_t createFlags) = 0;
    virtual void DestroyRenderSurface(RenderSurfaceHandle& surface) = 0;
    virtual void SetRenderTargets(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth,
                                  int mipLevel, int cubeFace) = 0; // cubeFace: -1 when it isn't a cube
    virtual void SetRenderTargetsWithFlags(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth,
                                           int mipLevel, int cubeFace, uint32_t flags);
    virtual void ResolveColorSurface(RenderSurfaceHandle source, RenderSurfaceHandle destination) = 0;
    virtual void DiscardContents(RenderSurfaceHandle& surface) = 0;
    virtual void IgnoreNextUnresolveOnActiveTargets() {}
    virtual void IgnoreNextUnresolveOnSurface(RenderSurfaceHandle) {}
    virtual void ResolveDepthIntoTexture(RenderSurfaceHandle /*color*/, RenderSurfaceHandle /*depth*/) {}
    virtual RenderSurfaceHandle GetActiveRenderColorSurface(int index) = 0;
    virtual RenderSurfaceHandle GetActiveRenderDepthSurface() = 0;
    virtual RenderSurfaceHandle GetBackBufferColorSurface() { return m_BackBufferColor; }
    virtual RenderSurfaceHandle GetBackBufferDepthSurface() { return m_BackBufferDepth; }
    virtual void SetBackBufferColorSurface(RenderSurfaceHandle surface) { m_BackBufferColor = surface; }
    virtual void SetBackBufferDepthSurface(RenderSurfaceHandle surface) { m_BackBufferDepth = surface; }
    virtual bool IsRenderTargetSizeSupported(int width, int height);
    virtual void SetSurfaceFlags(RenderSurfaceHandle surface, uint32_t flags, uint32_t keepMask) = 0;

    // A texture's handle comes before the texture.
    virtual TextureID CreateTextureID();
    virtual void FreeTextureID(TextureID) {}
    virtual NativeTexture CreateExternalTexture(NativeTexture texture) { return texture; } // that somebody else made
    virtual void UpdateExternalTexture(TextureID texture, NativeTexture native);
    virtual void UploadTexture2D(TextureID texture, TextureDimension dimension, const uint8_t* data, int dataSize,
                                 int width, int height, TextureFormat format, int mipCount, uint32_t uploadFlags,
                                 int skipMipLevels, int usageMode, int colorSpace) = 0;
    virtual void UploadTextureSubData2D(TextureID texture, const uint8_t* data, int dataSize, int mipLevel, int x,
                                        int y, int width, int height, TextureFormat format, int colorSpace) = 0;
    virtual void UploadTextureCube(TextureID texture, const uint8_t* data, int dataSize, int faceDataSize, int size,
                                   TextureFormat format, int mipCount, uint32_t uploadFlags, int colorSpace) = 0;
    virtual void UploadTexture3D(TextureID texture, const uint8_t* data, int dataSize, int width, int height, int depth,
                                 TextureFormat format, int mipCount, uint32_t uploadFlags) = 0;
    virtual void DeleteTexture(TextureID texture) = 0;
    virtual std::pair<int, int> QueryTextureSupport(TextureID, int, int, int, int, int) { return {1, 1}; }
    virtual void UploadTextureData(TextureID, int, int, int, int, const void* /*data*/, int /*size*/, int) {}

    // A frame. Ask IsValidState before it, and HandleInvalidState when the device is lost.
    virtual bool IsFrameStatsResetDeferred() = 0; // the player resets them after the frame, not before
    virtual void BeginFrame() = 0;
    virtual void EndFrame() = 0;
    virtual void PresentFrame() = 0;
    virtual void PresentFrameWithParams(const PresentParameters* parameters);
    virtual bool IsValidState() = 0;
    virtual bool HandleInvalidState() { return true; } // false: draw nothing in this frame
    virtual void ReservedHookA() {}
    virtual void FinishRendering() = 0; // waits for the graphics processor

    // A fence tells when a device on another thread has come that far.
    virtual uint32_t InsertCPUFence() { return 0; }
    virtual uint32_t GetNextCPUFence() { return 0; }
    virtual void WaitOnCPUFence(uint32_t) {}
    virtual void AcquireThreadOwnership() {}
    virtual void ReleaseThreadOwnership() {}

    // A few vertices, one by one. Slow.
    enum Shape : int { kShapeCube, kShapeDodecahedron };
    virtual void ImmediateShape(float x, float y, float z, float size, Shape shape);
    virtual void ImmediateVertex(float x, float y, float z) = 0;
    virtual void ImmediateNormal(float x, float y, float z) = 0;
    virtual void ImmediateColor(float r, float g, float b, float a) = 0;
    virtual void ImmediateTexCoordAll(float x, float y, float z) = 0;
    virtual void ImmediateTexCoord(int unit, float x, float y, float z) = 0;
    virtual void ImmediateBegin(PrimitiveTopology topology) = 0;
    virtual void ImmediateEnd() = 0;

    // Reading back. False leaves the destination as it was.
    virtual bool CaptureScreenshot(int left, int bottom, int width, int height, uint8_t* rgba) = 0;
    virtual bool ReadbackImage(ImageView& image, int left, int bottom, int width, int height, int destX, int destY) = 0;
    virtual void GrabIntoRenderTexture(RenderSurfaceHandle color, RenderSurfaceHandle depth, int x, int y, int width,
                                       int height) = 0;

    /// Sends everything that was set and is not yet there. Vertex buffers call it before each draw call of the library.
    virtual void BeforeDrawCall(bool immediateMode) = 0;
    virtual void ReservedHookB() {}

    virtual bool IsPositionRequiredForTexGen(int unit) = 0;
    virtual bool IsNormalRequiredForTexGen(int unit) = 0;
    virtual bool IsPositionRequiredForAnyTexGen() = 0;
    virtual bool IsNormalRequiredForAnyTexGen() = 0;
    virtual void ReservedHookC(uint64_t) {}

    // Statistics: those being counted, and a snapshot of them.
    virtual void ResetFrameStats() { m_Stats.Clear(); }
    virtual void BeginFrameTiming() { m_Stats.BeginTimer(); }
    virtual void EndFrameTiming() { m_Stats.EndRenderTimer(); }
    virtual const GfxDeviceStats& GetFrameStats(); // takes the snapshot
    virtual const GfxDeviceStats& RestoreFrameStats();
    virtual void SynchronizeStats() {}
    GfxDeviceStats& GetLiveStats() { return m_Stats; }

    virtual int GetActiveTargetWidth() { return 0; } // 0 when the device doesn't tell
    virtual int GetActiveTargetHeight() { return 0; }
    virtual void ReservedHookD() {}
    virtual void ReservedHookE() {}
    virtual void RecreateResourcesAfterContextLoss() = 0;
    virtual RenderTextureFormat GetDefaultRenderTextureFormat() { return kRTFormatRGBA8; }
    virtual RenderTextureFormat GetDefaultHDRRenderTextureFormat() { return kRTFormatRGBAHalf; }

    // For native plug-ins.
    virtual void* GetNativeDevicePointer() { return nullptr; }
    virtual void* GetNativeTexturePointer(TextureID) { return nullptr; }
    virtual uint32_t GetNativeTextureID(TextureID texture); // 0 when there is none
    virtual void IssuePluginEvent(int eventID);

    // Compute programs: no device of ours runs them.
    virtual int CreateResourceID();
    virtual void FreeResourceID(int) {}
    virtual void SetBufferData(GfxBufferID, const void* /*data*/, int /*size*/) {}
    virtual void ReadBufferData(GfxBufferID, void* /*out*/, int /*size*/) {}
    virtual void CopyBufferValue(GfxBufferID /*source*/, GfxBufferID /*destination*/, int /*offset*/) {}
    virtual void BindWritableTexture(int /*index*/, TextureID) {}
    virtual void BindWritableBuffer(int /*index*/, GfxBufferID) {}
    virtual void UnbindWritableTargets() {}
    virtual GfxComputeProgram* CreateProgramFromBlob(const void* /*blob*/, int /*size*/) { return nullptr; }
    virtual void DestroyProgramHandle(GfxComputeProgram*&) {}
    virtual void CreateConstantBuffers(int /*count*/, const int /*sizes*/[], GfxConstantBuffer* /*out*/[]) {}
    virtual void DestroyConstantBuffers(int /*count*/, GfxConstantBuffer*[]) {}
    virtual void CreateDataBuffer(GfxBufferID, int /*count*/, int /*stride*/, uint32_t /*flags*/) {}
    virtual void DestroyDataBuffer(GfxBufferID) {}
    struct ConstantBufferUpdate {
        GfxConstantBuffer* buffer;
        int offset, size, bindIndex;
    };
    virtual void UpdateConstantBuffers(std::span<const ConstantBufferUpdate>, const void* /*data*/, int /*size*/) {}
    struct ProgramResources { // each with the place to bind it
        std::span<const std::pair<TextureID, int>> textures, writableTextures;
        std::span<const int> samplers;
        std::span<const std::pair<GfxBufferID, int>> buffers, writableBuffers;
    };
    virtual void BindProgramResources(const ProgramResources&) {}
    virtual void DispatchProgram(GfxComputeProgram*, int /*x*/, int /*y*/, int /*z*/) {}
    virtual void DrawWithoutVertexData(PrimitiveTopology, int /*vertexCount*/, int /*instanceCount*/) {}
    virtual void DrawWithoutVertexDataIndirect(PrimitiveTopology, GfxBufferID /*arguments*/, int /*offset*/) {}

    virtual void SetStereoTarget(int /*eye*/) {}
    virtual int ReservedHookF() { return 0; }
    virtual void SetCameraStereoHook(int) {}

    virtual GfxThreadableDevice* GetThreadableDevice() { return nullptr; } // itself, if it is one
    GfxRenderer GetRenderer() const { return m_Renderer; }
    bool IsInsideFrame() const { return m_InsideFrame; }
    bool IsRecording() const { return m_Recording; }
    /// Textures start at the lower left, and depth runs from -1 to 1.
    bool UsesOpenGLTextureCoords() const { return m_UsesOpenGLTextureCoords; }
    bool UsesHalfTexelOffset() const { return m_UsesHalfTexelOffset; }

    BuiltinShaderParamValues& GetBuiltinParamValues() { return m_BuiltinParamValues; }
    const GfxFogParams& GetFogParams() const { return m_FogParams; }

    /// What render textures say is being drawn into; all null for the back buffer.
    std::span<RenderTexture*> GetActiveRenderTextures() {
        return {m_ActiveRenderTextures, size_t(m_ActiveRenderTextureCount)};
    }
    void SetActiveRenderTextures(std::span<RenderTexture* const> textures);

    // Buffers that are alive, to bring them back after the device was lost.
    void RegisterVBO(VBO* buffer) { m_VBOs.Add(buffer->m_DeviceNode); }
    void UnregisterVBO(VBO* buffer) { buffer->m_DeviceNode.Leave(); }
    void RecreateAllVBOs();
    void MarkAllVBOsLost();

protected:
    GfxDevice();
    void ResetDynamicState();

    BuiltinShaderParamValues m_BuiltinParamValues;
    GfxFogParams m_FogParams;
    GfxDeviceStats m_Stats, m_StatsSnapshot;

    bool m_InsideFrame = false;
    bool m_Recording = false;
    bool m_TracksSurfaceContents = false;

    // Where the bound programs want the values that the device works out; the default asks for none.
    const BuiltinBindings m_DefaultBuiltinBindings;
    const BuiltinBindings* m_BuiltinBindings[kShaderStageCount];

    Vector<PropertyBlockProperty, MemLabel::DynamicArray> m_MaterialProperties; // for the next draw call
    Vector<float, MemLabel::DynamicArray> m_MaterialPropertyValues;

    bool m_InvertProjection = false;
    GfxRenderer m_Renderer = kGfxRendererNone;
    bool m_UsesOpenGLTextureCoords = false;
    bool m_UsesHalfTexelOffset = false;
    int m_DeviceModeValue = 0;
    DepthBufferFormat m_TargetDepthFormat = kDepthFormatNone;

private:
    RenderTexture* m_ActiveRenderTextures[kMaxRenderTargets] = {};
    int m_ActiveRenderTextureCount = 0;
    RenderSurfaceHandle m_BackBufferColor = nullptr, m_BackBufferDepth = nullptr;
    MemberList<VBO> m_VBOs;
    std::unique_ptr<StaticBatch> m_StaticBatch;
    std::unique_ptr<DynamicBatch> m_DynamicBatch;
    std::unique_ptr<SkinningPass> m_SkinningPass;
};

/// How many indices a static batch takes without growing. Strips need up to three more each, to join them.
constexpr int GetDefaultBatchVertexLimit() { return 0xC000; }

/// The device that the engine calls. There is one from InitializeGfxDevice to the end of the program.
GfxDevice& GetGfxDevice();
bool HasGfxDevice();
/// The device that runs the calls. The same one, unless it runs behind another, on a thread of its own. Code that
/// belongs to a device asks for this one.
GfxDevice& GetExecutingGfxDevice();
