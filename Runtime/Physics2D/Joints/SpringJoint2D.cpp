#include "Runtime/Physics2D/Joints/SpringJoint2D.h"
#include "Runtime/Physics2D/SettingRanges.h"
#include "Runtime/Solver2D/Joints/DistanceJoint.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void SpringJoint2D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Distance, "m_Distance");
    transfer.Transfer(m_DampingRatio, "m_DampingRatio");
    transfer.Transfer(m_Frequency, "m_Frequency");
}
IMPLEMENT_TRANSFER(SpringJoint2D)

void SpringJoint2D::CheckConsistency() {
    Super::CheckConsistency();
    ClampJointValue2D(m_Distance, Solver2D::linearSlop);
    ClampJointValue2D(m_DampingRatio, 0, 1);
    ClampJointValue2D(m_Frequency, 0);
}

void SpringJoint2D::Create() {
    Solver2D::DistanceJointDef spring;
    spring.length = m_Distance;
    spring.frequencyHz = m_Frequency;
    spring.dampingRatio = m_DampingRatio;
    CreateAnchored(spring, {m_Distance, m_Frequency, m_DampingRatio});
}
