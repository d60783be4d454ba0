#include "Platform/Physics/WalkingCapsule.h"
#include "Platform/Physics/Actor.h"
#include "Platform/Physics/Cooking.h"
#include "Platform/Physics/Scene.h"
#include "Platform/Physics/Shape.h"

namespace PhysicsKit {

static constexpr int kMaxSlides = 8;
static constexpr int kMaxNearShapes = 32;    // shapes that a capsule may leave in one move
static constexpr float kMinProgress = 1e-4f; // m: shorter motions get a capsule nowhere
static constexpr float kDeepestSole = 0.5f;  // part of the radius by which the sole may hang below the footing
static constexpr float kMinGain = 0.1f;      // part of its way that a step has to gain on the obstacle
static constexpr float kMinHeadway = 0.1f;   // part of a rise or fall: steep faces hold a capsule that gets less far

/// The part of a sweep that an obstacle has left undone.
static Vec3 GetMotionLeft(const ControllerHit& hit) { return hit.direction * (hit.length - hit.distance); }

uint32_t WalkingCapsule::Move(const Vec3& displacement, float minDistance, Hits& hits) {
    m_Way = WithoutPartAlong(displacement, kUp);
    Shape* nearShapes[kMaxNearShapes];
    LeaveOverlaps(nearShapes);
    const float height = FollowsFloor(displacement) ? 0 : displacement.y;
    uint32_t flags = Rise(height, &hits);
    RenewFooting();
    const bool takesSteps = height <= 0; // else a jump at a crate would be thrown onto it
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

/// Meshes have no inside.
static bool IsSolid(const Shape& shape) {
    const Geometry& geometry = shape.GetDesc().geometry;
    const auto* mesh = std::get_if<MeshGeometry>(&geometry);
    return mesh ? mesh->mesh->IsConvex() : !std::holds_alternative<HeightFieldGeometry>(geometry);
}

/// What the capsule stands on lifts it, however far it has risen. Anything else lifts it by a step at most, or a dog
/// that runs into a character would take him on its back. A lift that comes out of the ground is under the round foot,
/// and also lifts one who takes no steps.
bool WalkingCapsule::IsLiftedBy(const Shape& shape, const Penetration& overlap) const {
    const bool isStanding = m_Footing != -kUnlimited;
    const bool isFloor = shape.GetDesc().userID == m_LastFloor || !IsSolid(shape);
    const float topOfFoot = m_Footing + kDeepestSole * m_Desc->radius;
    return !isStanding || isFloor || overlap.point.y <= std::max(GetHighestStep(), topOfFoot);
}

/// Simulated bodies only lift the capsule; from the side they give way themselves, except for the walls of the ship
/// that carries it. What is deep inside did not push its way in within one move. It may be a hit box or a rucksack that
/// a script moves along, and would push the capsule on and on.
bool WalkingCapsule::GivesWayTo(const Shape& shape, const Penetration& overlap) const {
    if (IsWalkable(overlap.normal))
        return IsLiftedBy(shape, overlap) && overlap.depth <= m_Desc->height / 2 + m_Desc->radius;
    const Actor& actor = shape.GetActor();
    const bool isAboard = m_Desc->isCarriedBy && m_Desc->isCarriedBy(*m_Filter.asker, shape);
    const bool isLoose = actor.IsDynamic() && !actor.IsKinematic() && !isAboard;
    return !isLoose && overlap.depth <= m_Desc->radius / 2;
}

/// What may not lift the capsule pushes level, or it would do so by the round foot.
void WalkingCapsule::GiveWay(const Shape& shape, const Penetration& overlap) {
    const bool isBeside = overlap.normal.y > 0 && !IsLiftedBy(shape, overlap);
    const Vec3 way = isBeside ? FindWall(overlap.normal) * (overlap.depth / GetSlopeCosine(overlap.normal))
                              : overlap.normal * overlap.depth;
    ControllerHit wall;
    if (Advance(way, wall)) // a door that opens towards a wall pushes along it
        Advance(SlideAlong(GetMotionLeft(wall), wall.normal), wall);
}

/// True if a solid has come over the capsule's middle, such as a foe who has walked into it.
bool WalkingCapsule::IsInside(const Shape& shape, const Penetration& overlap) const {
    if (IsWalkable(overlap.normal)) return !IsLiftedBy(shape, overlap);
    const bool isOverhead = IsWalkable(overlap.normal * -1);
    return !isOverhead && overlap.depth > GetSkin().radius && IsSolid(shape);
}

/// Nothing pushes the capsule through what stands still: then it stays where it is. From the inside of a solid every
/// way leads out, so that doesn't stop this move. The filter refers to `nearShapes` until the move has ended.
void WalkingCapsule::LeaveOverlaps(std::span<Shape*> nearShapes) {
    const Capsule skin = GetSkin();
    const Vec3 reach{skin.radius, skin.radius, skin.radius};
    const size_t count = m_Scene->OverlapBounds({skin.from - reach, skin.to + reach}, m_Filter, nearShapes);
    size_t solidsAround = 0;
    WalkingCapsule pushed = *this;
    pushed.m_Filter.staticOnly = true;
    for (Shape* shape : nearShapes.first(count)) {
        Penetration overlap;
        if (!shape->FindPenetration(pushed.GetSkin(), overlap) || overlap.depth < kHeightTolerance) continue;
        if (GivesWayTo(*shape, overlap))
            pushed.GiveWay(*shape, overlap);
        else if (IsInside(*shape, overlap))
            nearShapes[solidsAround++] = shape;
    }
    m_Position = pushed.m_Position;
    m_Filter.skipped = nearShapes.first(solidsAround);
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
