// How a body moves: by code, by its transform, by an animator; and how its transform follows.
#include "Platform/Physics/Shape.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics/Joints/Joint.h"
#include "Runtime/Physics/KitConversion.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Settings/TimeManager.h"

Vector3f Rigidbody::GetPosition() const { return m_Actor ? FromKit(m_Actor->GetGlobalPose().position) : Vector3f(); }

Quaternionf Rigidbody::GetActorRotation() const {
    return m_Actor ? FromKit(m_Actor->GetGlobalPose().rotation) : Quaternionf();
}

Quaternionf Rigidbody::GetRotation() const { return GetRotationThatLooksLike(GetTransform(), GetActorRotation()); }

Vector3f Rigidbody::GetVelocity() const { return m_Actor ? FromKit(m_Actor->GetLinearVelocity()) : Vector3f(); }

Vector3f Rigidbody::GetAngularVelocity() const { return m_Actor ? FromKit(m_Actor->GetAngularVelocity()) : Vector3f(); }

void Rigidbody::SetVelocity(const Vector3f& velocity) {
    if (m_Actor) m_Actor->SetLinearVelocity(ToKit(velocity));
}

void Rigidbody::SetAngularVelocity(const Vector3f& velocity) {
    if (m_Actor) m_Actor->SetAngularVelocity(ToKit(velocity));
}

void Rigidbody::AddForce(const Vector3f& force, ForceMode mode) {
    if (m_Actor) m_Actor->AddForce(ToKit(force), mode);
}

void Rigidbody::AddTorque(const Vector3f& torque, ForceMode mode) {
    if (m_Actor) m_Actor->AddTorque(ToKit(torque), mode);
}

void Rigidbody::AddLocalForce(const Vector3f& force, ForceMode mode) {
    AddForce(RotateVector(GetActorRotation(), GetVisibleDirection(GetTransform(), force)), mode);
}

void Rigidbody::AddLocalTorque(const Vector3f& torque, ForceMode mode) {
    AddTorque(RotateVector(GetActorRotation(), GetVisibleTurningAxis(GetTransform(), torque)), mode);
}

void Rigidbody::Teleport(const PhysicsKit::Pose& pose) {
    m_Actor->SetGlobalPose(pose);
    if (!m_Actor->IsKinematic()) m_Interpolation.skip = true;
}

// Teleporting a kinematic body also replaces the target that it may already have for the next step.

void Rigidbody::SetPosition(const Vector3f& position) {
    const PhysicsKit::Pose pose = ToKit(position, GetActorRotation());
    if (!m_Actor || !RequireFinitePose(pose)) return;
    Teleport(pose);
    m_Actor->MoveGlobalPosition(pose.position);
    m_IsPoseFromTransform = false;
}

void Rigidbody::SetRotation(const Quaternionf& rotation) {
    const PhysicsKit::Pose pose = ToKit(GetPosition(), GetVisibleRotation(GetTransform(), rotation));
    if (!m_Actor || !RequireFinitePose(pose)) return;
    Teleport(pose);
    m_Actor->MoveGlobalOrientation(pose.rotation);
    m_IsPoseFromTransform = false;
}

void Rigidbody::MoveRotation(const Quaternionf& rotation) {
    const PhysicsKit::Pose pose = ToKit(GetPosition(), GetVisibleRotation(GetTransform(), rotation));
    if (!m_Actor || !RequireFinitePose(pose)) return;
    if (m_Actor->IsKinematic())
        m_Actor->MoveGlobalOrientation(pose.rotation);
    else
        m_Actor->SetGlobalPose(pose);
    m_IsPoseFromTransform = false;
}

// ---- By its transform

PhysicsKit::Pose Rigidbody::GetPoseFromTransform(bool moves, bool turns) const {
    Vector3f position = GetTransform().GetPosition();
    // Along an axis that a script leaves alone, a body that is shown elsewhere stays where it is. Otherwise, one who
    // walks by his transform would hardly fall.
    if (const std::optional<Vector3f>& shown = m_Interpolation.shown; shown && !m_Actor->IsKinematic())
        for (int axis = 0; axis < 3; ++axis)
            if (position[axis] == (*shown)[axis]) position[axis] = GetPosition()[axis];
    return ToKit(moves ? position : GetPosition(), turns ? GetVisibleRotation(GetTransform()) : GetActorRotation());
}

void Rigidbody::SetPoseFromTransform() {
    if (m_Actor) FollowTransform(true, true, true);
}

void Rigidbody::FollowTransform(bool moves, bool turns, bool atOnce) {
    const PhysicsKit::Pose pose = GetPoseFromTransform(moves, turns);
    if (!RequireFinitePose(pose)) return;
    if (atOnce) Teleport(pose);
    if (m_Interpolation.shown) m_Interpolation.shown = GetTransform().GetPosition();
    if (!m_Actor->IsKinematic()) return;
    if (moves) m_Actor->MoveGlobalPosition(pose.position);
    if (turns) m_Actor->MoveGlobalOrientation(pose.rotation);
    m_IsPoseFromTransform = true;
}

