#include "Platform/Physics/Controller.h"
#include "Platform/Physics/Actor.h"
#include "Platform/Physics/Bullet/Refusal.h"
#include "Platform/Physics/Scene.h"
#include "Platform/Physics/Shape.h"
#include "Platform/Physics/VecMath.h"
#include <cassert>

namespace PhysicsKit {

static constexpr Vec3 kUp{0, 1, 0};
static constexpr int kMaxSlides = 8;
static constexpr int kMaxNearShapes = 32;        // that a capsule may leave in one move
static constexpr float kHeightTolerance = 2e-3f; // m: heights this close count as equal
static constexpr float kSlopeTolerance = 1e-3f;  // on the cosine of a slope
/// Metres from a contact to the rays that look for the faces beside it. Behind, they look past the rounded edge of a
/// step; before, not as far down as the foot of a kerb.
static constexpr float kProbeBehind = 0.01f, kProbeBefore = -0.004f;
static constexpr float kProbeAside = 0.012f;      // m
static constexpr float kProbeSteepness = 5;       // tangent of the steepest face that they find
static constexpr float kWidestJoint = 0.1f;       // m, before a step
static constexpr float kNarrowestStep = 0.25f;    // in radii
static constexpr float kSameFaceCosine = 0.9998f; // below it, the top of a ball would pass for a slope
/// What a step has to gain on its obstacle: a part of its way, and at least so many metres.
static constexpr float kMinGain = 0.1f, kMinGainInMetres = 1e-4f;
static constexpr float kGrooveWidth = 0.1f; // m that a capsule may slide down one side until the other one holds it
static constexpr float kMinDrop = 0.1f; // part of a fall: a capsule that gets less far along steep faces stands on them
/// The part of its length by which a slide moves off the surface: without it, rounding would stop the next sweep there.
static constexpr float kSlideClearance = 2e-3f;

static ShapeDesc MakeShapeDesc(const ControllerDesc& desc) {
    return {.geometry = CapsuleGeometry{desc.radius, desc.height},
            .localPose = {},
            .group = desc.group,
            .userData = desc.userData};
}

static bool IsValid(const ControllerDesc& desc) {
    return MakeShapeDesc(desc).IsValid() && IsUsable(desc.position) && IsUsableSize(desc.skinWidth) &&
           IsUsableSize(desc.stepOffset) && IsUsableSize(desc.slopeLimit);
}

Controller* ControllerManager::CreateController(Scene& scene, const ControllerDesc& desc) {
    if (!Require(IsValid(desc), "A character controller was not created: its position, size, skin width, step offset "
                                "or slope limit is negative, infinite or NaN."))
        return nullptr;
    BodyDesc body;
    body.isKinematic = true;
    Actor& actor = *scene.CreateActor({.pose = {desc.position, {}}, .body = &body});
    return m_Controllers.emplace_back(std::make_unique<Controller>(*actor.CreateShape(MakeShapeDesc(desc)), desc))
        .get();
}

void ControllerManager::ReleaseController(Controller& controller) {
    auto place = std::ranges::find(m_Controllers, &controller, &std::unique_ptr<Controller>::get);
    assert(place != m_Controllers.end());
    m_Controllers.erase(place);
}

Controller::~Controller() { m_Shape.GetActor().GetScene().ReleaseActor(m_Shape.GetActor()); }

void Controller::SetPosition(const Vec3& position) {
    m_Shape.GetActor().SetGlobalPose({position, {}});
    m_Desc.position = m_Shape.GetActor().GetGlobalPose().position; // unchanged if the kit refused the new one
    m_Footing = -kUnlimited;
}

void Controller::SetDesc(const ControllerDesc& desc) {
    if (!Require(IsValid(desc), "A character controller was not changed: its new position, size, skin width, step "
                                "offset or slope limit is negative, infinite or NaN."))
        return;
    m_Desc = desc;
    m_Shape.SetGeometry(CapsuleGeometry{desc.radius, desc.height});
    m_Shape.GetActor().SetGlobalPose({desc.position, {}});
}

// ---- Moving

static bool IsWalkable(const Vec3& normal, float slopeLimit) {
    return normal.y > kSlopeTolerance && normal.y >= slopeLimit - kSlopeTolerance;
}

struct Controller::Attempt {
    QueryFilter filter;
    Vec3 position;
    float footing; // the height from which steps are measured
    Vec3 way;      // of the whole move, without its height
};

uint32_t Controller::Move(const Vec3& displacement, uint32_t groups, float minDistance) {
    m_Hits.clear();
    if (!Require(IsUsable(displacement), "A character controller's motion is infinite or NaN, and was ignored."))
        return 0;
    if (Length(displacement) < minDistance) return 0;
    const QueryFilter filter{.groups = groups, .skipTriggers = true, .asker = &m_Shape, .isIgnored = m_Desc.isCarried};
    Attempt attempt{filter, m_Desc.position, m_Footing, WithoutPartAlong(displacement, kUp)};
    LeaveOverlaps(attempt);
    uint32_t flags = Rise(attempt, displacement.y);
    // On stairs, the sole hangs below the edge that carries the foot.
    attempt.footing = std::max(attempt.footing, GetSoleHeight(attempt.position));
    flags |= Walk(attempt, std::max(kTinyLength, minDistance), displacement.y <= 0);
    flags |= Fall(attempt, -displacement.y);
    SetPosition(attempt.position);
    m_Footing = attempt.footing;
    return flags;
}

static Vec3 SlideAlong(const Vec3& motion, const Vec3& normal) {
    const Vec3 along = WithoutPartAlong(motion, normal);
    return along + normal * (kSlideClearance * Length(along));
}

/// Nothing pushes the capsule through what stands still: then it stays where it is. Simulated bodies only lift it, as a
/// raft does; from the side they give way themselves. What is deep inside did not push its way in within one move. It
/// may be a hit box or a rucksack that a script moves along, and would push the capsule on and on.
void Controller::LeaveOverlaps(Attempt& attempt) const {
    const Capsule skin = GetSkin(attempt.position);
    Bounds bounds{skin.from, skin.to};
    Enclose(bounds, skin.from, skin.radius);
    Enclose(bounds, skin.to, skin.radius);
    Shape* shapes[kMaxNearShapes];
    const size_t count = m_Shape.GetActor().GetScene().OverlapBounds(bounds, attempt.filter, shapes);
    Attempt pushed = attempt;
    pushed.filter.staticOnly = true;
    for (const Shape* shape : std::span(shapes, count)) {
        Penetration overlap;
        const bool isInside = shape->FindPenetration(GetSkin(pushed.position), overlap);
        if (!isInside || overlap.depth < kHeightTolerance) continue;
        const Actor& actor = shape->GetActor();
        const bool isSimulated = actor.IsDynamic() && !actor.IsKinematic();
        const bool isBelow = IsWalkable(overlap.normal, m_Desc.slopeLimit);
        if (isSimulated && !isBelow) continue;
        const float deepestPush = isBelow ? m_Desc.height / 2 + m_Desc.radius : m_Desc.radius / 2;
        if (overlap.depth > deepestPush) continue;
        ControllerHit wall;
        if (Advance(pushed, overlap.normal * overlap.depth, wall)) // a door that opens towards a wall pushes along it
            Advance(pushed, SlideAlong(wall.direction * (wall.length - wall.distance), wall.normal), wall);
    }
    attempt.position = pushed.position;
}

uint32_t Controller::Rise(Attempt& attempt, float height) {
    ControllerHit hit;
    if (height <= 0 || !Advance(attempt, kUp * height, hit)) return 0;
    m_Hits.push_back(hit);
    return kCollidedAbove;
}

/// What a character can't stand on acts as a vertical wall.
static Vec3 FindWall(const Vec3& normal) { return DirectionOrZero(WithoutPartAlong(normal, kUp)); }

uint32_t Controller::Walk(Attempt& attempt, float minDistance, bool takesSteps) {
    uint32_t flags = 0;
    Vec3 left = attempt.way, lastNormal{};
    ControllerHit hit;
    for (int slide = 0; slide < kMaxSlides && Length(left) >= minDistance; ++slide) {
        if (!Advance(attempt, left, hit)) break;
        left = hit.direction * (hit.length - hit.distance);
        if (hit.distance > kMinGainInMetres) lastNormal = {};
        if (takesSteps && StepOver(attempt, hit, left)) continue;
        const bool isFloor = IsFloor(attempt, hit), isOverhead = hit.normal.y < -kSlopeTolerance;
        if (!isFloor) m_Hits.push_back(hit); // the fall reports the floor
        if (!isFloor || takesSteps) flags |= isFloor ? kCollidedBelow : kCollidedSides;
        const Vec3 normal = isFloor || isOverhead ? hit.normal : FindWall(hit.normal);
        Vec3 along = SlideAlong(left, normal);
        if (Dot(along, lastNormal) < -2 * kSlideClearance * Length(along)) { // only one way leads along both
            const Vec3 edge = DirectionOrZero(Cross(lastNormal, normal));
            along = edge * Dot(left, edge);
            along += (normal + lastNormal) * (kSlideClearance * Length(along));
        }
        left = along;
        lastNormal = normal;
        if (Dot(left, attempt.way) <= 0) break; // going backwards makes a character tremble in corners
    }
    return flags;
}

bool Controller::StepOver(Attempt& attempt, const Hit& obstacle, Vec3& left) const {
    attempt.footing = std::max(attempt.footing, FindGroundBefore(attempt, obstacle));
    const float rise = FindRise(attempt, obstacle);
    if (m_Desc.stepOffset == 0 || rise == 0) return false;
    const float highest = attempt.footing + m_Desc.stepOffset - GetSoleHeight(attempt.position);
    // The highest step passes rounded edges. It may also lift the head against a lintel that a lower one passes.
    return StepOver(attempt, obstacle, highest, left) || (rise < highest && StepOver(attempt, obstacle, rise, left));
}

/// Sweeps up, on and down again. Returns false if that gains nothing on the obstacle, or ends on something that is too
/// steep or too high. Otherwise, `left` becomes what is left of the way.
bool Controller::StepOver(Attempt& attempt, const Hit& obstacle, float height, Vec3& left) const {
    const Vec3 inwards = FindWall(obstacle.normal) * -1, levelLeft = WithoutPartAlong(left, kUp);
    const float minGain = std::max(kMinGain * Dot(levelLeft, inwards), kMinGainInMetres);
    Attempt lifted = attempt;
    ControllerHit hit, otherSide;
    const bool isHeld = Advance(lifted, kUp * height, hit);
    if (isHeld && Dot(hit.normal, levelLeft) < kMinGain * Length(levelLeft)) // a wall leans over the way
        Advance(lifted, SlideAlong(kUp * (height - hit.distance), hit.normal), hit);
    const Vec3 down = kUp * (attempt.position.y - lifted.position.y);
    Vec3 way = levelLeft;
    for (int slide = 0; slide < kMaxSlides && Dot(way, inwards) > minGain && Dot(way, levelLeft) > 0; ++slide) {
        Attempt step = lifted;
        const auto gains = [&] {
            const Vec3 gain = step.position - attempt.position;
            return Dot(gain, inwards) > minGain && Dot(gain, levelLeft) > kMinGain * Dot(levelLeft, levelLeft) &&
                   Dot(gain, attempt.way) > 0;
        };
        const bool isBlocked = Advance(step, way, hit);
        if (gains()) {
            const Vec3 rest = isBlocked ? way * (1 - hit.distance / hit.length) : Vec3{};
            const bool hasLanded = Advance(step, down, hit);
            const bool stands = hasLanded && CanStandOn(step, hit);
            const bool climbs = hasLanded && step.position.y > attempt.position.y;
            if (stands || !climbs || (StandsInGroove(step, hit, otherSide) && gains())) {
                step.footing = stands ? hit.point.y : GetSoleHeight(step.position);
                attempt = step;
                left = rest;
                return true;
            }
        }
        way = SlideAlong(way, FindWall(hit.normal)); // a low wall beside the way may have been in it, too
    }
    return false;
}

uint32_t Controller::Fall(Attempt& attempt, float height) {
    const Vec3 start = attempt.position;
    ControllerHit hit;
    // Without gravity, a character slides along the floor and hardly touches it.
    if (height < 0 || !Advance(attempt, kUp * -std::max(height, kHeightTolerance), hit)) {
        attempt.position = start - kUp * std::max(height, 0.0f);
        attempt.footing = -kUnlimited;
        return 0;
    }
    hit.length = std::max(height, hit.distance);
    m_Hits.push_back(hit);
    if (IsFloor(attempt, hit)) {
        attempt.footing = hit.point.y;
        return kCollidedBelow;
    }
    const Vec3 landing = attempt.position;
    ControllerHit otherSide;
    if (StandsInGroove(attempt, hit, otherSide)) {
        m_Hits.push_back(otherSide);
        const bool sinks = attempt.position.y < landing.y - kHeightTolerance;
        if (!sinks) attempt.position = landing; // else it would tremble between the two sides
        attempt.footing = -kUnlimited;
        return kCollidedBelow;
    }
    const bool isOnEdge = IsWalkable(FindFace(attempt, hit, kProbeBehind), m_Desc.slopeLimit);
    if (!isOnEdge) return FallAlong(attempt, hit);
    attempt.footing = -kUnlimited;
    return kCollidedBelow;
}

Capsule Controller::GetSkin(const Vec3& position) const {
    const Vec3 half = kUp * (m_Desc.height / 2);
    return {position - half, position + half, m_Desc.radius + m_Desc.skinWidth};
}

float Controller::GetSoleHeight(const Vec3& position) const {
    return position.y - m_Desc.height / 2 - m_Desc.radius - m_Desc.skinWidth;
}

/// Sweeps the capsule along `motion` as far as it gets. Returns true if something stopped it.
bool Controller::Advance(Attempt& attempt, const Vec3& motion, ControllerHit& hit) const {
    hit.length = Length(motion);
    if (hit.length < kTinyLength) return false;
    hit.direction = motion * (1 / hit.length);
    const Scene& scene = m_Shape.GetActor().GetScene();
    const bool hasHit =
        scene.SweepClosestShape(GetSkin(attempt.position), hit.direction, hit.length, attempt.filter, hit);
    attempt.position += hasHit ? hit.direction * hit.distance : motion;
    return hasHit;
}

/// Finds what lies `inset` metres behind a contact, or before it if negative, between two heights.
bool Controller::LookDown(const Attempt& attempt, const Hit& contact, float inset, float from, float to,
                          Hit& highest) const {
    const Vec3 inwards = FindWall(contact.normal) * -1, aside = Cross(inwards, kUp);
    const Scene& scene = m_Shape.GetActor().GetScene();
    highest.distance = from - to;
    bool isFound = false;
    for (const float side : {-kProbeAside, kProbeAside}) { // one of them may fall into the joint of two slabs
        const Vec3 place = contact.point + inwards * inset + aside * side;
        isFound |= highest.distance > 0 && scene.RaycastClosestShape({place.x, from, place.z}, kUp * -1,
                                                                     highest.distance, attempt.filter, highest);
    }
    return isFound;
}

/// Returns the normal of the face beside a contact. At an edge, the contact's own normal is neither face's. Zero if no
/// face points up there.
Vec3 Controller::FindFace(const Attempt& attempt, const Hit& hit, float inset) const {
    const float reach = std::abs(inset) * kProbeSteepness;
    Hit face;
    return LookDown(attempt, hit, inset, hit.point.y + reach, hit.point.y - reach, face) ? face.normal : Vec3{};
}

/// On a slope that leads up to an obstacle, the sole is lower than the ground before it. There may be a joint between.
float Controller::FindGroundBefore(const Attempt& attempt, const Hit& obstacle) const {
    const float sole = GetSoleHeight(attempt.position);
    Hit ground;
    for (float distance = kProbeBehind; distance < kWidestJoint; distance *= 2)
        if (LookDown(attempt, obstacle, -distance, obstacle.point.y, sole, ground) &&
            IsWalkable(ground.normal, m_Desc.slopeLimit))
            return ground.point.y;
    return -kUnlimited;
}

/// Returns how far the capsule has to rise in order to pass over an obstacle's edge, or 0 if that is too high.
float Controller::FindRise(const Attempt& attempt, const Hit& obstacle) const {
    const float sole = GetSoleHeight(attempt.position);
    const float highest = attempt.footing + m_Desc.stepOffset + kHeightTolerance;
    Hit top;
    if (LookDown(attempt, obstacle, kProbeBehind, highest, sole - kHeightTolerance, top))
        return top.point.y - sole + kHeightTolerance;
    const bool isThinEdge = obstacle.normal.y > kSlopeTolerance && obstacle.point.y < highest;
    return isThinEdge ? obstacle.point.y - sole + kHeightTolerance : 0;
}

/// The crest of a ramp is floor, since both of its faces are. The edge of a step isn't, but that of a gap between
/// planks is, into which the foot hardly sinks.
bool Controller::IsFloor(const Attempt& attempt, const Hit& hit) const {
    const auto isWalkable = [&](const Vec3& normal) { return IsWalkable(normal, m_Desc.slopeLimit); };
    return CanStandOn(attempt, hit) || (isWalkable(hit.normal) && isWalkable(FindFace(attempt, hit, kProbeBehind)) &&
                                        isWalkable(FindFace(attempt, hit, kProbeBefore)));
}

bool Controller::CanStandOn(const Attempt& attempt, const Hit& hit) const {
    if (hit.normal.y < kSlopeTolerance) return false;
    // A capsule's round foot rides up ledges that are higher than the step offset, so the contact's height counts too.
    const bool isLowEnough = hit.point.y - attempt.footing <= m_Desc.stepOffset + kHeightTolerance;
    const bool isWalkable = IsWalkable(hit.normal, m_Desc.slopeLimit);
    if (isLowEnough && isWalkable) return true;
    const Vec3 face = FindFace(attempt, hit, kProbeBehind);
    if (isWalkable) return Dot(face, hit.normal) > kSameFaceCosine; // a slope, however far up the stride went
    if (!isLowEnough || !IsWalkable(face, m_Desc.slopeLimit)) return false;
    // Shelves and courses of stones are no stairs.
    const float highest = attempt.footing + m_Desc.stepOffset + kHeightTolerance;
    Hit next;
    return !LookDown(attempt, hit, kNarrowestStep * m_Desc.radius, hit.point.y + m_Desc.stepOffset, highest, next);
}

static Vec3 FindDownhill(const Vec3& normal) { return DirectionOrZero(WithoutPartAlong(kUp * -1, normal)); }

/// Lets the capsule slide down a steep face. Returns true if another face stops it at once, as in a ditch that is
/// too narrow to reach its floor. Such a groove may rise only half as steeply as a slope: steep hills often bound a
/// level, and their gullies have to stay closed.
bool Controller::StandsInGroove(Attempt& attempt, const Hit& side, ControllerHit& otherSide) const {
    const Vec3 downhill = FindDownhill(side.normal);
    Attempt slid = attempt;
    slid.position += side.normal * (kSlideClearance * kGrooveWidth);
    if (!Advance(slid, downhill * kGrooveWidth, otherSide)) return false;
    const Vec3 groove = DirectionOrZero(Cross(side.normal, otherSide.normal));
    const float cosineOfHalfLimit = std::sqrt((1 + m_Desc.slopeLimit) / 2);
    if (Length(WithoutPartAlong(groove, kUp)) < cosineOfHalfLimit) return false;
    attempt = slid;
    return true;
}

/// Makes what is left of a fall that ended on a face which is too steep to stand on, such as a leaning wall.
uint32_t Controller::FallAlong(Attempt& attempt, const ControllerHit& face) {
    const float startHeight = attempt.position.y;
    const float fall = face.length - face.distance;
    float left = fall;
    Vec3 normal = face.normal;
    Vec3 direction = FindDownhill(normal);
    ControllerHit hit;
    for (int slide = 0; slide < kMaxSlides; ++slide) {
        const float length = left * -direction.y;
        if (length < kTinyLength) break;
        if (!Advance(attempt, direction * length + normal * (kSlideClearance * length), hit)) break;
        m_Hits.push_back(hit);
        if (CanStandOn(attempt, hit)) {
            attempt.footing = hit.point.y;
            return kCollidedBelow;
        }
        left *= 1 - hit.distance / hit.length;
        direction = FindDownhill(hit.normal);
        if (Dot(direction, normal) < 0) { // the two faces form a gully, or the corner of a room
            direction = DirectionOrZero(Cross(normal, hit.normal));
            if (direction.y > 0) direction = direction * -1;
            if (Length(WithoutPartAlong(direction, kUp)) >= m_Desc.slopeLimit) left = 0;
        }
        normal = DirectionOrZero(normal + hit.normal);
    }
    attempt.footing = -kUnlimited;
    return startHeight - attempt.position.y >= kMinDrop * fall ? kCollidedSides : kCollidedBelow;
}

} // namespace PhysicsKit
