#pragma once
#include "Platform/Physics/Bullet/Solving/BulletJoint.h"

namespace PhysicsKit {

/// Turns one joint into rows for one step. Errors and speeds are those of frame B as frame A sees it.
struct JointRows {
    RowWriter& writer;
    btRigidBody& a;
    btRigidBody& b;
    btTransform frameA, frameB; // in world space
    BulletJoint::Impulses& impulses;

    void Write(const D6JointDesc& joint);
    void Write(const RevoluteJointDesc& joint, float& angle); // the angle goes on counting from the last step's
    void Write(const DistanceJointDesc& joint);

private:
    btVector3 AxisA(int index) const { return frameA.getBasis().getColumn(index); }
    btVector3 Offset() const { return frameB.getOrigin() - frameA.getOrigin(); }
    btQuaternion RelativeRotation() const;
    Jacobian Along(const btVector3& direction) const;
    Jacobian About(const btVector3& axis) const { return Jacobian::About(a, b, axis); }

    void LockAnchors();
    void WriteLinear(const D6JointDesc& joint);
    void WriteTwist(const D6JointDesc& joint);
    void WriteSwing(int axis, JointMotion motion, JointMotion otherMotion, const JointLimit& limit);
    void WriteCone(const D6JointDesc& joint);
    void WriteDrives(const D6JointDesc& joint);
    void Drive(const Jacobian& jacobian, float error, float speed, const JointDriveDesc& drive, float& impulse);
    void Range(const Jacobian& jacobian, float value, const JointLimit& low, const JointLimit& high, float impulse[2]);
};

/// The part of a rotation that turns about x. What remains, rotation * twist.inverse(), is the swing.
btQuaternion GetTwist(const btQuaternion& rotation);

} // namespace PhysicsKit
