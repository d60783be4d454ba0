// How interpolation shows a body between two fixed steps, and what it means to move one that is shown elsewhere.
#include "Runtime/Math/Rotations.h"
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

static Quaternionf GetTurn(const Vector3f& angularVelocity, float seconds) {
    constexpr float kMinSpeed = 1e-5f;
    float speed = Magnitude(angularVelocity);
    if (speed <= kMinSpeed) return {};
    float halfAngle = speed * seconds / 2;
    Vector3f axis = angularVelocity * (std::sin(halfAngle) / speed);
    return {axis.x, axis.y, axis.z, std::cos(halfAngle)};
}

Rigidbody::TransformPose Rigidbody::GetVisiblePose() const {
    return {GetTransform().GetPosition(), GetVisibleRotation(GetTransform())};
}

Rigidbody::TransformPose Rigidbody::GetLocalPose() const {
    return {GetTransform().GetLocalPosition(), GetTransform().GetLocalRotation()};
}

void Rigidbody::ResetInterpolatedPose() {
    if (!m_Actor->IsKinematic()) return EndFlight();
    EndGlide();
    if (!m_IsPoseFromTransform) return;
    // A body that was moved between two steps is where it was shown then, which differs if it or an ancestor glided.
    const PhysicsKit::Pose next = m_Actor->GetTargetPose();
    const bool moves = !IsSamePlace(FromKit(next.position), GetTransform().GetPosition());
    const bool turns = !m_IsTurning && !IsSameRotation(FromKit(next.rotation), GetVisibleRotation(GetTransform()));
    if (moves || turns) FollowTransform(moves, turns, true);
}

void Rigidbody::RecordPoseBeforeStep() {
    const InterpolationRecord last = std::exchange(m_Interpolation, {});
    m_Interpolation.skip = false;
    const TransformPose start = last.leftAt.value_or(TransformPose{GetPosition(), GetActorRotation()});
    m_Interpolation.position = start.position;
    m_Interpolation.rotation = last.turnedFrom.value_or(start.rotation);
    m_Interpolation.wasPlaced = last.skip || last.placedAt;
    m_Interpolation.wasTurned = last.leftAt && !last.turnedFrom;
    m_Interpolation.isSteered = last.turnedFrom.has_value();
    m_Interpolation.local.before = last.local.after;
    m_Interpolation.local.movesByItself = !m_IsPoseFromTransform;
}

void Rigidbody::RecordPoseAfterStep() {
    m_Interpolation.local.after = GetLocalPose();
    // A body that a script holds back in each step, such as a paddle at the edge of its field, glides on from where the
    // last step left it. One that got farther than it flies or spins appears there. It may have been put into a wall,
    // out of which the step has pushed it.
    const float seconds = GetTimeManager().GetFixedDeltaTime();
    const Vector3f flight = GetOriginVelocity() * seconds, spin = GetAngularVelocity();
    if (m_Interpolation.wasPlaced && Magnitude(GetPosition() - m_Interpolation.position) > Magnitude(flight))
        m_Interpolation.position = GetPosition() - flight;
    if (m_Interpolation.wasTurned &&
        AngularDistance(GetActorRotation(), m_Interpolation.rotation) > Magnitude(spin) * seconds)
        m_Interpolation.rotation = GetTurn(spin, -seconds) * GetActorRotation();
}

void Rigidbody::InterpolatePose(float secondsSinceStep, float fractionOfStep) {
    m_Interpolation.turnedFrom.reset(); // a turn after the last step has been part of it
    if (m_Interpolation.skip || IsSleeping()) return;
    if (!m_Actor->IsKinematic())
        Fly(secondsSinceStep, fractionOfStep);
    else if (m_Interpolate == RigidbodyInterpolation::Interpolate)
        GlideInParent(fractionOfStep);
    else
        GlideInParent(1 + secondsSinceStep / GetTimeManager().GetFixedDeltaTime());
}

// --- Dynamic bodies fly through the world

/// Comes before a script moves or turns the body itself.
void Rigidbody::RecordPoseBeforeScript() {
    if (!m_Interpolation.skip && !m_Interpolation.leftAt)
        m_Interpolation.leftAt = TransformPose{GetPosition(), GetActorRotation()};
}

