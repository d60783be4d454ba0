#pragma once
#include "Runtime/Math/BoneInfluence.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Meshes/BlendShapeData.h"
#include "Runtime/Meshes/IntermediateAssetUser.h"
#include "Runtime/Meshes/MeshPhysicsData.h"
#include "Runtime/Meshes/SubMesh.h"
#include "Runtime/Meshes/VertexData.h"
#include "Runtime/Objects/NamedObject.h"

class VBO;

enum SetIndicesFlags : int {
    kIndicesAre16Bit = 1,          // otherwise 32-bit
    kMarkPhysicsModified = 4,      // colliders stop sharing the meshes that were cooked before
    kReserveIndicesOnly = 8,       // reads no indices; the caller writes them through GetSubMeshIndexData
    kFirstSubMeshIsWholeMesh = 16, // it takes over the mesh's vertex range and bounds
    kKeepSubMeshBounds = 32,
};

/// Quantisation of the geometry in files. The layout in memory doesn't depend on it.
enum class MeshCompression : uint8_t { Off, Low, Medium, High };
/// Smaller vertex formats in memory and on the GPU, if that supports half floats. Such a mesh is frozen: the channel
/// setters ignore it, and it is not batched dynamically.
enum class StreamCompression : uint8_t { Off, Half, Byte };

/// Geometry as an asset: vertices, 16-bit indices cut into sub-meshes, skin, blend shapes, and one vertex buffer on the
/// GPU that is filled when a draw asks for it.
///
///     Mesh* mesh = CreateObject<Mesh>();
///     mesh->SetVertices(positions);
///     mesh->SetTriangles(indices);
///     mesh->RecalculateNormals();
///
/// Main thread only. The setters check their arguments, and report and ignore those that don't fit. Code that writes in
/// place (GetChannel, GetSubMeshIndexData) calls WaitOnRenderThreadUse before and SetChannelsDirty after, and must keep
/// indices below the vertex count.
///
/// A mesh that is not readable drops its CPU copies once they are uploaded. Counts, sub-meshes and bounds stay, so
/// check HasVertexData and HasIndexData before reading vertices or indices.
class Mesh : public NamedObject {
    ENGINE_CLASS(Mesh, NamedObject, 43)
public:
    static void InitializeClass();
    static void CleanupClass();

    // ---- Vertices

    uint32_t GetVertexCount() const { return m_VertexData.GetVertexCount(); }
    uint32_t GetAvailableChannels() const { return m_VertexData.GetChannelMask(); }
    bool HasChannel(ShaderChannel channel) const { return m_VertexData.HasChannel(channel); }
    bool HasVertexData() const { return m_VertexData.GetData(); }
    bool HasDroppedVertices() const { return GetVertexCount() && !HasVertexData(); }
    VertexData& GetVertexData() { return m_VertexData; }
    const VertexData& GetVertexData() const { return m_VertexData; }
    template <class T> auto GetChannel(ShaderChannel channel) { return m_VertexData.GetChannelIterator<T>(channel); }
    ChannelIterator<const Vector3f> GetPositions() const {
        return m_VertexData.GetChannelIterator<Vector3f>(kShaderChannelVertex);
    }
    // Each writes one element for each vertex, or nothing if the channel is absent.
    void ExtractVertexArray(Vector3f* out) const { m_VertexData.ReadChannel(kShaderChannelVertex, out); }
    void ExtractColorArray(ColorRGBA32* out) const { m_VertexData.ReadChannel(kShaderChannelColor, out); }
    void ExtractUvArray(int set, Vector2f* out) const { m_VertexData.ReadChannel(GetUvChannel(set), out); }

    void SetVertices(std::span<const Vector3f> positions); // recalculates the bounds only if the count changes
    // Each takes one element for each vertex, or none to remove the channel.
    void SetNormals(std::span<const Vector3f> normals);
    void SetTangents(std::span<const Vector4f> tangents);
    void SetColors32(std::span<const ColorRGBA32> colors);
    void SetUv(int set, std::span<const Vector2f> uv);
    void RecalculateNormals();

    StreamLayout GetStreamLayout() const;
    const ChannelFormats& GetChannelFormats() const;
    /// Both return the mask of the channels that were added. New data is zero.
    uint32_t ResizeVertices(uint32_t count, uint32_t channelMask, const StreamLayout& layout,
                            const ChannelFormats& formats);
    uint32_t ResizeVertexChannels(uint32_t count, uint32_t channelMask);
    /// Colours become white, uv1 a copy of uv0, and other channels 0.
    void InitChannelsToDefault(uint32_t firstVertex, uint32_t count, uint32_t channelMask);
    void AddColorChannelIfRequested(uint32_t channelMask); // white, for shaders that multiply by the colour
    bool HasAddedColors() const { return m_HasAddedColors; }

    // ---- Indices and sub-meshes

