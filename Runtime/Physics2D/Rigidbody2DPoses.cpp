#include "Runtime/Math/Rotations.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Solver2D/Dynamics/Body.h"

static constexpr float kSmallestTeleport = 0.0001f;      // in metres; a smaller move doesn't interrupt interpolation
static constexpr float kSmallestMirroredTurn = 0.01f;    // in radians; a smaller turn may be a rounding error
static constexpr float kSmallestTilt = 0.0001f;          // a smaller change may be a rounding error
static constexpr float kSlowestExtrapolatedTurn = 1e-5f; // degrees per second
static constexpr float kSmallestTwist = 1e-5f;           // a smaller one is a rounding error

static bool IsValidPose(Vector2f position, double angle) {
    return Solver2D::IsFiniteVector(position) && std::isfinite(angle);
}

// ---- from the transform to the body

void Rigidbody2D::ReadTransform() {
    const Transform& transform = *GetGameObject()->GetTransform();
    m_ShownPose = {transform.GetPosition(), GetVisibleRotation(transform)};
}

/// True for half a turn about y, by which a hero may face left. Such a rotation has no angle about z.
static bool IsFlippedOver(const Quaternionf& rotation) {
    return rotation.z * rotation.z + rotation.w * rotation.w < kSmallestTwist * kSmallestTwist;
}

/// The angle that the body has where the transform has this rotation.
float Rigidbody2D::GetAngleFor(const Quaternionf& rotation) const {
    if (!IsFlippedOver(rotation)) return GetAngleAboutZ(rotation);
    if (!IsFlippedOver(m_CurrentPose.rotation)) return 0;
    return m_CurrentAngle + GetAngleAboutZ(rotation * Conjugate(m_CurrentPose.rotation));
}

float Rigidbody2D::GetShownAngle() const { return GetAngleFor(GetVisibleRotation(*GetGameObject()->GetTransform())); }

/// An invalid pose never reaches the solver, where it would spread to whatever is joined to this body.
void Rigidbody2D::Teleport(Vector2f position, double angle) {
    if (IsValidPose(position, angle))
        m_Body->SetTransform(position, angle);
    else
        ResetInvalidPose();
}

void Rigidbody2D::ResetInvalidPose() {
    m_Body->SetTransform({}, 0);
    m_Body->SetLinearVelocity({});
    m_Body->SetAngularVelocity(0);
    m_Body->SetAwake(true);
    RefreshJoints();
}

/// How far a rotation leads out of the plane: 1 for half a turn about y, by which a hero may face left.
static float GetTilt(const Quaternionf& rotation) { return rotation.x * rotation.x + rotation.y * rotation.y; }

void Rigidbody2D::TransformChanged(int changes) {
    if (!m_Body || m_IsWriting) return;
    // When physics moves an ancestor, a body that moves by itself gets its own pose later in the same pass.
    if (!GetPhysics2DManager().AreTransformMessagesEnabled() && !m_IsKinematic && m_Body->IsAwake()) return;

    if (changes & kParentChanged) GetPhysics2DManager().AddRigidbody(*this);
    const float tilt = GetTilt(m_ShownPose.rotation);
    if (changes & (kPositionChanged | kRotationChanged)) FollowTransform(changes);
    // A move leaves joints as they are: a new one would have forgotten the load that it carries.
    const bool hasTilted = std::abs(GetTilt(m_ShownPose.rotation) - tilt) > kSmallestTilt;
    if (changes & (kParentChanged | kScaleChanged) || hasTilted) RefreshJoints();
}

/// Between two steps, an interpolated transform shows another pose than its body has. The body then keeps what the
/// change leaves alone: it falls on while a script steers it sideways, or moves what it rides on.
void Rigidbody2D::FollowTransform(int changes) {
    const Pose before = m_ShownPose;
    ReadTransform();
    const bool showsOtherPose = m_IsPreviousPoseValid && !m_IsKinematic;
    if (showsOtherPose && changes & kThroughAncestor) return MoveAlong(before);
    if (showsOtherPose && !m_LeftPose && GetTimeManager().IsInFixedStep()) m_LeftPose = m_CurrentPose;

    Vector2f target = m_Body->GetPosition();
    // Returns false, and leaves the body's coordinate alone, where the change has left the transform's alone.
    const auto follow = [&](float& coordinate, float Vector3f::*axis) {
        const float written = m_ShownPose.position.*axis;
        if (showsOtherPose && std::abs(written - before.position.*axis) < kSmallestTeleport) return false;
        m_PreviousPose.position.*axis = m_CurrentPose.position.*axis = coordinate = written;
        return true;
    };
    m_PreviousPose.position.z = m_CurrentPose.position.z = m_ShownPose.position.z;
    const bool hasMovedX = changes & kPositionChanged && follow(target.x, &Vector3f::x);
    const bool hasMovedY = changes & kPositionChanged && follow(target.y, &Vector3f::y);
    // An ancestor that is mirrored now, as a hero who turns round, mirrors this rotation without changing it.
    const bool hasTurned =
        changes & kRotationChanged ||
        (changes & kScaleChanged && AngularDistance(before.rotation, m_ShownPose.rotation) > kSmallestMirroredTurn);
    if (!hasMovedX && !hasMovedY && !hasTurned) return;

    Teleport(target, hasTurned ? GetAngleFor(m_ShownPose.rotation) : m_Body->GetAngle());
    m_Body->SetAwake(true);
    if (hasTurned) m_PreviousPose.rotation = m_CurrentPose.rotation = m_ShownPose.rotation;
    m_CurrentAngle = m_Body->GetAngle();
    if (hasMovedX && hasMovedY) m_IsPreviousPoseValid = false; // a teleport isn't interpolated
    if (hasTurned && GetPhysics2DManager().AreTransformMessagesEnabled()) RestoreAfterAngleTarget();
}