/// Whether the next step moves a platform above this body, as an animation told it to. The body then goes along by
/// friction: a teleport as well would take it twice as far.
bool Rigidbody::IsOnMovingPlatform() const {
    for (const Transform* level = GetTransform().GetParent(); level; level = level->GetParent()) {
        const Rigidbody* body = level->GetGameObject() ? level->GetGameObject()->FindComponent<Rigidbody>() : nullptr;
        if (body && body->IsActive() && body->m_IsKinematic) return true;
    }
    return false;
}

void Rigidbody::TransformChanged(int changes) {
    if (!m_Actor) return;
    if (changes & kParentChanged) {
        UpdateBodyOrder();
        for (PhysicsKit::Shape* shape : m_Actor->GetShapes()) shape->Refilter();
    }
    if (changes & (kParentChanged | kScaleChanged))
        for (const GameObject::ComponentEntry& entry : GetGameObject()->GetComponents())
            if (auto* joint = DynamicCast<Ulmar::Joint>(entry.component.Get())) joint->TransformChanged(changes);
    const bool isKinematic = m_Actor->IsKinematic();
    if (GetPhysicsManager().IsWritingPoses() && !isKinematic && !m_Actor->IsSleeping()) return;

    const bool isAnimatedAbove = changes & kThroughAncestor && changes & kChangedByPhysicsAnimation;
    if (isAnimatedAbove && !isKinematic && IsOnMovingPlatform()) return;

    const bool moves = changes & (kPositionChanged | kScaleChanged);
    const bool turns = changes & (kRotationChanged | kScaleChanged);
    if (moves || turns) FollowTransform(moves, turns, !isKinematic || !(changes & kChangedByPhysicsAnimation));
}

void Rigidbody::WritePoseToTransform() {
    if (m_LiftAgainstGravity != Vector3f()) HoldAgainstGravityInNextStep();
    if (m_IsPoseFromTransform || m_Actor->IsSleeping()) return;
    SetVisiblePose(GetTransform(), GetPosition(), GetActorRotation());
    if (GetGameObject()->GetMessagesMask() & kWantsOnDidVelocityChange)
        SendMessageToGameObject(kOnDidVelocityChange(GetVelocity()));
}

// ---- By an animator

void Rigidbody::ApplyRootMotion(RootMotionData* motion) {
    if (!m_Actor || motion->didApply) return;
    motion->didApply = true;
    Transform& transform = GetTransform();
    if (m_Actor->IsKinematic()) // which follows its transform
        return transform.SetWorldPositionAndRotation(transform.GetPosition() + motion->deltaPosition,
                                                     motion->targetRotation);
    // The animation turned what the transform shows. Frames since the last step have turned the body further.
    const Quaternionf rotation = Normalize(motion->targetRotation * Conjugate(transform.GetRotation()) * GetRotation());
    // The animation sets the horizontal velocity. The gravity weight blends the body's own speed into the vertical one.
    const float weight = motion->gravityWeight;
    m_RootMotionFrame = GetTimeManager().GetFrameCount();
    HoldAgainstGravity(m_Actor->UsesGravity() ? GetPhysicsManager().GetGravity() * (weight - 1) : Vector3f());
    const Quaternionf toLocal = Conjugate(GetRotation());
    Vector3f velocity = RotateVector(toLocal, motion->deltaPosition * GetTimeManager().GetInverseDeltaTime());
    velocity.y = weight * RotateVector(toLocal, GetVelocity()).y + (1 - weight) * velocity.y;
    SetVelocity(RotateVector(GetRotation(), velocity));
    MoveRotation(rotation);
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

// ---- Between two steps

void Rigidbody::ResetInterpolatedPose() {
    if (!IsSleeping()) GetTransform().SetWorldPositionAndRotationQuietly(GetPosition(), GetRotation());
}

void Rigidbody::RecordPoseBeforeStep() { m_Interpolation = {GetPosition(), GetActorRotation(), false}; }

static Quaternionf GetTurn(const Vector3f& spin, float seconds) {
    constexpr float kMinSpeed = 1e-5f;
    const float speed = Magnitude(spin);
    if (speed <= kMinSpeed) return {};
    const float halfAngle = speed * seconds / 2;
    const Vector3f axis = spin * (std::sin(halfAngle) / speed);
    return {axis.x, axis.y, axis.z, std::cos(halfAngle)};
}

void Rigidbody::InterpolatePose(float secondsSinceStep) {
    if (m_Interpolation.skip || IsSleeping()) return;
    const float way = std::clamp(secondsSinceStep / GetTimeManager().GetFixedDeltaTime(), 0.0f, 1.0f);
    if (m_Interpolate == RigidbodyInterpolation::Interpolate)
        SetVisiblePose(GetTransform(), Lerp(m_Interpolation.position, GetPosition(), way),
                       Slerp(m_Interpolation.rotation, GetActorRotation(), way));
    else if (m_Interpolate == RigidbodyInterpolation::Extrapolate)
        SetVisiblePose(GetTransform(), GetPosition() + GetVelocity() * secondsSinceStep,
                       GetTurn(GetAngularVelocity(), secondsSinceStep) * GetActorRotation());
    m_Interpolation.shown = GetTransform().GetPosition();
}
