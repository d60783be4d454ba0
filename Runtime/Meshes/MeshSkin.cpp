#include "Runtime/Core/Report.h"
#include "Runtime/Meshes/Mesh.h"
#include <climits>

void Mesh::ClearSkinCaches() {
    m_MaxBoneIndex = kNotComputed;
    m_CachedSkin1.clear();
    m_CachedSkin2.clear();
    m_CachedBonesAABB.clear();
}

bool Mesh::SetBoneWeights(std::span<const BoneInfluence> influences) {
    if (!influences.empty() && influences.size() != GetVertexCount()) {
        ReportError("Mesh.boneWeights is out of bounds. The supplied array needs to be the same size as the "
                    "Mesh.vertices array.");
        return false;
    }
    WaitOnRenderThreadUse();
    ClearSkinCaches();
    m_Skin.assign(influences.begin(), influences.end());
    ConvertVertices(GetChannelFormats());
    SetChannelsDirty(0, false);
    return true;
}

void Mesh::SetBindposes(std::span<const Matrix4x4f> poses) {
    m_BindPose.assign(poses.begin(), poses.end());
    m_CachedBonesAABB.clear();
}

void Mesh::SetBoneNameHashes(std::span<const uint32_t> hashes, uint32_t rootHash) {
    m_BoneNameHashes.assign(hashes.begin(), hashes.end());
    m_RootBoneNameHash = rootHash;
}

bool Mesh::SetBlendShapeData(BlendShapeData shapes) {
    if (!shapes.IsValidFor(GetVertexCount())) {
        ReportErrorAbout(GetInstanceID(), "The blend shapes don't fit mesh '%s': set its vertices first", GetName());
        return false;
    }
    WaitOnRenderThreadUse();
    m_Shapes = std::move(shapes);
    m_CachedBonesAABB.clear();
    ConvertVertices(GetChannelFormats());
    SetChannelsDirty(0, false);
    return true;
}

int Mesh::GetMaxBoneIndex() {
    if (m_MaxBoneIndex == kNotComputed) {
        uint32_t largest = 0;
        for (const BoneInfluence& influence : m_Skin)
            for (int32_t bone : influence.boneIndex) largest = std::max(largest, uint32_t(bone));
        m_MaxBoneIndex = int(std::min<uint32_t>(largest, INT_MAX));
    }
    return m_MaxBoneIndex;
}

static BoneInfluence2 KeepTwoBones(const BoneInfluence& influence) {
    const auto& [weight, bone] = influence;
    if (const float sum = weight[0] + weight[1]; sum != 0)
        return {{weight[0] / sum, weight[1] / sum}, {bone[0], bone[1]}};
    // The weights of a limb with four bones may each have the place of their bone.
    if (const float sum = weight[2] + weight[3]; sum != 0)
        return {{weight[2] / sum, weight[3] / sum}, {bone[2], bone[3]}};
    return {{1, 0}, {bone[0], bone[1]}};
}

const void* Mesh::GetBoneWeights(int bonesPerVertex) {
    auto derive = [&](auto& cache, auto convert) -> const void* {
        if (cache.empty()) {
            cache.resize(m_Skin.size());
            std::transform(m_Skin.begin(), m_Skin.end(), cache.begin(), convert);
        }
        return cache.data();
    };
    if (!HasSkin()) return nullptr;
    switch (bonesPerVertex) {
    case 1: return derive(m_CachedSkin1, [](const BoneInfluence& influence) { return influence.boneIndex[0]; });
    case 2: return derive(m_CachedSkin2, KeepTwoBones);
    case 4: return m_Skin.data();
    default: return nullptr;
    }
}

std::span<const MinMaxAABB> Mesh::GetCachedBonesBounds() {
    if (m_CachedBonesAABB.size() == m_BindPose.size()) return m_CachedBonesAABB;
    m_CachedBonesAABB.assign(m_BindPose.size(), {});
    const auto positions = GetPositions();
    if (!positions || !HasSkin()) return m_CachedBonesAABB;

    // The box of all positions that blend shapes can give each vertex.
    TempVector<MinMaxAABB> reach(m_Skin.size());
    for (size_t i = 0; i < reach.size(); ++i) reach[i] = {positions[i], positions[i]};
    for (const BlendShapeVertex& delta : m_Shapes.vertices)
        reach[delta.index].Encapsulate(positions[delta.index] + delta.vertex);

    for (size_t i = 0; i < reach.size(); ++i)
        for (int slot = 0; slot < 4; ++slot) {
            const size_t bone = size_t(m_Skin[i].boneIndex[slot]);
            if (!(m_Skin[i].weight[slot] > 0) || bone >= m_BindPose.size()) continue;
            m_CachedBonesAABB[bone].Encapsulate(m_BindPose[bone].TransformPoint(reach[i].min));
            m_CachedBonesAABB[bone].Encapsulate(m_BindPose[bone].TransformPoint(reach[i].max));
        }
    return m_CachedBonesAABB;
}