/// When the transform shows a dynamic body where it is: interpolation is one step late.
float Rigidbody::GetTimeOfActor() const {
    return m_Interpolate == RigidbodyInterpolation::Interpolate ? GetTimeManager().GetFixedDeltaTime() : 0;
}

/// The origin of an axe that spins as it flies goes round the centre of mass.
Vector3f Rigidbody::GetOriginVelocity() const {
    return FromKit(m_Actor->GetPointVelocity(m_Actor->GetGlobalPose().position));
}

/// Where a dynamic body flies by its velocity, from its own place or from where a script has put it.
Vector3f Rigidbody::GetPlaceAt(float time) const {
    const float flightTime = time - m_Interpolation.placedAt.value_or(GetTimeOfActor());
    return GetPosition() + Scale(GetOriginVelocity(), m_Interpolation.fliesOn) * flightTime;
}

Quaternionf Rigidbody::GetRotationAt(float time) const {
    const float flightTime = time - m_Interpolation.turnedAt.value_or(GetTimeOfActor());
    return GetTurn(GetAngularVelocity(), flightTime) * GetActorRotation();
}

void Rigidbody::Fly(float time, float fractionOfStep) {
    const bool isInterpolated = m_Interpolate == RigidbodyInterpolation::Interpolate;
    m_Interpolation.shownAt = time;
    m_Interpolation.shown = {isInterpolated && !m_Interpolation.placedAt
                                 ? Lerp(m_Interpolation.position, GetPosition(), fractionOfStep)
                                 : GetPlaceAt(time),
                             isInterpolated && !m_Interpolation.turnedAt
                                 ? Slerp(m_Interpolation.rotation, GetActorRotation(), fractionOfStep)
                                 : GetRotationAt(time)};
    SetVisiblePose(GetTransform(), m_Interpolation.shown->position, m_Interpolation.shown->rotation);
}

/// Takes a body that a script has placed to where it has got by the next step, and the transform to the body.
void Rigidbody::EndFlight() {
    const bool wasShown = std::exchange(m_Interpolation.shown, std::nullopt).has_value();
    if (wasShown && (m_Interpolation.placedAt || m_Interpolation.turnedAt))
        m_Actor->SetGlobalPose(ToKit(GetPlaceAt(GetTimeOfActor()), GetRotationAt(GetTimeOfActor())));
    if (!IsSleeping()) GetTransform().SetWorldPositionAndRotationQuietly(GetPosition(), GetRotation());
}

/// What the body rides on has moved or turned, and takes its flight along.
void Rigidbody::CarryFlight() {
    const TransformPose before = *m_Interpolation.shown, now = GetVisiblePose();
    const Quaternionf turn = now.rotation * Conjugate(before.rotation);
    const auto carry = [&](const Vector3f& place) {
        return now.position + RotateVector(turn, place - before.position);
    };
    const PhysicsKit::Pose pose = ToKit(carry(GetPosition()), turn * GetActorRotation());
    if (!RequireFinitePose(pose)) return;
    m_Actor->SetGlobalPose(pose);
    m_Interpolation.shown = now;
    m_Interpolation.position = carry(m_Interpolation.position);
    m_Interpolation.rotation = turn * m_Interpolation.rotation;
}

/// A script has moved or turned the transform, which places the body there. It flies on, except along an axis on which
/// it came from afar. While MoveRotation steers the body, a turn of the transform is added to the body's own.
void Rigidbody::FlyOnFromHere(bool moves, bool turns) {
    constexpr float kLongestPush = 0.25f; // in metres. Who fell further and is put back on the floor must not sink in
    const TransformPose before = *m_Interpolation.shown, now = GetVisiblePose();
    const Quaternionf turn = turns ? now.rotation * Conjugate(before.rotation) : Quaternionf();
    const bool isTurned = turns && !m_Interpolation.isSteered;
    const PhysicsKit::Pose pose =
        ToKit(moves ? now.position : GetPosition(), isTurned ? now.rotation : turn * GetActorRotation());
    if (!RequireFinitePose(pose)) return;
    m_Actor->SetGlobalPose(pose);
    m_Interpolation.shown = now;
    m_Interpolation.rotation = turn * m_Interpolation.rotation;
    if (isTurned) m_Interpolation.turnedAt = m_Interpolation.shownAt;
    if (!moves) return;
    m_Interpolation.placedAt = m_Interpolation.shownAt;
    for (float Vector3f::*axis : {&Vector3f::x, &Vector3f::y, &Vector3f::z})
        if (std::abs(now.position.*axis - before.position.*axis) > kLongestPush) m_Interpolation.fliesOn.*axis = 0;
}

