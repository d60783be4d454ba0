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

/// The interface to the graphics processor: everything that draws goes through GetGfxDevice().
///
/// Only one thread at a time may use a device. Setting a state to its current value is cheap. Calls that a device
/// doesn't support do nothing, and its Create... functions then return null.
class GfxDevice : public Labeled<MemLabel::GfxDevice> {
public:
    virtual ~GfxDevice();
    GfxDevice(const GfxDevice&) = delete;

    /// Drops all cached state. To be called after other code has used the graphics library directly.
    virtual void InvalidateState() = 0;
    virtual void BeforePluginEvent() { InvalidateState(); }
    virtual void AfterPluginEvent() { InvalidateState(); }

    virtual void Clear(uint32_t clearFlags, const ColorRGBAf& color, float depth, int stencil) = 0;
    /// Flips the projection vertically, for devices that store render textures upside down.
    virtual void SetInvertProjectionMatrix(bool invert);
    bool GetInvertProjectionMatrix() const { return m_InvertProjection; }

    // Render state. While a display list is recorded, the Record... functions take references to properties in place of
    // values: they are looked up again each time the list plays.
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

    // Transforms. Setting the view matrix resets the world matrix to the identity.
    virtual void SetWorldMatrixAndType(const Matrix4x4f& matrix, int transformType); // flags of TransformType
    virtual void SetWorldMatrix(const Matrix4x4f& matrix) = 0;
    virtual void SetViewMatrix(const Matrix4x4f& matrix) = 0;
    virtual void SetProjectionMatrix(const Matrix4x4f& matrix) = 0;
    virtual void GetWorldViewMatrix(Matrix4x4f& out) = 0;
    virtual const Matrix4x4f& GetWorldMatrix() = 0;
    virtual const Matrix4x4f& GetViewMatrix() = 0;
    virtual const Matrix4x4f& GetProjectionMatrix() = 0;
    virtual const Matrix4x4f& GetDeviceProjectionMatrix() = 0; // with the device's own depth range and direction of y
    virtual void SetInverseScale(float scale);
    virtual void SetNormalizationBackface(NormalizationMode mode, bool backface) = 0;

    // Fixed-function materials: those of passes without programs.
    virtual void SetFFLighting(bool on, bool separateSpecular, ColorMaterialMode colorMaterial) = 0;
    virtual void RecordSetMaterial(const VectorPropertyRef& ambient, const VectorPropertyRef& diffuse,
                                   const VectorPropertyRef& specular, const VectorPropertyRef& emissive,
                                   const FloatPropertyRef& shininess, const ShadeWork::PropertySheet* sheet);
    virtual void SetMaterial(const ColorRGBAf& ambient, const ColorRGBAf& diffuse, const ColorRGBAf& specular,
                             const ColorRGBAf& emissive, float shininess) = 0;
    virtual void RecordSetColor(const VectorPropertyRef& color, const ShadeWork::PropertySheet* sheet);
    virtual void SetColor(const ColorRGBAf& color) = 0;

    // Viewport and scissor rectangle, in pixels from the lower left corner of the target.
    virtual void SetViewport(const RectInt& rect) = 0;
    virtual RectInt GetViewport() = 0;
    virtual void SetScissorRect(const RectInt& rect) = 0;
    virtual void DisableScissor() = 0;
    virtual bool IsScissorEnabled() = 0;
    virtual RectInt GetScissorRect() = 0;

    // Texture combiners keep a pointer to the caller's stages, which must outlive them.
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
    virtual void SetTextureName(TextureID texture, const char* name) = 0; // a label for graphics debuggers

    /// Copies property values that override the material's in the next draw call.
    virtual void SetMaterialProperties(const MaterialPropertyBlock& block);

    // Programs.
    virtual GpuProgram* CreateGpuProgram(const std::string& source, CreateGpuProgramOutput& output);
    virtual void SetShadersMainThread(CompiledPassProgram* const programs[kShaderStageCount],
                                      const ShadeWork::PropertySheet* sheet) = 0;
    virtual bool IsShaderActive(ShaderStage stage) = 0;
    virtual void DestroySubProgram(CompiledPassProgram* program) = 0;
    virtual void DestroyGpuProgram(GpuProgram* program);
    virtual void SetConstantBufferInfo(FastPropertyName /*name*/, int /*size*/) {}

    // Fixed-function lights and fog.
    virtual void DisableLights(int startIndex) = 0; // disables the lights from startIndex on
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

