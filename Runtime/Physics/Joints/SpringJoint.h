#pragma once
#include "Runtime/Physics/Joints/Joint.h"

namespace Ulmar {

/// A spring that pulls or pushes the two anchors while their distance is outside a range.
class SpringJoint : public Joint {
    ENGINE_CLASS(SpringJoint, Joint, 145)
public:
    void ResetToDefaults() override;

private:
    struct Values {
        float spring = 2;
        float damper = 0.2f;
        float minDistance = 0; // may be the larger of the two
        float maxDistance = 0.5f;
    };
    void FillKind(PhysicsKit::JointDesc& desc) const override;

    Values m_Values;
};

} // namespace Ulmar
