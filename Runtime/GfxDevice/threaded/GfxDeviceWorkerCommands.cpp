// Commands whose arguments are converted for the real device: records to its objects, and spans to pointers.
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/Properties/CurrentShaderName.h"
#include "Runtime/GfxDevice/Skinning/GPUSkinningInfo.h"
#include "Runtime/GfxDevice/threaded/GfxDeviceWorker.h"
#include <algorithm>

// Render state

template <class State> static const State* GetReal(const State* record) {
    return record ? static_cast<const ClientState<State>*>(record)->real : nullptr;
}

void GfxDeviceWorker::CreateBlendState(ClientBlendState* state) {
    state->real = m_RealDevice->CreateBlendState(state->description);
}
void GfxDeviceWorker::CreateDepthState(ClientDepthState* state) {
    state->real = m_RealDevice->CreateDepthState(state->description);
}
void GfxDeviceWorker::CreateStencilState(ClientStencilState* state) {
    state->real = m_RealDevice->CreateStencilState(state->description);
}
void GfxDeviceWorker::CreateRasterState(ClientRasterState* state) {
    state->real = m_RealDevice->CreateRasterState(state->description);
}
void GfxDeviceWorker::SetBlendState(const DeviceBlendState* state, float alphaRef) {
    m_RealDevice->SetBlendState(GetReal(state), alphaRef);
}
void GfxDeviceWorker::SetDepthState(const DeviceDepthState* state) { m_RealDevice->SetDepthState(GetReal(state)); }
void GfxDeviceWorker::SetStencilState(const DeviceStencilState* state, int stencilRef) {
    m_RealDevice->SetStencilState(GetReal(state), stencilRef);
}
void GfxDeviceWorker::SetRasterState(const DeviceRasterState* state) { m_RealDevice->SetRasterState(GetReal(state)); }

// Programs

GpuProgram* GfxDeviceWorker::CreateGpuProgram(const std::string& source, const std::string& shaderName,
                                              CreateGpuProgramOutput& output) {
    const std::string nameBefore = std::exchange(CurrentShaderName, std::string(shaderName));
    GpuProgram* program = m_RealDevice->CreateGpuProgram(source, output);
    CurrentShaderName = nameBefore;
    return program;
}

void GfxDeviceWorker::SetShaders(const ShaderStages& stages, Bytes values) {
    const uint8_t* valuesOfStages[kShaderStageCount] = {};
    for (int stage = 0; stage < kShaderStageCount; ++stage) {
        if (stages.valueSizes[stage]) valuesOfStages[stage] = values.data();
        values = values.subspan(stages.valueSizes[stage]);
    }
    m_RealDevice->SetShadersThreadable(stages.channels, stages.programs, stages.parameters, valuesOfStages);
}

void GfxDeviceWorker::SetMaterialProperties(std::span<const PropertyBlockProperty> properties,
                                            std::span<const float> values) {
    m_RealDevice->SetMaterialProperties({properties, values});
}

// Textures

void GfxDeviceWorker::CreateTextureCombiners(ClientTextureCombiners* combiners, bool vertexDataNeeded,
                                             bool separateSpecular) {
    combiners->real = m_RealDevice->CreateTextureCombiners(combiners->count, combiners->stages, nullptr,
                                                           vertexDataNeeded, separateSpecular);
}

void GfxDeviceWorker::DeleteTextureCombiners(ClientTextureCombiners* combiners) {
    m_RealDevice->DeleteTextureCombiners(combiners->real);
    delete combiners;
}

void GfxDeviceWorker::SetTextureCombiners(ClientTextureCombiners* combiners, Bytes bindingsThenColors) {
    auto* bindings = reinterpret_cast<const TextureStageBinding*>(bindingsThenColors.data());
    auto* colors = reinterpret_cast<const Vector4f*>(bindings + combiners->count);
    if (combiners->real) m_RealDevice->SetTextureCombinersThreadable(combiners->real, bindings, colors);
}

void GfxDeviceWorker::SetTextureName(TextureID texture, std::span<const char> name) {
    m_RealDevice->SetTextureName(texture, name.data());
}

