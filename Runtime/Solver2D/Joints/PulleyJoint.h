#pragma once
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

struct PulleyJointDef : JointDefOf<JointType::Pulley> {
    Vec2 groundAnchorA, groundAnchorB; // in world coordinates
    Vec2 localAnchorA, localAnchorB;
    float lengthA = 0, lengthB = 0;
    float ratio = 1;
};

/// Each body hangs from a ground anchor, and length A + ratio x length B stays what the definition makes it.
class PulleyJoint final : public AnchoredJoint<PulleyJointDef> {
public:
    using AnchoredJoint::AnchoredJoint;
    void ShiftOrigin(Vec2 newOrigin) override;
    Vec2 GetReactionForce(float inv_dt) const override;
    void Dump() const override;

private:
    void InitVelocityConstraints(const SolverData& data) override;
    void SolveVelocityConstraints(const SolverData& data) override;
    bool SolvePositionConstraints(const SolverData& data) override;

    struct Strand {
        Vec2 direction; // away from the ground anchor
        // The linear and the angular impulse on the body per unit of tension.
        Vec2 linear;
        float angular = 0;
    };
    struct Rope {
        Strand a, b;
        float length = 0, mass = 0;
    };
    Rope Measure(const SolverData& data) const;
    void Pull(auto* states, const Rope& rope, float impulse) const;

    Rope m_Rope;
    float m_Impulse = 0;
};

} // namespace Solver2D
