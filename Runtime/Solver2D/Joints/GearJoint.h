#pragma once
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

struct GearJointDef : JointDefOf<JointType::Gear> {
    Joint *joint1 = nullptr, *joint2 = nullptr;
    float ratio = 1;

    bool IsValid() const; // two hinges or sliders, with different bodies B that are not static
};

/// Couples two joints: coordinate 1 + ratio x coordinate 2 stays what it was, where a coordinate is a hinge's angle or
/// a slider's translation. Its own bodies are the bodies B of the two. It must be destroyed before either of them.
class GearJoint final : public Joint {
public:
    using Definition = GearJointDef;
    explicit GearJoint(const GearJointDef& definition);

    Vec2 GetAnchorA() const override { return m_Def.joint1->GetAnchorB(); }
    Vec2 GetAnchorB() const override { return m_Def.joint2->GetAnchorB(); }
    Vec2 GetReactionForce(float inv_dt) const override;
    float GetReactionTorque(float inv_dt) const override;
    void Dump() const override;

private:
    void InitVelocityConstraints(const SolverData& data) override;
    void SolveVelocityConstraints(const SolverData& data) override;
    bool SolvePositionConstraints(const SolverData& data) override;

    struct Side {
        const Joint* joint;
        float ratio;
        BodyPair bodies;
        Row row;
        float Measure(const SolverData& data);
    };
    float Measure(const SolverData& data);

    GearJointDef m_Def;
    Side m_Sides[2];
    float m_Constant = 0;
    float m_Mass = 0, m_Impulse = 0;
};

} // namespace Solver2D