    /// Skinning on the CPU, one job a mesh: into the first vertex stream of the target, or without one into the job's
    /// destinationVertices, which are complete after EndSkinning. Returns false if the stream can't be mapped.
    virtual void BeginSkinning(int jobCount);
    virtual bool SkinMesh(const SkinningJobInfo& job, VBO* target);
    virtual void EndSkinning();

    /// Static batching: draws several ranges of one vertex buffer with one call.
    virtual void BeginStaticBatching(const VertexChannelBindings& channels, PrimitiveTopology topology);
    virtual void StaticBatchMesh(uint32_t firstVertex, uint32_t vertexCount, const IndexBufferData& indices,
                                 uint32_t firstIndexByte, uint32_t indexCount);
    virtual void EndStaticBatching(VBO& buffer, const Matrix4x4f& matrix, int transformType, int reserved);

    /// Dynamic batching: transforms small meshes or sprites on the CPU and draws them with one call. If
    /// BeginDynamicBatching returns false, there is no memory for them: draw them one by one.
    virtual bool BeginDynamicBatching(const VertexChannelBindings& channels, uint32_t channelMask, uint32_t maxVertices,
                                      uint32_t maxIndices, PrimitiveTopology topology);
    virtual void DynamicBatchMesh(const Matrix4x4f& matrix, const VertexBufferData& vertices, uint32_t firstVertex,
                                  uint32_t vertexCount, const IndexBufferData& indices, uint32_t firstIndexByte,
                                  uint32_t indexCount);
    virtual void EndDynamicBatching(int transformType);
    virtual void DynamicBatchSprite(const Matrix4x4f& matrix, const SpriteVertex* vertices, uint32_t vertexCount,
                                    const uint16_t* indices, uint32_t indexCount, ColorRGBA32 color);
    virtual void AddBatchingStats(int batchedTriangles, int batchedVertices, int batchedCalls);

