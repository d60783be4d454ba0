// How a capsule leaves what has come into it since its last move: what may lift it, push it aside, or pass through it.
#include "Platform/Physics/Actor.h"
#include "Platform/Physics/Cooking.h"
#include "Platform/Physics/Scene.h"
#include "Platform/Physics/Shape.h"
#include "Platform/Physics/WalkingCapsule.h"

namespace PhysicsKit {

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

} // namespace PhysicsKit
