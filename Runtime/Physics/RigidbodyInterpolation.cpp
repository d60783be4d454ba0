// How interpolation shows a body between two fixed steps, and what it means to move one that is shown elsewhere.
#include "Runtime/Math/Rotations.h"
#include "Runtime/Objects/LocalPose.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics/KitConversion.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Settings/TimeManager.h"

static bool IsSamePlace(const Vector3f& a, const Vector3f& b) {
    constexpr float kSmallestMove = 0.0001f; // in metres; a smaller one may be a rounding error
    return Magnitude(a - b) < kSmallestMove;
}

static bool IsSameRotation(const Quaternionf& a, const Quaternionf& b) {
    constexpr float kSmallestTurn = 1e-5f; // the difference of two quaternions is half the angle
    return std::min(SqrMagnitude(a - b), SqrMagnitude(a + b)) < kSmallestTurn * kSmallestTurn;
}

BodyPose Rigidbody::GetVisiblePose() const {
    return {GetTransform().GetPosition(), GetVisibleRotation(GetTransform())};
}

void Rigidbody::ResetInterpolatedPose(bool isStepDue) {
    ShowLocalPose(GetTransform(), m_Interpolation.glide.End());
    if (m_Actor->IsKinematic()) return;
    if (m_Interpolation.isPlacedAboard) return SetPoseFromTransform();
    const std::optional<BodyFlight>& flight = m_Interpolation.flight;
    if (isStepDue || !flight || !flight->IsPlaced()) EndFlight(); // what a script has placed stays there until a step
}

/// A kinematic body that was moved between two steps is where it was shown then, which differs if it or an ancestor is
/// interpolated. Its way back counts as a move, just as the way there did: otherwise it would seem to have gone away
/// from what it touches.
void Rigidbody::ReturnToTransform() {
    if (!m_Actor->IsKinematic() || !m_IsPoseFromTransform) return;
    const PhysicsKit::Pose next = m_Actor->GetTargetPose();
    const bool moves = !IsSamePlace(FromKit(next.position), GetTransform().GetPosition());
    const bool turns = !m_IsTurning && !IsSameRotation(FromKit(next.rotation), GetVisibleRotation(GetTransform()));
    if (moves || turns) FollowTransform(moves, turns, Following::WithAncestor);
}

void Rigidbody::RecordPoseBeforeStep() {
    const InterpolationRecord last = std::exchange(m_Interpolation, {});
    m_Interpolation.skip = false;
    m_Interpolation.start = last.leftAt.value_or(GetActorPose());
    m_Interpolation.wasPlaced = last.skip || last.leftAt;
    if (last.turnedFrom) m_Interpolation.start.rotation = *last.turnedFrom;
    m_Interpolation.isSteered = last.turnedFrom.has_value();
    m_Interpolation.glide = last.glide;
    m_Interpolation.isCarried = last.isCarried;
}

void Rigidbody::RecordPoseAfterStep() {
    const bool wasCarried = std::exchange(m_Interpolation.isCarried, false);
    if (m_Actor->IsKinematic() || wasCarried)
        m_Interpolation.glide.NoteStep(GetLocalPose(GetTransform()));
    else
        m_Interpolation.glide = {};
    if (!m_Interpolation.wasPlaced) return;
    BodyPose& start = m_Interpolation.start;
    const Quaternionf rotation = start.rotation;
    start = GetLastStep().GetStartAfterPush(GetTimeManager().GetFixedDeltaTime());
    if (m_Interpolation.isSteered) start.rotation = rotation;
}

void Rigidbody::InterpolatePose(float secondsSinceStep) {
    m_Interpolation.turnedFrom.reset(); // a turn after the last step has been part of it
    if (m_Interpolation.skip || IsSleeping()) return;
    if (!m_Interpolation.glide.IsGliding() && !m_Actor->IsKinematic()) return Fly(secondsSinceStep);
    const float steps = secondsSinceStep / GetTimeManager().GetFixedDeltaTime();
    const bool extrapolates = m_Interpolate == RigidbodyInterpolation::Extrapolate;
    ShowLocalPose(GetTransform(), m_Interpolation.glide.GetPoseAt(steps, extrapolates));
}

Vector3f Rigidbody::GetRealPosition(const Vector3f& shownPosition) const {
    if (!m_Actor) return shownPosition;
    const PhysicsKit::Pose& pose = m_Actor->GetGlobalPose();
    const BodyPose real = {FromKit(pose.position), FromKit(pose.rotation)}, shown = GetVisiblePose();
    return real.position + RotateVector(real.rotation * Conjugate(shown.rotation), shownPosition - shown.position);
}

