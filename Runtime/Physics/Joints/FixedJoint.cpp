#include "Runtime/Physics/Joints/FixedJoint.h"
#include "Runtime/Physics/Joints/JointTransfer.h"

namespace Ulmar {

template <class Kind> void FixedJoint::Transfer(Kind& transfer) {
    TransferBaseFields(transfer, Stored::BodyOnly);
    TransferTrailingFields(transfer);
}
IMPLEMENT_TRANSFER(FixedJoint)

void FixedJoint::FillKind(PhysicsKit::JointDesc& desc) const {
    auto& joint = desc.kind.emplace<PhysicsKit::D6JointDesc>();
    std::ranges::fill(joint.linearMotion, PhysicsKit::JointMotion::Locked);
    joint.twistMotion = joint.swing1Motion = joint.swing2Motion = PhysicsKit::JointMotion::Locked;
}

} // namespace Ulmar
