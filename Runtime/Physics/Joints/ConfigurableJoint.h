#pragma once
#include "Runtime/Physics/Joints/Joint.h"
#include "Runtime/Physics/Joints/SoftJointLimit.h"

/// The stored form of a joint's drive.
struct JointDrive : PhysicsKit::JointDriveDesc {
    static constexpr const char* kTypeName = "JointDrive";

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.SetVersion(2);
        transfer.Transfer(mode, "mode", kBasicField);
        transfer.Transfer(spring, "positionSpring", kBasicField);
        transfer.Transfer(damping, "positionDamper", kBasicField);
        transfer.Transfer(forceLimit, "maximumForce", kBasicField);
    }
};

namespace Ulmar {

/// All six degrees of freedom, each locked, limited or free, with drives. Its x axis is the joint's axis, its y axis
/// the secondary one. Targets are poses of the connected body relative to the joint's own body, or the other way round
/// if the bodies are swapped.
class ConfigurableJoint : public Joint {
    ENGINE_CLASS(ConfigurableJoint, Joint, 153)
public:
    void SetSecondaryAxis(const Vector3f& axis);
    void ResetToDefaults() override;

private:
    using Motion = PhysicsKit::JointMotion;
    struct Values {
        Vector3f secondaryAxis{0, 1, 0};
        Motion linearMotion[3] = {Motion::Free, Motion::Free, Motion::Free};
        Motion angularMotion[3] = {Motion::Free, Motion::Free, Motion::Free};
        SoftJointLimit linearLimit;
        AngularJointLimits angularLimits;

        Vector3f targetPosition;
        Vector3f targetVelocity;
        JointDrive linearDrive[3];
        Quaternionf targetRotation;
        Vector3f targetAngularVelocity; // radians a second
        int rotationDriveMode = 0;      // 0 for the twist and swing drives, others for the slerp drive
        JointDrive twistDrive, swingDrive, slerpDrive;

        PhysicsKit::JointProjection projectionMode = PhysicsKit::JointProjection::None;
        float projectionDistance = 0.1f;
        float projectionAngle = 5;           // degrees
        bool configuredInWorldSpace = false; // true if both axes are in world space
        bool swapBodies = false;
    };
    void FillKind(PhysicsKit::JointDesc& desc) const override;
    Axes CalculateJointFrames() const override;
    int GetOwnBodyIndex() const override { return m_Values.swapBodies ? 1 : 0; }

    Values m_Values;
};

} // namespace Ulmar
