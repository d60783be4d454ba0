#include "Runtime/Core/Report.h"
#include "Runtime/Meshes/Compression/CompressedMesh.h"
#include "Runtime/Meshes/IndexRange.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Transfer/Transfer.h"

namespace {
/// Presents 16-bit indices as the vector of bytes that files hold.
template <class Indices> struct IndexBytes {
    using value_type = uint8_t;
    Indices& indices;
    size_t byteCount = indices.size() * sizeof(uint16_t);

    uint8_t* data() { return reinterpret_cast<uint8_t*>(indices.data()); }
    uint8_t* begin() { return data(); }
    uint8_t* end() { return data() + byteCount; }
    size_t size() const { return byteCount; }
    void clear() { resize(0); }
    void reserve(size_t count) { indices.reserve((count + 1) / 2); }
    void resize(size_t count) {
        indices.resize((count + 1) / 2);
        byteCount = count;
    }
};

/// Influences have the same layout in files as in memory, so they are read in one piece.
template <class Skin, class Kind> void TransferSkin(Skin& skin, Kind& transfer) {
    if constexpr (Kind::kIsReading)
        transfer.ReadElements(skin, transfer.ReadCount(sizeof(BoneInfluence)));
    else
        transfer.Transfer(skin, "m_Skin", kHiddenField);
}

template <class Indices, class Skin, class Kind>
void TransferGeometry(Indices& indices, Skin& skin, VertexData& vertices, Kind& transfer) {
    transfer.Transfer(IndexBytes<Indices>{indices}, "m_IndexBuffer", kHiddenField);
    TransferSkin(skin, transfer);
    transfer.Transfer(vertices, "m_VertexData", kHiddenField);
    transfer.Align();
}
} // namespace

template <class Kind> void Mesh::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    if constexpr (!std::is_same_v<Kind, PointerRemapTransfer>) TransferFields(transfer); // no field is a reference
}

template <class Kind> void Mesh::TransferFields(Kind& transfer) {
    constexpr bool kReads = Kind::kIsReading, kWrites = Kind::kIsWriting;
    if (kReads) WaitOnRenderThreadUse();
    transfer.SetVersion(8);

    // Data that only the GPU still has can't be written, so the mesh is stored with empty sub-meshes.
    const bool writesEmpty = kWrites && (HasDroppedVertices() || m_IndicesDropped);
    Array<SubMesh> emptySubMeshes(writesEmpty ? m_SubMeshes.size() : 0);
    transfer.Transfer(writesEmpty ? emptySubMeshes : m_SubMeshes, "m_SubMeshes", kHiddenField);
    transfer.Transfer(m_Shapes, "m_Shapes", kHiddenField);
    transfer.Transfer(m_BindPose, "m_BindPose", kHiddenField);
    transfer.Transfer(m_BoneNameHashes, "m_BoneNameHashes", kHiddenField);
    transfer.Transfer(m_RootBoneNameHash, "m_RootBoneNameHash", kHiddenField);
    transfer.Transfer(m_MeshCompression, "m_MeshCompression", kHiddenField);
    transfer.Transfer(m_StreamCompression, "m_StreamCompression", kHiddenField);
    transfer.Transfer(m_IsReadable, "m_IsReadable", kHiddenField);
    transfer.Transfer(m_KeepVertices, "m_KeepVertices", kHiddenField);
    transfer.Transfer(m_KeepIndices, "m_KeepIndices", kHiddenField);
    transfer.Align();

    const bool isCompressed =
        (kReads || kWrites) && m_MeshCompression != MeshCompression::Off && !(transfer.flags & kWithoutMeshCompression);
    if (isCompressed || writesEmpty) {
        Array<uint16_t> noIndices;
        Array<BoneInfluence> noSkin;
        VertexData noVertices;
        TransferGeometry(noIndices, noSkin, noVertices, transfer);
    } else {
        TransferGeometry(m_IndexBuffer, m_Skin, m_VertexData, transfer);
    }

    CompressedMesh compressed;
    if (kWrites && isCompressed && !writesEmpty) compressed.Compress(*this, m_MeshCompression);
    transfer.Transfer(compressed, "m_CompressedMesh", kHiddenField);
    transfer.Transfer(m_LocalAABB, "m_LocalAABB", kHiddenField);
    transfer.Transfer(m_MeshUsageFlags, "m_MeshUsageFlags", kHiddenField);

    if constexpr (kReads) {
        m_IndicesDropped = false;
        m_VerticesDirty = m_IndicesDirty = true;
        m_ChannelsInVBO = 0;
        ClearSkinCaches();
        if (transfer.IsOutOfBounds()) return DiscardGeometry(); // the reader has reported that

        const char* damage = nullptr;
        if (isCompressed ? !compressed.Decompress(*this) : m_VertexData.WasReadDamaged())
            damage = "its vertices have an impossible count, format or size";
        else
            damage = FindDamage();
        if (damage) {
            ReportErrorAbout(GetInstanceID(), "Mesh '%s' is damaged and stays empty: %s", GetName(), damage);
            DiscardGeometry();
        }
    }
}
IMPLEMENT_TRANSFER(Mesh)

/// Checks everything that vertex buffers, batching, skinning and cooking rely on. Null for a sound mesh.
const char* Mesh::FindDamage() {
    const uint32_t vertexCount = GetVertexCount();
    if (vertexCount && !HasChannel(kShaderChannelVertex)) return "its vertices have no positions";
    if (HasSkin() && m_Skin.size() != vertexCount) return "it has not one bone influence for each vertex";
    if (!m_Shapes.IsValidFor(vertexCount)) return "a blend shape lies outside its frames or vertices";

    uint64_t indexEnd = 0;
    for (int i = 0; i < GetSubMeshCount(); ++i) {
        const SubMesh& subMesh = GetSubMesh(i);
        if (subMesh.topology < kPrimitiveTriangles || subMesh.topology > kPrimitivePoints)
            return "a sub-mesh has an unknown topology";
        if (subMesh.firstByte != indexEnd * sizeof(uint16_t)) return "its sub-meshes don't follow each other";
        indexEnd += subMesh.indexCount;
        if (indexEnd > m_IndexBuffer.size()) return "a sub-mesh lies outside the indices";
        if (subMesh.topology == kPrimitiveTriangles && subMesh.indexCount % 3) return "a triangle is incomplete";

        const uint64_t statedEnd = uint64_t(subMesh.firstVertex) + subMesh.vertexCount;
        const IndexRange used = FindIndexRange(GetSubMeshIndices(i));
        if (used.end > vertexCount || (subMesh.indexCount && statedEnd > vertexCount))
            return "a sub-mesh lies outside the vertices";
        // Indices that were written in place may have left the range outdated.
        if (used.first < subMesh.firstVertex || used.end > statedEnd || statedEnd > vertexCount)
            RecalculateSubMeshVertexRange(i);
    }
    m_IndexBuffer.resize(indexEnd);
    return nullptr;
}

void Mesh::DiscardGeometry() {
    VertexData().Swap(m_VertexData);
    m_IndexBuffer = Array<uint16_t>();
    m_SubMeshes = Array<SubMesh>(1);
    m_Skin = Array<BoneInfluence>();
    m_Shapes.Clear();
    m_LocalAABB = {};
}
