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

void Rigidbody::ResetInterpolatedPose() {
    m_Interpolation.shown.reset();
    if (!m_Actor->IsKinematic()) {
        // Interpolation shows a body as it was one step earlier.
        const bool isShownLate = m_Interpolate == RigidbodyInterpolation::Interpolate;
        const float ownTime = isShownLate ? GetTimeManager().GetFixedDeltaTime() : 0;
        if (m_Interpolation.placedAt || m_Interpolation.turnedAt)
            m_Actor->SetGlobalPose(ToKit(GetPlaceAt(ownTime), GetTurnedAt(ownTime)));
        if (!IsSleeping()) GetTransform().SetWorldPositionAndRotationQuietly(GetPosition(), GetRotation());
        return;
    }
    EndGlide();
    if (!m_IsPoseFromTransform) return;
    // A body that was moved between two steps is where it was shown then, which differs if it or an ancestor glided.
    const PhysicsKit::Pose next = m_Actor->GetTargetPose();
    const bool moves = !IsSamePlace(FromKit(next.position), GetTransform().GetPosition());
    const bool turns = !m_IsTurning && !IsSameRotation(FromKit(next.rotation), GetVisibleRotation(GetTransform()));
    if (moves || turns) FollowTransform(moves, turns, true);
}

/// Comes before a script moves or turns the body itself.
void Rigidbody::RecordPoseBeforeScript() {
    if (!m_Interpolation.skip && !m_Interpolation.leftAt)
        m_Interpolation.leftAt = TransformPose{GetPosition(), GetActorRotation()};
}

void Rigidbody::RecordPoseBeforeStep() {
    const TransformPose before = m_Interpolation.leftAt.value_or(TransformPose{GetPosition(), GetActorRotation()});
    m_Interpolation = {.skip = false,
                       .shown = {},
                       .shownAt = 0,
                       .placedAt = {},
                       .fliesOn = {1, 1, 1},
                       .turnedAt = {},
                       .isSteered = m_Interpolation.turnedFrom.has_value(),
                       .position = before.position,
                       .rotation = m_Interpolation.turnedFrom.value_or(before.rotation),
                       .turnedFrom = {},
                       .leftAt = {},
                       .wasTeleported = m_Interpolation.skip || m_Interpolation.placedAt,
                       .wasTurned = m_Interpolation.leftAt && !m_Interpolation.turnedFrom,
                       .localBefore = m_Interpolation.localAfter,
                       .localAfter = {},
                       .movesByItself = !m_IsPoseFromTransform,
                       .localPosed = {},
                       .localShown = {}};
}

static Quaternionf GetTurn(const Vector3f& angularVelocity, float seconds) {
    constexpr float kMinSpeed = 1e-5f;
    float speed = Magnitude(angularVelocity);
    if (speed <= kMinSpeed) return {};
    float halfAngle = speed * seconds / 2;
    Vector3f axis = angularVelocity * (std::sin(halfAngle) / speed);
    return {axis.x, axis.y, axis.z, std::cos(halfAngle)};
}

/// A body that a script holds back in each step, such as a paddle at the edge of its field, glides on from where the
/// last step left it. One that got farther than it flies or spins appears there. It may have been put into a wall, out
/// of which the step has pushed it.
void Rigidbody::RecordPoseAfterStep() {
    const float seconds = GetTimeManager().GetFixedDeltaTime();
    if (m_Interpolation.wasTeleported) {
        const Vector3f flight = GetVelocity() * seconds;
        if (Magnitude(GetPosition() - m_Interpolation.position) > Magnitude(flight))
            m_Interpolation.position = GetPosition() - flight;
    }
    if (m_Interpolation.wasTurned) {
        const Vector3f spin = GetAngularVelocity();
        if (AngularDistance(GetActorRotation(), m_Interpolation.rotation) > Magnitude(spin) * seconds)
            m_Interpolation.rotation = GetTurn(spin, -seconds) * GetActorRotation();
    }
    m_Interpolation.localAfter = TransformPose{GetTransform().GetLocalPosition(), GetTransform().GetLocalRotation()};
}

