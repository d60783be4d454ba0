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
    AddForce(RotateVector(GetActorRotation(), force), mode);
}

void Rigidbody::AddLocalTorque(const Vector3f& torque, ForceMode mode) {
    AddTorque(RotateVector(GetActorRotation(), torque), mode);
}

void Rigidbody::Teleport(const PhysicsKit::Pose& pose) {
    m_Actor->SetGlobalPose(pose);
    if (!m_Actor->IsKinematic()) m_Interpolation.awaitsStep = true;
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

void Rigidbody::SetPoseFromTransform() {
    if (m_Actor) FollowTransform(kPositionChanged | kRotationChanged);
}

void Rigidbody::FollowTransform(int changes) {
    const bool isKinematic = m_Actor->IsKinematic();
    const bool moves = changes & (kPositionChanged | kScaleChanged);
    const bool turns = changes & (kRotationChanged | kScaleChanged);
    const PhysicsKit::Pose pose = ToKit(moves ? GetTransform().GetPosition() : GetPosition(),
                                        turns ? GetVisibleRotation(GetTransform()) : GetActorRotation());
    if (!(moves || turns) || !RequireFinitePose(pose)) return;
    const bool isDriven = isKinematic && changes & kChangedByPhysicsAnimation; // the next step takes it there
    if (!isDriven) m_Actor->SetGlobalPose(pose);
    // It is also shown where the next frame's steps leave it: a script that moves it on from there in each frame would
    // otherwise take it through walls, and hardly let it fall.
    m_Interpolation.framesToSkip = isDriven ? 0 : 2;
    if (!isKinematic) return;
    if (moves) m_Actor->MoveGlobalPosition(pose.position);
    if (turns) m_Actor->MoveGlobalOrientation(pose.rotation);
    m_IsPoseFromTransform = true;
}

static bool HasKinematicBodyAbove(const Transform& transform) {
    for (const Transform* level = transform.GetParent(); level; level = level->GetParent()) {
        const Rigidbody* body = level->GetGameObject() ? level->GetGameObject()->FindComponent<Rigidbody>() : nullptr;
        if (body && body->IsActive() && body->IsKinematic()) return true;
    }
    return false;
}

void Rigidbody::TransformChanged(int changes) {
    if (!m_Actor) return;
    if (changes & kParentChanged) {
        UpdateBodyOrder();
        for (PhysicsKit::Shape* shape : m_Actor->GetShapes()) shape->Refilter();
    }
    const bool isSimulated = !m_Actor->IsKinematic();
    if (GetPhysicsManager().IsWritingPoses() && isSimulated && !m_Actor->IsSleeping()) return;
    // Friction takes a crate along with its platform, which an animation moves in the next step. A teleport as well
    // would take it twice as far.
    const bool isCarried = changes & kThroughAncestor && !(changes & kAlsoByItself);
    if (isSimulated && isCarried && changes & kChangedByPhysicsAnimation && HasKinematicBodyAbove(GetTransform()))
        return;
    FollowTransform(changes);
}

void Rigidbody::WritePoseToTransform() {
    if (m_IsPoseFromTransform || m_Actor->IsSleeping()) return;
    const int framesToSkip = m_Interpolation.framesToSkip;
    SetVisiblePose(GetTransform(), GetPosition(), GetActorRotation());
    m_Interpolation.framesToSkip = framesToSkip; // a kinematic body took this for a script's doing
    if (GetGameObject()->GetMessagesMask() & kWantsOnDidVelocityChange)
        SendMessageToGameObject(kOnDidVelocityChange(GetVelocity()));
}

// ---- By an animator

void Rigidbody::ApplyRootMotion(RootMotionData* motion) {
    if (!m_Actor || motion->didApply) return;
    motion->didApply = true;
    // The animation turned what the transform shows. Frames since the last step have turned the body further.
    const Quaternionf turn = motion->targetRotation * Conjugate(GetTransform().GetRotation());
    const PhysicsKit::Pose next = m_Actor->GetTargetPose(); // an animated parent may be taking a kinematic body along
    const Quaternionf rotation = Normalize(turn * GetRotationThatLooksLike(GetTransform(), FromKit(next.rotation)));
    if (m_Actor->IsKinematic()) {
        SetPosition(FromKit(next.position) + motion->deltaPosition);
        SetRotation(rotation);
        return;
    }
    // The animation sets the horizontal velocity. The gravity weight blends the body's own speed into the vertical one.
    const float weight = motion->gravityWeight;
    const Quaternionf toLocal = Conjugate(GetRotation());
    Vector3f velocity = RotateVector(toLocal, motion->deltaPosition * GetTimeManager().GetInverseDeltaTime());
    velocity.y = weight * RotateVector(toLocal, GetVelocity()).y + (1 - weight) * velocity.y;
    velocity = RotateVector(GetRotation(), velocity);
    // Makes up for what gravity adds in the next step. A force would add up over the frames until then.
    if (m_Actor->UsesGravity())
        velocity -= GetPhysicsManager().GetGravity() * ((1 - weight) * GetTimeManager().GetFixedDeltaTime());
    SetVelocity(velocity);
    MoveRotation(rotation);
}

// ---- Between two steps

void Rigidbody::ResetInterpolatedPose() {
    if (IsShownByTransform()) return;
    if (m_Interpolation.framesToSkip > 0) --m_Interpolation.framesToSkip;
    if (IsSleeping()) return;
    const PhysicsKit::Pose pose = m_Actor->GetTargetPose(); // an animated body's transform is ahead of it by a step
    SetVisiblePoseQuietly(GetTransform(), FromKit(pose.position), FromKit(pose.rotation));
}

void Rigidbody::RecordPoseBeforeStep() {
    m_Interpolation.awaitsStep = false;
    m_Interpolation.position = GetPosition();
    m_Interpolation.rotation = GetActorRotation();
}

static Quaternionf GetTurn(const Vector3f& spin, float seconds) {
    constexpr float kMinSpeed = 1e-5f;
    const float speed = Magnitude(spin);
    if (speed <= kMinSpeed) return {};
    const float halfAngle = speed * seconds / 2;
    const Vector3f axis = spin * (std::sin(halfAngle) / speed);
    return {axis.x, axis.y, axis.z, std::cos(halfAngle)};
}

void Rigidbody::InterpolatePose(float secondsSinceStep) {
    if (m_Interpolation.awaitsStep || m_Interpolation.framesToSkip > 0 || IsSleeping()) return;
    const float way = std::clamp(secondsSinceStep / GetTimeManager().GetFixedDeltaTime(), 0.0f, 1.0f);
    if (m_Interpolate == RigidbodyInterpolation::Interpolate)
        SetVisiblePose(GetTransform(), Lerp(m_Interpolation.position, GetPosition(), way),
                       Slerp(m_Interpolation.rotation, GetActorRotation(), way));
    else if (m_Interpolate == RigidbodyInterpolation::Extrapolate)
        SetVisiblePose(GetTransform(), GetPosition() + GetVelocity() * secondsSinceStep,
                       GetTurn(GetAngularVelocity(), secondsSinceStep) * GetActorRotation());
}
