#pragma once
#include "Runtime/Physics2D/Joints/AnchoredJoint2D.h"

/// Pulls and pushes the anchors towards a distance.
class SpringJoint2D : public AnchoredJoint2D {
    ENGINE_CLASS(SpringJoint2D, AnchoredJoint2D, 231)
public:
    void CheckConsistency() override;

private:
    void Create() override;

    float m_Distance = 1;
    float m_DampingRatio = 0; // at 1 it no longer overshoots
    float m_Frequency = 1;    // Hz; at 0 it is rigid
};
