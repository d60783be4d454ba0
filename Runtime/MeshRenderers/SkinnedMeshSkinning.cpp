// Turns skinned mesh renderers into skinning jobs for the graphics device.
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Skinning/GPUSkinningInfo.h"
#include "Runtime/GfxDevice/Skinning/SkinningJobInfo.h"
#include "Runtime/Math/MatrixArrays.h"
#include "Runtime/MeshRenderers/DeformSkinnedMesh.h"
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Modules/IAnimation.h"
#include "Runtime/Modules/IPhysics.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Threads/JobBatch.h"

// ---- All renderers of a frame

static void RunBoneJobs(std::span<SkinMatricesJobData> boneJobs) {
    const JobFunction function = boneJobs.empty() ? nullptr : GetIAnimation()->GetSkinMatricesJob();
    if (!function) return;
    JobBatch jobs(int(boneJobs.size()));
    for (SkinMatricesJobData& boneJob : boneJobs) jobs.Run(function, &boneJob);
}

void SkinnedMeshRenderer::UpdateAllSkinnedMeshes(Stage stage, Renderers* skinned) {
    struct Work {
        SkinnedMeshRenderer* renderer;
        SkinningJobInfo job;
    };
    if (skinned) skinned->clear();
    const bool forCloth = stage == Stage::BeforeCloth;
    const Target target = forCloth ? Target::Cloth : Target::AnyBuffer;
    auto belongs = [&](SkinnedMeshRenderer& renderer) { return (renderer.m_Cloth != nullptr) == forCloth; };
    size_t count = 0;
    GetVisibleSkinnedMeshList().ForEach([&](SkinnedMeshRenderer& renderer) {
        if (!belongs(renderer)) return;
        ++count;
        // Done for all before any job is prepared: it may reallocate vertices that jobs of other renderers point to.
        if (Mesh* mesh = renderer.m_CachedMesh) mesh->AddColorChannelIfRequested(renderer.m_MeshChannelMask);
    });
    if (!count) return;

    TempVector<Work> work;
    TempVector<SkinMatricesJobData> boneJobs;
    work.reserve(count);
    boneJobs.reserve(count);
    const SkinnedMeshRenderer* lastOnGPU = nullptr;
    GetVisibleSkinnedMeshList().ForEach([&](SkinnedMeshRenderer& renderer) {
        SkinningJobInfo job;
        SkinMatricesJobData boneJob;
        if (!belongs(renderer) || !renderer.PrepareSkinning(renderer.m_MeshChannelMask, target, job, &boneJob)) return;
        work.push_back({&renderer, job});
        if (boneJob.pose) boneJobs.push_back(boneJob);
        if (job.useGPU) lastOnGPU = &renderer;
    });
    if (work.empty()) return;
    RunBoneJobs(boneJobs);

    GfxDevice& device = GetGfxDevice();
    const uint32_t fence = device.GetNextCPUFence();
    device.BeginSkinning(int(work.size()));
    for (auto& [renderer, job] : work) renderer->SubmitSkinJob(job, renderer == lastOnGPU, fence, target);
    device.EndSkinning();
    device.InsertCPUFence();

    for (auto& [renderer, job] : work) {
        if (forCloth) renderer->PassVerticesToCloth(job);
        if (skinned) skinned->push_back(renderer);
    }
}

bool SkinnedMeshRenderer::SkinNow(uint32_t channelMask) {
    SkinningJobInfo job;
    if (!PrepareSkinning(channelMask, Target::CPUBuffer, job, nullptr)) return false;
    GfxDevice& device = GetGfxDevice();
    const uint32_t fence = device.GetNextCPUFence();
    device.BeginSkinning(1);
    SubmitSkinJob(job, false, fence, Target::CPUBuffer);
    device.EndSkinning();
    device.InsertCPUFence();
    return m_SkinBuffer && m_CachedMesh;
}

// ---- One renderer's job

static void DescribeVertices(const VertexData& vertices, SkinningJobInfo& job) {
    const VertexLayout& layout = vertices.GetLayout();
    const StreamInfo& stream = layout.streams[0];
    job.vertexCount = int(layout.vertexCount);
    job.sourceVertices = vertices.GetData() + stream.offset;
    job.sourceStride = job.destinationStride = stream.stride;
    job.skinNormals = stream.channelMask & kNormalChannel;
    job.skinTangents = stream.channelMask & kTangentChannel;
    job.normalOffset = layout.channels[kShaderChannelNormal].offset;
    job.tangentOffset = layout.channels[kShaderChannelTangent].offset;
    if (stream.channelMask & ~kDeformedChannels)
        ReportError("Skinned mesh stream should contain only positions, normals and tangents. channelMask was %x",
                    stream.channelMask);
}

