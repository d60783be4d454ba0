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
static constexpr int kMaxNearShapes = 32;  // that a capsule may leave in one move
static constexpr float kLongStride = 0.5f; // in radii: of a longer one that fails, a part may end on a step
static constexpr float kShortestPart = 0.25f;
static constexpr float kHeightTolerance = 2e-3f; // m: larger than the error of a sweep
static constexpr float kSlopeTolerance = 1e-3f;  // on the cosine of a slope
/// Metres from a contact to where rays look for the faces beside it. Behind, they look past the rounded edge of a step;
/// before, not as far down as the foot of a kerb.
static constexpr float kProbeBehind = 0.01f, kProbeBefore = -0.004f;
static constexpr float kProbeSteepness = 5;       // tangent of the steepest face that they find
static constexpr float kSameFaceCosine = 0.9998f; // below it, the top of a ball would pass for a slope
static constexpr float kGrooveWidth = 0.1f; // m that a capsule may slide down one side until the other one holds it
static constexpr float kMinDrop = 0.1f; // part of a fall: a capsule that gets less far along steep faces stands on them
static constexpr float kMinOpposition = 0.3f; // cosine of the angle at which a character runs into a surface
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
    m_SupportHeight = -kUnlimited;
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
    float minDistance;
    Vec3 position;
    uint32_t flags = 0;
    float supportHeight = -kUnlimited;
    bool isUnderOverhang = false; // true if a surface that faces down stopped it on its way sideways
    float kerbHeight = 0; // of the highest obstacle on its way sideways that is within the step offset, over its sole
};

uint32_t Controller::Move(const Vec3& displacement, uint32_t groups, float minDistance) {
    m_Hits.clear();
    if (!Require(IsUsable(displacement), "A character controller's motion is infinite or NaN, and was ignored."))
        return 0;
    if (Length(displacement) < minDistance) return 0;
    return Stride({.groups = groups, .skipTriggers = true, .asker = &m_Shape, .isIgnored = m_Desc.isCarried},
                  displacement, std::max(kTinyLength, minDistance));
}

uint32_t Controller::Stride(const QueryFilter& filter, const Vec3& displacement, float minDistance) {
    const auto startHitCount = std::ptrdiff_t(m_Hits.size());
    Attempt start{filter, minDistance, m_Desc.position};
    LeaveOverlaps(start);
    const Vec3 sideways = WithoutPartAlong(displacement, kUp);
    const float length = Length(sideways);
    Attempt attempt = start;
    bool steps = length >= minDistance && TryMove(attempt, displacement, m_Desc.stepOffset);
    float part = 1;
    while (!steps && part > kShortestPart && part * length > kLongStride * m_Desc.radius) {
        part /= 2;
        m_Hits.erase(m_Hits.begin() + startHitCount, m_Hits.end());
        attempt = start;
        steps = TryMove(attempt, displacement * part, m_Desc.stepOffset);
    }
    const auto keepFarther = [&](float stepOffset) {
        const auto hitCount = std::ptrdiff_t(m_Hits.size());
        Attempt other = start;
        const bool isPossible = TryMove(other, displacement * part, stepOffset);
        if (isPossible && Dot(other.position - attempt.position, sideways) > 0) {
            m_Hits.erase(m_Hits.begin() + startHitCount, m_Hits.begin() + hitCount);
            attempt = other;
        } else
            m_Hits.erase(m_Hits.begin() + hitCount, m_Hits.end());
        return other.kerbHeight;
    };
    if (!steps) {
        part = 1;
        m_Hits.erase(m_Hits.begin() + startHitCount, m_Hits.end());
        attempt = start;
        TryMove(attempt, displacement, 0);
    } else if (attempt.isUnderOverhang) {
        // A full step lifts the head against a lintel that a flat move passes, or one just as high as the threshold.
        const float kerbHeight = keepFarther(0);
        if (kerbHeight > 0) keepFarther(kerbHeight + kHeightTolerance);
    }
    SetPosition(attempt.position);
    m_SupportHeight = attempt.supportHeight;
    if (part == 1) return attempt.flags;
    return (attempt.flags & ~kCollidedBelow) | Stride(filter, displacement * (1 - part), minDistance);
}