void GfxDeviceWorker::UploadTexture2D(TextureID texture, TextureDimension dimension, Bytes data, int width, int height,
                                      TextureFormat format, int mipCount, uint32_t uploadFlags, int skipMipLevels,
                                      int usageMode, int colorSpace) {
    m_RealDevice->UploadTexture2D(texture, dimension, data.data(), int(data.size()), width, height, format, mipCount,
                                  uploadFlags, skipMipLevels, usageMode, colorSpace);
}
void GfxDeviceWorker::UploadTextureSubData2D(TextureID texture, Bytes data, int mipLevel, int x, int y, int width,
                                             int height, TextureFormat format, int colorSpace) {
    m_RealDevice->UploadTextureSubData2D(texture, data.data(), int(data.size()), mipLevel, x, y, width, height, format,
                                         colorSpace);
}
void GfxDeviceWorker::UploadTextureCube(TextureID texture, Bytes data, int faceDataSize, int size, TextureFormat format,
                                        int mipCount, uint32_t uploadFlags, int colorSpace) {
    m_RealDevice->UploadTextureCube(texture, data.data(), int(data.size()), faceDataSize, size, format, mipCount,
                                    uploadFlags, colorSpace);
}
void GfxDeviceWorker::UploadTexture3D(TextureID texture, Bytes data, int width, int height, int depth,
                                      TextureFormat format, int mipCount, uint32_t uploadFlags) {
    m_RealDevice->UploadTexture3D(texture, data.data(), int(data.size()), width, height, depth, format, mipCount,
                                  uploadFlags);
}
void GfxDeviceWorker::UploadTextureData(TextureID texture, int x, int y, int width, int height, Bytes data,
                                        int mipLevel) {
    m_RealDevice->UploadTextureData(texture, x, y, width, height, data.data(), int(data.size()), mipLevel);
}

// Render targets

RenderSurfaceHandle GfxDeviceWorker::Resolve(SurfaceRef surface) const {
    if (!surface.record) return surface.shells;
    if (!surface.record->backBuffer) return surface.record->real;
    return surface.record->colorSurface ? m_RealDevice->GetBackBufferColorSurface()
                                        : m_RealDevice->GetBackBufferDepthSurface();
}

RenderSurfaceHandle GfxDeviceWorker::ResolveTargets(const RenderTargets& targets, RenderSurfaceHandle colors[]) const {
    for (int i = 0; i < targets.count; ++i) {
        colors[i] = Resolve(targets.colors[i]);
        if (!colors[i]) colors[i] = m_RealDevice->GetBackBufferColorSurface();
    }
    const RenderSurfaceHandle depth = Resolve(targets.depth);
    return depth ? depth : m_RealDevice->GetBackBufferDepthSurface();
}

void GfxDeviceWorker::CreateRenderColorSurface(ClientRenderSurface* surface, TextureID texture, int samples, int depth,
                                               TextureDimension dimension, RenderTextureFormat format,
                                               uint32_t createFlags) {
    surface->real = m_RealDevice->CreateRenderColorSurface(texture, surface->width, surface->height, samples, depth,
                                                           dimension, format, createFlags);
}
void GfxDeviceWorker::CreateRenderDepthSurface(ClientRenderSurface* surface, TextureID texture, int samples,
                                               TextureDimension dimension, DepthBufferFormat format,
                                               uint32_t createFlags) {
    surface->real = m_RealDevice->CreateRenderDepthSurface(texture, surface->width, surface->height, samples, dimension,
                                                           format, createFlags);
}
void GfxDeviceWorker::DestroyRenderSurface(ClientRenderSurface* surface) {
    if (surface->real) m_RealDevice->DestroyRenderSurface(surface->real);
    delete surface;
}

void GfxDeviceWorker::DiscardContents(SurfaceRef surface) {
    if (RenderSurfaceHandle real = Resolve(surface)) m_RealDevice->DiscardContents(real);
}

void GfxDeviceWorker::SetRenderTargets(const RenderTargets& targets) {
    RenderSurfaceHandle colors[kMaxRenderTargets] = {};
    const RenderSurfaceHandle depth = ResolveTargets(targets, colors);
    m_RealDevice->SetRenderTargets(targets.count, colors, depth, targets.mipLevel, targets.cubeFace);
}
void GfxDeviceWorker::SetRenderTargetsWithFlags(const RenderTargets& targets, uint32_t flags) {
    RenderSurfaceHandle colors[kMaxRenderTargets] = {};
    const RenderSurfaceHandle depth = ResolveTargets(targets, colors);
    m_RealDevice->SetRenderTargetsWithFlags(targets.count, colors, depth, targets.mipLevel, targets.cubeFace, flags);
}

