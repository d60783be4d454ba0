#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/Geometry/Batching.h"
#include "Runtime/GfxDevice/GfxThreadableDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/PluginEvents.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/GfxDevice/Skinning/SkinningPass.h"
#include "Runtime/GfxDevice/TextureIdMap.h"
#include <atomic>

BuiltinShaderParamValues::BuiltinShaderParamValues() {
    for (Matrix4x4f& matrix : matrices) std::fill(std::begin(matrix.m), std::end(matrix.m), 0.f);
    for (int i = 0; i < 8; ++i) vectors[BuiltinVector("ulmar_LightPosition0") + i].x = 1;
}

GfxDevice::GfxDevice()
    : m_StaticBatch(new StaticBatch),
      m_DynamicBatch(new DynamicBatch),
      m_SkinningPass(new SkinningPass) {
    ResetDynamicState();
}
GfxDevice::~GfxDevice() = default;

void GfxDevice::ResetDynamicState() {
    m_Stats.Clear();
    m_StatsSnapshot.Clear();
    m_InsideFrame = m_Recording = m_TracksSurfaceContents = false;
    m_InvertProjection = false;
    m_TargetDepthFormat = kDepthFormatNone;
    SetActiveRenderTextures({});
    std::fill(std::begin(m_BuiltinBindings), std::end(m_BuiltinBindings), &m_DefaultBuiltinBindings);
}

void GfxDevice::SetActiveRenderTextures(std::span<RenderTexture* const> textures) {
    textures = textures.first(std::min(textures.size(), std::size(m_ActiveRenderTextures))); // devices ignore the rest
    std::fill(std::begin(m_ActiveRenderTextures), std::end(m_ActiveRenderTextures), nullptr);
    std::copy(textures.begin(), textures.end(), m_ActiveRenderTextures);
    m_ActiveRenderTextureCount = int(textures.size());
}

// Built-in values

void GfxDevice::SetInvertProjectionMatrix(bool invert) {
    if (invert == m_InvertProjection) return;
    m_InvertProjection = invert;
    m_BuiltinParamValues.vectors[BuiltinVector("_ProjectionParams")].x = invert ? -1 : 1;
    Matrix4x4f& projection = m_BuiltinParamValues.Projection();
    projection.Get(1, 1) = -projection.Get(1, 1);
    projection.Get(1, 3) = -projection.Get(1, 3);
}
void GfxDevice::SetWorldMatrixAndType(const Matrix4x4f& matrix, int transformType) {
    SetWorldMatrix(matrix);
    SetNormalizationBackface(NormalizationMode(transformType & kNormalizationMask),
                             transformType & kOddNegativeScaleTransform);
}
void GfxDevice::SetInverseScale(float scale) { m_BuiltinParamValues.scale = {0, 0, 0, scale}; }
void GfxDevice::SetMaterialProperties(const MaterialPropertyBlock& block) {
    m_MaterialProperties.assign(block.properties.begin(), block.properties.end());
    m_MaterialPropertyValues.assign(block.values.begin(), block.values.end());
}

// Only the threaded client records.

static void ReportNoRecording() { ReportError("GfxDevice does not support recording"); }

void GfxDevice::RecordSetBlendState(const DeviceBlendState*, const FloatPropertyRef&, const ShadeWork::PropertySheet*) {
    ReportNoRecording();
}
void GfxDevice::RecordSetMaterial(const VectorPropertyRef&, const VectorPropertyRef&, const VectorPropertyRef&,
                                  const VectorPropertyRef&, const FloatPropertyRef&, const ShadeWork::PropertySheet*) {
    ReportNoRecording();
}
void GfxDevice::RecordSetColor(const VectorPropertyRef&, const ShadeWork::PropertySheet*) { ReportNoRecording(); }
void GfxDevice::RecordEnableFog(FogMode, const FloatPropertyRef&, const FloatPropertyRef&, const FloatPropertyRef&,
                                const VectorPropertyRef&, const ShadeWork::PropertySheet*) {
    ReportNoRecording();
}

void GfxThreadableDevice::SetShadersMainThread(CompiledPassProgram* const[kShaderStageCount],
                                               const ShadeWork::PropertySheet*) {
    ReportError("Don't call SetShadersMainThread on threadable device! Use GraphicsHelper instead");
}

void GfxThreadableDevice::DestroySubProgram(CompiledPassProgram* program) {
    if (program)
        DestroyGpuProgram(std::exchange(program->gpuProgram, nullptr)); // or ~CompiledPassProgram asks the client
    delete program;
}

// Programs and textures

GpuProgram* GfxDevice::CreateGpuProgram(const std::string& source, CreateGpuProgramOutput& output) {
    return CreateGpuProgramFromSource(source, output);
}
void GfxDevice::DestroyGpuProgram(GpuProgram* program) { delete program; }

