#include "Runtime/Meshes/Compression/CompressedMesh.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Meshes/Compression/BitStream.h"
#include "Runtime/Meshes/Mesh.h"

namespace {
constexpr uint32_t kFullWeight = 31;
constexpr size_t kFloatsPerMatrix = 16;

struct BitSizes {
    int position = 0, uv = 0, direction = 0;
};
BitSizes GetBitSizes(MeshCompression level) {
    switch (level) {
    case MeshCompression::Low: return {20, 16, 8};
    case MeshCompression::Medium: return {16, 10, 8};
    case MeshCompression::High: return {10, 8, 6};
    default: return {};
    }
}

// ---- Compressing

void AppendChannel(const VertexData& data, ShaderChannel channel, TempVector<float>& floats) {
    if (!data.HasChannel(channel)) return;
    const size_t end = floats.size();
    floats.resize(end + size_t(data.GetVertexCount()) * kDefaultChannelFormats[channel].dimension);
    data.ReadChannel(channel, floats.data() + end);
}

void PackUvSets(const VertexData& data, int bits, PackedFloatVector& packed) {
    if (!data.HasChannel(kShaderChannelTexCoord0)) {
        if (data.HasChannel(kShaderChannelTexCoord1))
            ReportError("Mesh compression doesn't work on Meshes wich only have a UV1 channel but no UV0 channel. UVs "
                        "will be dropped.");
        return;
    }
    TempVector<float> uv;
    AppendChannel(data, kShaderChannelTexCoord0, uv);
    AppendChannel(data, kShaderChannelTexCoord1, uv);
    packed.PackFloats(uv, bits, true);
}

/// Normals and tangents: x and y, and the signs of the components after them.
void PackDirections(const VertexData& data, ShaderChannel channel, int bits, PackedFloatVector& packedPairs,
                    PackedIntVector& packedSigns) {
    if (!data.HasChannel(channel)) return;
    const size_t dimension = kDefaultChannelFormats[channel].dimension;
    TempVector<float> components, pairs;
    TempVector<uint32_t> signs;
    AppendChannel(data, channel, components);
    for (size_t i = 0; i < components.size(); ++i) {
        if (i % dimension < 2)
            pairs.push_back(components[i]);
        else
            signs.push_back(components[i] > 0);
    }
    packedPairs.PackFloats(pairs, bits);
    packedSigns.PackInts(signs);
}

void PackSkin(std::span<const BoneInfluence> skin, PackedIntVector& packedWeights, PackedIntVector& packedBones) {
    TempVector<uint32_t> weights, bones;
    for (const BoneInfluence& influence : skin) {
        int last = 3;
        while (last > 0 && influence.weight[last] == 0) --last;
        uint64_t sum = 0;
        for (int slot = 0; slot <= std::min(last, 2) && sum < kFullWeight; ++slot) {
            weights.push_back(FloatToInt<uint32_t>(influence.weight[slot] * kFullWeight));
            bones.push_back(uint32_t(influence.boneIndex[slot]));
            sum += weights.back();
        }
        if (sum >= kFullWeight) continue;
        if (last == 3)
            bones.push_back(uint32_t(influence.boneIndex[3]));
        else
            weights.back() += kFullWeight - uint32_t(sum);
    }
    packedWeights.PackInts(weights);
    packedBones.PackInts(bones);
}

// ---- Decompressing

/// Values that the vector doesn't have are 0.
TempVector<float> Unpack(const PackedFloatVector& packed, size_t count, size_t firstItem = 0) {
    TempVector<float> values(count);
    packed.UnpackFloats(std::span(values).first(std::min(count, packed.itemCount - firstItem)), firstItem);
    return values;
}
TempVector<uint32_t> Unpack(const PackedIntVector& packed, size_t count) {
    TempVector<uint32_t> values(count);
    packed.UnpackInts(std::span(values).first(std::min<size_t>(count, packed.itemCount)));
    return values;
}

Vector3f CompleteUnitVector(float x, float y, bool zIsPositive) {
    const float zSquared = 1 - x * x - y * y;
    Vector3f direction = zSquared >= 0 ? Vector3f{x, y, std::sqrt(zSquared)} : Normalize(Vector3f{x, y, 0});
    if (!zIsPositive) direction.z = -direction.z;
    return direction;
}

void UnpackDirections(const PackedFloatVector& packedPairs, const PackedIntVector& packedSigns, ShaderChannel channel,
                      VertexData& data) {
    if (!data.HasChannel(channel)) return;
    const size_t count = data.GetVertexCount(), dimension = kDefaultChannelFormats[channel].dimension;
    const size_t signsPerVertex = dimension - 2;
    const TempVector<float> pairs = Unpack(packedPairs, 2 * count);
    const TempVector<uint32_t> signs = Unpack(packedSigns, signsPerVertex * count);
    TempVector<float> components(dimension * count);
    for (size_t i = 0; i < count; ++i) {
        const Vector3f direction = CompleteUnitVector(pairs[2 * i], pairs[2 * i + 1], signs[signsPerVertex * i]);
        for (int axis = 0; axis < 3; ++axis) components[dimension * i + size_t(axis)] = direction[axis];
        if (channel == kShaderChannelTangent) components[dimension * i + 3] = signs[2 * i + 1] ? 1.f : -1.f;
    }
    data.WriteChannel(channel, components.data());
}

void UnpackSkin(const PackedIntVector& packedWeights, const PackedIntVector& packedBones,
                std::span<BoneInfluence> zeroedSkin) {
    BitReader weights(packedWeights.data), bones(packedBones.data);
    uint32_t weightsLeft = packedWeights.itemCount;
    for (BoneInfluence& influence : zeroedSkin) {
        uint64_t sum = 0;
        for (int slot = 0; slot < 4 && sum < kFullWeight; ++slot) {
            const bool isImplied = slot == 3;
            if (!isImplied && weightsLeft-- == 0) return;
            const uint32_t weight = isImplied ? kFullWeight - uint32_t(sum) : weights.Read(packedWeights.bitSize);
            influence.weight[slot] = float(weight / double(kFullWeight));
            influence.boneIndex[slot] = int32_t(bones.Read(packedBones.bitSize));
            sum += weight;
        }
    }
}

/// Limits the number of items with 0 bits, which the size of the data doesn't limit.
bool HasPlausibleCount(const PackedBitVector& packed) {
    constexpr size_t kMostItemsWithoutData = 1 << 20;
    return packed.itemCount <= std::max(packed.data.size() * 8, kMostItemsWithoutData);
}
template <class... Packed> bool AreComplete(const Packed&... packed) {
    return (... && (packed.IsComplete() && HasPlausibleCount(packed)));
}
} // namespace

