// How scripts and joints push, move and turn a body.
#include "Runtime/Math/Rotations.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics/KitConversion.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Settings/TimeManager.h"

/// A dynamic body is already where its platform is about to take it, like its transform.
PhysicsKit::Pose Rigidbody::GetKitPose() const {
    if (!m_Actor) return {};
    return m_Actor->IsKinematic() ? m_Actor->GetGlobalPose() : m_Actor->GetTargetPose();
}

Vector3f Rigidbody::GetPosition() const { return FromKit(GetKitPose().position); }
Quaternionf Rigidbody::GetActorRotation() const { return FromKit(GetKitPose().rotation); }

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
    PlaceActor(pose);
    m_Interpolation.skip = true;
    m_Interpolation.flight.reset();
    m_Interpolation.turnedFrom.reset();
    m_Interpolation.glide.Jump();
    m_Interpolation.isPlacedAboard = false;
}

/// A child's transform follows its body at once. A parent that moves before the next step, such as a ship that rocks,
/// takes the body along from there.
template <class T> void Rigidbody::TakeTransformAlong(void (Transform::*set)(const T&), const T& value) {
    PhysicsManager& manager = GetPhysicsManager();
    if (!GetTransform().GetParent() || manager.IsWritingPoses()) return;
    manager.SetShowingPoses(true);
    (GetTransform().*set)(value);
    manager.SetShowingPoses(false);
}

// Teleporting a kinematic body also replaces the target that it may already have for the next step.

void Rigidbody::SetPosition(const Vector3f& position) {
    PhysicsKit::Pose pose = ToKit(position, GetActorRotation());
    if (!m_Actor || !RequireFinitePose(pose)) return;
    if (m_Actor->IsKinematic() && FindCarrier(GetTransform())) // which takes it along by its transform
        return GetTransform().SetPosition(position);
    Teleport(pose);
    if (m_Actor->IsKinematic()) m_Actor->MoveGlobalPosition(pose.position);
    m_IsPoseFromTransform = false;
    TakeTransformAlong(&Transform::SetPosition, position);
}

void Rigidbody::SetRotation(const Quaternionf& rotation) {
    PhysicsKit::Pose pose = ToKit(GetPosition(), GetVisibleRotation(GetTransform(), rotation));
    if (!m_Actor || !RequireFinitePose(pose)) return;
    Teleport(pose);
    if (m_Actor->IsKinematic()) m_Actor->MoveGlobalOrientation(pose.rotation);
    m_IsTurning = m_Actor->IsKinematic();
    TakeTransformAlong(&Transform::SetRotation, rotation);
}

void Rigidbody::MoveRotation(const Quaternionf& rotation) {
    PhysicsKit::Pose pose = ToKit(GetPosition(), GetVisibleRotation(GetTransform(), rotation));
    if (!m_Actor || !RequireFinitePose(pose)) return;
    const bool isBetweenSteps = !GetTimeManager().IsInFixedStep();
    if (!m_Actor->IsKinematic() && isBetweenSteps && m_Interpolation.glide.IsGliding()) // on a platform
        return GetTransform().SetRotation(rotation);
    if (m_Actor->IsKinematic()) {
        m_Actor->MoveGlobalOrientation(pose.rotation);
        m_IsTurning = true; // its position is still the transform's, such as on a deck
    } else {
        InterpolateTurn(FromKit(pose.rotation));
        PlaceActor(pose);
    }
    const bool isShownElsewhere = !m_Interpolation.skip && isBetweenSteps;
    if (!isShownElsewhere) TakeTransformAlong(&Transform::SetRotation, rotation);
}
