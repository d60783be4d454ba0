#pragma once
#include "Runtime/GfxDevice/Geometry/DynamicVBO.h"
#include "Runtime/GfxDevice/GfxThreadableDevice.h"
#include "Runtime/GfxDevice/threaded/ClientRecords.h"
#include "Runtime/GfxDevice/threaded/ThreadedCommandBuffer.h"
#include "Runtime/Threads/Mutex.h"
#include "Runtime/Threads/Thread.h"

class ThreadedDisplayList;

/// Owns the real device and performs the client's commands on it: on its own thread as it reads them from the ring, or
/// without a ring on the client's thread. Commands run without a lock and never call the engine.
class GfxDeviceWorker : public Labeled<MemLabel::GfxThread> {
public:
    using Bytes = std::span<const uint8_t>;
    using Indices = std::span<const uint16_t>;

    explicit GfxDeviceWorker(ThreadedCommandBuffer& mainQueue) : m_MainQueue(mainQueue) {}
    ~GfxDeviceWorker(); // if ThreadMain ran, Quit must have been performed before

    /// Returns null if there is no device of that kind.
    GfxThreadableDevice* CreateRealDevice(GfxRenderer kind);
    bool StartThread();                    // the calling thread must have released the real device before
    static void* ThreadMain(void* worker); // returns after Quit
    GfxThreadableDevice& GetRealDevice() const { return *m_RealDevice; }

    // For the client.
    void WaitForWorker() { m_ClientSemaphore.WaitForSignal(); }
    void WaitForPresent() { m_PresentSemaphore.WaitForSignal(); }
    void WaitOnCPUFenceSpin(uint32_t fence) const;
    void TakePublishedStats(GfxDeviceStats& destination);

    // The following functions perform the commands of GfxCommandList.h.

    void Quit();
    void CallDisplayList(ThreadedDisplayList* list, Bytes patchValues); // releases a reference that the sender added
    void EndDisplayList() { --m_CallDepth; }
    void TakeDevice();
    void GiveUpDevice() { m_RealDevice->ReleaseThreadOwnership(); }
    void ReplyWithDeviceCaps(uint32_t limit); // fills the queue's next item: see DeviceCapsReply.h
    void CallFunction(void (*function)(void*), void* argument) { function(argument); }
    void PresentFrame(bool signals, std::span<const PresentParameters> parameters);
    void InsertCPUFence() { m_FencesPassed.fetch_add(1, std::memory_order_release); }
    void EndFrameTiming() { m_RealDevice->GetLiveStats().EndSecondTimer(); }
    void PublishStats();

    void CreateBlendState(ClientBlendState* state);
    void CreateDepthState(ClientDepthState* state);
    void CreateStencilState(ClientStencilState* state);
    void CreateRasterState(ClientRasterState* state);
    void SetBlendState(const DeviceBlendState* state, float alphaRef);
    void SetDepthState(const DeviceDepthState* state);
    void SetStencilState(const DeviceStencilState* state, int stencilRef);
    void SetRasterState(const DeviceRasterState* state);

    struct ShaderStages {
        const VertexChannelBindings* channels;
        GpuProgram* programs[kShaderStageCount];
        const GpuProgramParameters* parameters[kShaderStageCount];
        uint32_t valueSizes[kShaderStageCount]; // in bytes; the values of all stages follow each other in one buffer
    };
    GpuProgram* CreateGpuProgram(const std::string& source, const std::string& shaderName,
                                 CreateGpuProgramOutput& output);
    void SetShaders(const ShaderStages& stages, Bytes values);
    void SetMaterialProperties(std::span<const PropertyBlockProperty> properties, std::span<const float> values);

    void CreateTextureCombiners(ClientTextureCombiners* combiners, bool vertexDataNeeded, bool separateSpecular);
    void DeleteTextureCombiners(ClientTextureCombiners* combiners);
    void SetTextureCombiners(ClientTextureCombiners* combiners, Bytes bindingsThenColors);
    void SetTextureName(TextureID texture, std::span<const char> name); // zero-terminated
    void UploadTexture2D(TextureID texture, TextureDimension dimension, Bytes data, int width, int height,
                         TextureFormat format, int mipCount, uint32_t uploadFlags, int skipMipLevels, int usageMode,
                         int colorSpace);
    void UploadTextureSubData2D(TextureID texture, Bytes data, int mipLevel, int x, int y, int width, int height,
                                TextureFormat format, int colorSpace);
    void UploadTextureCube(TextureID texture, Bytes data, int faceDataSize, int size, TextureFormat format,
                           int mipCount, uint32_t uploadFlags, int colorSpace);
    void UploadTexture3D(TextureID texture, Bytes data, int width, int height, int depth, TextureFormat format,
                         int mipCount, uint32_t uploadFlags);
    void UploadTextureData(TextureID texture, int x, int y, int width, int height, Bytes data, int mipLevel);