/// Nothing pushes the capsule through something else: then it stays where it is. Simulated bodies only lift it, as a
/// raft does; from the side they give way themselves. What is deep inside did not push its way in within one move. It
/// may be a hit box or a rucksack that a script moves along, and would push the capsule on and on.
void Controller::LeaveOverlaps(Attempt& attempt) const {
    const Capsule skin = GetSkin(attempt.position);
    Bounds bounds{skin.from, skin.to};
    Enclose(bounds, skin.from, skin.radius);
    Enclose(bounds, skin.to, skin.radius);
    Shape* shapes[kMaxNearShapes];
    const size_t count = m_Shape.GetActor().GetScene().OverlapBounds(bounds, attempt.filter, shapes);
    for (const Shape* shape : std::span(shapes, count)) {
        Penetration overlap;
        const bool isInside = shape->FindPenetration(GetSkin(attempt.position), overlap);
        if (!isInside || overlap.depth < kHeightTolerance) continue;
        const Actor& actor = shape->GetActor();
        const bool isSimulated = actor.IsDynamic() && !actor.IsKinematic();
        const bool isBelow = IsWalkable(overlap.normal, m_Desc.slopeLimit);
        if (isSimulated && !isBelow) continue;
        const float deepestPush = isBelow ? m_Desc.height / 2 + m_Desc.radius : m_Desc.radius / 2;
        if (overlap.depth > deepestPush) continue;
        ControllerHit hit;
        Advance(attempt, overlap.normal * overlap.depth, hit);
    }
}

