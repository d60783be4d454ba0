#include "Runtime/Math/Rotations.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Solver2D/Dynamics/Body.h"

static constexpr float kSmallestTeleport = 0.0001f;   // in metres; a smaller move doesn't interrupt interpolation
static constexpr float kSmallestMirroredTurn = 0.01f; // in radians; a smaller turn may be a rounding error
static constexpr float kSmallestTilt = 0.0001f;       // a smaller change may be a rounding error
static constexpr float kSmallestTwist = 1e-5f;        // a smaller one is a rounding error
/// In metres. A script that moves a body farther has put it back, such as one who fell: he must not sink into the
/// floor.
static constexpr float kLongestPush = 0.25f;

bool Rigidbody2D::IsValidPose(Vector2f position, double angle) {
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

/// A script, an animation or an ancestor has changed the transform.
void Rigidbody2D::FollowTransform(int changes) {
    const Pose before = m_ShownPose;
    const bool isAnimatedWithSteps = changes & kChangedByPhysicsAnimation;
    ReadTransform();
    if (!MovesByItself()) m_Flight.reset();
    if (m_Flight && changes & kThroughAncestor) return MoveAlong(before);
    if (isAnimatedWithSteps && m_IsKinematic && CanMoveInStep(before)) return MoveInStep();
    if (isAnimatedWithSteps && !m_IsKinematic && changes & kThroughAncestor) PlaceParentAtOnce();
    Place(changes, before);
}

/// Where the transform shows a body on its way, the body keeps what the change leaves alone, and flies on from where a
/// script has put it.
void Rigidbody2D::Place(int changes, const Pose& before) {
    const bool isInterpolated = m_Flight || (m_IsPreviousPoseValid && !m_IsKinematic);
    const Pose leftPose = m_CurrentPose;
    m_PreviousPose.position.z = m_CurrentPose.position.z = m_ShownPose.position.z;
    std::optional<Vector2f> place;
    if (changes & kPositionChanged) place = TakePlace(before.position, isInterpolated);
    // An ancestor that is mirrored now, as a hero who turns round, mirrors this rotation without changing it.
    const bool hasTurned =
        changes & kRotationChanged ||
        (changes & kScaleChanged && AngularDistance(before.rotation, m_ShownPose.rotation) > kSmallestMirroredTurn);
    if (!place && !hasTurned) return; // such as when a script sorts sprites by their depths: a crate sleeps on

    if (!m_Flight && !m_LeftPose && isInterpolated) m_LeftPose = leftPose;
    const Vector2f position = place.value_or(m_Body->GetPosition());
    const double angle = hasTurned ? GetAngleFor(m_ShownPose.rotation) : m_Body->GetAngle();
    // A lift may wait while its script goes on writing its place: what lies on it can sleep.
    if (MovesByItself() || position != m_Body->GetPosition() || angle != m_Body->GetAngle()) {
        Teleport(position, angle);
        m_Body->SetAwake(true);
    }
    if (hasTurned) m_PreviousPose.rotation = m_CurrentPose.rotation = m_ShownPose.rotation;
    if (hasTurned && m_Flight) m_Flight->turnedAt = m_Flight->shownAt;
    m_CurrentAngle = m_Body->GetAngle();
    if (!m_Flight && (place || m_IsKinematic)) m_IsPreviousPoseValid = false; // a teleport isn't interpolated
    if ((hasTurned || m_StepTarget) && GetPhysics2DManager().AreTransformMessagesEnabled()) RestoreAfterAngleTarget();
}

/// Returns where the transform puts the body, or null if it leaves it alone. An interpolated one stays on its way along
/// an axis that a script doesn't change, and stops along one on which it came from afar.
std::optional<Vector2f> Rigidbody2D::TakePlace(const Vector3f& before, bool isInterpolated) {
    Vector2f place = m_Body->GetPosition();
    bool isPlaced = false;
    for (int axis = 0; axis < 2; ++axis) {
        const float written = m_ShownPose.position[axis], shift = std::abs(written - before[axis]);
        if (isInterpolated && shift < kSmallestTeleport) {
            m_ShownPose.position[axis] = before[axis]; // many small moves add up
            continue;
        }
        m_PreviousPose.position[axis] = m_CurrentPose.position[axis] = place[axis] = written;
        isPlaced = true;
        if (!m_Flight) continue;
        m_Flight->placedAt[axis] = m_Flight->shownAt;
        if (shift > kLongestPush) m_Flight->fliesOn[axis] = 0;
    }
    return isPlaced ? std::optional(place) : std::nullopt;
}

/// False for a jump, and for a hero who turns round.
bool Rigidbody2D::CanMoveInStep(const Pose& before) const {
    return Magnitude(ToPlane(m_ShownPose.position) - m_Body->GetPosition()) < kLongestPush &&
           std::abs(GetTilt(m_ShownPose.rotation) - GetTilt(before.rotation)) < kSmallestTilt;
}

/// Has the next step take a kinematic body to its transform, so that a platform carries what lies on it.
void Rigidbody2D::MoveInStep() {
    const Vector2f way = ToPlane(m_ShownPose.position) - m_Body->GetPosition();
    m_CurrentPose.position.z = m_ShownPose.position.z;
    m_StepTarget = m_ShownPose;
    SetAngleTarget(GetAngleFor(m_ShownPose.rotation));
    m_Body->SetLinearVelocity(way / GetTimeManager().GetFixedDeltaTime());
}

/// A hero who is parented to a platform goes with its transform. If the step moved it, it would carry him once more.
void Rigidbody2D::PlaceParentAtOnce() {
    Rigidbody2D* parent = FindAttachedRigidbody2D(*GetGameObject(), this);
    if (parent && parent->m_StepTarget) parent->FollowTransform(kPositionChanged | kRotationChanged);
}

/// False for a kinematic body that stays with its transform, such as a sword in a hand.
bool Rigidbody2D::MovesByItself() const {
    return !m_IsKinematic || SqrMagnitude(GetVelocity()) > 0 || m_Body->GetAngularVelocity() != 0;
}

/// An ancestor has moved the transform from this pose to its present one.
void Rigidbody2D::MoveAlong(const Pose& before) {
    const Vector3f shift = m_ShownPose.position - before.position;
    const Quaternionf rotation = m_ShownPose.rotation * Conjugate(before.rotation);
    const float turn = GetAngleFor(m_ShownPose.rotation) - GetAngleFor(before.rotation);
    auto move = [&](Pose& pose) { pose = {pose.position + shift, rotation * pose.rotation}; };
    move(m_PreviousPose);
    move(m_CurrentPose);
    if (m_StepTarget) move(*m_StepTarget);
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

/// The origin of an axe that spins as it flies goes round the centre of mass.
Vector2f Rigidbody2D::GetOriginVelocity() const { return m_Body->GetVelocityAt(m_Body->GetPosition()); }

float Rigidbody2D::GetSpin() const { return GetAngularVelocityDegrees() * Solver2D::radiansPerDegree; }

/// A body that a script holds back in each step, such as a paddle at the edge of its field, glides on from where the
/// last step left it. One that got farther than it flies or spins appears there. It may have been put into a wall, out
/// of which the step has pushed it.
void Rigidbody2D::GlideOnFrom(const Pose& pose) {
    const float seconds = GetTimeManager().GetFixedDeltaTime(), turn = GetSpin() * seconds;
    const Vector2f way = ToPlane(m_CurrentPose.position - pose.position), flight = GetOriginVelocity() * seconds;
    const Vector2f shownWay = Magnitude(way) <= Magnitude(flight) ? way : flight;
    m_PreviousPose.position = m_CurrentPose.position - Vector3f{shownWay.x, shownWay.y, 0};
    m_PreviousPose.rotation = AngularDistance(m_CurrentPose.rotation, pose.rotation) <= std::abs(turn)
                                  ? pose.rotation
                                  : MakeRotationAboutZ(-turn) * m_CurrentPose.rotation;
}

void Rigidbody2D::ReadBody() {
    if (!IsValidPose(m_Body->GetPosition(), m_Body->GetAngle())) ResetInvalidPose();
    const Transform& transform = *GetGameObject()->GetTransform();
    const Vector2f position = m_Body->GetPosition();
    const float depth =
        transform.GetParent() ? transform.GetPosition().z : transform.GetLocalPosition().z; // needs no world matrix
    m_CurrentPose = {{position.x, position.y, depth}, TurnToBodyAngle(GetVisibleRotation(transform))};
    m_CurrentAngle = m_Body->GetAngle();
}

void Rigidbody2D::WriteStepPose() {
    const std::optional<Pose> leftPose = std::exchange(m_LeftPose, std::nullopt);
    if (!m_Body->IsAwake()) return;
    ReadBody();
    if (leftPose) GlideOnFrom(*leftPose);
    WritePose(m_CurrentPose);
}

/// When the transform shows the body where it is: interpolation is one step late.
float Rigidbody2D::GetTimeOfBody() const {
    return m_Interpolate == kInterpolate ? GetTimeManager().GetFixedDeltaTime() : 0;
}

Rigidbody2D::Pose Rigidbody2D::GetPoseAt(float time) const {
    const bool isInterpolated = m_Interpolate == kInterpolate;
    const float fraction = std::clamp(time / GetTimeManager().GetFixedDeltaTime(), 0.f, 1.f);
    Pose pose = m_CurrentPose;
    if (isInterpolated)
        pose = {Lerp(m_PreviousPose.position, m_CurrentPose.position, fraction),
                Slerp(m_PreviousPose.rotation, m_CurrentPose.rotation, fraction)};
    for (int axis = 0; axis < 2; ++axis) {
        const std::optional<float> placedAt = m_Flight->placedAt[axis];
        if (isInterpolated && !placedAt) continue;
        const float flightTime = time - placedAt.value_or(GetTimeOfBody());
        pose.position[axis] =
            m_CurrentPose.position[axis] + GetOriginVelocity()[axis] * m_Flight->fliesOn[axis] * flightTime;
    }
    if (isInterpolated && !m_Flight->turnedAt) return pose;
    if (const float turn = GetSpin() * (time - m_Flight->turnedAt.value_or(GetTimeOfBody())))
        pose.rotation = MakeRotationAboutZ(turn) * m_CurrentPose.rotation;
    return pose;
}

void Rigidbody2D::WriteFramePose(float sinceLastStep) {
    if (!m_IsPreviousPoseValid || m_Interpolate == kNoInterpolation || !m_Body->IsAwake()) return;
    if (!m_Flight) m_Flight.emplace();
    m_Flight->shownAt = sinceLastStep;
    WritePose(GetPoseAt(sinceLastStep));
}

/// Takes a body that a script has placed to where it has got by the next step, and the transform to the body.
void Rigidbody2D::EndFlight() {
    if (!m_Flight) return;
    const float time = GetTimeOfBody();
    const bool wasPlaced = m_Flight->placedAt[0] || m_Flight->placedAt[1] || m_Flight->turnedAt;
    if (wasPlaced)
        Teleport(ToPlane(GetPoseAt(time).position),
                 m_Body->GetAngle() + GetSpin() * (time - m_Flight->turnedAt.value_or(time)));
    m_Flight.reset();
    ReadBody();
    if (wasPlaced) m_LeftPose = m_CurrentPose;
    WritePose(m_StepTarget.value_or(m_CurrentPose)); // animators go on from the pose that they have written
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
