// Vertex buffers, batching and skinning.
#include "Runtime/GfxDevice/Skinning/GPUSkinningInfo.h"
#include "Runtime/GfxDevice/threaded/GfxDeviceClient.h"
#include "Runtime/GfxDevice/threaded/ThreadedVBO.h"

static VBOCell* GetCell(VBO* buffer) { return buffer ? static_cast<ThreadedVBO*>(buffer)->GetHandleCell() : nullptr; }

VBO* GfxDeviceClient::CreateVBO() {
    auto* buffer = new ThreadedVBO(*this);
    RegisterVBO(buffer);
    return buffer;
}

DynamicVBO& GfxDeviceClient::GetDynamicVBO() {
    return IsThreaded() || m_Recording ? m_DynamicVBO : m_RealDevice->GetDynamicVBO();
}

void GfxDeviceClient::ImmediateEnd() {
    BeforeDrawCall(true);
    Send<GfxCommand::ImmediateEnd>();
}

// Batches are built by the worker, which reads the meshes' own memory. A display list must not refer to that, as it may
// outlive the meshes: while recording, the batch is built here, and only its draw call is recorded.

void GfxDeviceClient::BeginStaticBatching(const VertexChannelBindings& channels, PrimitiveTopology topology) {
    if (m_Recording) return GfxDevice::BeginStaticBatching(channels, topology);
    Send<GfxCommand::BeginStaticBatching>(channels, topology);
}

void GfxDeviceClient::StaticBatchMesh(uint32_t firstVertex, uint32_t vertexCount, const IndexBufferData& indices,
                                      uint32_t firstIndexByte, uint32_t indexCount) {
    if (m_Recording) return GfxDevice::StaticBatchMesh(firstVertex, vertexCount, indices, firstIndexByte, indexCount);
    Send<GfxCommand::StaticBatchMesh>(firstVertex, vertexCount, indices, firstIndexByte, indexCount);
}

void GfxDeviceClient::EndStaticBatching(VBO& buffer, const Matrix4x4f& matrix, int transformType, int reserved) {
    if (m_Recording) return GfxDevice::EndStaticBatching(buffer, matrix, transformType, reserved);
    BeforeDrawCall(false);
    NoteWorldMatrix(matrix);
    Send<GfxCommand::EndStaticBatching>(GetCell(&buffer), matrix, transformType, reserved);
}

bool GfxDeviceClient::BeginDynamicBatching(const VertexChannelBindings& channels, uint32_t channelMask,
                                           uint32_t maxVertices, uint32_t maxIndices, PrimitiveTopology topology) {
    if (m_Recording) return GfxDevice::BeginDynamicBatching(channels, channelMask, maxVertices, maxIndices, topology);
    Send<GfxCommand::BeginDynamicBatching>(channels, channelMask, maxVertices, maxIndices, topology);
    return true;
}

void GfxDeviceClient::DynamicBatchMesh(const Matrix4x4f& matrix, const VertexBufferData& vertices, uint32_t firstVertex,
                                       uint32_t vertexCount, const IndexBufferData& indices, uint32_t firstIndexByte,
                                       uint32_t indexCount) {
    if (m_Recording)
        return GfxDevice::DynamicBatchMesh(matrix, vertices, firstVertex, vertexCount, indices, firstIndexByte,
                                           indexCount);
    Send<GfxCommand::DynamicBatchMesh>(matrix, vertices, firstVertex, vertexCount, indices, firstIndexByte, indexCount);
}

void GfxDeviceClient::DynamicBatchSprite(const Matrix4x4f& matrix, const SpriteVertex* vertices, uint32_t vertexCount,
                                         const uint16_t* indices, uint32_t indexCount, ColorRGBA32 color) {
    if (m_Recording) return GfxDevice::DynamicBatchSprite(matrix, vertices, vertexCount, indices, indexCount, color);
    Send<GfxCommand::DynamicBatchSprite>(matrix, vertices, vertexCount, indices, indexCount, color);
}

void GfxDeviceClient::EndDynamicBatching(int transformType) {
    if (m_Recording) return GfxDevice::EndDynamicBatching(transformType);
    BeforeDrawCall(false);
    NoteWorldMatrix({});
    Send<GfxCommand::EndDynamicBatching>(transformType);
}

