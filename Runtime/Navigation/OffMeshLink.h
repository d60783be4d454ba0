#pragma once
#include "Runtime/Objects/Behaviour.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Objects/Transform.h"

/// A way between two points that no polygons join: a jump, a ladder, a door. A link that was baked into the mesh only
/// switches its connector and sets its cost. Any other, and a baked one that follows its transforms, keeps a run-time
/// connector between them, if they lie in one tile of the mesh or in two that touch.
class OffMeshLink : public Behaviour {
    ENGINE_CLASS(OffMeshLink, Behaviour, 191)
public:
    uint32_t GetRunTimeConnector() const { return m_RunTimeConnector; } // 0 for none
    uint32_t GetBakedConnector() const;                                 // its present handle, or 0

    // For the manager
    void Upkeep();
    void ForgetConnector() { m_RunTimeConnector = 0; } // the mesh has removed it already
    void MarkForRebuild() {
        ForgetConnector();
        m_NeedsRebuild = true;
    }

    void AwakeAfterLoad(AwakeMode mode) override;

protected:
    void JoinManager() override;
    void LeaveManager() override;

private:
    bool KeepsRunTimeConnector() const { return !m_DtPolyRef || m_AutoUpdatePositions; }
    void EnableBakedConnector(bool enabled);
    void Rebuild();
    void CreateRunTimeConnector();
    void RemoveRunTimeConnector(bool unregister);
    bool PositionsChanged() const;

    PPtr<Transform> m_Start, m_End;
    uint32_t m_NavMeshLayer = 0;
    uint32_t m_DtPolyRef = 0;  // the handle that its connector had when it was baked
    float m_CostOverride = -1; // a negative value stands for the layer's cost
    bool m_BiDirectional = true;
    bool m_Activated = true;
    bool m_AutoUpdatePositions = false;

    bool m_NeedsRebuild = false;
    uint32_t m_RunTimeConnector = 0;
    int m_ManagerIndex = -1;
};
