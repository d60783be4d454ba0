#include "Runtime/GfxDevice/Skinning/SkinningPass.h"
#include "Runtime/GfxDevice/Geometry/VBO.h"
#include <cassert>

void SkinningJobInfo::AllocateBuffer() {
    size_t matrixBytes = sizeof(Matrix4x4f) * boneCount, weightBytes = sizeof(float) * blendShapeCount;
    buffer = matrixBytes + weightBytes ? LabeledMalloc(matrixBytes + weightBytes, 64, MemLabel::Skinning) : nullptr;
    skinMatrices = boneCount ? static_cast<Matrix4x4f*>(buffer) : nullptr;
    blendShapeWeights = blendShapeCount ? reinterpret_cast<float*>(static_cast<char*>(buffer) + matrixBytes) : nullptr;
}
void SkinningJobInfo::ReleaseBuffer() {
    LabeledFree(buffer, MemLabel::Skinning);
    buffer = nullptr;
    skinMatrices = nullptr;
    blendShapeWeights = nullptr;
}

void SkinningPass::Begin(int jobCount) {
    assert(m_Jobs.empty() && "each pass must end before the next");
    m_Jobs.reserve(size_t(jobCount));
    m_Batch = JobBatch(jobCount);
}

bool SkinningPass::Add(const SkinningJobInfo& info, VBO* target) {
    Job job = {info, target};
    if (target) {
        MappedVertexStream stream;
        if (!target->MapVertexStream(stream, 0)) {
            job.info.ReleaseBuffer();
            return false;
        }
        job.info.destinationVertices = stream.data;
    }
    if (m_Jobs.size() < m_Jobs.capacity()) {
        m_Jobs.push_back(job);
        m_Batch.Run(info.deform, &m_Jobs.back().info);
    } else { // more jobs than Begin has announced
        job.info.deform(&job.info);
        job.Finish();
    }
    return true;
}

void SkinningPass::End() {
    m_Batch.Wait();
    for (Job& job : m_Jobs) job.Finish();
    m_Jobs.clear();
}

void SkinningPass::Job::Finish() {
    if (target) target->UnmapVertexStream(0);
    info.ReleaseBuffer();
}
