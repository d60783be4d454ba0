// How a body follows its transform: carried, driven by an animation, or placed by a script.
#include "Runtime/Math/Rotations.h"
#include "Runtime/Objects/LocalPose.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Solver2D/Dynamics/Body.h"

static constexpr float kSmallestMirroredTurn = 0.01f; // in radians; a smaller turn may be a rounding error
static constexpr float kSmallestTwist = 1e-5f;        // a smaller one is a rounding error

bool Rigidbody2D::IsValidPose(Vector2f position, double angle) {
    return Solver2D::IsFiniteVector(position) && std::isfinite(angle);
}

void Rigidbody2D::ReadTransform() {
    const Transform& transform = *GetGameObject()->GetTransform();
    m_ShownPose = {transform.GetPosition(), GetVisibleRotation(transform)};
    m_IsMirrored = CountMirroredAncestors(transform) % 2;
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

/// Keeps the tilt, and replaces the turn about z.
Quaternionf Rigidbody2D::TurnToBodyAngle(const Quaternionf& rotation) const {
    const double angle = m_Body->GetAngle();
    const float twist = std::sqrt(rotation.z * rotation.z + rotation.w * rotation.w);
    if (std::isnan(twist + rotation.x + rotation.y)) return MakeRotationAboutZ(angle);
    if (IsFlippedOver(rotation)) return MakeRotationAboutZ(angle - m_CurrentAngle) * m_CurrentPose.rotation;
    return MakeRotationAboutZ(angle) * Quaternionf{0, 0, -rotation.z / twist, rotation.w / twist} * rotation;
}

/// An invalid pose never reaches the solver, where it would spread to whatever is joined to this body. A platform that
/// is about to take a dynamic body along does so to this pose.
void Rigidbody2D::Teleport(Vector2f position, double angle) {
    // While physics writes poses, a kinematic body only goes where its carrier has got. If that pushed what it touches,
    // a hero who leans on a crate aboard would drive his raft.
    const bool isCarried = m_IsKinematic && GetPhysics2DManager().IsWritingPoses();
    if (!IsValidPose(position, angle)) return ResetInvalidPose();
    const Rigidbody2D* platform = FindMovingPlatform();
    if (!platform) return m_Body->SetTransform(position, angle, isCarried);
    const float step = GetTimeManager().GetFixedDeltaTime();
    m_Body->SetTransform(position - step * platform->m_Body->GetVelocityAt(position),
                         angle - double(step * platform->m_Body->GetAngularVelocity()));
    m_Body->GoAlong(position, angle, step);
}

void Rigidbody2D::ResetInvalidPose() {
    m_Body->SetTransform({}, 0);
    m_Body->SetLinearVelocity({});
    m_Body->SetAngularVelocity(0);
    m_Body->SetAwake(true);
    RebuildJoints();
}

/// How far a rotation leads out of the plane: 1 for half a turn about y, by which a hero may face left.
static float GetTilt(const Quaternionf& rotation) { return rotation.x * rotation.x + rotation.y * rotation.y; }

static bool HasTilted(const Quaternionf& from, const Quaternionf& to) {
    constexpr float kSmallestTilt = 0.0001f; // a smaller change may be a rounding error
    return std::abs(GetTilt(to) - GetTilt(from)) > kSmallestTilt;
}

void Rigidbody2D::TransformChanged(int changes) {
    if (!m_Body || m_IsWriting) return;
    // When physics moves an ancestor, a body that moves by itself gets its own pose later in the same pass.
    if (GetPhysics2DManager().IsWritingPoses() && !m_IsKinematic && m_Body->IsAwake()) return;

    if (changes & kParentChanged) {
        GetPhysics2DManager().AddRigidbody(*this);
        m_Body->ChangePlatform();
        if (!(changes & kThroughAncestor)) m_Glide = {}; // its poses were local ones of the last parent
    }
    const Quaternionf before = m_ShownPose.rotation;
    if (changes & (kPositionChanged | kRotationChanged)) FollowTransform(changes);
    if (changes & kParentChanged || GetPhysics2DManager().IsWritingPoses()) RideOnCarrier();
    // A move leaves joints as they are: a new one would have forgotten the load that it carries.
    if (changes & (kParentChanged | kScaleChanged) || HasTilted(before, m_ShownPose.rotation)) RefreshJoints();
}

/// A script, an animation or an ancestor has changed the transform.
void Rigidbody2D::FollowTransform(int changes) {
    const BodyPose before = m_ShownPose;
    const bool wasMirrored = m_IsMirrored, isAnimatedWithSteps = changes & kChangedByPhysicsAnimation;
    ReadTransform();
    const bool hasTurnedRound = m_IsMirrored != wasMirrored || HasTilted(before.rotation, m_ShownPose.rotation);
    if (!MovesByItself()) m_Flight.reset();
    const BodyPose pose = GetLocalPose(*GetGameObject()->GetTransform());
    isAnimatedWithSteps ? m_Glide.NotePose(pose) : m_Glide.Follow(pose);
    if (m_IsKinematic && MovesByItself() && GetPhysics2DManager().IsWritingPoses()) {
        m_Body->EndSharedMotion(); // where its own speed has taken it in this step, such as a paddle wheel
        return MoveAlong(before);
    }
    // Who runs strikes as hard as who stands: his sword keeps the way that an animation has set for the next step.
    const bool isOnWay = m_Flight || (m_StepTarget && !isAnimatedWithSteps && !hasTurnedRound);
    if (isOnWay && changes & kThroughAncestor) return MoveAlong(before);
    if (isAnimatedWithSteps && m_IsKinematic && !hasTurnedRound && !HasJumped()) return MoveInStep();
    if (isAnimatedWithSteps && !m_IsKinematic && changes & kThroughAncestor) {
        m_IsCarried = true;
        if (FindMovingPlatform()) return GoWithPlatform();
    } else
        m_IsPlacedAboard = IsAboard();
    Place(changes, before);
}

/// Where the transform shows a body on its way, the body keeps what the change leaves alone, and flies on from where a
/// script has put it.
void Rigidbody2D::Place(int changes, const BodyPose& before) {
    const bool isInterpolated = m_Flight || (m_PreviousPose && !m_IsKinematic);
    const BodyPose leftPose = m_CurrentPose;
    m_CurrentPose.position.z = m_ShownPose.position.z;
    if (m_PreviousPose) m_PreviousPose->position.z = m_ShownPose.position.z;
    std::optional<Vector2f> place;
    if (changes & kPositionChanged) place = TakePlace(before.position, isInterpolated);
    // An ancestor that is mirrored now, as a hero who turns round, mirrors this rotation without changing it.
    const bool hasTurned =
        changes & kRotationChanged ||
        (changes & kScaleChanged && AngularDistance(before.rotation, m_ShownPose.rotation) > kSmallestMirroredTurn);
    if (!place && !hasTurned) return; // a new depth, by which scripts sort sprites, wakes nothing

    if (!m_Flight && !m_LeftPose && isInterpolated) m_LeftPose = leftPose;
    const Vector2f position = place.value_or(m_Body->GetPosition());
    const double angle = hasTurned ? GetAngleFor(m_ShownPose.rotation) : m_Body->GetAngle();
    // A script that writes the same pose in every frame must not keep what lies on the body awake.
    if (MovesByItself() || m_Body->HasSharedMotion() || position != m_Body->GetPosition() ||
        angle != m_Body->GetAngle()) {
        Teleport(position, angle);
        m_Body->SetAwake(true);
    }
    if (hasTurned) {
        m_CurrentPose.rotation = m_ShownPose.rotation;
        if (m_PreviousPose) m_PreviousPose->rotation = m_ShownPose.rotation;
        if (m_Flight) m_Flight->Turn();
    }
    m_CurrentAngle = m_Body->GetAngle();
    if (!m_Flight && (place || m_IsKinematic)) m_PreviousPose.reset(); // a teleport isn't interpolated
    if ((hasTurned || m_StepTarget) && !GetPhysics2DManager().IsWritingPoses()) RestoreAfterAngleTarget();
}

/// Returns where the transform puts the body, or null if it leaves it alone. An interpolated one stays on its way along
/// an axis that a script doesn't change.
std::optional<Vector2f> Rigidbody2D::TakePlace(const Vector3f& before, bool isInterpolated) {
    Vector3f& shown = m_ShownPose.position;
    if (!isInterpolated) {
        m_CurrentPose.position = shown;
        return ToPlane(shown);
    }
    Vector3f shift = BodyFlight::TakeShift(before, shown);
    shift.z = 0; // which only sorts sprites
    if (shift == Vector3f()) return std::nullopt;
    Vector2f place = m_Body->GetPosition();
    for (int axis = 0; axis < 2; ++axis)
        if (shift[axis] != 0) m_CurrentPose.position[axis] = place[axis] = shown[axis];
    if (m_Flight) m_Flight->Place(shift);
    return place;
}

/// True where the transform is too far from the body for one step, as a lift is when its clip begins anew.
bool Rigidbody2D::HasJumped() const {
    constexpr float kLongestSwing = 1; // in metres. If it is too small, fast swords go through what they strike
    return Magnitude(ToPlane(m_ShownPose.position) - m_Body->GetPosition()) >= kLongestSwing;
}

/// Has the next step take a kinematic body to its transform, so that a platform carries what lies on it.
void Rigidbody2D::MoveInStep() {
    const Vector2f way = ToPlane(m_ShownPose.position) - m_Body->GetPosition();
    m_CurrentPose.position.z = m_ShownPose.position.z;
    m_StepTarget = m_ShownPose;
    SetAngleTarget(GetAngleFor(m_ShownPose.rotation));
    m_Body->SetLinearVelocity(way / GetTimeManager().GetFixedDeltaTime());
    RideOnCarrier();
    m_Body->LeavePlatformToCarrier();
}

/// The nearest kinematic body above a dynamic one, if an animation moves it in the next step.
const Rigidbody2D* Rigidbody2D::FindMovingPlatform() const {
    const Rigidbody2D* body = this;
    while (body && !body->m_IsKinematic) body = FindAttachedRigidbody2D(*body->GetGameObject(), body);
    return body && body != this && body->m_StepTarget ? body : nullptr;
}

/// Has the next step take a dynamic body to its transform, which the platform has moved already.
void Rigidbody2D::GoWithPlatform() {
    m_CurrentAngle = GetAngleFor(m_ShownPose.rotation);
    m_CurrentPose = m_ShownPose;
    m_PreviousPose.reset();
    const Vector2f position = ToPlane(m_ShownPose.position);
    if (IsValidPose(position, m_CurrentAngle))
        m_Body->GoAlong(position, m_CurrentAngle, GetTimeManager().GetFixedDeltaTime());
    else
        ResetInvalidPose();
}

/// False for a kinematic body that stays with its transform, such as a sword in a hand.
bool Rigidbody2D::MovesByItself() const {
    return !m_IsKinematic || m_StepTarget || SqrMagnitude(GetVelocity()) > 0 || m_Body->GetAngularVelocity() != 0;
}

void Rigidbody2D::RideOnCarrier() {
    const Rigidbody2D* raft = FindAttachedRigidbody2D(*GetGameObject(), this);
    // The animated pose of a hand includes the motion of its arm, but not that of the hero, whom physics moves later.
    while (m_StepTarget && raft && raft->m_StepTarget) raft = FindAttachedRigidbody2D(*raft->GetGameObject(), raft);
    m_Body->RideOn(raft ? raft->m_Body : nullptr);
}

/// An ancestor has moved the transform from this pose to its present one.
void Rigidbody2D::MoveAlong(const BodyPose& before) {
    const Vector3f shift = m_ShownPose.position - before.position;
    const Quaternionf rotation = m_ShownPose.rotation * Conjugate(before.rotation);
    const float turn = GetAngleFor(m_ShownPose.rotation) - GetAngleFor(before.rotation);
    auto move = [&](BodyPose& pose) { pose = {pose.position + shift, rotation * pose.rotation}; };
    if (m_PreviousPose) move(*m_PreviousPose);
    move(m_CurrentPose);
    if (m_StepTarget) move(*m_StepTarget);
    Teleport(m_Body->GetPosition() + ToPlane(shift), m_Body->GetAngle() + std::remainder(turn, 2 * Solver2D::pi));
    m_Body->SetAwake(true);
    m_CurrentAngle = m_Body->GetAngle();
}
