#include "Runtime/Physics/Joints/CharacterJoint.h"
#include "Runtime/Physics/Joints/JointTransfer.h"

namespace Ulmar {

template <class Kind> void CharacterJoint::Transfer(Kind& transfer) {
    TransferBaseFields(transfer, Stored::AnchorsAndAxis);
    transfer.Transfer(m_SwingAxis, "m_SwingAxis");
    transfer.Transfer(m_Limits.lowTwist, "m_LowTwistLimit");
    transfer.Transfer(m_Limits.highTwist, "m_HighTwistLimit");
    transfer.Transfer(m_Limits.swing1, "m_Swing1Limit");
    transfer.Transfer(m_Limits.swing2, "m_Swing2Limit");
    TransferTrailingFields(transfer);
}
IMPLEMENT_TRANSFER(CharacterJoint)

void CharacterJoint::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Limits = {.lowTwist = {-20}, .highTwist = {70}, .swing1 = {40}, .swing2 = {0}};
}

void CharacterJoint::CheckConsistency() {
    constexpr float kHalfTurn = 180;
    Super::CheckConsistency();
    for (SoftJointLimit* twist : {&m_Limits.lowTwist, &m_Limits.highTwist})
        twist->limit = std::clamp(twist->limit, -kHalfTurn, kHalfTurn);
    for (SoftJointLimit* swing : {&m_Limits.swing1, &m_Limits.swing2})
        swing->limit = std::clamp(swing->limit, 0.0f, kHalfTurn);
}

void CharacterJoint::SetSwingAxis(const Vector3f& axis) {
    m_SwingAxis = axis;
    ApplyChanges(kAxes);
}

void CharacterJoint::FillKind(PhysicsKit::JointDesc& desc) const {
    auto& joint = desc.kind.emplace<PhysicsKit::D6JointDesc>();
    std::ranges::fill(joint.linearMotion, PhysicsKit::JointMotion::Locked);
    joint.twistMotion = joint.swing1Motion = joint.swing2Motion = PhysicsKit::JointMotion::Limited;
    m_Limits.CopyTo(joint);
}

} // namespace Ulmar