    int GetSubMeshCount() const { return int(m_SubMeshes.size()); } // may be 0
    const SubMesh& GetSubMesh(int index) const { return m_SubMeshes[size_t(index)]; }
    std::span<const SubMesh> GetSubMeshes() const { return m_SubMeshes; }
    /// An index beyond the end selects the last sub-mesh, which further materials draw again. Null without sub-meshes.
    const SubMesh* GetSubMeshClamped(int index) const {
        return m_SubMeshes.empty() ? nullptr : &m_SubMeshes[std::min(size_t(index), m_SubMeshes.size() - 1)];
    }
    bool HasIndexData() const { return !m_IndexBuffer.empty(); }
    std::span<const uint16_t> GetIndexBuffer() const { return m_IndexBuffer; }
    std::span<const uint16_t> GetSubMeshIndices(int subMesh) const; // empty if they were dropped
    uint16_t* GetSubMeshIndexData(int subMesh);                     // null if they were dropped
    uint32_t GetTotalIndexCount() const { return uint32_t(m_IndexBuffer.size()); }
    uint32_t GetPrimitiveCount() const;

    /// Triangle lists: strips and quads are converted, lines and points are reported.
    using Triangles = Vector<uint32_t, MemLabel::Geometry>;
    void GetTriangles(Triangles& out) const;
    void GetSubMeshTriangles(Triangles& out, int subMesh) const;
    void AppendSubMeshTriangles(Triangles& out, int subMesh) const;

    bool SetIndices(const void* indices, uint32_t count, int subMesh, PrimitiveTopology topology, int flags);
    bool SetTriangles(std::span<const uint32_t> indices, int subMesh = 0,
                      PrimitiveTopology topology = kPrimitiveTriangles);
    bool SetAllTriangles(std::span<const uint32_t> indices); // replaces all sub-meshes by one
    void SetSubMeshCount(uint32_t count, bool recalculateBounds = true);
    void RecalculateSubMeshVertexRange(int subMesh);

    /// Leaves one empty sub-mesh. Bind poses, bone names and the bounds stay.
    void Clear(bool keepVertexLayout);
    /// Copies the source's geometry, transformed by the matrix. The bounds are copied untransformed.
    void CopyTransformed(const Mesh& source, const Matrix4x4f& matrix);

    // ---- Bounds, in the mesh's own space

    const AABB& GetBounds() const { return m_LocalAABB; }
    void SetBounds(const AABB& bounds);
    void RecalculateBounds(); // around the vertices and all blend shapes; also of each sub-mesh
    void RecalculateSubMeshBounds(int subMesh);

    // ---- Skin and blend shapes

    bool HasSkin() const { return !m_Skin.empty(); }
    std::span<const BoneInfluence> GetSkin() const { return m_Skin; }
    bool SetBoneWeights(std::span<const BoneInfluence> influences); // one for each vertex, or none
    std::span<const Matrix4x4f> GetBindposes() const { return m_BindPose; }
    void SetBindposes(std::span<const Matrix4x4f> poses);
    std::span<const uint32_t> GetBoneNameHashes() const { return m_BoneNameHashes; }
    uint32_t GetRootBoneNameHash() const { return m_RootBoneNameHash; }
    void SetBoneNameHashes(std::span<const uint32_t> hashes, uint32_t rootHash);

    int GetMaxBoneIndex(); // INT_MAX if an index is negative
    /// For 1, 2 or 4 bones per vertex: an array of int32_t, BoneInfluence2 or BoneInfluence. Null for other numbers,
    /// and without a skin.
    const void* GetBoneWeights(int bonesPerVertex);
    /// For each bind pose, the box in that bone's space around the vertices that it moves.
    std::span<const MinMaxAABB> GetCachedBonesBounds();

    const BlendShapeData& GetBlendShapeData() const { return m_Shapes; }
    int GetBlendShapeCount() const { return int(m_Shapes.channels.size()); }
    int GetBlendShapeIndex(const char* name) const { return m_Shapes.GetChannelIndexByName(name); }
    bool SetBlendShapeData(BlendShapeData shapes);

    // ---- The GPU's copy

    /// Uploads what changed or is missing. Null for a mesh without indices.
    VBO* PrepareVertexBuffer(uint32_t channelMask);
    uint32_t GetChannelsInVBO() const { return m_ChannelsInVBO; }
    bool UploadToVertexBuffer(uint32_t channelMask, VBO& buffer); // fills the caller's buffer; false if data is missing
    VertexBufferData GetVertexBufferData(uint32_t channelMask);   // an absent uv1 reads uv0
    IndexBufferData GetIndexBufferData() const;
    void SetChannelsDirty(uint32_t channelMask, bool indicesChanged);
    void MarkDynamic() { m_IsDynamic = true; }

    /// The device may read the mesh's data until it has passed this CPU fence.
    void SetCurrentCPUFence(uint32_t fence) {
        m_CurrentCPUFence = fence;
        m_WaitOnCPUFence = true;
    }
    void WaitOnRenderThreadUse();