// Surfaces that the real device failed to create are null here. The client doesn't know, and goes on using them.
void GfxDeviceWorker::ResolveColorSurface(SurfaceRef source, SurfaceRef destination) {
    const RenderSurfaceHandle from = Resolve(source), to = Resolve(destination);
    if (from && to) m_RealDevice->ResolveColorSurface(from, to);
}
void GfxDeviceWorker::ResolveDepthIntoTexture(SurfaceRef color, SurfaceRef depth) {
    m_RealDevice->ResolveDepthIntoTexture(Resolve(color), Resolve(depth));
}
void GfxDeviceWorker::SetSurfaceFlags(SurfaceRef surface, uint32_t flags, uint32_t keepMask) {
    if (RenderSurfaceHandle real = Resolve(surface)) m_RealDevice->SetSurfaceFlags(real, flags, keepMask);
}
void GfxDeviceWorker::GrabIntoRenderTexture(SurfaceRef color, SurfaceRef depth, int x, int y, int width, int height) {
    if (RenderSurfaceHandle real = Resolve(color))
        m_RealDevice->GrabIntoRenderTexture(real, Resolve(depth), x, y, width, height);
}

DefaultRenderTextureFormats GfxDeviceWorker::GetDefaultFormats() {
    return {m_RealDevice->GetDefaultRenderTextureFormat(), m_RealDevice->GetDefaultHDRRenderTextureFormat()};
}

// Vertex buffers

void GfxDeviceWorker::DeleteVBO(VBOCell* cell) {
    m_RealDevice->DeleteVBO(cell->real);
    delete cell;
}

void GfxDeviceWorker::UpdateVertexData(VBOCell* cell, VertexBufferData description, Bytes vertices) {
    description.data = vertices.data();
    cell->real->UpdateVertexData(description);
}

void GfxDeviceWorker::UpdateIndexData(VBOCell* cell, IndexBufferData description, Indices indices) {
    description.indices = indices.data();
    cell->real->UpdateIndexData(description);
}

void GfxDeviceWorker::DrawCustomIndexed(VBOCell* cell, const VertexChannelBindings& channels, Indices indices,
                                        PrimitiveTopology topology, uint32_t vertexRangeBegin, uint32_t vertexRangeEnd,
                                        uint32_t drawnVertexCount) {
    cell->real->DrawCustomIndexed(channels, indices.data(), uint32_t(indices.size()), topology, vertexRangeBegin,
                                  vertexRangeEnd, drawnVertexCount);
}

void GfxDeviceWorker::UnmapVertexStream(VBOCell* cell, int stream, Bytes vertices) {
    if (!m_RealDevice->IsValidState()) return;
    MappedVertexStream mapped;
    if (!cell->real->MapVertexStream(mapped, stream)) return ReportError("Failed to map vertex stream!");
    const size_t size = std::min(vertices.size(), size_t(mapped.stride) * size_t(mapped.vertexCount));
    std::copy_n(vertices.data(), size, static_cast<uint8_t*>(mapped.data));
    cell->real->UnmapVertexStream(stream);
}

void GfxDeviceWorker::ReleaseChunk(uint32_t channelMask, DynamicVBO::ChunkMode mode, uint32_t vertexCount,
                                   Bytes vertices, Indices indices) {
    DynamicVBO& buffer = m_RealDevice->GetDynamicVBO();
    void* vertexMemory = nullptr;
    uint16_t* indexMemory = nullptr;
    const auto indexCount = uint32_t(indices.size());
    m_IsChunkDrawable = buffer.GetChunk(channelMask, vertexCount, indexCount, mode, vertexMemory, indexMemory);
    if (!m_IsChunkDrawable) return;
    std::ranges::copy(vertices, static_cast<uint8_t*>(vertexMemory));
    std::ranges::copy(indices, indexMemory);
    buffer.ReleaseChunk(vertexCount, indexCount);
}

void GfxDeviceWorker::DrawChunk(const VertexChannelBindings& channels) {
    if (m_IsChunkDrawable) m_RealDevice->GetDynamicVBO().DrawChunk(channels);
}

// Batching

void GfxDeviceWorker::EndStaticBatching(VBOCell* cell, const Matrix4x4f& matrix, int transformType, int reserved) {
    m_RealDevice->EndStaticBatching(*cell->real, matrix, transformType, reserved);
}

