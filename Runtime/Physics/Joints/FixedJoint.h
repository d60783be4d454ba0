#pragma once
#include "Runtime/Physics/Joints/Joint.h"

namespace Ulmar {

/// Welds the two bodies as they stand.
class FixedJoint : public Joint {
    ENGINE_CLASS(FixedJoint, Joint, 138)
private:
    void FillKind(PhysicsKit::JointDesc& desc) const override;
};

} // namespace Ulmar
