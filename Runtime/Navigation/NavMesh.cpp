#include "Runtime/Navigation/NavMesh.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Navigation/NavMeshManager.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void NavMesh::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_MeshData, "m_MeshData");
    transfer.Transfer(m_Heightmaps, "m_Heightmaps");
}
IMPLEMENT_TRANSFER(NavMesh)

void NavMesh::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    BuildRuntimeMesh();
}

void NavMesh::BuildRuntimeMesh() {
    constexpr int kSearchNodes = 2048;
    constexpr float kStepMargin = 1.05f;
    ReleaseRuntimeMesh();
    if (m_MeshData.empty()) return;

    auto mesh = std::make_unique<Nav::NavMesh>();
    if (Nav::failed(mesh->loadTileSet(m_MeshData))) return ReportErrorAbout(GetInstanceID(), "Creating NavMesh failed");
    if (mesh->tileSlotCount() == 0) return;
    m_Mesh = std::move(mesh);
    m_Query = std::make_unique<Nav::NavMeshQuery>(*m_Mesh, kSearchNodes);
    for (int slot = 0; slot < m_Mesh->tileSlotCount(); ++slot)
        m_FirstBakedConnectors.push_back(m_Mesh->bakedConnectorHandle(slot, 0));

    const Nav::TileHeader* first = m_Mesh->tileAtSlot(0).header;
    if (!first || (!first->hasHeightMesh() && m_Heightmaps.empty())) return;
    m_HeightQuery = std::make_unique<HeightMeshQuery>();
    m_HeightQuery->Configure(m_Heightmaps, first->agentClimb * kStepMargin);
    m_Query->setHeightQuery(m_HeightQuery.get());
}

void NavMesh::ReleaseRuntimeMesh() {
    if (!m_Mesh) return;
    if (NavMeshManager* manager = LookupNavMeshManager()) manager->ForgetMeshIfCurrent(*m_Mesh);
    m_Query.reset();
    m_HeightQuery.reset();
    m_Mesh.reset();
    m_FirstBakedConnectors.clear();
}

void NavMesh::RestoreTile(int slot) {
    struct ConnectorState {
        Nav::OffMeshConnector record;
        uint32_t flags;
    };
    TempVector<ConnectorState> states;
    while (const Nav::PolyHandle handle = m_Mesh->bakedConnectorHandle(slot, int(states.size())))
        states.push_back({*m_Mesh->connectorRecord(handle), m_Mesh->resolveHandle(handle).flags()});

    m_Mesh->restoreTileFromSet(m_MeshData, slot);
    for (int index = 0; const ConnectorState& state : states) {
        const Nav::PolyHandle handle = m_Mesh->bakedConnectorHandle(slot, index++);
        m_Mesh->setConnectorCost(handle, state.record.cost);
        m_Mesh->setConnectorUserId(handle, state.record.userId);
        if (m_Mesh->resolveHandle(handle).flags() != state.flags) m_Mesh->setConnectorEnabled(handle, state.flags != 0);
    }
}

Nav::PolyHandle NavMesh::FindBakedConnector(Nav::PolyHandle bakedHandle) const {
    if (!m_Mesh || !bakedHandle) return 0;
    const uint32_t slot = m_Mesh->slotOf(bakedHandle);
    if (slot >= m_FirstBakedConnectors.size()) return 0;
    return m_Mesh->bakedConnectorHandle(int(slot), int(bakedHandle - m_FirstBakedConnectors[slot]));
}
