// A mesh's awake and destruction, its bounds, and the messages to its users. Vertices, indices, skin, upload and
// serialisation are in the other Mesh*.cpp files.
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Core/Containers/IndexAllocator.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Math/Direction.h"
#include "Runtime/Math/VectorArrays.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include <cassert>
#include <optional>

static std::optional<IndexAllocator> s_InternalIDs;

void Mesh::InitializeClass() { s_InternalIDs.emplace(); }
void Mesh::CleanupClass() { s_InternalIDs.reset(); }

static void SendToUsers(MemberList<Object>& users, const MessageCall& message) {
    users.ForEach([&](Object& user) { SendMessageToObject(user, message); });
}

void Mesh::AwakeAfterThreadedLoad() { m_PhysicsData.PrepareCookedStreams(*this); }

void Mesh::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    m_PhysicsData.AwakeFromLoad(mode);
    UploadAfterLoad();
    if (!m_InternalMeshID) m_InternalMeshID = s_InternalIDs->Allocate();
    // A mesh that is in use may have been overwritten by a copy.
    SendToUsers(m_ObjectUsers, kOnDidModifyMesh());
}

void Mesh::ReleaseMainThreadResources() {
    WaitOnRenderThreadUse();
    SendToUsers(m_ObjectUsers, kOnDidModifyMeshDelete(this));
    NotifyIntermediateRenderersOfAssetChange(m_IntermediateUsers, AssetChange::Deleted);
    m_PhysicsData.Release();
    DeleteVertexBuffer();
    if (m_InternalMeshID && s_InternalIDs) s_InternalIDs->Free(m_InternalMeshID);
    m_InternalMeshID = 0;
    Super::ReleaseMainThreadResources();
}

Mesh::~Mesh() { m_PhysicsData.Release(); } // a mesh that was read but never awoke may hold cooked streams

void Mesh::SetReadable(bool readable, bool keepVertices, bool keepIndices) {
    m_IsReadable = readable;
    m_KeepVertices = keepVertices;
    m_KeepIndices = keepIndices;
}

void Mesh::SetChannelsDirty(uint32_t channelMask, bool indicesChanged) {
    assert(IsMainThread());
    m_VerticesDirty |= channelMask != 0;
    m_IndicesDirty |= indicesChanged;
    if (channelMask & kPositionChannel || indicesChanged) {
        m_PhysicsData.MarkModified();
        m_CachedBonesAABB.clear();
    }
    SendToUsers(m_ObjectUsers, kOnDidModifyMesh());
}

// ---- The whole geometry at once

void Mesh::Clear(bool keepVertexLayout) {
    WaitOnRenderThreadUse();
    const uint32_t channels = GetAvailableChannels();
    m_SubMeshes.assign(1, {});
    m_IndexBuffer.clear();
    m_IndicesDropped = false;
    m_Shapes.Clear();
    if (GetVertexCount()) {
        if (keepVertexLayout)
            ResizeVertexChannels(0, channels);
        else
            VertexData().Swap(m_VertexData);
    }
    m_HasAddedColors = false;
    m_Skin.clear();
    ClearSkinCaches();
    SetChannelsDirty(channels, true);
}

static void TransformDirections(const Matrix3x3f& matrix, uint32_t count, ChannelIterator<Vector3f> directions) {
    if (!directions) return;
    for (uint32_t i = 0; i < count; ++i) directions[i] = GetDirectionOr(matrix.TransformVector(directions[i]));
}

/// A mesh that a scale of 0 flattens keeps the normals of its flat sides, which the inverse transpose would lose.
static Matrix3x3f GetNormalMatrix(const Matrix4x4f& matrix) {
    Matrix3x3f normalMatrix(matrix);
    if (normalMatrix.InvertTranspose()) return normalMatrix;
    // The cofactors are the inverse transpose times the determinant, and exist without an inverse.
    const Vector3f x = matrix.GetAxis(0), y = matrix.GetAxis(1), z = matrix.GetAxis(2);
    const Vector3f cofactors[] = {Cross(y, z), Cross(z, x), Cross(x, y)};
    const float trace = cofactors[0].x + cofactors[1].y + cofactors[2].z;
    if (trace != 0) normalMatrix.SetColumns(cofactors[0] / trace, cofactors[1] / trace, cofactors[2] / trace);
    return normalMatrix;
}

void Mesh::CopyTransformed(const Mesh& source, const Matrix4x4f& matrix) {
    WaitOnRenderThreadUse();
    const uint32_t count = source.GetVertexCount(), channels = source.GetAvailableChannels();
    m_Skin = source.m_Skin;
    ClearSkinCaches();
    ResizeVertexChannels(count, channels);
    m_IndexBuffer = source.m_IndexBuffer;
    m_IndicesDropped = false;
    m_SubMeshes = source.m_SubMeshes;
    m_LocalAABB = source.m_LocalAABB;

    if (count && source.HasVertexData())
        CopyChannels(count, channels, source.m_VertexData.GetLayout(), source.m_VertexData.GetData(),
                     m_VertexData.GetLayout(), m_VertexData.GetData());
    if (const auto positions = GetChannel<Vector3f>(kShaderChannelVertex))
        TransformPointsStrided3x4(matrix, positions.GetPointer(), positions.GetStride(), positions.GetPointer(),
                                  positions.GetStride(), int(count));
    const Matrix3x3f normalMatrix = GetNormalMatrix(matrix);
    TransformDirections(normalMatrix, count, GetChannel<Vector3f>(kShaderChannelNormal));
    TransformDirections(normalMatrix, count, GetChannel<Vector3f>(kShaderChannelTangent)); // leaves w unchanged
    SetChannelsDirty(channels, true);
}

// ---- Bounds

void Mesh::NotifyBoundsChanged() {
    SendToUsers(m_ObjectUsers, kOnDidModifyMeshBounds());
    NotifyIntermediateRenderersOfAssetChange(m_IntermediateUsers, AssetChange::BoundsChanged);
}

void Mesh::SetBounds(const AABB& bounds) {
    m_LocalAABB = bounds;
    NotifyBoundsChanged();
}

void Mesh::RecalculateBounds() {
    if (HasDroppedVertices()) return;
    const auto positions = GetPositions();
    AABB bounds;
    if (positions && GetVertexCount()) {
        MinMaxAABB box;
        for (uint32_t i = 0; i < GetVertexCount(); ++i) box.Encapsulate(positions[i]);
        for (const BlendShapeVertex& delta : m_Shapes.vertices) box.Encapsulate(positions[delta.index] + delta.vertex);
        bounds = AABB(box);
    }
    for (int i = 0; i < GetSubMeshCount(); ++i) RecalculateSubMeshBounds(i);
    SetBounds(bounds);
}

void Mesh::RecalculateSubMeshBounds(int subMesh) {
    if (HasDroppedVertices() || m_IndicesDropped) return;
    const auto positions = GetPositions();
    const std::span<const uint16_t> indices = GetSubMeshIndices(subMesh);
    AABB& bounds = m_SubMeshes[size_t(subMesh)].localAABB;
    bounds = {};
    if (!positions || indices.empty() || !GetVertexCount()) return;
    MinMaxAABB box;
    for (uint16_t index : indices) box.Encapsulate(positions[index]);
    bounds = AABB(box);
}