/// MoveRotation in a fixed step shows over the time until the next one, and in between at once.
void Rigidbody::InterpolateTurn(const Quaternionf& rotation) {
    const Quaternionf before = GetActorRotation();
    m_Interpolation.isSteered = true;
    m_Interpolation.turnedAt.reset();
    if (!GetTimeManager().IsInFixedStep())
        m_Interpolation.rotation = Normalize(rotation * Conjugate(before) * m_Interpolation.rotation);
    else if (!m_Interpolation.turnedFrom)
        m_Interpolation.turnedFrom = before;
}

// --- Kinematic bodies glide in their parent's frame, and so stay in a hand or on a deck

void Rigidbody::GlideInParent(float fractionOfStep) {
    LocalGlide& glide = m_Interpolation.local;
    if (!glide.before || !glide.after) return;
    if (!glide.posed) {
        const TransformPose now = GetLocalPose(); // an animator may already have posed it for the next step
        const auto isThere = [&](const TransformPose& pose) {
            return IsSamePlace(pose.position, now.position) && IsSameRotation(pose.rotation, now.rotation);
        };
        if (isThere(*glide.before) && isThere(*glide.after)) return; // it rests
        glide.posed = now;
    }
    ShowLocalPose({Lerp(glide.before->position, glide.after->position, fractionOfStep),
                   Slerp(glide.before->rotation, glide.after->rotation, fractionOfStep)});
    glide.shown = GetLocalPose();
}

void Rigidbody::ShowLocalPose(const TransformPose& pose) {
    GetTransform().SetLocalPositionIfChanged(pose.position);
    GetTransform().SetLocalRotationIfChanged(pose.rotation);
    GetTransform().FlushPendingChanges();
}

/// Gives the transform back its own pose.
void Rigidbody::EndGlide() {
    if (const auto posed = std::exchange(m_Interpolation.local.posed, std::nullopt)) ShowLocalPose(*posed);
}

/// A script has changed the transform. If the last step moved the body, it glides on from here. Otherwise the transform
/// also takes the body's rotation at once, unless the next step will turn it anyway.
void Rigidbody::GlideFromHere(bool moves, bool turns) {
    LocalGlide& glide = m_Interpolation.local;
    const TransformPose now = GetLocalPose();
    const bool keepsMotion = glide.posed && glide.movesByItself;
    const Vector3f shift = now.position - glide.shown.position;
    const Quaternionf turn = now.rotation * Conjugate(glide.shown.rotation);
    for (std::optional<TransformPose>* pose : {&glide.before, &glide.after, &glide.posed}) {
        if (!*pose) continue;
        if (moves) (*pose)->position = keepsMotion ? (*pose)->position + shift : now.position;
        if (turns) (*pose)->rotation = keepsMotion ? turn * (*pose)->rotation : now.rotation;
    }
    glide.shown = now;
    if (!moves || keepsMotion) return;
    m_Interpolation.skip = true;
    if (!m_IsTurning) EndGlide();
}

/// An animator poses a whole hierarchy and then tells of all changes at once.
bool Rigidbody::IsPosedAlongWithAncestor() const {
    const LocalGlide& glide = m_Interpolation.local;
    if (!glide.after || GetTimeManager().IsInFixedStep()) return false;
    const TransformPose now = GetLocalPose(), &last = glide.posed ? glide.shown : *glide.after;
    return now.position != last.position || now.rotation != last.rotation;
}
