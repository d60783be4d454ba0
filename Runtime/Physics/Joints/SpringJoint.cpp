#include "Runtime/Physics/Joints/SpringJoint.h"
#include "Runtime/Physics/Joints/JointTransfer.h"

namespace Ulmar {

template <class Kind> void SpringJoint::Transfer(Kind& transfer) {
    TransferBaseFields(transfer, Stored::Anchors);
    transfer.Transfer(m_Values.spring, "m_Spring", kBasicField);
    transfer.Transfer(m_Values.damper, "m_Damper", kBasicField);
    transfer.Transfer(m_Values.minDistance, "m_MinDistance", kBasicField);
    transfer.Transfer(m_Values.maxDistance, "m_MaxDistance", kBasicField);
    TransferTrailingFields(transfer);
}
IMPLEMENT_TRANSFER(SpringJoint)

void SpringJoint::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Values = {};
}

void SpringJoint::FillKind(PhysicsKit::JointDesc& desc) const {
    auto [nearest, farthest] = std::minmax(m_Values.minDistance, m_Values.maxDistance);
    desc.kind = PhysicsKit::DistanceJointDesc{nearest, farthest, {m_Values.spring, m_Values.damper}};
}

} // namespace Ulmar
