#pragma once
#include "Runtime/Physics/Joints/Joint.h"
#include "Runtime/Physics/Joints/SoftJointLimit.h"

namespace Ulmar {

/// A ball and socket for limbs: it twists about the joint's axis, and swings about the two axes perpendicular to it.
class CharacterJoint : public Joint {
    ENGINE_CLASS(CharacterJoint, Joint, 144)
public:
    void SetSwingAxis(const Vector3f& axis);

    void ResetToDefaults() override;
    void CheckConsistency() override;

private:
    void FillKind(PhysicsKit::JointDesc& desc) const override;
    Axes CalculateJointFrames() const override { return ToWorld(MakeAxes(m_SwingAxis)); }

    Vector3f m_SwingAxis{0, 1, 0};
    AngularJointLimits m_Limits;
};

} // namespace Ulmar
