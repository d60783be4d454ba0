#include "Runtime/Math/Rotations.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Solver2D/Dynamics/Body.h"

static constexpr float kSlowestExtrapolatedTurn = 1e-5f; // degrees per second

static bool IsValidPose(Vector2f position, float angle) {
    return Solver2D::IsFiniteVector(position) && std::isfinite(angle);
}

// ---- from the transform to the body

void Rigidbody2D::ReadTransform() {
    GetGameObject()->GetTransform()->GetWorldPositionAndRotation(m_LastWrittenPose.position,
                                                                 m_LastWrittenPose.rotation);
}

/// An invalid pose never reaches the solver, where it would spread to whatever is joined to this body.
void Rigidbody2D::Teleport(Vector2f position, float angle) {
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

/// How far a rotation leads out of the plane: 1 for half a turn about y.
static float GetTilt(const Quaternionf& rotation) { return rotation.x * rotation.x + rotation.y * rotation.y; }

void Rigidbody2D::TransformChanged(int changes) {
    if (!m_Body || m_IsWriting) return;
    // When physics moves an ancestor, a body that moves by itself gets its own pose later in the same pass.
    if (GetPhysics2DManager().IsWritingPoses() && !m_IsKinematic && m_Body->IsAwake()) return;

    if (changes & kParentChanged) GetPhysics2DManager().AddRigidbody(*this);
    const float tilt = GetTilt(m_LastWrittenPose.rotation);
    if (changes & (kPositionChanged | kRotationChanged)) FollowTransform(changes);
    // Joints go where their bodies go. Anchors change only on a body that is scaled, or faces left by half a turn about
    // y.
    constexpr float kSmallestTilt = 0.0001f; // less may be a rounding error
    if (changes & kScaleChanged || std::abs(GetTilt(m_LastWrittenPose.rotation) - tilt) > kSmallestTilt)
        RefreshJoints();
}

/// A script, an animation or an ancestor may have changed the transform.
void Rigidbody2D::FollowTransform(int changes) {
    const Pose before = m_LastWrittenPose;
    ReadTransform();
    const Vector3f shift = m_LastWrittenPose.position - before.position;
    const bool hasMoved = ToPlane(shift) != Vector2f();
    const bool hasTurned = changes & kRotationChanged && m_LastWrittenPose.rotation != before.rotation;
    // An interpolated body is ahead of its transform. A script that pushes that a little means the body, which then
    // goes as far, as does the way that is yet to be shown.
    constexpr float kLongestPush = 0.25f; // in metres; beyond that, it is a teleport to where the transform is
    const bool isPush =
        m_IsPreviousPoseValid && (!m_IsKinematic || MovesByItself()) && Magnitude(ToPlane(shift)) < kLongestPush;
    m_PreviousPose.position += shift;
    m_CurrentPose.position = isPush ? m_CurrentPose.position + shift : m_LastWrittenPose.position;
    if (!hasMoved && !hasTurned) return; // a new depth, by which scripts sort sprites, wakes nothing

    const Place placeBefore = GetPlace();
    Teleport(isPush ? placeBefore.position + ToPlane(shift) : ToPlane(m_LastWrittenPose.position),
             hasTurned ? GetAngleAboutZ(m_LastWrittenPose.rotation) : placeBefore.angle);
    m_Body->SetAwake(true);
    if (hasTurned) m_PreviousPose.rotation = m_CurrentPose.rotation = m_LastWrittenPose.rotation;
    if (GetPhysics2DManager().IsWritingPoses()) return;
    NotePace(placeBefore);
    if (!isPush) m_IsPreviousPoseValid = false;
    if (hasTurned) RestoreAfterAngleTarget();
}

// ---- from the body to the transform

void Rigidbody2D::RecordPoseBeforeStep() {
    m_PreviousPose = m_CurrentPose;
    m_IsPreviousPoseValid = m_Interpolate != kNoInterpolation;
}

/// Keeps the tilt, and replaces the turn about z.
static Quaternionf TurnTo(float angle, Quaternionf rotation) {
    // Exactly half a turn about y has no angle about z, and would turn on with each step. A trace of one keeps it.
    if (rotation.z == 0 && rotation.w == 0) rotation.w = 1e-7f;
    const float twist = std::sqrt(rotation.z * rotation.z + rotation.w * rotation.w);
    if (std::isnan(twist + rotation.x + rotation.y)) return MakeRotationAboutZ(angle);
    return MakeRotationAboutZ(angle) * Quaternionf{0, 0, -rotation.z / twist, rotation.w / twist} * rotation;
}

void Rigidbody2D::WritePoseToTransform() {
    if (!m_Body->IsAwake()) return;
    if (!IsValidPose(m_Body->GetPosition(), m_Body->GetAngle())) ResetInvalidPose();
    const Transform& transform = *GetGameObject()->GetTransform();
    const Vector2f position = m_Body->GetPosition();
    const float depth =
        transform.GetParent() ? transform.GetPosition().z : transform.GetLocalPosition().z; // needs no world matrix
    m_CurrentPose = {{position.x, position.y, depth}, TurnTo(m_Body->GetAngle(), transform.GetRotation())};
    WritePose(m_CurrentPose);
}

void Rigidbody2D::InterpolatePose(float sinceLastStep, float fractionOfStep) {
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

void Rigidbody2D::WritePose(const Pose& pose) {
    Transform& transform = *GetGameObject()->GetTransform();
    if (IsBelowScaleOfZero(transform)) return;
    m_IsWriting = true;
    transform.SetWorldPositionAndRotation(pose.position, pose.rotation);
    m_LastWrittenPose = pose;
    m_IsWriting = false;
}
