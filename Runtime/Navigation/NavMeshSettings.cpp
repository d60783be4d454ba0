#include "Runtime/Navigation/NavMeshSettings.h"
#include "Runtime/Navigation/NavMesh.h"
#include "Runtime/Navigation/NavMeshManager.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void NavMeshSettings::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_NavMesh, "m_NavMesh");
}
IMPLEMENT_TRANSFER(NavMeshSettings)

NavMesh* NavMeshSettings::ResolveMeshAsset() const { return m_NavMesh; }

Nav::NavMesh* NavMeshSettings::ResolveRuntimeMesh() const {
    const NavMesh* asset = ResolveMeshAsset();
    return asset ? asset->GetRuntimeMesh() : nullptr;
}

bool NavMeshSettings::SetOffMeshConnectorUserId(Nav::PolyHandle connector, uint32_t userId) {
    Nav::NavMesh* mesh = ResolveRuntimeMesh();
    return mesh && Nav::succeeded(mesh->setConnectorUserId(connector, userId));
}

Nav::Result NavMeshSettings::SetOffMeshConnectorCost(Nav::PolyHandle connector, float cost) {
    Nav::NavMesh* mesh = ResolveRuntimeMesh();
    return mesh ? mesh->setConnectorCost(connector, cost) : 0;
}

Nav::Result NavMeshSettings::SetOffMeshConnectorEnabled(Nav::PolyHandle connector, bool enabled) {
    Nav::NavMesh* mesh = ResolveRuntimeMesh();
    return mesh ? mesh->setConnectorEnabled(connector, enabled) : 0;
}

void NavMeshSettings::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    NavMeshManager* manager = LookupNavMeshManager();
    if (!manager) return;
    manager->DetachMesh();
    NavMesh* asset = ResolveMeshAsset();
    if (!asset) return;
    asset->BuildRuntimeMesh(); // an earlier level may have carved it
    manager->AttachMesh(asset->GetRuntimeMesh(), asset->GetHeightQuery(), GetInstanceID());
}

// The next level's settings may be awake before these are released, and then the crowd is theirs.
void NavMeshSettings::ReleaseMainThreadResources() {
    NavMeshManager* manager = LookupNavMeshManager();
    if (manager && manager->GetAttachingSettings() == GetInstanceID()) manager->DetachMesh();
}
