#include "Runtime/Navigation/OffMeshLink.h"
#include "Runtime/Navigation/NavMesh.h"
#include "Runtime/Navigation/NavMeshLayers.h"
#include "Runtime/Navigation/NavMeshManager.h"
#include "Runtime/Navigation/NavMeshSettings.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void OffMeshLink::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_NavMeshLayer, "m_NavMeshLayer");
    transfer.Transfer(m_Start, "m_Start");
    transfer.Transfer(m_End, "m_End");
    transfer.Transfer(m_DtPolyRef, "m_DtPolyRef", kHiddenField);
    transfer.Transfer(m_CostOverride, "m_CostOverride");
    transfer.Align();
    transfer.Transfer(m_BiDirectional, "m_BiDirectional");
    transfer.Transfer(m_Activated, "m_Activated");
    transfer.Transfer(m_AutoUpdatePositions, "m_AutoUpdatePositions");
}
IMPLEMENT_TRANSFER(OffMeshLink)

// ---- its baked connector

uint32_t OffMeshLink::GetBakedConnector() const {
    const NavMeshSettings* settings = LookupNavMeshSettings();
    // Asking for the asset after it has gone would load it again.
    const bool hasMesh = settings && m_DtPolyRef && LookupNavMeshManager()->CrowdMesh();
    const NavMesh* asset = hasMesh ? settings->ResolveMeshAsset() : nullptr;
    return asset ? asset->FindBakedConnector(m_DtPolyRef) : 0;
}

void OffMeshLink::EnableBakedConnector(bool enabled) {
    const uint32_t connector = GetBakedConnector();
    if (connector) LookupNavMeshSettings()->SetOffMeshConnectorEnabled(connector, enabled);
}

void OffMeshLink::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (KeepsRunTimeConnector()) {
        m_NeedsRebuild = true; // its transforms may not be awake yet
        if (IsActiveAndEnabled()) LookupNavMeshManager()->EnrolOffMeshLink(*this, m_ManagerIndex);
        return;
    }
    RemoveRunTimeConnector(true);
    const uint32_t connector = GetBakedConnector();
    if (!connector) return;
    NavMeshSettings& settings = *LookupNavMeshSettings();
    settings.SetOffMeshConnectorUserId(connector, GetInstanceID());
    settings.SetOffMeshConnectorCost(connector, m_CostOverride);
    settings.SetOffMeshConnectorEnabled(connector, m_Activated);
}

void OffMeshLink::JoinManager() {
    if (!KeepsRunTimeConnector()) return EnableBakedConnector(m_Activated);
    m_NeedsRebuild = true;
    Rebuild();
}

void OffMeshLink::LeaveManager() {
    EnableBakedConnector(m_Activated); // the baked connector stays usable without the link
    RemoveRunTimeConnector(true);
}

// ---- its run-time connector

void OffMeshLink::Upkeep() {
    if (m_NeedsRebuild || (m_AutoUpdatePositions && PositionsChanged())) Rebuild();
}

void OffMeshLink::Rebuild() {
    // Switching a connector makes all paths stale, which a link that searches for ground in every frame must not do.
    if (m_NeedsRebuild) EnableBakedConnector(false);
    RemoveRunTimeConnector(false);
    CreateRunTimeConnector();
    m_NeedsRebuild = false;
}

void OffMeshLink::CreateRunTimeConnector() {
    LookupNavMeshManager()->EnrolOffMeshLink(*this, m_ManagerIndex);
    if (m_RunTimeConnector || !m_Activated || m_NavMeshLayer == NavMeshLayers::kNotWalkableLayer) return;
    const Transform *start = m_Start, *end = m_End;
    Nav::NavMesh* mesh = LookupNavMeshManager()->CrowdMesh();
    if (!start || !end || !mesh) return;
    m_RunTimeConnector = mesh->addRunTimeConnector(start->GetPosition(), end->GetPosition(), GetInstanceID(),
                                                   m_BiDirectional, m_NavMeshLayer);
    mesh->setConnectorCost(m_RunTimeConnector, m_CostOverride);
}

void OffMeshLink::RemoveRunTimeConnector(bool unregister) {
    if (unregister && m_ManagerIndex >= 0) LookupNavMeshManager()->DismissOffMeshLink(m_ManagerIndex);
    if (const uint32_t connector = std::exchange(m_RunTimeConnector, 0))
        LookupNavMeshManager()->CrowdMesh()->removeRunTimeConnector(connector);
}

bool OffMeshLink::PositionsChanged() const {
    const Transform *start = m_Start, *end = m_End;
    if (!start || !end) return false;
    const Nav::RunTimeConnector* connector =
        LookupNavMeshManager()->CrowdMesh()->runTimeConnectorOf(m_RunTimeConnector);
    if (!connector) return true;
    const float sqrRadius = connector->radius * connector->radius;
    return SqrMagnitude(start->GetPosition() - connector->start) >= sqrRadius ||
           SqrMagnitude(end->GetPosition() - connector->end) >= sqrRadius;
}
