#include "Runtime/Core/Report.h"
#include "Runtime/Meshes/IndexRange.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Meshes/Strips/TriangleStrips.h"
#include <utility>

// ---- Reading

std::span<const uint16_t> Mesh::GetSubMeshIndices(int subMesh) const {
    if (!HasIndexData()) return {};
    return GetIndexBuffer().subspan(GetSubMesh(subMesh).GetFirstIndex(), GetSubMesh(subMesh).indexCount);
}

uint16_t* Mesh::GetSubMeshIndexData(int subMesh) {
    const size_t first = GetSubMesh(subMesh).GetFirstIndex();
    return first < m_IndexBuffer.size() ? &m_IndexBuffer[first] : nullptr;
}

uint32_t Mesh::GetPrimitiveCount() const {
    uint32_t count = 0;
    for (const SubMesh& subMesh : m_SubMeshes)
        count += uint32_t(::GetPrimitiveCount(int(subMesh.indexCount), subMesh.topology));
    return count;
}

void Mesh::GetTriangles(Triangles& out) const {
    out.clear();
    for (int i = 0; i < GetSubMeshCount(); ++i) AppendSubMeshTriangles(out, i);
}

void Mesh::GetSubMeshTriangles(Triangles& out, int subMesh) const {
    out.clear();
    AppendSubMeshTriangles(out, subMesh);
}

void Mesh::AppendSubMeshTriangles(Triangles& out, int subMesh) const {
    if (size_t(subMesh) >= m_SubMeshes.size())
        return ReportError("Failed getting triangles. Submesh index is out of bounds.");
    const std::span<const uint16_t> indices = GetSubMeshIndices(subMesh);
    switch (GetSubMesh(subMesh).topology) {
    case kPrimitiveTriangles: out.insert(out.end(), indices.begin(), indices.end()); break;
    case kPrimitiveTriangleStrip: AppendStripAsTriangles(indices, out); break;
    case kPrimitiveQuads:
        for (size_t i = 0; i + 3 < indices.size(); i += 4) {
            const uint16_t* quad = &indices[i];
            out.insert(out.end(), {quad[0], quad[1], quad[2], quad[0], quad[2], quad[3]});
        }
        break;
    default: ReportError("Failed getting triangles. Submesh topology is lines or points.");
    }
}

// ---- Changing

static bool RefuseIndices(const char* message) {
    ReportError("%s", message);
    return false;
}

bool Mesh::CheckIndices(const void* indices, uint32_t count, PrimitiveTopology topology, int flags) const {
    if (topology == kPrimitiveTriangles && count % 3)
        return RefuseIndices(
            "Failed setting triangles. The number of supplied triangle indices must be a multiple of 3.");
    if (flags & kReserveIndicesOnly) return true;
    const IndexRange range = flags & kIndicesAre16Bit ? FindIndexRange({static_cast<const uint16_t*>(indices), count})
                                                      : FindIndexRange({static_cast<const uint32_t*>(indices), count});
    if (range.end > GetVertexCount())
        return RefuseIndices("Failed setting triangles. Some indices are referencing out of bounds vertices.");
    return true;
}

/// New indices replace those in the vertex buffer, so indices that only it still has are lost.
void Mesh::ForgetDroppedIndices() {
    if (!std::exchange(m_IndicesDropped, false)) return;
    for (SubMesh& subMesh : m_SubMeshes) subMesh.firstByte = subMesh.indexCount = 0;
}

void Mesh::ResizeSubMesh(int index, uint32_t indexCount) {
    SubMesh& subMesh = m_SubMeshes[size_t(index)];
    const auto first = m_IndexBuffer.begin() + ptrdiff_t(subMesh.GetFirstIndex());
    if (indexCount < subMesh.indexCount)
        m_IndexBuffer.erase(first, first + (subMesh.indexCount - indexCount));
    else
        m_IndexBuffer.insert(first + subMesh.indexCount, indexCount - subMesh.indexCount, 0);
    subMesh.indexCount = indexCount;

    for (size_t i = size_t(index) + 1; i < m_SubMeshes.size(); ++i) {
        const SubMesh& previous = m_SubMeshes[i - 1];
        m_SubMeshes[i].firstByte = previous.firstByte + previous.indexCount * uint32_t(sizeof(uint16_t));
    }
}

bool Mesh::SetIndices(const void* indices, uint32_t count, int subMesh, PrimitiveTopology topology, int flags) {
    const bool hasIndices = count && !(flags & kReserveIndicesOnly);
    if (hasIndices && !indices) return RefuseIndices("failed setting triangles. triangles is NULL");
    if (size_t(subMesh) >= m_SubMeshes.size())
        return RefuseIndices("Failed setting triangles. Submesh index is out of bounds.");
    if (!CheckIndices(indices, count, topology, flags)) return false;

    WaitOnRenderThreadUse();
    ForgetDroppedIndices();
    ResizeSubMesh(subMesh, count);
    m_SubMeshes[size_t(subMesh)].topology = topology;
    if (hasIndices && flags & kIndicesAre16Bit)
        std::copy_n(static_cast<const uint16_t*>(indices), count, GetSubMeshIndexData(subMesh));
    else if (hasIndices)
        std::copy_n(static_cast<const uint32_t*>(indices), count, GetSubMeshIndexData(subMesh));

    if (flags & kFirstSubMeshIsWholeMesh) {
        m_SubMeshes[0].firstVertex = 0;
        m_SubMeshes[0].vertexCount = GetVertexCount();
        m_SubMeshes[0].localAABB = m_LocalAABB;
    } else {
        RecalculateSubMeshVertexRange(subMesh);
        if (!(flags & kKeepSubMeshBounds)) {
            RecalculateSubMeshBounds(subMesh);
            NotifyBoundsChanged();
        }
    }
    SetChannelsDirty(0, true); // also marks the physics data, even without kMarkPhysicsModified
    return true;
}

bool Mesh::SetTriangles(std::span<const uint32_t> indices, int subMesh, PrimitiveTopology topology) {
    return SetIndices(indices.data(), uint32_t(indices.size()), subMesh, topology, kMarkPhysicsModified);
}

bool Mesh::SetAllTriangles(std::span<const uint32_t> indices) {
    if (!CheckIndices(indices.data(), uint32_t(indices.size()), kPrimitiveTriangles, 0)) return false;
    SetSubMeshCount(1);
    return SetTriangles(indices);
}

void Mesh::SetSubMeshCount(uint32_t count, bool recalculateBounds) {
    if (count == m_SubMeshes.size()) return;
    WaitOnRenderThreadUse();
    if (count < m_SubMeshes.size()) {
        if (HasIndexData()) m_IndexBuffer.resize(m_SubMeshes[count].GetFirstIndex());
        m_SubMeshes.resize(count);
    } else {
        SubMesh empty;
        empty.firstByte = uint32_t(GetIndexBuffer().size_bytes());
        m_SubMeshes.resize(count, empty);
        if (recalculateBounds) RecalculateBounds();
    }
    SetChannelsDirty(0, true);
}

void Mesh::RecalculateSubMeshVertexRange(int index) {
    if (m_IndicesDropped) return;
    const IndexRange range = FindIndexRange(GetSubMeshIndices(index));
    SubMesh& subMesh = m_SubMeshes[size_t(index)];
    subMesh.firstVertex = range.first;
    subMesh.vertexCount = uint32_t(range.end - range.first);
}