// The worker skins meshes into vertex buffers. Those without one are skinned for code on this thread, which starts and
// awaits their jobs itself.

void GfxDeviceClient::BeginSkinning(int jobCount) {
    GfxDevice::BeginSkinning(jobCount);
    Send<GfxCommand::BeginSkinning>(jobCount);
}

bool GfxDeviceClient::SkinMesh(const SkinningJobInfo& job, VBO* target) {
    if (!target) return GfxDevice::SkinMesh(job, nullptr);
    Send<GfxCommand::SkinMesh>(job, GetCell(target));
    return true;
}

void GfxDeviceClient::EndSkinning() {
    Send<GfxCommand::EndSkinning>();
    GfxDevice::EndSkinning();
}

// Skinning on the GPU

namespace {
/// Keeps a copy of the layout to answer from, and sends each change to the worker.
class ClientGPUSkinningInfo final : public GPUSkinningInfo {
public:
    ClientGPUSkinningInfo(GfxDeviceClient& client, GPUSkinningInfo* workers) : real(workers), m_Client(client) {}

    uint32_t GetVertexCount() const override { return m_Layout.vertexCount; }
    uint32_t GetChannelMask() const override { return m_Layout.channelMask; }
    int GetStride() const override { return m_Layout.stride; }
    VBO* GetDestVBO() const override { return m_Destination; }
    uint32_t GetBonesPerVertex() const override { return m_Layout.bonesPerVertex; }

    void SetVertexCount(uint32_t count) override { Set(m_Layout.vertexCount, count); }
    void SetChannelMask(uint32_t channelMask) override { Set(m_Layout.channelMask, channelMask); }
    void SetStride(int stride) override { Set(m_Layout.stride, stride); }
    void SetDestVBO(VBO* destination) override { Set(m_Layout.destination, GetCell(m_Destination = destination)); }
    void SetBonesPerVertex(uint32_t bones) override { Set(m_Layout.bonesPerVertex, bones); }

    // Unused: the client's UpdateSkinSourceData, UpdateSkinBonePoses and SkinOnGPU call the worker's object.
    void UpdateSourceData(const void*, const void*, bool) override {}
    void UpdateSourceBones(int, const Matrix4x4f[]) override {}
    void SkinMesh(bool) override {}

    GPUSkinningInfo* const real;

private:
    template <class T> void Set(T& field, T value) {
        field = value;
        m_Client.GetCommands().Send<GfxCommand::SetSkinLayout>(real, m_Layout);
    }

    GfxDeviceClient& m_Client;
    GfxDeviceWorker::SkinLayout m_Layout;
    VBO* m_Destination = nullptr;
};

GPUSkinningInfo* GetReal(GPUSkinningInfo* info) { return static_cast<ClientGPUSkinningInfo*>(info)->real; }
} // namespace

GPUSkinningInfo* GfxDeviceClient::CreateGPUSkinningInfo() {
    GPUSkinningInfo* real = Send<GfxCommand::CreateGPUSkinningInfo>();
    return real ? new ClientGPUSkinningInfo(*this, real) : nullptr;
}

void GfxDeviceClient::DeleteGPUSkinningInfo(GPUSkinningInfo* info) {
    if (info) Send<GfxCommand::DeleteGPUSkinningInfo>(GetReal(info));
    delete info;
}

void GfxDeviceClient::SkinOnGPU(GPUSkinningInfo* info, bool lastThisFrame) {
    Send<GfxCommand::SkinOnGPU>(GetReal(info), lastThisFrame);
}

void GfxDeviceClient::UpdateSkinSourceData(GPUSkinningInfo* info, const void* vertices, const void* boneInfluences,
                                           bool dirty) {
    Send<GfxCommand::UpdateSkinSourceData>(GetReal(info), vertices, boneInfluences, dirty);
}

void GfxDeviceClient::UpdateSkinBonePoses(GPUSkinningInfo* info, int boneCount, const Matrix4x4f poses[]) {
    const std::span bytes(reinterpret_cast<const uint8_t*>(poses), sizeof(Matrix4x4f) * size_t(boneCount));
    Send<GfxCommand::UpdateSkinBonePoses>(GetReal(info), bytes);
}
