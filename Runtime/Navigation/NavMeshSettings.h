#pragma once
#include "Runtime/Nav/Mesh/TileFormat.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/PPtr.h"

class NavMesh;
namespace Nav {
class NavMesh;
}

/// Names a level's navigation mesh. When it wakes, the crowd is built on a fresh copy of that mesh.
class NavMeshSettings : public LevelGameManager {
    ENGINE_CLASS(NavMeshSettings, LevelGameManager, 196)
public:
    NavMesh* ResolveMeshAsset() const;
    Nav::NavMesh* ResolveRuntimeMesh() const;

    // Without a mesh these do nothing, and return false or 0.
    bool SetOffMeshConnectorUserId(Nav::PolyHandle connector, uint32_t userId);
    Nav::Result SetOffMeshConnectorCost(Nav::PolyHandle connector, float cost);
    Nav::Result SetOffMeshConnectorEnabled(Nav::PolyHandle connector, bool enabled);

    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;

private:
    PPtr<NavMesh> m_NavMesh;
};

inline NavMeshSettings* LookupNavMeshSettings() {
    return GetManagerInSlot<NavMeshSettings>(ManagerSlot::NavMeshSettings);
}