bool SkinnedMeshRenderer::PrepareSkinning(uint32_t channelMask, Target target, SkinningJobInfo& job,
                                          SkinMatricesJobData* boneJob) {
    m_ForceSkin = false;
    if (!ChooseDeformation(target, job)) return false;
    if (!PrepareVertices(channelMask, job.useGPU)) return false;
    if (!FillSkinJob(target, job, boneJob)) return false;
    if (job.useGPU) PrepareGPUSkinning(job);
    return true;
}

/// Decides which bones and blend shapes deform the mesh, and whether the GPU does it. Returns false if nothing does.
bool SkinnedMeshRenderer::ChooseDeformation(Target target, SkinningJobInfo& job) {
    if (!m_CachedMesh || !m_CachedMesh->GetSubMeshCount() || !m_CachedMesh->GetPositions()) return false;
    Mesh& mesh = *m_CachedMesh;
    const int bindPoseCount = int(mesh.GetBindposes().size());
    if (bindPoseCount && mesh.GetMaxBoneIndex() >= bindPoseCount) {
        ReportErrorAbout(GetInstanceID(), "Bone influences do not match bones.");
        return false;
    }

    job.deform = DeformSkinnedMesh;
    job.blendShapes = &mesh.GetBlendShapeData();
    job.blendShapeCount = CountActiveBlendShapes();
    if (bindPoseCount && mesh.HasSkin()) {
        job.boneCount = bindPoseCount;
        job.bonesPerVertex = GetBonesPerVertex();
        job.influences = mesh.GetBoneWeights(job.bonesPerVertex);
    } else if (!mesh.GetBlendShapeCount()) {
        return false;
    }
    job.useGPU = target == Target::AnyBuffer && m_GPUSkinning && job.influences && !job.blendShapeCount &&
                 GetPlayerSettings().gpuSkinning;
    return true;
}

/// Brings the mesh's channels and the skin buffer up to date.
bool SkinnedMeshRenderer::PrepareVertices(uint32_t channelMask, bool forGPU) {
    m_CachedMesh->AddColorChannelIfRequested(channelMask); // another renderer of the mesh may have added one too
    const uint32_t channels = m_CachedMesh->GetAvailableChannels();
    if (std::exchange(m_MeshChannelMask, channels) != channels) m_MeshChanged = true;
    return PrepareSkinBuffer(forGPU);
}

/// Fills in the matrices, the blend-shape weights and the vertices.
bool SkinnedMeshRenderer::FillSkinJob(Target target, SkinningJobInfo& job, SkinMatricesJobData* boneJob) {
    job.AllocateBuffer();
    if (job.boneCount && !ComputeSkinMatrices(target, job, boneJob)) {
        job.ReleaseBuffer();
        return false;
    }
    std::copy_n(m_BlendShapeWeights.begin(), job.blendShapeCount, job.blendShapeWeights);
    DescribeVertices(m_CachedMesh->GetVertexData(), job);
    if (target == Target::Cloth) {
        m_ClothVertices.resize(size_t(job.sourceStride) * size_t(job.vertexCount));
        job.destinationVertices = m_ClothVertices.data();
    }
    return true;
}

/// Each matrix moves a vertex from the bind pose to its bone's current pose, in the root bone's space. If `boneJob` is
/// given and the bones are an animator's that has a pose, the matrices are left to that job.
bool SkinnedMeshRenderer::ComputeSkinMatrices(Target target, SkinningJobInfo& job, SkinMatricesJobData* boneJob) {
    const Matrix4x4f* bindPoses = m_CachedMesh->GetBindposes().data();
    const Transform& root = GetActualRootBone();
    Matrix4x4f worldToRoot;
    if (target == Target::Cloth) // cloth keeps the world's axes, in which gravity and wind are given
        worldToRoot.SetTranslate(-root.GetPosition());
    else
        worldToRoot = root.GetInverseWorldRotationTranslationMatrix();

    if (boneJob && m_Bones.empty()) {
        if (!m_AnimatorBones.BindToAnimator(*GetGameObject(), *m_CachedMesh)) return false;
        if (m_AnimatorBones.FillPose(*boneJob)) {
            boneJob->baseMatrix = worldToRoot * boneJob->baseMatrix;
            boneJob->bindPoses = bindPoses;
            boneJob->output = job.skinMatrices;
            return true;
        }
    }
    const size_t count = size_t(job.boneCount);
    if (!GetBoneWorldMatrices({job.skinMatrices, count})) return false;
    MultiplyMatrixArrayWithBase(worldToRoot, job.skinMatrices, bindPoses, job.skinMatrices, count);
    return true;
}

