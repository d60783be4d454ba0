#include "Runtime/MeshRenderers/DeformSkinnedMesh.h"
#include "Runtime/Core/Containers/DynamicArray.h"
#include "Runtime/GfxDevice/Skinning/SkinningJobInfo.h"
#include "Runtime/Math/VertexKernels.h"
#include "Runtime/Meshes/BlendShapeData.h"

static size_t GetByteSize(const SkinningJobInfo& job) { return size_t(job.sourceStride) * size_t(job.vertexCount); }

// ---- Blend shapes

static void ApplyFrame(const SkinningJobInfo& job, size_t frameIndex, float weight, uint8_t* vertices) {
    if (!(weight > kNegligibleBlendShapeWeight)) return;
    weight = std::min(weight, 1.f);
    const MeshBlendShape& frame = job.blendShapes->shapes[frameIndex];
    const bool movesNormals = job.skinNormals && frame.hasNormals;
    const bool movesTangents = movesNormals && job.skinTangents && frame.hasTangents;

    for (const BlendShapeVertex& delta :
         std::span(job.blendShapes->vertices).subspan(frame.firstVertex, frame.vertexCount)) {
        uint8_t* vertex = vertices + size_t(delta.index) * size_t(job.sourceStride);
        *reinterpret_cast<Vector3f*>(vertex) += delta.vertex * weight;
        if (movesNormals) *reinterpret_cast<Vector3f*>(vertex + job.normalOffset) += delta.normal * weight;
        if (movesTangents) *reinterpret_cast<Vector3f*>(vertex + job.tangentOffset) += delta.tangent * weight;
    }
}

static void ApplyChannel(const SkinningJobInfo& job, const MeshBlendShapeChannel& channel, float weight,
                         uint8_t* vertices) {
    if (!(weight > kNegligibleBlendShapeWeight) || !channel.frameCount) return;
    const auto& fullWeights = job.blendShapes->fullWeights;
    const size_t first = size_t(channel.frameIndex), last = first + size_t(channel.frameCount) - 1;
    if (first == last || weight < fullWeights[first])
        return ApplyFrame(job, first, weight / fullWeights[first], vertices);

    size_t upper = first + 1;
    while (upper < last && fullWeights[upper] < weight) ++upper;
    const float lowerWeight = fullWeights[upper - 1], upperWeight = fullWeights[upper];
    const float t = weight < upperWeight ? (weight - lowerWeight) / (upperWeight - lowerWeight) : 1;
    ApplyFrame(job, upper - 1, 1 - t, vertices);
    ApplyFrame(job, upper, t, vertices);
}

void ApplyBlendShapes(const SkinningJobInfo& job, void* destination) {
    memcpy(destination, job.sourceVertices, GetByteSize(job));
    for (int i = 0; i < job.blendShapeCount; ++i)
        ApplyChannel(job, job.blendShapes->channels[size_t(i)], job.blendShapeWeights[i],
                     static_cast<uint8_t*>(destination));
}

// ---- Bones

namespace {
/// The vertices of the skinning kernels. Tangents are skinned only together with normals.
struct PackedVertex {
    Vector3f position, normal;
    Vector4f tangent;
};
} // namespace

/// For streams with other layouts than the kernels': each vertex is packed, skinned and written back.
static void SkinVerticesGeneric(const SkinningJobInfo& job, VertexChannels channels, const uint8_t* source) {
    const size_t stride = size_t(job.sourceStride);
    const size_t influenceSize = job.bonesPerVertex == 1   ? sizeof(int32_t)
                                 : job.bonesPerVertex == 2 ? sizeof(BoneInfluence2)
                                                           : sizeof(BoneInfluence);
    const size_t headSize = (job.skinNormals ? 2 : 1) * sizeof(Vector3f); // a normal follows its position
    const size_t tangentSize = channels == VertexChannels::PositionNormalTangent ? sizeof(Vector4f) : 0;
    auto* influence = static_cast<const uint8_t*>(job.influences);
    auto* destination = static_cast<uint8_t*>(job.destinationVertices);

    for (int i = 0; i < job.vertexCount; ++i, source += stride, destination += stride, influence += influenceSize) {
        PackedVertex vertex;
        memcpy(static_cast<void*>(&vertex), source, headSize);
        memcpy(&vertex.tangent, source + job.tangentOffset, tangentSize);
        SkinVertices(channels, job.bonesPerVertex, job.skinMatrices, influence, &vertex, 1, &vertex);
        memcpy(destination, source, stride);
        memcpy(destination, &vertex, headSize);
        memcpy(destination + job.tangentOffset, &vertex.tangent, tangentSize);
    }
}

static void ApplyBones(const SkinningJobInfo& job, const void* source) {
    if (job.bonesPerVertex != 1 && job.bonesPerVertex != 2 && job.bonesPerVertex != 4) return;
    VertexChannels channels = VertexChannels::Position;
    size_t packedSize = sizeof(Vector3f);
    if (job.skinNormals) {
        channels = job.skinTangents ? VertexChannels::PositionNormalTangent : VertexChannels::PositionNormal;
        packedSize = job.skinTangents ? sizeof(PackedVertex) : offsetof(PackedVertex, tangent);
    }
    if (size_t(job.sourceStride) == packedSize)
        SkinVertices(channels, job.bonesPerVertex, job.skinMatrices, job.influences, source, size_t(job.vertexCount),
                     job.destinationVertices);
    else
        SkinVerticesGeneric(job, channels, static_cast<const uint8_t*>(source));
}

void* DeformSkinnedMesh(void* skinningJobInfo) {
    const SkinningJobInfo& job = *static_cast<const SkinningJobInfo*>(skinningJobInfo);
    if (!job.vertexCount || !job.destinationVertices) return nullptr;

    const void* source = job.sourceVertices;
    DynamicArray<uint8_t> morphed(MemLabel::TempAlloc);
    if (job.blendShapeCount) {
        morphed.Resize(GetByteSize(job));
        ApplyBlendShapes(job, morphed.data());
        source = morphed.data();
    }
    if (job.boneCount)
        ApplyBones(job, source);
    else
        memcpy(job.destinationVertices, source, GetByteSize(job));
    return nullptr;
}