void CompressedMesh::Compress(const Mesh& mesh, MeshCompression level) {
    const BitSizes bits = GetBitSizes(level);
    const VertexData& data = mesh.GetVertexData();
    TempVector<float> positions;
    AppendChannel(data, kShaderChannelVertex, positions);
    vertices.PackFloats(positions, bits.position);
    triangles.PackInts(mesh.GetIndexBuffer());
    PackUvSets(data, bits.uv, uv);
    PackDirections(data, kShaderChannelNormal, bits.direction, normals, normalSigns);
    PackDirections(data, kShaderChannelTangent, bits.direction, tangents, tangentSigns);
    if (data.HasChannel(kShaderChannelColor)) {
        TempVector<uint32_t> words(data.GetVertexCount());
        data.ReadChannel(kShaderChannelColor, words.data());
        colors.PackInts(words);
    }
    if (mesh.HasSkin()) PackSkin(mesh.GetSkin(), weights, boneIndices);
}

bool CompressedMesh::Decompress(Mesh& mesh) const {
    const uint32_t count = vertices.itemCount / 3;
    if (count > VertexData::kMaxVertexCount) return false;
    if (!AreComplete(vertices, uv, bindPoses, normals, tangents, weights, normalSigns, tangentSigns, boneIndices,
                     triangles, colors))
        return false;

    mesh.m_IndexBuffer.resize(triangles.itemCount);
    triangles.UnpackInts(mesh.m_IndexBuffer);
    mesh.m_Skin.assign(weights.itemCount ? count : 0, {});
    UnpackSkin(weights, boneIndices, mesh.m_Skin);
    if (bindPoses.itemCount) {
        mesh.m_BindPose.resize(bindPoses.itemCount / kFloatsPerMatrix);
        for (size_t i = 0; i < mesh.m_BindPose.size(); ++i)
            bindPoses.UnpackFloats(mesh.m_BindPose[i].m, i * kFloatsPerMatrix);
    }

    const bool hasUv1 = uv.itemCount && uv.itemCount == 4 * count;
    const uint32_t channels = (vertices.itemCount ? kPositionChannel : 0) | (normals.itemCount ? kNormalChannel : 0) |
                              (colors.itemCount ? kColorChannel : 0) | (uv.itemCount ? kUv0Channel : 0) |
                              (hasUv1 ? kUv1Channel : 0) | (tangents.itemCount ? kTangentChannel : 0);
    VertexData data;
    data.Resize(count, channels, mesh.GetStreamLayout(), mesh.GetChannelFormats());
    data.WriteChannel(kShaderChannelVertex, Unpack(vertices, 3 * count).data());
    if (uv.itemCount) data.WriteChannel(kShaderChannelTexCoord0, Unpack(uv, 2 * count).data());
    if (hasUv1) data.WriteChannel(kShaderChannelTexCoord1, Unpack(uv, 2 * count, 2 * count).data());
    if (colors.itemCount) data.WriteChannel(kShaderChannelColor, Unpack(colors, count).data());
    UnpackDirections(normals, normalSigns, kShaderChannelNormal, data);
    UnpackDirections(tangents, tangentSigns, kShaderChannelTangent, data);
    mesh.m_VertexData.Swap(data);
    return true;
}