/// Sweeps up, sideways and down. Returns false if the move ends on something that is too steep or too high to climb.
bool Controller::TryMove(Attempt& attempt, const Vec3& displacement, float stepOffset) {
    const float startHeight = attempt.position.y;
    const float rise = std::max(displacement.y, 0.0f);
    ControllerHit hit;
    if (Advance(attempt, kUp * (rise + stepOffset), hit) && hit.distance < rise) {
        attempt.flags |= kCollidedAbove;
        m_Hits.push_back(hit);
    }
    const float raised = attempt.position.y - startHeight - rise;
    const float lift = raised > kHeightTolerance ? raised : 0; // less may be rounding

    const Vec3 sideways = WithoutPartAlong(displacement, kUp);
    Slide(attempt, sideways);

    const bool hasLanded = Advance(attempt, kUp * (std::min(displacement.y, 0.0f) - lift), hit);
    if (!hasLanded) return true;
    m_Hits.push_back(hit);
    const bool isFlat = lift == 0; // nothing but its slide has brought it here
    if ((isFlat && IsOnFloor(attempt, hit)) || CanClimbOnto(attempt, hit)) {
        attempt.flags |= kCollidedBelow;
        attempt.supportHeight = hit.point.y;
        return true;
    }
    const Vec3 landing = attempt.position;
    ControllerHit otherSide;
    if (StandsInGroove(attempt, hit, otherSide)) {
        const bool isStill = sideways == Vec3{} && attempt.position.y >= landing.y;
        if (isStill) attempt.position = landing; // else it would tremble between the two sides
        attempt.flags |= kCollidedBelow;
        if (!isFlat && Dot(hit.normal, sideways) < -kMinOpposition * Length(sideways)) {
            // Without the step, it would have run into this, such as a ball that it may kick.
            attempt.flags |= kCollidedSides;
            m_Hits.back().direction = DirectionOrZero(sideways);
            m_Hits.back().length = Length(sideways);
        }
        m_Hits.push_back(otherSide);
        return true;
    }
    if (!isFlat && attempt.position.y > startHeight + rise) return false;
    const bool isOnEdge = IsWalkable(FindFaceNormal(attempt, hit, kProbeBehind), m_Desc.slopeLimit);
    attempt.flags |= !isOnEdge && FallsAlong(attempt, hit) ? kCollidedSides : kCollidedBelow;
    return true;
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

/// Returns the normal of the face `inset` metres behind a hit, or before it if negative. At an edge, the contact's
/// normal is neither's. Zero if no face points up there.
Vec3 Controller::FindFaceNormal(const Attempt& attempt, const Hit& hit, float inset) const {
    const Vec3 inwards = DirectionOrZero(WithoutPartAlong(hit.normal, kUp)) * -inset;
    const float reach = std::abs(inset) * kProbeSteepness;
    const Scene& scene = m_Shape.GetActor().GetScene();
    Hit face;
    const bool found =
        scene.RaycastClosestShape(hit.point + inwards + kUp * reach, kUp * -1, 2 * reach, attempt.filter, face);
    return found ? face.normal : Vec3{};
}

/// The crest of a ramp is floor, since both of its faces are. The edge of a step isn't, but that of a gap between
/// planks is, into which the foot hardly sinks.
bool Controller::IsOnFloor(const Attempt& attempt, const Hit& hit) const {
    if (!IsWalkable(hit.normal, m_Desc.slopeLimit)) return false;
    if (hit.point.y - GetSoleHeight(attempt.position) < kHeightTolerance) return true;
    return IsWalkable(FindFaceNormal(attempt, hit, kProbeBehind), m_Desc.slopeLimit) &&
           IsWalkable(FindFaceNormal(attempt, hit, kProbeBefore), m_Desc.slopeLimit);
}

bool Controller::CanClimbOnto(const Attempt& attempt, const Hit& hit) const {
    const Vec3 face = FindFaceNormal(attempt, hit, kProbeBehind);
    const bool isWalkable = IsWalkable(hit.normal, m_Desc.slopeLimit);
    if (isWalkable && Dot(face, hit.normal) > kSameFaceCosine) return true; // a slope, however far up the stride went
    // A capsule's round foot rides up ledges that are higher than the step offset, so the contact's height counts too.
    // It is measured from the last support, since on stairs the foot hangs below it.
    const float start = std::max(GetSoleHeight(m_Desc.position), m_SupportHeight);
    const bool isLowEnough = hit.point.y - start <= m_Desc.stepOffset + kHeightTolerance;
    return isLowEnough && (isWalkable || IsWalkable(face, m_Desc.slopeLimit));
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

/// Makes what is left of a fall that ended on a face which is too steep to stand on, such as a leaning wall. Returns
/// false if the capsule comes to stand.
bool Controller::FallsAlong(Attempt& attempt, const ControllerHit& face) {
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
        if (CanClimbOnto(attempt, hit)) {
            attempt.supportHeight = hit.point.y;
            return false;
        }
        left *= 1 - hit.distance / hit.length;
        direction = FindDownhill(hit.normal);
        if (Dot(direction, normal) < 0) { // the two faces form a gully, or the corner of a room
            direction = DirectionOrZero(Cross(normal, hit.normal));
            if (direction.y > 0) direction = direction * -1;
            if (Length(WithoutPartAlong(direction, kUp)) >= m_Desc.slopeLimit) return false;
        }
        normal = DirectionOrZero(normal + hit.normal);
    }
    return startHeight - attempt.position.y > kMinDrop * fall;
}

void Controller::Slide(Attempt& attempt, const Vec3& motion) {
    Vec3 left = motion;
    ControllerHit hit;
    for (int slide = 0; slide < kMaxSlides && Length(left) >= attempt.minDistance; ++slide) {
        if (!Advance(attempt, left, hit)) return;
        m_Hits.push_back(hit);
        attempt.isUnderOverhang |= hit.normal.y < -kSlopeTolerance;
        // Anything too steep to walk up acts as a vertical wall.
        const bool isFloor = IsOnFloor(attempt, hit);
        const Vec3 normal = isFloor ? hit.normal : DirectionOrZero(WithoutPartAlong(hit.normal, kUp));
        attempt.flags |= isFloor ? kCollidedBelow : kCollidedSides;
        const float height = hit.point.y - GetSoleHeight(attempt.position);
        if (!isFloor && height <= m_Desc.stepOffset) attempt.kerbHeight = std::max(attempt.kerbHeight, height);
        left = hit.direction * (hit.length - hit.distance);
        if (!isFloor) left.y = 0;
        left = WithoutPartAlong(left, normal);
        if (Dot(left, motion) <= 0) return; // going backwards makes a character tremble in corners
        left += normal * (kSlideClearance * Length(left));
    }
}

} // namespace PhysicsKit
