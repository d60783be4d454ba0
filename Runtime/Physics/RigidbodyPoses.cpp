// How a body follows its transform, what carries it, and how the transform follows the body after a step.
#include "Platform/Physics/Shape.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Objects/LocalPose.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics/Joints/Joint.h"
#include "Runtime/Physics/KitConversion.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/Rigidbody.h"

void Rigidbody::SetPoseFromTransform() {
    if (!m_Actor) return;
    if (m_Actor->IsKinematic()) return FollowTransform(true, true, Following::AtOnce);
    if (m_Interpolation.flight) return; // the transform shows it elsewhere on its way
    const PhysicsKit::Pose pose = GetPoseFromTransform(true, true);
    if (RequireFinitePose(pose)) PlaceActor(pose);
}

/// A platform that is about to take a dynamic body along does so to this pose.
void Rigidbody::PlaceActor(const PhysicsKit::Pose& pose) {
    const Rigidbody* platform = m_Actor->IsKinematic() ? nullptr : FindPlatform();
    const PhysicsKit::Pose start = platform ? platform->GetPoseBeforeRide(pose) : pose;
    m_Actor->SetGlobalPose(start);
    if (start != pose) MoveActor(pose);
}

/// Where a platform is about to take a body from, if it takes it there.
PhysicsKit::Pose Rigidbody::GetPoseBeforeRide(const PhysicsKit::Pose& pose) const {
    const PhysicsKit::Pose start = m_Actor->GetGlobalPose(), end = m_Actor->GetTargetPose();
    if (!IsAboutToMove() || m_IsTurning) return pose;
    const Quaternionf turn = FromKit(start.rotation) * Conjugate(FromKit(end.rotation));
    const Vector3f arm = FromKit(pose.position) - FromKit(end.position);
    return ToKit(FromKit(start.position) + RotateVector(turn, arm), Normalize(turn * FromKit(pose.rotation)));
}

/// Lets the next step take the body there.
void Rigidbody::MoveActor(const PhysicsKit::Pose& pose) {
    m_Actor->MoveGlobalPosition(pose.position);
    m_Actor->MoveGlobalOrientation(pose.rotation);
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
        if (!m_Actor->IsKinematic()) ComeAboard();
        RideOnCarrier(GetTransform(), *m_Actor);
        for (PhysicsKit::Shape* shape : m_Actor->GetShapes()) shape->Refilter();
    }
    if (changes & (kParentChanged | kScaleChanged))
        for (const GameObject::ComponentEntry& entry : GetGameObject()->GetComponents())
            if (auto* joint = DynamicCast<Ulmar::Joint>(entry.component.Get())) joint->TransformChanged(changes);
    const bool isOwnChange = !(changes & kThroughAncestor);
    if (GetPhysicsManager().IsWritingPoses()) {
        // When physics moves an ancestor, a body that moves by itself gets its own pose later in the same pass.
        if (!m_Actor->IsKinematic() && !m_Actor->IsSleeping()) return;
        if (m_Actor->IsKinematic() && isOwnChange) { // it has just written its own pose
            m_IsPoseFromTransform = true;
            return;
        }
    }

    if (isOwnChange) changes &= ~kScaleChanged; // its own scale leaves its pose alone
    const bool moves = changes & (kPositionChanged | kScaleChanged);
    const bool turns = changes & (kRotationChanged | kScaleChanged);
    if (!moves && !turns) return;
    if (m_Actor->IsKinematic())
        FollowChange(changes, moves, turns);
    else if (IsBroughtByJoint(changes)) {
        m_Interpolation.skip = true; // its transform has gone along, and shows it in place
        m_Actor->LeavePlatform();    // a hand may have picked it up there, and may put it down again
        m_IsFlyingAboard = true;
        m_Actor->WakeUp();
    } else if (m_Interpolation.flight)
        isOwnChange ? FlyOnFromHere(turns) : CarryFlight();
    else if (!isOwnChange && changes & kChangedByPhysicsAnimation)
        GoWithPlatform(moves, turns);
    else
        PlaceAtTransform(moves, turns);
}

/// Whether the body waits for the next step, as a lamp does whose joint brings it along when that moves its train.
/// Placed at once, it would be ahead of the train. A ragdoll that only lies there has nothing to bring it.
bool Rigidbody::IsBroughtByJoint(int changes) const {
    const bool isTakenAlong = changes & kThroughAncestor && !(changes & kAlsoByItself);
    return isTakenAlong && changes & kChangedByPhysicsAnimation && m_Actor->IsAnchored();
}

/// For a dynamic body.
void Rigidbody::PlaceAtTransform(bool moves, bool turns) {
    const PhysicsKit::Pose pose = GetPoseFromTransform(moves, turns);
    if (!RequireFinitePose(pose)) return;
    if (m_Interpolation.glide.IsGliding()) { // on a platform, which is seen elsewhere than it is
        PlaceActor(pose);
        m_Interpolation.glide.Follow(GetLocalPose(GetTransform()));
        m_Interpolation.isPlacedAboard = true;
        return;
    }
    if (moves) return Teleport(pose);
    RecordPoseBeforeScript();
    PlaceActor(pose); // which leaves its way between two steps alone, and shows the turn at once
    m_Interpolation.start.rotation = FromKit(pose.rotation);
    m_Interpolation.turnedFrom.reset();
}

