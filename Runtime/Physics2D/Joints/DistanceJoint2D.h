#pragma once
#include "Runtime/Physics2D/Joints/AnchoredJoint2D.h"

/// Keeps the anchors a distance apart: a rod, or a rope.
class DistanceJoint2D : public AnchoredJoint2D {
    ENGINE_CLASS(DistanceJoint2D, AnchoredJoint2D, 232)
public:
    void CheckConsistency() override;

private:
    void Create() override;

    float m_Distance = 1;
    bool m_MaxDistanceOnly = false; // true for a rope
};