void Rigidbody::InterpolatePose(float secondsSinceStep, float fractionOfStep) {
    m_Interpolation.turnedFrom.reset(); // a turn after the last step has been part of it
    if (m_Interpolation.skip || IsSleeping()) return;
    if (m_Actor->IsKinematic())
        return InterpolateInParent(m_Interpolate == RigidbodyInterpolation::Interpolate
                                       ? fractionOfStep
                                       : 1 + secondsSinceStep / GetTimeManager().GetFixedDeltaTime());
    m_Interpolation.shownAt = secondsSinceStep;
    m_Interpolation.shown = m_Interpolate == RigidbodyInterpolation::Interpolate
                                ? TransformPose{Lerp(m_Interpolation.position, GetPosition(), fractionOfStep),
                                                Slerp(m_Interpolation.rotation, GetActorRotation(), fractionOfStep)}
                                : TransformPose{GetPosition() + GetVelocity() * secondsSinceStep,
                                                GetTurn(GetAngularVelocity(), secondsSinceStep) * GetActorRotation()};
    if (m_Interpolation.placedAt) m_Interpolation.shown->position = GetPlaceAt(secondsSinceStep);
    if (m_Interpolation.turnedAt) m_Interpolation.shown->rotation = GetTurnedAt(secondsSinceStep);
    SetVisiblePose(GetTransform(), m_Interpolation.shown->position, m_Interpolation.shown->rotation);
}

// --- Dynamic bodies

/// Between two steps, the transform of an interpolated dynamic body shows another pose than the body has. A script that
/// moves or turns the transform places the body there, and it flies on from there, except along an axis on which it
/// came from afar. What the body rides on changes both poses alike, and so does a turn while MoveRotation steers the
/// body.
void Rigidbody::FollowShownPose(int changes) {
    constexpr float kLongestPush = 0.25f; // in metres. Who fell further and is put back on the floor must not sink in
    const TransformPose before = *m_Interpolation.shown;
    const TransformPose now{GetTransform().GetPosition(), GetVisibleRotation(GetTransform())};
    const bool isCarried = changes & kThroughAncestor;
    const bool isPlaced = !isCarried && changes & kPositionChanged;
    const bool isTurned = !isCarried && changes & kRotationChanged && !m_Interpolation.isSteered;
    const Quaternionf turn =
        isCarried || changes & kRotationChanged ? now.rotation * Conjugate(before.rotation) : Quaternionf();
    const auto carry = [&](const Vector3f& place) {
        return isCarried ? now.position + RotateVector(turn, place - before.position) : place;
    };
    const PhysicsKit::Pose pose =
        ToKit(isPlaced ? now.position : carry(GetPosition()), isTurned ? now.rotation : turn * GetActorRotation());
    if (!RequireFinitePose(pose)) return;
    m_Actor->SetGlobalPose(pose);
    m_Interpolation.shown = now;
    m_Interpolation.position = carry(m_Interpolation.position);
    m_Interpolation.rotation = turn * m_Interpolation.rotation;
    if (isPlaced) {
        m_Interpolation.placedAt = m_Interpolation.shownAt;
        for (float Vector3f::*axis : {&Vector3f::x, &Vector3f::y, &Vector3f::z})
            if (std::abs(now.position.*axis - before.position.*axis) > kLongestPush) m_Interpolation.fliesOn.*axis = 0;
    }
    if (isTurned) m_Interpolation.turnedAt = m_Interpolation.shownAt;
}

/// Where a dynamic body flies that a script has placed since the last step.
Vector3f Rigidbody::GetPlaceAt(float secondsSinceStep) const {
    const float placedAt = m_Interpolation.placedAt.value_or(secondsSinceStep);
    return GetPosition() + Scale(GetVelocity(), m_Interpolation.fliesOn) * (secondsSinceStep - placedAt);
}