// --- Dynamic bodies fly through the world

/// Comes before a script moves or turns the body itself.
void Rigidbody::RecordPoseBeforeScript() {
    if (!m_Interpolation.skip && !m_Interpolation.leftAt) m_Interpolation.leftAt = GetActorPose();
}

BodyStep Rigidbody::GetLastStep() const {
    const bool isInterpolated = m_Interpolate == RigidbodyInterpolation::Interpolate;
    return {m_Interpolation.start, GetActorPose(),
            FromKit(m_Actor->GetPointVelocity(m_Actor->GetGlobalPose().position)), GetAngularVelocity(),
            isInterpolated ? GetTimeManager().GetFixedDeltaTime() : 0};
}

void Rigidbody::Fly(float time) {
    if (!m_Interpolation.flight) m_Interpolation.flight.emplace();
    m_Interpolation.flight->shownAt = time;
    m_Interpolation.shown = m_Interpolation.flight->GetPoseAt(time, GetLastStep());
    SetVisiblePose(GetTransform(), m_Interpolation.shown.position, m_Interpolation.shown.rotation);
}

/// Takes a body that a script has placed to where it has got by the next step, and the transform to the body.
void Rigidbody::EndFlight() {
    const std::optional<BodyFlight> flight = std::exchange(m_Interpolation.flight, std::nullopt);
    if (flight && flight->IsPlaced()) {
        const BodyStep last = GetLastStep();
        const BodyPose pose = flight->GetPoseAt(last.delay, last);
        PlaceActor(ToKit(pose.position, pose.rotation));
        m_Interpolation.leftAt = pose;
    }
    if (!IsSleeping()) GetTransform().SetWorldPositionAndRotationQuietly(GetPosition(), GetRotation());
}

/// What the body rides on has moved or turned, and takes its flight along.
void Rigidbody::CarryFlight() {
    const BodyPose before = m_Interpolation.shown, now = GetVisiblePose();
    const Quaternionf turn = now.rotation * Conjugate(before.rotation);
    const auto carry = [&](const BodyPose& pose) -> BodyPose {
        return {now.position + RotateVector(turn, pose.position - before.position), turn * pose.rotation};
    };
    const BodyPose carried = carry(GetActorPose());
    const PhysicsKit::Pose pose = ToKit(carried.position, carried.rotation);
    if (!RequireFinitePose(pose)) return;
    PlaceActor(pose);
    m_Interpolation.shown = now;
    m_Interpolation.start = carry(m_Interpolation.start);
}

/// A script has moved or turned the transform, which places the body there. Along an axis that the script left alone,
/// it stays on its way; along one on which it came from afar, it stops. While MoveRotation steers the body, a turn of
/// the transform is added to the body's own.
void Rigidbody::FlyOnFromHere(bool turns) {
    const BodyPose before = m_Interpolation.shown;
    BodyPose now = GetVisiblePose();
    const Vector3f shift = BodyFlight::TakeShift(before.position, now.position);
    const Quaternionf turn = turns ? now.rotation * Conjugate(before.rotation) : Quaternionf();
    const bool isTurned = turns && !m_Interpolation.isSteered;
    BodyPose body = GetActorPose();
    for (int axis = 0; axis < 3; ++axis)
        if (shift[axis] != 0) body.position[axis] = now.position[axis];
    body.rotation = isTurned ? now.rotation : turn * body.rotation;
    const PhysicsKit::Pose pose = ToKit(body.position, body.rotation);
    if (!RequireFinitePose(pose)) return;
    PlaceActor(pose);
    m_Interpolation.shown = now;
    m_Interpolation.start.rotation = turn * m_Interpolation.start.rotation;
    m_Interpolation.flight->Place(shift);
    if (isTurned) m_Interpolation.flight->Turn();
}

/// MoveRotation in a fixed step shows over the time until the next one, and in between at once.
void Rigidbody::InterpolateTurn(const Quaternionf& rotation) {
    const Quaternionf before = GetActorRotation();
    Quaternionf& start = m_Interpolation.start.rotation;
    m_Interpolation.isSteered = true;
    if (m_Interpolation.flight) m_Interpolation.flight->turnedAt.reset();
    if (!GetTimeManager().IsInFixedStep())
        start = Normalize(rotation * Conjugate(before) * start);
    else if (!m_Interpolation.turnedFrom)
        m_Interpolation.turnedFrom = before;
}
