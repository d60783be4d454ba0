#include "Runtime/Physics/Joints/ConfigurableJoint.h"
#include "Runtime/Physics/Joints/JointTransfer.h"

namespace Ulmar {

template <class Kind> void ConfigurableJoint::Transfer(Kind& transfer) {
    TransferBaseFields(transfer, Stored::AnchorsAndAxis);
    transfer.Transfer(m_Values.secondaryAxis, "m_SecondaryAxis");
    transfer.Transfer(m_Values.linearMotion[0], "m_XMotion");
    transfer.Transfer(m_Values.linearMotion[1], "m_YMotion");
    transfer.Transfer(m_Values.linearMotion[2], "m_ZMotion");
    transfer.Transfer(m_Values.angularMotion[0], "m_AngularXMotion");
    transfer.Transfer(m_Values.angularMotion[1], "m_AngularYMotion");
    transfer.Transfer(m_Values.angularMotion[2], "m_AngularZMotion");
    transfer.Transfer(m_Values.linearLimit, "m_LinearLimit");
    transfer.Transfer(m_Values.angularLimits.lowTwist, "m_LowAngularXLimit");
    transfer.Transfer(m_Values.angularLimits.highTwist, "m_HighAngularXLimit");
    transfer.Transfer(m_Values.angularLimits.swing1, "m_AngularYLimit");
    transfer.Transfer(m_Values.angularLimits.swing2, "m_AngularZLimit");
    transfer.Transfer(m_Values.targetPosition, "m_TargetPosition");
    transfer.Transfer(m_Values.targetVelocity, "m_TargetVelocity");
    transfer.Transfer(m_Values.linearDrive[0], "m_XDrive");
    transfer.Transfer(m_Values.linearDrive[1], "m_YDrive");
    transfer.Transfer(m_Values.linearDrive[2], "m_ZDrive");
    transfer.Transfer(m_Values.targetRotation, "m_TargetRotation");
    transfer.Transfer(m_Values.targetAngularVelocity, "m_TargetAngularVelocity");
    transfer.Transfer(m_Values.rotationDriveMode, "m_RotationDriveMode");
    transfer.Transfer(m_Values.twistDrive, "m_AngularXDrive");
    transfer.Transfer(m_Values.swingDrive, "m_AngularYZDrive");
    transfer.Transfer(m_Values.slerpDrive, "m_SlerpDrive");
    transfer.Transfer(m_Values.projectionMode, "m_ProjectionMode");
    transfer.Transfer(m_Values.projectionDistance, "m_ProjectionDistance");
    transfer.Transfer(m_Values.projectionAngle, "m_ProjectionAngle");
    transfer.Transfer(m_Values.configuredInWorldSpace, "m_ConfiguredInWorldSpace");
    transfer.Transfer(m_Values.swapBodies, "m_SwapBodies");
    transfer.Align();
    TransferTrailingFields(transfer);
}
IMPLEMENT_TRANSFER(ConfigurableJoint)

void ConfigurableJoint::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Values = {};
}

void ConfigurableJoint::SetSecondaryAxis(const Vector3f& axis) {
    m_Values.secondaryAxis = axis;
    ApplyChanges(kAxes);
}

Joint::Axes ConfigurableJoint::CalculateJointFrames() const {
    const Axes axes = MakeAxes(m_Values.secondaryAxis);
    return m_Values.configuredInWorldSpace ? axes : ToWorld(axes);
}

void ConfigurableJoint::FillKind(PhysicsKit::JointDesc& desc) const {
    auto& joint = desc.kind.emplace<PhysicsKit::D6JointDesc>();
    std::ranges::copy(m_Values.linearMotion, joint.linearMotion);
    joint.twistMotion = m_Values.angularMotion[0];
    joint.swing1Motion = m_Values.angularMotion[1];
    joint.swing2Motion = m_Values.angularMotion[2];
    joint.linearLimit = m_Values.linearLimit.AsDistance();
    m_Values.angularLimits.CopyTo(joint);

    std::ranges::copy(m_Values.linearDrive, joint.linearDrive);
    joint.twistDrive = m_Values.twistDrive;
    joint.swingDrive = m_Values.swingDrive;
    joint.slerpDrive = m_Values.slerpDrive;
    joint.useSlerpDrive = m_Values.rotationDriveMode != 0;
    joint.drivePose = ToKit(m_Values.targetPosition, m_Values.targetRotation);
    joint.driveLinearVelocity = ToKit(m_Values.targetVelocity);
    joint.driveAngularVelocity = ToKit(m_Values.targetAngularVelocity);

    joint.projection = m_Values.projectionMode;
    joint.projectionDistance = m_Values.projectionDistance;
    joint.projectionAngle = ToKitAngle(m_Values.projectionAngle);
}

} // namespace Ulmar