/// How a dynamic body spins on that a script has turned since the last step.
Quaternionf Rigidbody::GetTurnedAt(float secondsSinceStep) const {
    const float turnedAt = m_Interpolation.turnedAt.value_or(secondsSinceStep);
    return GetTurn(GetAngularVelocity(), secondsSinceStep - turnedAt) * GetActorRotation();
}

/// A turn in a fixed step shows over the time until the next one, and a turn in between at once.
void Rigidbody::InterpolateTurn(const Quaternionf& rotation) {
    const Quaternionf before = GetActorRotation();
    m_Interpolation.isSteered = true;
    m_Interpolation.turnedAt.reset();
    if (!GetTimeManager().IsInFixedStep())
        m_Interpolation.rotation = Normalize(rotation * Conjugate(before) * m_Interpolation.rotation);
    else if (!m_Interpolation.turnedFrom)
        m_Interpolation.turnedFrom = before;
}

// --- Kinematic bodies

void Rigidbody::InterpolateInParent(float fractionOfStep) {
    if (!m_Interpolation.localBefore || !m_Interpolation.localAfter) return;
    const TransformPose &before = *m_Interpolation.localBefore, &after = *m_Interpolation.localAfter;
    if (!m_Interpolation.localPosed) {
        // An animator may already have posed the transform for the next step.
        const TransformPose now{GetTransform().GetLocalPosition(), GetTransform().GetLocalRotation()};
        const auto isThere = [&](const TransformPose& pose) {
            return IsSamePlace(pose.position, now.position) && IsSameRotation(pose.rotation, now.rotation);
        };
        if (isThere(before) && isThere(after)) return;
        m_Interpolation.localPosed = now;
    }
    ShowLocalPose({Lerp(before.position, after.position, fractionOfStep),
                   Slerp(before.rotation, after.rotation, fractionOfStep)});
    m_Interpolation.localShown = {GetTransform().GetLocalPosition(), GetTransform().GetLocalRotation()};
}

void Rigidbody::ShowLocalPose(const TransformPose& pose) {
    GetTransform().SetLocalPositionIfChanged(pose.position);
    GetTransform().SetLocalRotationIfChanged(pose.rotation);
    GetTransform().FlushPendingChanges();
}

/// Gives the transform back its own pose.
void Rigidbody::EndGlide() {
    if (const auto posed = std::exchange(m_Interpolation.localPosed, std::nullopt)) ShowLocalPose(*posed);
}

/// A script has changed the transform. If the last step moved the body, it glides on from here. Otherwise the transform
/// also takes the body's rotation at once, unless the next step will turn it anyway.
void Rigidbody::GlideFromHere(bool moves, bool turns) {
    const TransformPose now{GetTransform().GetLocalPosition(), GetTransform().GetLocalRotation()};
    const bool keepsMotion = m_Interpolation.localPosed && m_Interpolation.movesByItself;
    const Vector3f shift = now.position - m_Interpolation.localShown.position;
    const Quaternionf turn = now.rotation * Conjugate(m_Interpolation.localShown.rotation);
    for (std::optional<TransformPose>* pose :
         {&m_Interpolation.localBefore, &m_Interpolation.localAfter, &m_Interpolation.localPosed}) {
        if (!*pose) continue;
        if (moves) (*pose)->position = keepsMotion ? (*pose)->position + shift : now.position;
        if (turns) (*pose)->rotation = keepsMotion ? turn * (*pose)->rotation : now.rotation;
    }
    m_Interpolation.localShown = now;
    if (!moves || keepsMotion) return;
    m_Interpolation.skip = true;
    if (!m_IsTurning) EndGlide();
}

/// An animator poses a whole hierarchy and then tells of all changes at once.
bool Rigidbody::IsPosedAlongWithAncestor() const {
    if (!m_Interpolation.localAfter || GetTimeManager().IsInFixedStep()) return false;
    const TransformPose& last = m_Interpolation.localPosed ? m_Interpolation.localShown : *m_Interpolation.localAfter;
    return GetTransform().GetLocalPosition() != last.position || GetTransform().GetLocalRotation() != last.rotation;
}
