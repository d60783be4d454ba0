// Motion of bodies by code, by their transform and by an animator, and the way back to the transform.
#include "Platform/Physics/Shape.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Objects/LocalPose.h"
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
    RecordPoseBeforeScript();
    m_Actor->SetGlobalPose(pose);
    m_Interpolation.skip = true;
    m_Interpolation.flight.reset();
    m_Interpolation.turnedFrom.reset();
    m_Interpolation.glide.Jump();
}

// Teleporting a kinematic body also replaces the target that it may already have for the next step.

void Rigidbody::SetPosition(const Vector3f& position) {
    PhysicsKit::Pose pose = ToKit(position, GetActorRotation());
    if (!m_Actor || !RequireFinitePose(pose)) return;
    if (m_Actor->IsKinematic() && FindCarrier(GetTransform())) // which takes it along by its transform
        return GetTransform().SetPosition(position);
    Teleport(pose);
    m_Actor->MoveGlobalPosition(pose.position);
    m_IsPoseFromTransform = false;
}

void Rigidbody::SetRotation(const Quaternionf& rotation) {
    PhysicsKit::Pose pose = ToKit(GetPosition(), GetVisibleRotation(GetTransform(), rotation));
    if (!m_Actor || !RequireFinitePose(pose)) return;
    Teleport(pose);
    m_Actor->MoveGlobalOrientation(pose.rotation);
    m_IsTurning = m_Actor->IsKinematic();
}

void Rigidbody::MoveRotation(const Quaternionf& rotation) {
    PhysicsKit::Pose pose = ToKit(GetPosition(), GetVisibleRotation(GetTransform(), rotation));
    if (!m_Actor || !RequireFinitePose(pose)) return;
    if (m_Actor->IsKinematic()) {
        m_Actor->MoveGlobalOrientation(pose.rotation);
        m_IsTurning = true; // its position is still the transform's, such as on a deck
    } else {
        InterpolateTurn(FromKit(pose.rotation));
        m_Actor->SetGlobalPose(pose);
    }
}

void Rigidbody::SetPoseFromTransform() {
    if (!m_Actor) return;
    if (m_Actor->IsKinematic()) return FollowTransform(true, true, Following::AtOnce);
    const PhysicsKit::Pose pose = GetPoseFromTransform(true, true);
    if (RequireFinitePose(pose)) m_Actor->SetGlobalPose(pose);
}

Rigidbody* FindRigidbodyFrom(const Transform* level, const Rigidbody* ignored) {
    for (; level; level = level->GetParent()) {
        Rigidbody* body = level->GetGameObject() ? level->GetGameObject()->FindComponent<Rigidbody>() : nullptr;
        if (body && body != ignored && body->IsActive() && !body->IsDestroyed()) return body;
    }
    return nullptr;
}

const Rigidbody* FindCarrier(const Transform& rider) { return FindRigidbodyFrom(rider.GetParent()); }

void RideOnCarrier(const Transform& rider, PhysicsKit::Actor& actor) {
    const Rigidbody* carrier = FindCarrier(rider);
    actor.RideOn(carrier ? carrier->GetActor() : nullptr);
}

/// The animated pose of a hand includes the motion of its arm, but not that of the hero, which physics moves later.
void Rigidbody::RideOnWhatIsNotAnimated() {
    const Rigidbody* carrier = FindCarrier(GetTransform());
    while (carrier && carrier->IsKinematic() && carrier->m_IsPoseFromTransform && !carrier->m_IsTurning)
        carrier = FindCarrier(carrier->GetTransform());
    m_Actor->RideOn(carrier ? carrier->m_Actor : nullptr);
}

