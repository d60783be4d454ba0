#include "Platform/Physics/WalkingCapsule.h"
#include "Platform/Physics/Scene.h"
#include "Platform/Physics/Shape.h"

namespace PhysicsKit {

static constexpr int kMaxSlides = 8;
static constexpr int kMaxNearShapes = 32;    // shapes that a capsule may leave in one move
static constexpr float kMinProgress = 1e-4f; // m: shorter motions get a capsule nowhere
static constexpr float kMinGain = 0.1f;      // part of its way that a step has to gain on the obstacle
static constexpr float kMinHeadway = 0.1f;   // part of a rise or fall: steep faces hold a capsule that gets less far

uint32_t WalkingCapsule::Move(const Vec3& displacement, float minDistance, Hits& hits) {
    m_Way = WithoutPartAlong(displacement, kUp);
    Shape* nearShapes[kMaxNearShapes];
    LeaveOverlaps(nearShapes);
    const float height = FollowsFloor(displacement) ? 0 : displacement.y;
    uint32_t flags = Rise(height, &hits);
    RenewFooting();
    const bool takesSteps = height <= 0; // not as it rises, or a jump at a crate would be thrown onto it
    const Vec3 start = m_Position;
    flags |= Walk(std::max(kTinyLength, minDistance), takesSteps, hits);
    if (!takesSteps) return flags;
    if (HasSlidUpAside(start)) m_Position = start;
    const float climbed = std::max(m_Position.y - start.y, 0.0f); // it may have shot over the crest of a slope
    const uint32_t landing = Fall(climbed - height, hits);
    const bool isHeld = landing & kCollidedBelow && m_NextFooting.height == -kUnlimited; // between steep faces
    if (isHeld) m_NextFooting = {GetSoleHeight(), m_LastFloor};
    return flags | landing;
}

/// Measures steps from the sole, unless the last footing still carries the capsule: on stairs, the sole hangs below the
/// edge under the foot. What only the toe brushes carries nothing.
void WalkingCapsule::RenewFooting() {
    const float sole = GetSoleHeight();
    const bool isCarried = m_Footing >= sole && m_Footing <= sole + kDeepestSole * m_Desc->radius;
    if (!isCarried) m_Footing = sole;
}

/// True if a walk from there has got nowhere but up aside, as it may at the foot of a hill. The capsule would tremble
/// between that and the fall.
bool WalkingCapsule::HasSlidUpAside(const Vec3& start) const {
    const Vec3 gain = WithoutPartAlong(m_Position - start, kUp);
    return m_Position.y > start.y && Dot(gain, m_Way) < kMinGain * Length(gain) * Length(m_Way);
}

/// Scripts may aim along the slope that they walk up. That is no jump: the slope itself lifts the capsule.
bool WalkingCapsule::FollowsFloor(const Vec3& displacement) const {
    WalkingCapsule lowered = *this;
    ControllerHit floor;
    return displacement.y > 0 && lowered.Advance(kUp * -kHeightTolerance, floor) && lowered.IsSlope(floor) &&
           Dot(displacement, floor.normal) <= kSlopeTolerance * Length(displacement);
}

/// Slides up along walls that lean over the capsule. What is flat enough for a ceiling ends a jump, and so does a head
/// that sticks.
uint32_t WalkingCapsule::Rise(float height, Hits* hits) {
    const float startHeight = m_Position.y;
    uint32_t flags = 0;
    Vec3 left = kUp * height, lastNormal{};
    ControllerHit hit;
    for (int slide = 0; slide < kMaxSlides && left.y > 0 && Advance(left, hit); ++slide) {
        if (hits) hits->push_back(hit);
        if (IsWalkable(hit.normal * -1)) return flags | kCollidedAbove;
        flags |= kCollidedSides;
        left = SlideOn(GetMotionLeft(hit), hit.normal, lastNormal);
        lastNormal = hit.normal;
    }
    const bool isStuck = flags && m_Position.y - startHeight < kMinHeadway * height;
    return isStuck ? flags | kCollidedAbove : flags;
}

/// Goes the level way: up slopes, over steps unless it jumps, and along whatever else stops it.
uint32_t WalkingCapsule::Walk(float minDistance, bool takesSteps, Hits& hits) {
    uint32_t flags = 0;
    Vec3 left = m_Way, lastNormal{};
    ControllerHit hit;
    for (int slide = 0; slide < kMaxSlides && Length(left) >= minDistance && Advance(left, hit); ++slide) {
        left = GetMotionLeft(hit);
        if (hit.distance > kMinProgress) lastNormal = {}; // the last face lies behind
        const bool isSlope = IsSlope(hit);
        if (takesSteps && !isSlope && StepOver(hit, left)) continue;

        Vec3 normal = hit.normal;
        if (isSlope || IsFloor(hit)) { // scripts hear of it from the fall
            if (takesSteps) flags |= kCollidedBelow;
            if (isSlope) // it goes on at its pace, seen from above
                left.y = -Dot(WithoutPartAlong(left, kUp), normal) / normal.y;
            else if (!takesSteps) // a jump up a staircase goes on at its speed
                left = DirectionOrZero(WithoutPartAlong(left, normal)) * Length(left);
        } else {
            hits.push_back(hit);
            flags |= kCollidedSides;
            const bool leansOver = normal.y <= -kSlopeTolerance;
            if (!leansOver) {
                left.y = std::min(left.y, 0.0f); // else it would lift the capsule off a slope
                if (left.y == 0) normal = FindWall(normal);
            }
        }
        left = SlideOn(left, normal, lastNormal);
        lastNormal = normal;
        if (Dot(left, m_Way) <= 0) break; // going backwards makes a character tremble in corners
    }
    return flags;
}

/// Returns false if the obstacle is too high, or leaves no room above it. Otherwise, `left` becomes what is left of the
/// way.
bool WalkingCapsule::StepOver(const Hit& obstacle, Vec3& left) {
    m_Footing = std::max(m_Footing, FindGroundBefore(obstacle, GetSoleHeight()));
    const float rise = FindRise(obstacle);
    if (m_Desc->stepOffset == 0 || rise == 0) return false;
    const float highest = m_Footing + m_Desc->stepOffset - GetSoleHeight();
    if (rise >= highest) return TryStep(obstacle, highest, left);
    // The highest step passes rounded edges, but may lift the head against something that a lower one passes.
    WalkingCapsule lifted = *this;
    ControllerHit overhead;
    const bool isLow = lifted.Advance(kUp * highest, overhead);
    return TryStep(obstacle, isLow ? rise : highest, left) || TryStep(obstacle, isLow ? highest : rise, left);
}

/// Sweeps up, on and down again. Returns false if that gains nothing on the obstacle, or ends on something that is too
/// steep or too high. Otherwise, `left` becomes what is left of the way.
bool WalkingCapsule::TryStep(const Hit& obstacle, float height, Vec3& left) {
    const Vec3 inwards = FindWall(obstacle.normal) * -1, levelLeft = WithoutPartAlong(left, kUp);
    const float minGain = std::max(kMinGain * Dot(levelLeft, inwards), kMinProgress);
    const auto gains = [&](const WalkingCapsule& step) {
        const Vec3 gain = step.m_Position - m_Position;
        return Dot(gain, inwards) > minGain && Dot(gain, levelLeft) > kMinGain * Dot(levelLeft, levelLeft) &&
               Dot(gain, m_Way) > 0;
    };
    WalkingCapsule lifted = *this;
    lifted.Rise(height, nullptr);
    // What leans over the capsule moves it aside as it rises. That counts as a part of the way.
    Vec3 way = levelLeft - WithoutPartAlong(lifted.m_Position - m_Position, kUp);
    ControllerHit hit;
    for (int slide = 0; slide < kMaxSlides && Dot(way, inwards) > minGain; ++slide) {
        WalkingCapsule step = lifted;
        const bool isBlocked = step.Advance(way, hit);
        if (gains(step)) {
            const Vec3 rest = isBlocked ? way * (1 - hit.distance / hit.length) : Vec3{};
            if (step.SetDown(m_Position.y, hit) && gains(step)) {
                *this = step;
                left = rest;
                return true;
            }
        }
        way = SlideAlong(way, FindWall(hit.normal)); // a low wall beside the way may have been in it, too
    }
    return false;
}

/// Ends a step that began at `startHeight`. Returns false if it would climb onto something too steep or too high.
bool WalkingCapsule::SetDown(float startHeight, ControllerHit& ground) {
    if (Advance(kUp * (startHeight - m_Position.y), ground)) {
        if (CanStandOn(ground)) {
            m_Footing = ground.point.y;
            return true;
        }
        if (ground.point.y > GetHighestStep()) return false; // it would hang between two edges
        ControllerHit otherSide;
        if (!SettleInGroove(ground, otherSide) || m_Position.y < startHeight) return false;
    }
    m_Footing = GetSoleHeight();
    return true;
}

uint32_t WalkingCapsule::Fall(float height, Hits& hits) {
    if (height < 0) return 0;
    const Vec3 start = m_Position;
    ControllerHit hit;
    // Without gravity, a character slides along the floor and hardly touches it.
    if (!Advance(kUp * -std::max(height, kHeightTolerance), hit)) {
        m_Position = start - kUp * height;
        return 0;
    }
    hit.length = std::max(height, hit.distance);
    hits.push_back(hit);
    if (IsFloor(hit)) {
        m_NextFooting = {hit.point.y, hit.shape->GetDesc().userID};
        return kCollidedBelow;
    }
    return LandInGroove(hit, height, hits) ? uint32_t(kCollidedBelow) : FallAlong(hit, hits);
}

/// Ends a fall between two steep faces that hold the capsule. Returns false if there is no such groove, or nothing that
/// draws the capsule into it.
bool WalkingCapsule::LandInGroove(const Hit& side, float fall, Hits& hits) {
    WalkingCapsule settled = *this;
    ControllerHit otherSide;
    if (!settled.SettleInGroove(side, otherSide)) return false;
    const bool sinks = settled.m_Position.y < m_Position.y - kHeightTolerance;
    if (sinks && fall == 0) return false;
    if (sinks) m_Position = settled.m_Position; // else it would tremble between the two sides
    hits.push_back(otherSide);
    return true;
}

/// Makes what is left of a fall that ended on a face which is too steep to stand on, such as a leaning wall.
uint32_t WalkingCapsule::FallAlong(const ControllerHit& face, Hits& hits) {
    const float startHeight = m_Position.y;
    const float fall = face.length - face.distance;
    float left = fall;
    Vec3 normal = face.normal;
    Vec3 direction = FindDownhill(normal);
    ControllerHit hit;
    for (int slide = 0; slide < kMaxSlides; ++slide) {
        const float length = left * -direction.y; // the steeper the face, the more of the fall is left along it
        if (length < kTinyLength) break;
        if (!Advance(direction * length + normal * (kSlideClearance * length), hit)) break;
        hits.push_back(hit);
        if (IsFloor(hit)) {
            m_NextFooting = {hit.point.y, hit.shape->GetDesc().userID};
            return kCollidedBelow;
        }
        left *= 1 - hit.distance / hit.length;
        direction = FindDownhill(hit.normal);
        if (Dot(direction, normal) < 0) { // the two faces form a gully, or the corner of a room
            direction = DirectionOrZero(Cross(normal, hit.normal));
            if (direction.y > 0) direction = direction * -1;
            const bool isFlat = GetSlopeCosine(direction) >= m_Desc->slopeLimit;
            if (isFlat) break;
        }
        normal = DirectionOrZero(normal + hit.normal); // leads off both faces
    }
    return startHeight - m_Position.y >= kMinHeadway * fall ? kCollidedSides : kCollidedBelow;
}

bool WalkingCapsule::Advance(const Vec3& motion, ControllerHit& hit) {
    hit.length = Length(motion);
    if (hit.length < kTinyLength) return false;
    hit.direction = motion * (1 / hit.length);
    const bool hasHit = m_Scene->SweepClosestShape(GetSkin(), hit.direction, hit.length, m_Filter, hit);
    m_Position += hasHit ? hit.direction * hit.distance : motion;
    return hasHit;
}

Vec3 WalkingCapsule::SlideAlong(const Vec3& motion, const Vec3& normal) {
    const Vec3 along = WithoutPartAlong(motion, normal);
    return along + normal * (kSlideClearance * Length(along));
}

Vec3 WalkingCapsule::SlideOn(const Vec3& motion, const Vec3& normal, const Vec3& lastNormal) {
    Vec3 along = WithoutPartAlong(motion, normal);
    const bool leadsBack = Dot(along, lastNormal) < -kSlideClearance * Length(along);
    if (leadsBack) {
        const Vec3 edge = DirectionOrZero(Cross(lastNormal, normal));
        along = edge * Dot(motion, edge);
    }
    return along + (normal + lastNormal) * (kSlideClearance * Length(along)); // between two walls, straight on
}

Capsule WalkingCapsule::GetSkin() const {
    const Vec3 half = kUp * (m_Desc->height / 2);
    return {m_Position - half, m_Position + half, m_Desc->radius + m_Desc->skinWidth};
}

float WalkingCapsule::GetSoleHeight() const {
    return m_Position.y - m_Desc->height / 2 - m_Desc->radius - m_Desc->skinWidth;
}

} // namespace PhysicsKit
