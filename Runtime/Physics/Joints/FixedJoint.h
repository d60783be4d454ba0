#pragma once
#include "Runtime/Physics/Joints/Joint.h"

namespace Ulmar {

/// Welds two bodies together in their current relative pose.
class FixedJoint : public Joint {
    ENGINE_CLASS(FixedJoint, Joint, 138)
private:
    void FillKind(PhysicsKit::JointDesc& desc) const override;
};

} // namespace Ulmar