/// Sends the device the mesh, unless it has it already.
void SkinnedMeshRenderer::PrepareGPUSkinning(SkinningJobInfo& job) {
    GPUSkinningInfo& gpu = *m_GPUSkinning;
    job.gpuSkinningInfo = &gpu;
    if (gpu.GetDestVBO() && gpu.GetBonesPerVertex() == uint32_t(job.bonesPerVertex)) return;
    gpu.SetVertexCount(uint32_t(job.vertexCount));
    gpu.SetChannelMask(m_CachedMesh->GetVertexData().GetLayout().streams[0].channelMask);
    gpu.SetStride(job.sourceStride);
    gpu.SetDestVBO(m_SkinBuffer);
    gpu.SetBonesPerVertex(uint32_t(job.bonesPerVertex));
    GetGfxDevice().UpdateSkinSourceData(&gpu, job.sourceVertices, job.influences, true);
}

void SkinnedMeshRenderer::SubmitSkinJob(SkinningJobInfo& job, bool isLastOnGPU, uint32_t fence, Target target) {
    GfxDevice& device = GetGfxDevice();
    const bool isGone = !m_SkinBuffer || !m_CachedMesh; // a script that receives an error report may destroy anything
    const bool hasInvalidQuality = job.boneCount && !job.influences; // mapping would discard what the buffer holds
    if (isGone || hasInvalidQuality) return job.ReleaseBuffer();

    if (job.useGPU) {
        device.UpdateSkinBonePoses(job.gpuSkinningInfo, job.boneCount, job.skinMatrices);
        job.ReleaseBuffer();
        device.SkinOnGPU(job.gpuSkinningInfo, isLastOnGPU);
        device.GetLiveStats().AddDrawCall(job.vertexCount, job.vertexCount);
    } else {
        m_CachedMesh->SetCurrentCPUFence(fence);
        device.SkinMesh(job, target == Target::Cloth ? nullptr : m_SkinBuffer);
    }
}

// ---- Its vertex buffer

/// The buffer holds the whole mesh. Its first stream is rewritten in each frame, unless the GPU skins.
bool SkinnedMeshRenderer::PrepareSkinBuffer(bool forGPU) {
    const StreamMode mode = forGPU ? kStreamStatic : kStreamDynamicEachFrame;
    if (m_SkinBuffer && m_SkinBuffer->GetVertexStreamMode(0) != mode) DeleteSkinBuffer();
    if (m_SkinBuffer && !m_MeshChanged && !m_SkinBuffer->IsVertexBufferLost()) return true;

    if (!m_SkinBuffer) {
        m_SkinBuffer = GetGfxDevice().CreateVBO();
        m_SkinBuffer->SetVertexStreamMode(0, mode);
        m_SkinBuffer->SetIndicesDynamic(false);
    }
    if (!forGPU) m_SkinBuffer->SetOwnerData(!m_Cloth);
    if (m_GPUSkinning) m_GPUSkinning->SetDestVBO(nullptr); // so that PrepareGPUSkinning sends the mesh again
    m_MeshChanged = !m_CachedMesh->UploadToVertexBuffer(m_MeshChannelMask, *m_SkinBuffer);
    return !m_MeshChanged;
}

void SkinnedMeshRenderer::DeleteSkinBuffer() {
    if (!m_SkinBuffer) return;
    if (m_GPUSkinning) m_GPUSkinning->SetDestVBO(nullptr);
    GetGfxDevice().DeleteVBO(std::exchange(m_SkinBuffer, nullptr));
}

// ---- Cloth

void SkinnedMeshRenderer::PassVerticesToCloth(const SkinningJobInfo& job) {
    if (!m_Cloth || !GetIPhysics()) return;
    uint8_t* vertices = m_ClothVertices.data();
    GetIPhysics()->SetSkinnedClothBuffers(*m_Cloth, vertices, job.skinNormals ? vertices + job.normalOffset : nullptr,
                                          job.skinTangents ? vertices + job.tangentOffset : nullptr,
                                          size_t(job.destinationStride));
}

void SkinnedMeshRenderer::UploadCPUSkinnedVertices(std::span<SkinnedMeshRenderer* const> skinned) {
    for (SkinnedMeshRenderer* renderer : skinned) {
        const std::span<const uint8_t> vertices = renderer->m_ClothVertices;
        VBO* buffer = renderer->m_SkinBuffer;
        MappedVertexStream stream;
        if (vertices.empty() || !buffer || !buffer->MapVertexStream(stream, 0)) continue;
        memcpy(stream.data, vertices.data(), std::min(vertices.size(), size_t(stream.stride * stream.vertexCount)));
        buffer->UnmapVertexStream(0);
    }
}