    struct RenderTargets {
        SurfaceRef colors[kMaxRenderTargets], depth;
        int count, mipLevel, cubeFace;
    };
    void CreateRenderColorSurface(ClientRenderSurface* surface, TextureID texture, int samples, int depth,
                                  TextureDimension dimension, RenderTextureFormat format, uint32_t createFlags);
    void CreateRenderDepthSurface(ClientRenderSurface* surface, TextureID texture, int samples,
                                  TextureDimension dimension, DepthBufferFormat format, uint32_t createFlags);
    void DestroyRenderSurface(ClientRenderSurface* surface);
    void DiscardContents(SurfaceRef surface);
    void SetRenderTargets(const RenderTargets& targets);
    void SetRenderTargetsWithFlags(const RenderTargets& targets, uint32_t flags);
    void ResolveColorSurface(SurfaceRef source, SurfaceRef destination);
    void ResolveDepthIntoTexture(SurfaceRef color, SurfaceRef depth);
    void SetSurfaceFlags(SurfaceRef surface, uint32_t flags, uint32_t keepMask);
    void GrabIntoRenderTexture(SurfaceRef color, SurfaceRef depth, int x, int y, int width, int height);
    DefaultRenderTextureFormats GetDefaultFormats();

    void CreateVBO(VBOCell* cell) { cell->real = m_RealDevice->CreateVBO(); }
    void DeleteVBO(VBOCell* cell);
    void UpdateVertexData(VBOCell* cell, VertexBufferData description, Bytes vertices);
    void UpdateIndexData(VBOCell* cell, IndexBufferData description, Indices indices);
    void DrawCustomIndexed(VBOCell* cell, const VertexChannelBindings& channels, Indices indices,
                           PrimitiveTopology topology, uint32_t vertexRangeBegin, uint32_t vertexRangeEnd,
                           uint32_t drawnVertexCount);
    void UnmapVertexStream(VBOCell* cell, int stream, Bytes vertices);
    void ReleaseChunk(uint32_t channelMask, DynamicVBO::ChunkMode mode, uint32_t vertexCount, Bytes vertices,
                      Indices indices);
    void DrawChunk(const VertexChannelBindings& channels);

    void EndStaticBatching(VBOCell* cell, const Matrix4x4f& matrix, int transformType, int reserved);
    void BeginDynamicBatching(const VertexChannelBindings& channels, uint32_t channelMask, uint32_t maxVertices,
                              uint32_t maxIndices, PrimitiveTopology topology);
    void DynamicBatchMesh(const Matrix4x4f& matrix, const VertexBufferData& vertices, uint32_t firstVertex,
                          uint32_t vertexCount, const IndexBufferData& indices, uint32_t firstIndexByte,
                          uint32_t indexCount);
    void DynamicBatchSprite(const Matrix4x4f& matrix, const SpriteVertex* vertices, uint32_t vertexCount,
                            const uint16_t* indices, uint32_t indexCount, ColorRGBA32 color);
    void EndDynamicBatching(int transformType);

    struct SkinLayout {
        uint32_t vertexCount = 0, channelMask = 0, bonesPerVertex = 4;
        int stride = 0;
        VBOCell* destination = nullptr;
    };
    void SkinMesh(const SkinningJobInfo& job, VBOCell* target) { m_RealDevice->SkinMesh(job, target->real); }
    void SetSkinLayout(GPUSkinningInfo* info, const SkinLayout& layout);
    void UpdateSkinBonePoses(GPUSkinningInfo* info, Bytes poses);

    using TextureSlots = std::span<const std::pair<TextureID, int>>;
    using BufferSlots = std::span<const std::pair<GfxBufferID, int>>;
    void SetBufferData(GfxBufferID buffer, Bytes data);
    void CreateProgramFromBlob(ProgramCell* cell, Bytes blob);
    void DestroyProgramHandle(ProgramCell* cell);
    void CreateConstantBuffers(std::span<ConstantBufferCell* const> cells);
    void DestroyConstantBuffers(std::span<ConstantBufferCell* const> cells);
    void UpdateConstantBuffers(std::span<const GfxDevice::ConstantBufferUpdate> updatesOfCells, Bytes data);
    void BindProgramResources(TextureSlots textures, TextureSlots writableTextures, std::span<const int> samplers,
                              BufferSlots buffers, BufferSlots writableBuffers);
    void DispatchProgram(ProgramCell* cell, int x, int y, int z);

private:
    bool RunCommand(ThreadedCommandBuffer& queue); // false after Quit
    void SignalClient() { m_ClientSemaphore.Signal(); }
    void RunDisplayList(const ThreadedDisplayList& list);
    RenderSurfaceHandle Resolve(SurfaceRef surface) const;
    /// Fills in the real colour surfaces, and returns the real depth surface.
    RenderSurfaceHandle ResolveTargets(const RenderTargets& targets, RenderSurfaceHandle colors[]) const;

    ThreadedCommandBuffer& m_MainQueue;
    GfxThreadableDevice* m_RealDevice = nullptr;
    Vector<uint8_t, MemLabel::DynamicArray> m_TempBuffer; // collects data blocks that are streamed through the ring
    int m_CallDepth = 0;                                  // how many nested display lists are being replayed
    uint32_t m_LastCommand = 0;
    // False if there was no memory for the batch or chunk. The client can't know that, and sends its draws anyway.
    bool m_IsBatchOpen = false, m_IsChunkDrawable = false;
    bool m_Quit = false;

    Semaphore m_ClientSemaphore, m_PresentSemaphore;
    std::atomic<uint32_t> m_FencesPassed = 0;
    Mutex m_StatsMutex;
    GfxDeviceStats m_PublishedStats;
    Thread m_WorkerThread{"UlmarGfxDeviceWorker"};
};
