#include "Runtime/Objects/Behaviour.h"
#include "Runtime/Objects/ComponentEnding.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void Behaviour::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Enabled, "m_Enabled");
    transfer.Align();
}
IMPLEMENT_TRANSFER(Behaviour)

void Behaviour::SetEnabled(bool enabled) {
    m_IsDisabledWithParent = false;
    if (m_Enabled == enabled) return;
    m_Enabled = enabled;
    UpdateManagerMembership(IsActive());
}

void Behaviour::DisableWithParent() {
    if (!m_Enabled) return;
    m_Enabled = false;
    m_IsDisabledWithParent = true;
    UpdateManagerMembership(IsActive());
}

void Behaviour::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    UpdateManagerMembership(IsActive());
}

void Behaviour::Deactivate(DeactivateMode) { UpdateManagerMembership(false); }

void Behaviour::UpdateManagerMembership(bool active) {
    bool join = active && m_Enabled && CanJoinManager() && !ComponentEnding::IsUnderWay(*this);
    if (join == m_IsJoined) return;
    m_IsJoined = join;
    if (join)
        JoinManager();
    else
        LeaveManager();
}
