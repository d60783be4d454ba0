// How an animation moves and turns a body.
#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Solver2D/Dynamics/Body.h"

/// The speed here of a raft that this is a child of. It is 0 if a script or an animation moves her, which takes this
/// one along.
Vector2f Rigidbody2D::GetCarrierVelocity() const {
    const Rigidbody2D* raft = FindAttachedRigidbody2D(*GetGameObject(), this);
    return raft && raft->m_Body && !raft->m_StepTarget ? raft->m_Body->GetVelocityAt(m_Body->GetPosition())
                                                       : Vector2f();
}

void Rigidbody2D::SetAngleTarget(float angle) {
    if (!m_Body || !std::isfinite(angle)) return;
    const Solver2D::Rot difference(angle - m_Body->GetAngle());
    if (!HasAngleTarget()) m_SavedAngularVelocity = m_Body->GetAngularVelocity();
    m_Body->SetAngularVelocity(std::atan2(difference.s, difference.c) / GetTimeManager().GetFixedDeltaTime());
    m_Body->SetAngularDamping(0);
    GetPhysics2DManager().RestoreAfterStep(*this);
}

void Rigidbody2D::RestoreAfterAngleTarget() {
    if (!HasAngleTarget()) return;
    m_AngleTargetNode.Leave();
    if (std::exchange(m_StepTarget, std::nullopt)) m_Body->SetLinearVelocity({});
    m_Body->SetAngularVelocity(m_SavedAngularVelocity);
    m_Body->SetAngularDamping(m_AngularDrag);
}

void Rigidbody2D::SetGravityWeight(float weight) {
    m_GravityWeight = weight;
    m_Body->SetGravityScale(m_GravityScale > 0 ? weight * m_GravityScale : m_GravityScale);
    SetSleepingMode(m_SleepingMode);
}

/// A frame may take several steps before it brings new root motion.
void Rigidbody2D::RestoreGravityAfterRootMotion() {
    if (m_GravityWeight != 1 && GetTimeManager().GetFrameCount() > m_RootMotionFrame + 1) SetGravityWeight(1);
}

void Rigidbody2D::ApplyRootMotion(RootMotionData* motion) {
    if (!m_Body || motion->didApply) return;
    motion->didApply = true;
    const float angle = GetAngleFor(motion->targetRotation);
    m_Body->SetAwake(true);
    Transform& transform = *GetGameObject()->GetTransform();
    if (m_IsKinematic) {
        const Vector3f place = transform.GetPosition() + Vector3f{motion->deltaPosition.x, motion->deltaPosition.y, 0};
        if (GetTimeManager().IsInFixedStep()) { // the next step takes it there, as it does an animated platform
            transform.SetWorldPositionAndRotationQuietly(place, motion->targetRotation);
            return transform.NotifyTransformChange(kPositionChanged | kRotationChanged | kChangedByPhysicsAnimation);
        }
        transform.SetPosition(place); // without waiting for a step
        return Teleport(m_Body->GetPosition(), angle);
    }

    // The gravity weight says how much of the motion along the transform's own y is left to physics.
    const float weight = motion->gravityWeight;
    SetGravityWeight(weight);
    m_RootMotionFrame = GetTimeManager().GetFrameCount();
    const Vector2f carrier = GetCarrierVelocity(), simulated = m_Body->GetLinearVelocity() - carrier;
    Vector3f local =
        transform.InverseTransformDirection(motion->deltaPosition * GetTimeManager().GetInverseDeltaTime());
    local.y = weight * transform.InverseTransformDirection({simulated.x, simulated.y, 0}).y + (1 - weight) * local.y;
    const Vector2f velocity = carrier + ToPlane(transform.TransformDirection(local));
    if (Solver2D::IsFiniteVector(velocity)) m_Body->SetLinearVelocity(velocity);
    SetAngleTarget(angle);
}