/// An ancestor has moved the transform from this pose to its present one.
void Rigidbody2D::MoveAlong(const Pose& before) {
    const Vector3f shift = m_ShownPose.position - before.position;
    const Quaternionf rotation = m_ShownPose.rotation * Conjugate(before.rotation);
    const float turn = GetAngleFor(m_ShownPose.rotation) - GetAngleFor(before.rotation);
    for (Pose* pose : {&m_PreviousPose, &m_CurrentPose}) *pose = {pose->position + shift, rotation * pose->rotation};
    Teleport(m_Body->GetPosition() + ToPlane(shift), m_Body->GetAngle() + std::remainder(turn, 2 * Solver2D::pi));
    m_Body->SetAwake(true);
    m_CurrentAngle = m_Body->GetAngle();
}

// ---- from the body to the transform

void Rigidbody2D::KeepPreviousPose() {
    m_PreviousPose = m_CurrentPose;
    m_IsPreviousPoseValid = m_Interpolate != kNoInterpolation;
}

/// Keeps the tilt, and replaces the turn about z.
Quaternionf Rigidbody2D::TurnToBodyAngle(const Quaternionf& rotation) const {
    const double angle = m_Body->GetAngle();
    const float twist = std::sqrt(rotation.z * rotation.z + rotation.w * rotation.w);
    if (std::isnan(twist + rotation.x + rotation.y)) return MakeRotationAboutZ(angle);
    if (IsFlippedOver(rotation)) return MakeRotationAboutZ(angle - m_CurrentAngle) * m_CurrentPose.rotation;
    return MakeRotationAboutZ(angle) * Quaternionf{0, 0, -rotation.z / twist, rotation.w / twist} * rotation;
}

/// Without this, a body that a script holds back in each step, such as a paddle at the edge of its field, would tremble
/// between the places where the script puts it and where the step takes it. One that got farther than it flies or spins
/// was put elsewhere, and appears there.
void Rigidbody2D::GlideOnFrom(const Pose& pose) {
    const float seconds = GetTimeManager().GetFixedDeltaTime();
    const Vector2f way = ToPlane(m_CurrentPose.position - pose.position);
    if (Magnitude(way) <= Magnitude(GetVelocity()) * seconds)
        m_PreviousPose.position = m_CurrentPose.position - Vector3f{way.x, way.y, 0};
    const float spin = std::abs(GetAngularVelocityDegrees()) * Solver2D::radiansPerDegree;
    if (AngularDistance(m_CurrentPose.rotation, pose.rotation) <= spin * seconds)
        m_PreviousPose.rotation = pose.rotation;
}

void Rigidbody2D::WriteStepPose() {
    const std::optional<Pose> leftPose = std::exchange(m_LeftPose, std::nullopt);
    if (!m_Body->IsAwake()) return;
    if (!IsValidPose(m_Body->GetPosition(), m_Body->GetAngle())) ResetInvalidPose();
    const Transform& transform = *GetGameObject()->GetTransform();
    const Vector2f position = m_Body->GetPosition();
    const float depth =
        transform.GetParent() ? transform.GetPosition().z : transform.GetLocalPosition().z; // needs no world matrix
    m_CurrentPose = {{position.x, position.y, depth}, TurnToBodyAngle(GetVisibleRotation(transform))};
    m_CurrentAngle = m_Body->GetAngle();
    if (leftPose) GlideOnFrom(*leftPose);
    WritePose(m_CurrentPose);
}

void Rigidbody2D::WriteFramePose(float sinceLastStep, float fractionOfStep) {
    if (!m_IsPreviousPoseValid || !m_Body->IsAwake()) return;
    if (m_Interpolate == kInterpolate) {
        WritePose({Lerp(m_PreviousPose.position, m_CurrentPose.position, fractionOfStep),
                   Slerp(m_PreviousPose.rotation, m_CurrentPose.rotation, fractionOfStep)});
    } else if (m_Interpolate == kExtrapolate) {
        Pose pose = m_CurrentPose;
        const Vector2f velocity = GetVelocity();
        pose.position += sinceLastStep * Vector3f{velocity.x, velocity.y, 0};
        if (const float spin = GetAngularVelocityDegrees(); std::abs(spin) > kSlowestExtrapolatedTurn)
            pose.rotation = MakeRotationAboutZ(spin * Solver2D::radiansPerDegree * sinceLastStep) * pose.rotation;
        WritePose(pose);
    }
}

/// True while an ancestor is scaled to nothing, because it pops up or turns round like paper. Every local position then
/// leads to the same place, so the present one is kept for later.
static bool IsBelowNothing(const Transform& transform) {
    constexpr float kSmallestScale = 1e-5f;
    const Transform* parent = transform.GetParent();
    auto isLost = [parent](int axis) {
        return SqrMagnitude(parent->GetLocalToWorldMatrix().GetAxis(axis)) < kSmallestScale * kSmallestScale;
    };
    return parent && (isLost(0) || isLost(1));
}

void Rigidbody2D::WritePose(const Pose& pose) {
    if (IsBelowNothing(*GetGameObject()->GetTransform())) {
        m_IsPreviousPoseValid = false; // the body will go where the transform appears again
        return;
    }
    m_IsWriting = true;
    SetVisiblePose(*GetGameObject()->GetTransform(), pose.position, pose.rotation);
    m_ShownPose = pose;
    m_IsWriting = false;
}