void Rigidbody::TransformChanged(int changes) {
    if (!m_Actor) return;
    if (changes & kParentChanged) {
        UpdateBodyOrder();
        RideOnCarrier(GetTransform(), *m_Actor);
        for (PhysicsKit::Shape* shape : m_Actor->GetShapes()) shape->Refilter();
    }
    if (changes & (kParentChanged | kScaleChanged))
        for (const GameObject::ComponentEntry& entry : GetGameObject()->GetComponents())
            if (auto* joint = DynamicCast<Ulmar::Joint>(entry.component.Get())) joint->TransformChanged(changes);
    const bool isKinematic = m_Actor->IsKinematic();
    const bool isWriteBack = !GetPhysicsManager().AreColliderTransformMessagesOn();
    // When physics moves an ancestor, a body that moves by itself gets its own pose later in the same pass.
    if (isWriteBack && !isKinematic && !m_Actor->IsSleeping()) return;
    if (isWriteBack && isKinematic && !(changes & kThroughAncestor)) { // it has just written its own pose
        m_IsPoseFromTransform = true;
        return;
    }

    if (!(changes & kThroughAncestor)) changes &= ~kScaleChanged; // its own scale leaves its pose alone
    const bool moves = changes & (kPositionChanged | kScaleChanged);
    const bool turns = changes & (kRotationChanged | kScaleChanged);
    if (!moves && !turns) return;
    if (isKinematic) {
        const bool isAnimatedByPhysics = changes & kChangedByPhysicsAnimation;
        const bool hasTurned = isWriteBack && m_IsTurning; // in this step, and its own rotation is written next
        const Following following = isAnimatedByPhysics                          ? Following::InStep
                                    : changes & kThroughAncestor && !isWriteBack ? Following::WithAncestor
                                                                                 : Following::AtOnce;
        FollowTransform(moves, turns && !hasTurned, following);
        if (isWriteBack) RideOnCarrier(GetTransform(), *m_Actor);
        if (isAnimatedByPhysics) RideOnWhatIsNotAnimated();
        if (turns && !isWriteBack && changes & kThroughAncestor) m_IsTurning = false;
        const BodyPose pose = GetLocalPose(GetTransform());
        isAnimatedByPhysics ? m_Interpolation.glide.NotePose(pose) : m_Interpolation.glide.Follow(pose);
        return;
    }

    if (m_Interpolation.flight) return changes & kThroughAncestor ? CarryFlight() : FlyOnFromHere(turns);
    const PhysicsKit::Pose pose = GetPoseFromTransform(moves, turns);
    if (!RequireFinitePose(pose)) return;
    if (moves) return Teleport(pose);
    RecordPoseBeforeScript();
    m_Actor->SetGlobalPose(pose); // which leaves its way between two steps alone, and shows the turn at once
    m_Interpolation.start.rotation = FromKit(pose.rotation);
    m_Interpolation.turnedFrom.reset();
}

PhysicsKit::Pose Rigidbody::GetPoseFromTransform(bool moves, bool turns) const {
    return ToKit(moves ? GetTransform().GetPosition() : GetPosition(),
                 turns ? GetVisibleRotation(GetTransform()) : GetActorRotation());
}

/// Takes a kinematic body to its transform.
void Rigidbody::FollowTransform(bool moves, bool turns, Following following) {
    const PhysicsKit::Pose pose = GetPoseFromTransform(moves, turns);
    if (!RequireFinitePose(pose)) return;
    const PhysicsKit::Pose start = following == Following::WithAncestor ? GetStartOfWay(pose, moves, turns) : pose;
    // A body that was moved between two steps has jumped to where interpolation showed it, and jumps back before the
    // next one. If the way back didn't count, a bat would seem to be taken away from the ball.
    const bool isWriteBack =
        !GetPhysicsManager().AreColliderTransformMessagesOn() && following != Following::WithAncestor;
    if (isWriteBack)
        m_Actor->GoWithCarrier(start);
    else if (following != Following::InStep)
        m_Actor->SetGlobalPose(start);
    if (moves) m_Actor->MoveGlobalPosition(pose.position);
    if (turns) m_Actor->MoveGlobalOrientation(pose.rotation);
    m_IsPoseFromTransform = true;
}

/// Where the body sets out in the next step, if its way ends in this pose: who runs swings his bat as hard as who
/// stands.
PhysicsKit::Pose Rigidbody::GetStartOfWay(const PhysicsKit::Pose& pose, bool moves, bool turns) const {
    const PhysicsKit::Pose start = m_Actor->GetGlobalPose(), end = m_Actor->GetTargetPose();
    if (start == end || m_IsTurning) return pose;
    const Quaternionf turn = turns ? FromKit(pose.rotation) * Conjugate(FromKit(end.rotation)) : Quaternionf();
    const Vector3f way = RotateVector(turn, FromKit(end.position) - FromKit(start.position));
    return ToKit(FromKit(moves ? pose.position : end.position) - way, Normalize(turn * FromKit(start.rotation)));
}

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

void Rigidbody::WritePoseToTransform() {
    if (m_LiftAgainstGravity != Vector3f()) HoldAgainstGravityInNextStep();
    const bool hasTurned = std::exchange(m_IsTurning, false);
    if ((m_IsPoseFromTransform && !hasTurned) || m_Actor->IsSleeping()) return;
    const PhysicsKit::Pose& pose = m_Actor->GetGlobalPose();
    const Vector3f position = m_IsPoseFromTransform ? GetTransform().GetPosition() : FromKit(pose.position);
    SetVisiblePose(GetTransform(), position, FromKit(pose.rotation));
    if (GetGameObject()->GetMessagesMask() & kWantsOnDidVelocityChange)
        SendMessageToGameObject(kOnDidVelocityChange(GetVelocity()));
}
