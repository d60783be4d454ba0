#pragma once
#include "Platform/Physics/Bullet/Solving/BulletJoint.h"

namespace PhysicsKit {

/// Turns one joint into the rows of one step. Errors and speeds are those of frame B relative to frame A. The rows
/// point into `impulses`, which has to outlive the step.
struct JointWriter {
    RowWriter& writer;
    btRigidBody& a;
    btRigidBody& b;
    btTransform frameA, frameB; // in world space
    BulletJoint::Impulses& impulses;

    void Write(const D6JointDesc& joint);
    /// The angle is the last step's, and becomes this step's, in rad.
    void Write(const RevoluteJointDesc& joint, float& angle);
    void Write(const DistanceJointDesc& joint);

private:
    btVector3 AxisA(int index) const { return frameA.getBasis().getColumn(index); }
    btVector3 Offset() const { return frameB.getOrigin() - frameA.getOrigin(); }
    btQuaternion RelativeRotation() const;
    Jacobian Along(const btVector3& direction) const;
    Jacobian About(const btVector3& axis) const { return Jacobian::About(a, b, axis); }

    void LockAnchors();
    void WriteLinear(const D6JointDesc& joint);
    void WriteLinearLimit(const D6JointDesc& joint, btVector3 offset);
    void SteadySideways(const D6JointDesc& joint, const btVector3& outwards, float stiffness);
    void WriteTwist(const D6JointDesc& joint);
    void WriteSwing(int axis, JointMotion motion, JointMotion otherMotion, const JointLimit& limit);
    void WriteCone(const D6JointDesc& joint);
    void WriteFriction(const D6JointDesc& joint, JointMotion swing1, JointMotion swing2);
    void WriteDrives(const D6JointDesc& joint);
    void Drive(const Jacobian& jacobian, float error, float speed, const JointDriveDesc& drive, float& impulse);
    void Range(const Jacobian& jacobian, float value, const JointLimit& low, const JointLimit& high, float impulse[2]);
};

/// Swing-twist decomposition: returns the turn about x. The swing is rotation * twist.inverse().
btQuaternion GetTwist(const btQuaternion& rotation);

} // namespace PhysicsKit