    // ---- Users

    /// Users are sent kOnDidModifyMesh, kOnDidModifyMeshBounds and kOnDidModifyMeshDelete until their node leaves.
    void AddObjectUser(MemberList<Object>::Node& node) { m_ObjectUsers.Add(node); }
    void AddIntermediateUser(MemberList<IntermediateAssetUser>::Node& node) { m_IntermediateUsers.Add(node); }
    uint32_t GetInternalMeshID() const { return m_InternalMeshID; } // small and unique: a sort key
    InstanceID GetOwnerInstanceID() const { return m_OwnerInstanceID; }
    void SetOwnerInstanceID(InstanceID owner) { m_OwnerInstanceID = owner; }

    /// Cooked on first request, and shared by colliders. Null if cooking fails.
    PhysicsKit::CookedMesh* GetSharedTriangleMesh() { return m_PhysicsData.GetSharedTriangleMesh(*this); }
    PhysicsKit::CookedMesh* GetSharedConvexMesh() { return m_PhysicsData.GetSharedConvexMesh(*this); }
    bool IsSharedPhysicsMeshModified() const { return m_PhysicsData.IsModified(); }

    // ---- How it is stored and loaded

    bool IsReadable() const { return m_IsReadable; }
    /// Takes effect when the mesh next awakes.
    void SetReadable(bool readable, bool keepVertices = false, bool keepIndices = false);
    void SetMeshCompression(MeshCompression level) { m_MeshCompression = level; }
    StreamCompression GetStreamCompression() const { return m_StreamCompression; }
    void SetStreamCompression(StreamCompression mode);         // converts the vertices
    int GetMeshUsageFlags() const { return m_MeshUsageFlags; } // a mask of enum MeshUsageFlags

    void AwakeAfterThreadedLoad() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;

protected:
    ~Mesh() override;

private:
    friend struct CompressedMesh;
    template <class T> using Array = Vector<T, MemLabel::Geometry>;
    static ShaderChannel GetUvChannel(int set) { return set ? kShaderChannelTexCoord1 : kShaderChannelTexCoord0; }
    bool IsFrozen() const { return m_StreamCompression != StreamCompression::Off; }

    void ConvertVertices(const ChannelFormats& formats);
    void ForgetVerticesFrom(uint32_t end);
    void SetChannel(ShaderChannel channel, const char* scriptName, const void* elements, size_t count);
    bool CheckIndices(const void* indices, uint32_t count, PrimitiveTopology topology, int flags) const;
    void ForgetDroppedIndices();
    void ResizeSubMesh(int subMesh, uint32_t indexCount);
    void ClearSkinCaches();
    void NotifyBoundsChanged();

    void UploadAfterLoad();
    void DropUploadedData();
    void UpdateVertexBufferObject(uint32_t channelMask);
    void DeleteVertexBuffer();

    template <class Kind> void TransferFields(Kind& transfer);
    const char* FindDamage();
    void DiscardGeometry();

    VertexData m_VertexData;
    bool m_HasAddedColors = false; // the mesh has none of its own
    Array<uint16_t> m_IndexBuffer;
    Array<SubMesh> m_SubMeshes = Array<SubMesh>(1);
    AABB m_LocalAABB;

    VBO* m_VBO = nullptr;
    uint32_t m_ChannelsInVBO = 0;
    uint32_t m_InternalMeshID = 0;
    uint32_t m_CurrentCPUFence = 0;
    bool m_WaitOnCPUFence = false;
    bool m_VerticesDirty = true, m_IndicesDirty = true;
    bool m_IndicesDropped = false; // only the vertex buffer still has the indices that the sub-meshes describe
    bool m_IsDynamic = false;

    MeshCompression m_MeshCompression = MeshCompression::Off;
    StreamCompression m_StreamCompression = StreamCompression::Off;
    bool m_IsReadable = true, m_KeepVertices = false, m_KeepIndices = false;
    int m_MeshUsageFlags = 0;

    Array<BoneInfluence> m_Skin;
    Array<Matrix4x4f> m_BindPose;
    Array<uint32_t> m_BoneNameHashes;
    uint32_t m_RootBoneNameHash = 0;
    BlendShapeData m_Shapes;

    // Derived from the skin on first use.
    static constexpr int kNotComputed = -1;
    int m_MaxBoneIndex = kNotComputed;
    Array<int32_t> m_CachedSkin1;
    Array<BoneInfluence2> m_CachedSkin2;
    Array<MinMaxAABB> m_CachedBonesAABB;

    MeshPhysicsData m_PhysicsData;
    MemberList<Object> m_ObjectUsers;
    MemberList<IntermediateAssetUser> m_IntermediateUsers;
    InstanceID m_OwnerInstanceID = 0; // the object that this copy was made for
};
