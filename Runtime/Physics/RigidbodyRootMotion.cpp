// How an animation moves and turns a body.
#include "Runtime/Math/Rotations.h"
#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Objects/LocalPose.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics/KitConversion.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Settings/TimeManager.h"

void Rigidbody::ApplyRootMotion(RootMotionData* motion) {
    if (!m_Actor || motion->didApply) return;
    motion->didApply = true;
    // The animation turned what the transform shows. Frames since the last step have turned the body further.
    const Quaternionf turn = motion->targetRotation * Conjugate(GetTransform().GetRotation());
    if (m_Actor->IsKinematic()) return PlaceByRootMotion(motion->deltaPosition, turn);
    SteerByRootMotion(*motion);
    MoveRotation(Normalize(turn * GetRotation()));
}

void Rigidbody::PlaceByRootMotion(const Vector3f& shift, const Quaternionf& turn) {
    Transform& transform = GetTransform();
    const PhysicsKit::Pose next = m_Actor->GetTargetPose();
    if (m_IsPoseFromTransform) ShowLocalPose(transform, m_Interpolation.glide.End());
    // Otherwise, a script or a deck may have told the body to move.
    Vector3f position = m_IsPoseFromTransform ? transform.GetPosition() : FromKit(next.position);
    Quaternionf rotation = m_IsPoseFromTransform && !m_IsTurning
                               ? transform.GetRotation()
                               : GetRotationThatLooksLike(transform, FromKit(next.rotation));
    position += shift;
    rotation = Normalize(turn * rotation);
    if (GetTimeManager().IsInFixedStep()) { // the next step takes it there, and pushes what is in its way
        transform.SetWorldPositionAndRotationQuietly(position, rotation);
        transform.NotifyTransformChange(kPositionChanged | kRotationChanged | kChangedByPhysicsAnimation);
    } else // the transform doesn't wait for the next step, and the body follows it
        transform.SetWorldPositionAndRotation(position, rotation);
}

/// The animation sets the horizontal velocity. The gravity weight blends the body's own speed into the vertical one.
/// Both are relative to a ship that carries the body as her child, if physics moves her.
void Rigidbody::SteerByRootMotion(const RootMotionData& motion) {
    const Rigidbody* ship = FindCarrier(GetTransform());
    Vector3f deckVelocity;
    if (ship && ship->m_Actor && !ship->IsKinematic())
        deckVelocity = FromKit(ship->m_Actor->GetPointVelocity(ToKit(GetPosition())));
    const float weight = motion.gravityWeight;
    m_RootMotionFrame = GetTimeManager().GetFrameCount();
    HoldAgainstGravity(m_Actor->UsesGravity() ? GetPhysicsManager().GetGravity() * (weight - 1) : Vector3f());
    const Quaternionf toLocal = Conjugate(GetRotation());
    Vector3f velocity = RotateVector(toLocal, motion.deltaPosition * GetTimeManager().GetInverseDeltaTime());
    velocity.y = weight * RotateVector(toLocal, GetVelocity() - deckVelocity).y + (1 - weight) * velocity.y;
    SetVelocity(deckVelocity + RotateVector(GetRotation(), velocity));
}

/// Several frames may pass between two steps, and accelerations add up: this one replaces the last.
void Rigidbody::HoldAgainstGravity(const Vector3f& lift) {
    AddForce(lift - m_LiftAgainstGravity, ForceMode::Acceleration);
    m_LiftAgainstGravity = lift;
}

/// A frame may take several steps before it brings new root motion.
void Rigidbody::HoldAgainstGravityInNextStep() {
    const Vector3f lift = std::exchange(m_LiftAgainstGravity, {});
    if (GetTimeManager().GetFrameCount() <= m_RootMotionFrame + 1) HoldAgainstGravity(lift);
}
