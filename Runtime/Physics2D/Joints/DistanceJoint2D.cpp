#include "Runtime/Physics2D/Joints/DistanceJoint2D.h"
#include "Runtime/Physics2D/SettingRanges.h"
#include "Runtime/Solver2D/Joints/DistanceJoint.h"
#include "Runtime/Solver2D/Joints/RopeJoint.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void DistanceJoint2D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Distance, "m_Distance");
    transfer.Transfer(m_MaxDistanceOnly, "m_MaxDistanceOnly");
    transfer.Align();
}
IMPLEMENT_TRANSFER(DistanceJoint2D)

void DistanceJoint2D::CheckConsistency() {
    Super::CheckConsistency();
    ClampJointValue2D(m_Distance, Solver2D::linearSlop);
}

void DistanceJoint2D::Create() {
    if (m_MaxDistanceOnly) {
        Solver2D::RopeJointDef rope;
        rope.maxLength = m_Distance;
        CreateAnchored(rope, {m_Distance});
    } else {
        Solver2D::DistanceJointDef rod;
        rod.length = m_Distance;
        rod.dampingRatio = 1;
        CreateAnchored(rod, {m_Distance});
    }
}
