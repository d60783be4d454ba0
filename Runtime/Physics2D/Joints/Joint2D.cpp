#include "Runtime/Physics2D/Joints/Joint2D.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Solver2D/Dynamics/World.h"
#include "Runtime/Solver2D/Joints/Joint.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void Joint2D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_CollideConnected, "m_CollideConnected");
    transfer.Align();
    transfer.Transfer(m_ConnectedRigidBody, "m_ConnectedRigidBody");
}
IMPLEMENT_TRANSFER(Joint2D)

void Joint2D::AwakeAfterLoad(AwakeMode mode) {
    const bool wasJoined = IsActiveAndEnabled(); // if not, JoinManager builds the joint
    Super::AwakeAfterLoad(mode);
    if (wasJoined && (mode == kAwakeFieldsWritten || mode & (kAwakeCreated | kAwakeAnimated))) Recreate(false);
}

void Joint2D::Deactivate(DeactivateMode mode) {
    Cleanup(mode != DeactivateMode::Inactive);
    Super::Deactivate(mode);
}

void Joint2D::Cleanup(bool forgetSavedState) {
    if (forgetSavedState) m_ReferenceAngle.reset();
    if (m_Joint) GetPhysics2DWorld().DestroyJoint(*m_Joint);
    m_Joint = nullptr;
}

void Joint2D::Recreate(bool forgetSavedState) {
    Cleanup(forgetSavedState);
    if (!IsActiveAndEnabled() || !GetBodyA() || !GetBodyB()) return;
    if (GetBodyA() == GetBodyB()) {
        ReportFormatted(__FILE__, __LINE__, kReportWarning, GetInstanceID(),
                        "Cannot create 2D joint on '%s' as it connects to itself.\n", GetName());
        return;
    }
    Create();
}

static Solver2D::Body* GetOrCreateBody(Rigidbody2D* rigidbody) {
    if (!rigidbody || !rigidbody->IsActive()) return nullptr;
    rigidbody->CreateBody();
    return rigidbody->GetBody();
}

Solver2D::Body* Joint2D::GetBodyA() const { return GetOrCreateBody(GetGameObject()->FindComponent<Rigidbody2D>()); }

Solver2D::Body* Joint2D::GetBodyB() const {
    Rigidbody2D* connected = m_ConnectedRigidBody;
    return connected ? GetOrCreateBody(connected) : &GetPhysics2DGroundBody();
}

float Joint2D::GetReferenceAngle() {
    if (!m_ReferenceAngle) m_ReferenceAngle = GetBodyB()->GetAngle() - GetBodyA()->GetAngle();
    return *m_ReferenceAngle;
}

void Joint2D::FinalizeCreateJoint(Solver2D::JointDef& definition) {
    definition.bodyA = GetBodyA();
    definition.bodyB = GetBodyB();
    definition.collideConnected = m_CollideConnected;
    definition.userData = this;
    m_Joint = GetPhysics2DWorld().CreateJoint(definition);
    definition.bodyA->SetAwake(true);
    definition.bodyB->SetAwake(true);
}