void GfxDeviceWorker::BeginDynamicBatching(const VertexChannelBindings& channels, uint32_t channelMask,
                                           uint32_t maxVertices, uint32_t maxIndices, PrimitiveTopology topology) {
    m_IsBatchOpen = m_RealDevice->BeginDynamicBatching(channels, channelMask, maxVertices, maxIndices, topology);
}
void GfxDeviceWorker::DynamicBatchMesh(const Matrix4x4f& matrix, const VertexBufferData& vertices, uint32_t firstVertex,
                                       uint32_t vertexCount, const IndexBufferData& indices, uint32_t firstIndexByte,
                                       uint32_t indexCount) {
    if (!m_IsBatchOpen) return;
    m_RealDevice->DynamicBatchMesh(matrix, vertices, firstVertex, vertexCount, indices, firstIndexByte, indexCount);
}
void GfxDeviceWorker::DynamicBatchSprite(const Matrix4x4f& matrix, const SpriteVertex* vertices, uint32_t vertexCount,
                                         const uint16_t* indices, uint32_t indexCount, ColorRGBA32 color) {
    if (m_IsBatchOpen) m_RealDevice->DynamicBatchSprite(matrix, vertices, vertexCount, indices, indexCount, color);
}
void GfxDeviceWorker::EndDynamicBatching(int transformType) {
    if (std::exchange(m_IsBatchOpen, false)) m_RealDevice->EndDynamicBatching(transformType);
}

// Skinning

void GfxDeviceWorker::SetSkinLayout(GPUSkinningInfo* info, const SkinLayout& layout) {
    info->SetVertexCount(layout.vertexCount);
    info->SetChannelMask(layout.channelMask);
    info->SetStride(layout.stride);
    info->SetDestVBO(layout.destination ? layout.destination->real : nullptr);
    info->SetBonesPerVertex(layout.bonesPerVertex);
}

void GfxDeviceWorker::UpdateSkinBonePoses(GPUSkinningInfo* info, Bytes poses) {
    TempVector<Matrix4x4f> aligned(poses.size() / sizeof(Matrix4x4f));
    std::ranges::copy(poses, reinterpret_cast<uint8_t*>(aligned.data()));
    m_RealDevice->UpdateSkinBonePoses(info, int(aligned.size()), aligned.data());
}

// Compute programs

void GfxDeviceWorker::SetBufferData(GfxBufferID buffer, Bytes data) {
    m_RealDevice->SetBufferData(buffer, data.data(), int(data.size()));
}

void GfxDeviceWorker::CreateProgramFromBlob(ProgramCell* cell, Bytes blob) {
    cell->real = m_RealDevice->CreateProgramFromBlob(blob.data(), int(blob.size()));
}
void GfxDeviceWorker::DestroyProgramHandle(ProgramCell* cell) {
    m_RealDevice->DestroyProgramHandle(cell->real);
    delete cell;
}
void GfxDeviceWorker::DispatchProgram(ProgramCell* cell, int x, int y, int z) {
    m_RealDevice->DispatchProgram(cell ? cell->real : nullptr, x, y, z);
}

void GfxDeviceWorker::CreateConstantBuffers(std::span<ConstantBufferCell* const> cells) {
    int sizes[kMaxConstantBuffersAtOnce] = {};
    GfxConstantBuffer* buffers[kMaxConstantBuffersAtOnce] = {};
    std::ranges::transform(cells, sizes, &ConstantBufferCell::size);
    m_RealDevice->CreateConstantBuffers(int(cells.size()), sizes, buffers);
    for (size_t i = 0; i < cells.size(); ++i) cells[i]->real = buffers[i];
}

void GfxDeviceWorker::DestroyConstantBuffers(std::span<ConstantBufferCell* const> cells) {
    TempVector<GfxConstantBuffer*> buffers;
    buffers.reserve(cells.size());
    for (ConstantBufferCell* cell : cells) {
        buffers.push_back(cell ? cell->real : nullptr);
        delete cell;
    }
    m_RealDevice->DestroyConstantBuffers(int(buffers.size()), buffers.data());
}

void GfxDeviceWorker::UpdateConstantBuffers(std::span<const GfxDevice::ConstantBufferUpdate> updatesOfCells,
                                            Bytes data) {
    TempVector<GfxDevice::ConstantBufferUpdate> updates(updatesOfCells.begin(), updatesOfCells.end());
    for (GfxDevice::ConstantBufferUpdate& update : updates)
        if (update.buffer) update.buffer = reinterpret_cast<ConstantBufferCell*>(update.buffer)->real;
    m_RealDevice->UpdateConstantBuffers(updates, data.data(), int(data.size()));
}

void GfxDeviceWorker::BindProgramResources(TextureSlots textures, TextureSlots writableTextures,
                                           std::span<const int> samplers, BufferSlots buffers,
                                           BufferSlots writableBuffers) {
    m_RealDevice->BindProgramResources({textures, writableTextures, samplers, buffers, writableBuffers});
}