TextureID GfxDevice::CreateTextureID() {
    static std::atomic<uint32_t> s_Last; // 32 bits, as property blocks store an ID in the bits of a float
    return TextureID(++s_Last);
}
int GfxDevice::CreateResourceID() {
    static std::atomic<int> s_Last;
    return ++s_Last;
}
void GfxDevice::UpdateExternalTexture(TextureID texture, NativeTexture native) { SetNativeTexture(texture, native); }
uint32_t GfxDevice::GetNativeTextureID(TextureID texture) { return uint32_t(FindNativeTexture(texture)); }

void GfxDevice::SetRenderTargetsWithFlags(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth,
                                          int mipLevel, int cubeFace, uint32_t) {
    SetRenderTargets(count, colors, depth, mipLevel, cubeFace);
}
bool GfxDevice::IsRenderTargetSizeSupported(int width, int height) {
    return width <= gGraphicsCaps.maxRenderTextureSize && height <= gGraphicsCaps.maxRenderTextureSize;
}

// Geometry

void GfxDevice::RecreateAllVBOs() {
    m_VBOs.ForEach([](VBO& buffer) { buffer.Recreate(); });
}
void GfxDevice::MarkAllVBOsLost() {
    m_VBOs.ForEach([](VBO& buffer) { buffer.MarkBuffersLost(); });
}

void GfxDevice::BeginSkinning(int jobCount) { m_SkinningPass->Begin(jobCount); }
bool GfxDevice::SkinMesh(const SkinningJobInfo& job, VBO* target) { return m_SkinningPass->Add(job, target); }
void GfxDevice::EndSkinning() { m_SkinningPass->End(); }

static const uint16_t* GetIndicesAt(const IndexBufferData& data, uint32_t firstIndexByte) {
    return data.indices + firstIndexByte / sizeof(uint16_t);
}

void GfxDevice::BeginStaticBatching(const VertexChannelBindings& channels, PrimitiveTopology topology) {
    m_StaticBatch->Begin(channels, topology);
}
void GfxDevice::StaticBatchMesh(uint32_t firstVertex, uint32_t vertexCount, const IndexBufferData& indices,
                                uint32_t firstIndexByte, uint32_t indexCount) {
    m_StaticBatch->Add(firstVertex, vertexCount, GetIndicesAt(indices, firstIndexByte), indexCount);
}
void GfxDevice::EndStaticBatching(VBO& buffer, const Matrix4x4f& matrix, int transformType, int) {
    m_StaticBatch->Draw(*this, buffer, matrix, transformType);
}

bool GfxDevice::BeginDynamicBatching(const VertexChannelBindings& channels, uint32_t channelMask, uint32_t maxVertices,
                                     uint32_t maxIndices, PrimitiveTopology topology) {
    return m_DynamicBatch->Begin(*this, channels, channelMask, maxVertices, maxIndices, topology);
}
void GfxDevice::DynamicBatchMesh(const Matrix4x4f& matrix, const VertexBufferData& vertices, uint32_t firstVertex,
                                 uint32_t vertexCount, const IndexBufferData& indices, uint32_t firstIndexByte,
                                 uint32_t indexCount) {
    m_DynamicBatch->Add(matrix, vertices, firstVertex, vertexCount, GetIndicesAt(indices, firstIndexByte), indexCount);
}
void GfxDevice::EndDynamicBatching(int transformType) { m_DynamicBatch->Draw(*this, transformType); }
void GfxDevice::DynamicBatchSprite(const Matrix4x4f& matrix, const SpriteVertex* vertices, uint32_t vertexCount,
                                   const uint16_t* indices, uint32_t indexCount, ColorRGBA32 color) {
    m_DynamicBatch->AddSprite(matrix, vertices, vertexCount, indices, indexCount, color);
}
void GfxDevice::AddBatchingStats(int batchedTriangles, int batchedVertices, int batchedCalls) {
    m_Stats.AddBatch(batchedTriangles, batchedVertices, batchedCalls);
}

// Frames

void GfxDevice::PresentFrameWithParams(const PresentParameters*) { PresentFrame(); }
void GfxDevice::IssuePluginEvent(int eventID) { ::IssuePluginEvent(eventID); }

const GfxDeviceStats& GfxDevice::GetFrameStats() {
    m_StatsSnapshot.CopyCounters(m_Stats);
    m_StatsSnapshot.CopyTimes(m_Stats);
    return m_StatsSnapshot;
}
const GfxDeviceStats& GfxDevice::RestoreFrameStats() {
    m_Stats.CopyCounters(m_StatsSnapshot);
    m_Stats.CopyTimes(m_StatsSnapshot);
    return m_Stats;
}