    /// Skinning on the GPU. CreateGPUSkinningInfo returns null where the device doesn't support it: use SkinMesh then.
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
                                  int mipLevel, int cubeFace) = 0; // cubeFace is -1 for targets that aren't cube maps
    virtual void SetRenderTargetsWithFlags(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth,
                                           int mipLevel, int cubeFace, uint32_t flags);
    virtual void ResolveColorSurface(RenderSurfaceHandle source, RenderSurfaceHandle destination) = 0;
    virtual void DiscardContents(RenderSurfaceHandle& surface) = 0;
    // Hints for tile-based GPUs: the next pass doesn't need the surfaces' contents. Only the client notes them.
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

    // Textures. An ID is given out first; the device creates the texture behind it on first use.
    virtual TextureID CreateTextureID();
    virtual void FreeTextureID(TextureID) {} // does nothing: IDs are never reused
    virtual NativeTexture CreateExternalTexture(NativeTexture texture) { return texture; } // for textures of other code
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

    // Frames. If IsValidState is false before one, the device was lost: call HandleInvalidState.
    virtual bool IsFrameStatsResetDeferred() = 0; // true: the player resets the statistics after a frame, not before it
    virtual void BeginFrame() = 0;
    virtual void EndFrame() = 0;
    virtual void PresentFrame() = 0;
    virtual void PresentFrameWithParams(const PresentParameters* parameters);
    virtual bool IsValidState() = 0;
    virtual bool HandleInvalidState() { return true; } // returns false if this frame can't be drawn
    virtual void FinishRendering() = 0;                // waits for the graphics processor

    // CPU fences. Waiting for one returns when a device on another thread has performed all calls before it, and so no
    // longer reads the memory that they named.
    virtual uint32_t InsertCPUFence() { return 0; }
    virtual uint32_t GetNextCPUFence() { return 0; }
    virtual void WaitOnCPUFence(uint32_t) {}
    // The graphics library's context belongs to one thread at a time.
    virtual void AcquireThreadOwnership() {}
    virtual void ReleaseThreadOwnership() {}

    // Immediate mode: slow, for a few vertices only.
    enum Shape : int { kShapeCube, kShapeDodecahedron };
    virtual void ImmediateShape(float x, float y, float z, float size, Shape shape);
    virtual void ImmediateVertex(float x, float y, float z) = 0;
    virtual void ImmediateNormal(float x, float y, float z) = 0;
    virtual void ImmediateColor(float r, float g, float b, float a) = 0;
    virtual void ImmediateTexCoordAll(float x, float y, float z) = 0;
    virtual void ImmediateTexCoord(int unit, float x, float y, float z) = 0;
    virtual void ImmediateBegin(PrimitiveTopology topology) = 0;
    virtual void ImmediateEnd() = 0;

    // Reading pixels back. On failure they return false and leave the destination unchanged.
    virtual bool CaptureScreenshot(int left, int bottom, int width, int height, uint8_t* rgba) = 0;
    virtual bool ReadbackImage(ImageView& image, int left, int bottom, int width, int height, int destX, int destY) = 0;
    virtual void GrabIntoRenderTexture(RenderSurfaceHandle color, RenderSurfaceHandle depth, int x, int y, int width,
                                       int height) = 0;

    /// Sends pending state, programs and uniforms to the graphics library. Vertex buffers call it before they draw.
    virtual void BeforeDrawCall(bool immediateMode) = 0;

    // Texture-coordinate generation: which vertex channels the fixed-function texture units need.
    virtual bool IsPositionRequiredForTexGen(int unit) = 0;
    virtual bool IsNormalRequiredForTexGen(int unit) = 0;
    virtual bool IsPositionRequiredForAnyTexGen() = 0;
    virtual bool IsNormalRequiredForAnyTexGen() = 0;

    // Statistics: live counters, and a snapshot that GetFrameStats takes and RestoreFrameStats writes back.
    virtual void ResetFrameStats() { m_Stats.Clear(); }
    virtual void BeginFrameTiming() { m_Stats.BeginTimer(); }
    virtual void EndFrameTiming() { m_Stats.EndRenderTimer(); }
    virtual const GfxDeviceStats& GetFrameStats();
    virtual const GfxDeviceStats& RestoreFrameStats();
    virtual void SynchronizeStats() {}
    GfxDeviceStats& GetLiveStats() { return m_Stats; }

    virtual int GetActiveTargetWidth() { return 0; } // in pixels; 0 where the device doesn't report it
    virtual int GetActiveTargetHeight() { return 0; }
    virtual void RecreateResourcesAfterContextLoss() = 0;
    virtual RenderTextureFormat GetDefaultRenderTextureFormat() { return kRTFormatRGBA8; }
    virtual RenderTextureFormat GetDefaultHDRRenderTextureFormat() { return kRTFormatRGBAHalf; }

    // For native plug-ins.
    virtual void* GetNativeDevicePointer() { return nullptr; }
    virtual void* GetNativeTexturePointer(TextureID) { return nullptr; }
    virtual uint32_t GetNativeTextureID(TextureID texture); // OpenGL ES texture name; 0 if there is none
    virtual void IssuePluginEvent(int eventID);

    virtual GfxThreadableDevice* GetThreadableDevice() { return nullptr; } // this device, if it can run behind a client
    GfxRenderer GetRenderer() const { return m_Renderer; }
    bool IsInsideFrame() const { return m_InsideFrame; }
    bool IsRecording() const { return m_Recording; }
    /// Whether texture rows start at the bottom and clip-space depth runs from -1 to 1, not from 0 to 1.
    bool UsesOpenGLTextureCoords() const { return m_UsesOpenGLTextureCoords; }
    /// Whether geometry in pixel coordinates must move by half a pixel to hit texel centres. No device asks for it.
    bool UsesHalfTexelOffset() const { return m_UsesHalfTexelOffset; }

    BuiltinShaderParamValues& GetBuiltinParamValues() { return m_BuiltinParamValues; }
    const GfxFogParams& GetFogParams() const { return m_FogParams; }

    /// The render textures that are being drawn into; null while the target is the back buffer.
    std::span<RenderTexture*> GetActiveRenderTextures() {
        return {m_ActiveRenderTextures, size_t(m_ActiveRenderTextureCount)};
    }
    void SetActiveRenderTextures(std::span<RenderTexture* const> textures);

    // All live vertex buffers, to restore them after the device was lost.
    void RegisterVBO(VBO* buffer) { m_VBOs.Add(buffer->m_DeviceNode); }
    void UnregisterVBO(VBO* buffer) { buffer->m_DeviceNode.Leave(); }
    void RecreateAllVBOs();
    void MarkAllVBOsLost();

    // No device implements the functions from here to the end of the public members: real devices keep these defaults,
    // and the threaded client forwards the calls to them. The names of parameters suggest a use to a device that will.

    virtual void SetDeviceModeValue(int value) { m_DeviceModeValue = value; }
    virtual std::pair<int, int> QueryTextureSupport(TextureID, int /*width*/, int /*height*/, int /*format*/,
                                                    int /*mipCount*/, int /*colorSpace*/) {
        return {1, 1};
    }
    virtual void UploadTextureData(TextureID, int /*x*/, int /*y*/, int /*width*/, int /*height*/, const void* /*data*/,
                                   int /*size*/, int /*mipLevel*/) {}
    virtual void SetStereoTarget(int /*eye*/) {}
    virtual void SetCameraStereoHook(int /*value*/) {}
    virtual void ReservedHookA() {}
    virtual void ReservedHookB() {}
    virtual void ReservedHookC(uint64_t /*value*/) {}
    virtual void ReservedHookD() {}
    virtual void ReservedHookE() {}
    virtual int ReservedHookF() { return 0; }

    // Compute programs, and the buffers that they read and write.
    virtual int CreateResourceID();
    virtual void FreeResourceID(int /*resourceID*/) {}
    virtual void SetBufferData(GfxBufferID, const void* /*data*/, int /*size*/) {}
    virtual void ReadBufferData(GfxBufferID, void* /*out*/, int /*size*/) {}
    virtual void CopyBufferValue(GfxBufferID /*source*/, GfxBufferID /*destination*/, int /*offset*/) {}
    virtual void BindWritableTexture(int /*index*/, TextureID) {}
    virtual void BindWritableBuffer(int /*index*/, GfxBufferID) {}
    virtual void UnbindWritableTargets() {}
    virtual GfxComputeProgram* CreateProgramFromBlob(const void* /*blob*/, int /*size*/) { return nullptr; }
    virtual void DestroyProgramHandle(GfxComputeProgram*& /*program*/) {}
    virtual void CreateConstantBuffers(int /*count*/, const int /*sizes*/[], GfxConstantBuffer* /*out*/[]) {}
    virtual void DestroyConstantBuffers(int /*count*/, GfxConstantBuffer* /*buffers*/[]) {}
    virtual void CreateDataBuffer(GfxBufferID, int /*count*/, int /*stride*/, uint32_t /*flags*/) {}
    virtual void DestroyDataBuffer(GfxBufferID) {}
    struct ConstantBufferUpdate {
        GfxConstantBuffer* buffer;
        int offset, size, bindIndex;
    };
    virtual void UpdateConstantBuffers(std::span<const ConstantBufferUpdate>, const void* /*data*/, int /*size*/) {}
    struct ProgramResources { // textures and buffers come with their binding index
        std::span<const std::pair<TextureID, int>> textures, writableTextures;
        std::span<const int> samplers;
        std::span<const std::pair<GfxBufferID, int>> buffers, writableBuffers;
    };
    virtual void BindProgramResources(const ProgramResources&) {}
    virtual void DispatchProgram(GfxComputeProgram* /*program*/, int /*x*/, int /*y*/, int /*z*/) {}
    virtual void DrawWithoutVertexData(PrimitiveTopology, int /*vertexCount*/, int /*instanceCount*/) {}
    virtual void DrawWithoutVertexDataIndirect(PrimitiveTopology, GfxBufferID /*arguments*/, int /*offset*/) {}

protected:
    GfxDevice();
    void ResetDynamicState();

    BuiltinShaderParamValues m_BuiltinParamValues;
    GfxFogParams m_FogParams;
    GfxDeviceStats m_Stats, m_StatsSnapshot;

    bool m_InsideFrame = false;
    bool m_Recording = false;
    bool m_TracksSurfaceContents = false; // whether a client in front notes what its render surfaces hold

    // Where each stage's program expects the matrices that are computed for every draw call. The default binds none.
    const BuiltinBindings m_DefaultBuiltinBindings;
    const BuiltinBindings* m_BuiltinBindings[kShaderStageCount];

    Vector<PropertyBlockProperty, MemLabel::DynamicArray> m_MaterialProperties; // of SetMaterialProperties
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

/// How many indices a static batch holds without growing. Joining triangle strips adds up to three for each.
constexpr int GetDefaultBatchVertexLimit() { return 0xC000; }

/// The device that the engine calls, from InitializeGfxDevice to the end of the program.
GfxDevice& GetGfxDevice();
bool HasGfxDevice();
/// The device that performs the calls: the real one behind a client, otherwise the same as GetGfxDevice(). Code that is
/// part of a device uses this one.
GfxDevice& GetExecutingGfxDevice();
