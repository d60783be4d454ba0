#pragma once
#include "Runtime/Navigation/HeightMeshQuery.h"
#include "Runtime/Objects/NamedObject.h"

/// The asset: a baked tile set, and the terrains under it. Awake, it holds the run-time mesh that is made from them;
/// carving changes that mesh and never the stored bytes.
class NavMesh : public NamedObject {
    ENGINE_CLASS(NavMesh, NamedObject, 194)
public:
    ~NavMesh() override { ReleaseRuntimeMesh(); }

    void BuildRuntimeMesh(); // replaces an earlier one
    void ReleaseRuntimeMesh();

    // These are null for an asset that is empty or damaged.
    Nav::NavMesh* GetRuntimeMesh() const { return m_Mesh.get(); }
    Nav::NavMeshQuery* GetQuery() const { return m_Query.get(); }
    /// Also null if the tiles alone give the heights.
    const HeightMeshQuery* GetHeightQuery() const { return m_HeightQuery.get(); }

    /// Undoes the carving of a tile. Its baked connectors keep what their links have set.
    void RestoreTile(int slot);
    /// Carving renumbers connectors: this is the present handle of the one that had that handle when it was baked.
    Nav::PolyHandle FindBakedConnector(Nav::PolyHandle bakedHandle) const;

    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override { ReleaseRuntimeMesh(); }

private:
    Nav::Array<uint8_t> m_MeshData;
    Heightmaps m_Heightmaps;

    std::unique_ptr<Nav::NavMesh> m_Mesh;
    std::unique_ptr<Nav::NavMeshQuery> m_Query;
    std::unique_ptr<HeightMeshQuery> m_HeightQuery;
    Nav::Array<Nav::PolyHandle> m_FirstBakedConnectors; // handles by slot, from before any carving
};
