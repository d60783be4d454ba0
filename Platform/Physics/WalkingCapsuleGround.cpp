#include "Platform/Physics/Scene.h"
#include "Platform/Physics/WalkingCapsule.h"

namespace PhysicsKit {

/// Metres from a contact to the rays that look for the faces beside it. Behind, they look past the rounded edge of a
/// step; before, not as far down as the foot of a kerb.
static constexpr float kProbeBehind = 0.01f, kProbeBefore = -0.004f;
static constexpr float kProbeAside = 0.012f;      // m
static constexpr float kProbeSteepness = 5;       // tangent of the steepest face that they find
static constexpr float kWidestChamfer = 0.08f;    // m
static constexpr float kWidestJoint = 0.1f;       // m between a step and the ground before it
static constexpr float kNarrowestStep = 0.25f;    // of the capsule's radius: what offers less is no step
static constexpr float kSameFaceCosine = 0.9998f; // any smaller, and the top of a ball would pass for a slope
static constexpr float kGrooveWidth = 0.1f; // m that a capsule may slide down one side until the other one holds it

bool WalkingCapsule::LookDown(const Hit& contact, float inset, float from, float to, Hit& highest) const {
    const Vec3 inwards = FindWall(contact.normal) * -1, aside = Cross(inwards, kUp);
    highest.distance = from - to;
    bool isFound = false;
    for (const float side : {-kProbeAside, kProbeAside}) { // one of them may fall into the joint of two slabs
        const Vec3 place = contact.point + inwards * inset + aside * side;
        const float reach = highest.distance; // the second ray only looks for something higher
        if (reach > 0 && m_Scene->RaycastClosestShape({place.x, from, place.z}, kUp * -1, reach, m_Filter, highest))
            isFound = true;
    }
    return isFound;
}

Vec3 WalkingCapsule::FindFace(const Hit& contact, float inset) const {
    const float reach = std::abs(inset) * kProbeSteepness;
    Hit face;
    return LookDown(contact, inset, contact.point.y + reach, contact.point.y - reach, face) ? face.normal : Vec3{};
}

bool WalkingCapsule::IsEdgeOfFloor(const Hit& contact) const {
    for (float inset = kProbeBehind; inset <= kWidestChamfer; inset *= 2)
        if (IsWalkable(FindFace(contact, inset))) return true;
    return false;
}

float WalkingCapsule::FindGroundBefore(const Hit& obstacle, float lowest) const {
    // What is higher than the round foot isn't under the capsule, but has come into it, such as a foe's elbow.
    const float highest = std::min(obstacle.point.y, GetSoleHeight() + GetSkin().radius);
    Hit ground;
    for (float distance = kProbeBehind; distance < kWidestJoint; distance *= 2)
        if (LookDown(obstacle, -distance, highest, lowest, ground) && IsWalkable(ground.normal)) return ground.point.y;
    return -kUnlimited;
}

float WalkingCapsule::FindRise(const Hit& obstacle) const {
    const float sole = GetSoleHeight(), highest = GetHighestStep();
    Hit top;
    if (LookDown(obstacle, kProbeBehind, highest, sole - kHeightTolerance, top))
        return top.point.y - sole + kHeightTolerance;
    // The rays miss an edge that is thinner than their distance from it, such as a fence's.
    const bool isThinEdge = obstacle.normal.y > kSlopeTolerance && obstacle.point.y < highest;
    return isThinEdge ? obstacle.point.y - sole + kHeightTolerance : 0;
}

bool WalkingCapsule::CanStandOn(const Hit& contact) const {
    // A capsule's round foot rides up ledges that are higher than the step offset, so the contact's height counts too.
    const float highest = GetHighestStep();
    const bool isLowEnough = contact.point.y <= highest;
    // A slope may be higher: that is how far up the stride went.
    if (IsWalkable(contact.normal)) return isLowEnough || IsSlope(contact);
    if (!isLowEnough || contact.normal.y < kSlopeTolerance || !IsEdgeOfFloor(contact)) return false;
    // A step has room for a foot before the next one. So shelves and courses of stones are no stairs.
    Hit next;
    return !LookDown(contact, kNarrowestStep * m_Desc->radius, contact.point.y + m_Desc->stepOffset, highest, next) &&
           !HangsFrom(contact);
}

bool WalkingCapsule::IsSlope(const Hit& contact) const {
    return IsWalkable(contact.normal) && Dot(FindFace(contact, kProbeBehind), contact.normal) > kSameFaceCosine;
}

/// High above the ground, an edge that only the toe has caught carries no one but who steps onto it. Else, a jump at a
/// table would end hanging from it.
bool WalkingCapsule::HangsFrom(const Hit& edge) const {
    const float lowest = edge.point.y - m_Desc->stepOffset - kHeightTolerance;
    const bool isStep = FindGroundBefore(edge, lowest) >= lowest;
    if (isStep) return false;
    const Vec3& way = Length(m_Way) > 0 ? m_Way : m_LastWay;
    if (Dot(way, edge.normal) >= 0) return true;
    WalkingCapsule lifted = *this;
    ControllerHit obstacle; // a ceiling, or the wall behind a ledge
    return lifted.Advance(kUp * (edge.point.y - GetSoleHeight()), obstacle) ||
           lifted.Advance(FindWall(edge.normal) * (-kNarrowestStep * m_Desc->radius), obstacle);
}

/// The crest of a ramp is floor, since both of its faces are. The edge of a step isn't, but that of a gap between
/// planks is, into which the foot hardly sinks.
bool WalkingCapsule::IsFloor(const Hit& contact) const {
    return CanStandOn(contact) ||
           (IsWalkable(contact.normal) && IsEdgeOfFloor(contact) && IsWalkable(FindFace(contact, kProbeBefore)));
}

/// Lets the capsule slide down a steep face. Returns true if another face stops it at once, as in a ditch that is
/// too narrow to reach its floor. Such a groove may rise only half as steeply as a slope: steep hills often bound a
/// level, and their gullies have to stay closed.
bool WalkingCapsule::SettleInGroove(const Hit& side, ControllerHit& otherSide) {
    WalkingCapsule slid = *this;
    slid.m_Position += side.normal * (kSlideClearance * kGrooveWidth);
    if (!slid.Advance(FindDownhill(side.normal) * kGrooveWidth, otherSide)) return false;
    const Vec3 groove = DirectionOrZero(Cross(side.normal, otherSide.normal));
    const float cosineOfHalfLimit = std::sqrt((1 + m_Desc->slopeLimit) / 2);
    if (GetSlopeCosine(groove) < cosineOfHalfLimit) return false;
    *this = slid;
    return true;
}

} // namespace PhysicsKit