/// The nearest kinematic body above a dynamic one.
const Rigidbody* Rigidbody::FindPlatform() const {
    const Rigidbody* body = this;
    do body = FindCarrier(body->GetTransform());
    while (body && !(body->m_Actor && body->IsKinematic()));
    return body;
}

bool Rigidbody::IsAboutToMove() const { return m_Actor->GetTargetPose() != m_Actor->GetGlobalPose(); }

/// The next step takes a dynamic child along with a platform that animates physics. Like a kinematic one, it is then
/// seen gliding in the platform's frame, and stands still on it however that is shown.
void Rigidbody::GoWithPlatform(bool moves, bool turns) {
    const PhysicsKit::Pose pose = GetPoseFromTransform(moves, turns);
    if (!RequireFinitePose(pose)) return;
    const Rigidbody* platform = FindPlatform();
    if (platform && platform->IsAboutToMove()) {
        if (std::exchange(m_IsFlyingAboard, false)) LandOnPlatform(*platform->m_Actor);
        MoveActor(pose);
    } else {
        PlaceActor(pose); // what the animation moves has no body of its own, and is there already
    }
    m_Interpolation.isCarried = true;
}

/// Comes when a dynamic body gets another parent, or was kinematic before. A crate that is loaded under way, or a foe
/// who falls limp on a train, flies through the world until the platform takes it along. What was only made now stands
/// still there from the start.
void Rigidbody::ComeAboard() {
    m_Actor->LeavePlatform();
    m_IsFlyingAboard = GetVelocity() != Vector3f() || GetAngularVelocity() != Vector3f();
    const Rigidbody* platform = FindPlatform();
    if (!m_IsFlyingAboard && platform && platform->IsAboutToMove()) SetPoseFromTransform();
}

/// From now on, the body's velocity is the one on the platform.
void Rigidbody::LandOnPlatform(const PhysicsKit::Actor& platform) {
    const PhysicsKit::Vec3& position = m_Actor->GetGlobalPose().position;
    m_Actor->SetLinearVelocity(ToKit(GetVelocity() - FromKit(platform.GetPointVelocity(position))));
    m_Actor->SetAngularVelocity(ToKit(GetAngularVelocity() - FromKit(platform.GetAngularVelocity())));
}

/// For a kinematic body.
void Rigidbody::FollowChange(int changes, bool moves, bool turns) {
    const Following following = FindFollowing(changes);
    const bool writesOwnTurn = following == Following::WithCarrier && m_IsTurning; // later in the same pass
    FollowTransform(moves, turns && !writesOwnTurn, following);
    if (following == Following::WithCarrier)
        RideOnCarrier(GetTransform(), *m_Actor);
    else if (turns && changes & kThroughAncestor)
        m_IsTurning = false;

    const BodyPose pose = GetLocalPose(GetTransform());
    if (following == Following::InStep) {
        RideOnWhatIsNotAnimated();
        m_Interpolation.glide.NotePose(pose);
    } else {
        // It may fly on before the next step, as does a ball that was frozen to halt it and put back, or one that a
        // hero drops as he is teleported.
        m_Interpolation.start = GetActorPose();
        m_Interpolation.glide.Follow(pose);
    }
}

Rigidbody::Following Rigidbody::FindFollowing(int changes) const {
    if (changes & kChangedByPhysicsAnimation) return Following::InStep;
    if (GetPhysicsManager().IsWritingPoses()) return Following::WithCarrier;
    return changes & kThroughAncestor ? Following::WithAncestor : Following::AtOnce;
}

PhysicsKit::Pose Rigidbody::GetPoseFromTransform(bool moves, bool turns) const {
    return ToKit(moves ? GetTransform().GetPosition() : GetPosition(),
                 turns ? GetVisibleRotation(GetTransform()) : GetActorRotation());
}

/// Takes a kinematic body to its transform.
void Rigidbody::FollowTransform(bool moves, bool turns, Following following) {
    const PhysicsKit::Pose pose = GetPoseFromTransform(moves, turns);
    if (!RequireFinitePose(pose)) return;
    switch (following) {
    case Following::AtOnce: m_Actor->SetGlobalPose(pose); break;
    case Following::InStep: break;
    case Following::WithAncestor: m_Actor->SetGlobalPose(GetStartOfWay(pose, moves, turns)); break;
    case Following::WithCarrier: m_Actor->GoWithCarrier(pose); break;
    }
    if (moves) m_Actor->MoveGlobalPosition(pose.position);
    if (turns) m_Actor->MoveGlobalOrientation(pose.rotation);
    m_IsPoseFromTransform = true;
}

/// Where the body sets out in the next step, if its way ends in this pose. The way keeps its length, so that a hero who
/// runs strikes as hard as one who stands.
PhysicsKit::Pose Rigidbody::GetStartOfWay(const PhysicsKit::Pose& pose, bool moves, bool turns) const {
    const PhysicsKit::Pose start = m_Actor->GetGlobalPose(), end = m_Actor->GetTargetPose();
    if (start == end || m_IsTurning) return pose;
    const Quaternionf turn = turns ? FromKit(pose.rotation) * Conjugate(FromKit(end.rotation)) : Quaternionf();
    const Vector3f way = RotateVector(turn, FromKit(end.position) - FromKit(start.position));
    return ToKit(FromKit(moves ? pose.position : end.position) - way, Normalize(turn * FromKit(start.rotation)));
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
