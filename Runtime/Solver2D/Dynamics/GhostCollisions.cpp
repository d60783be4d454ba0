#include "Runtime/Solver2D/Dynamics/Contact.h"
#include "Runtime/Solver2D/Dynamics/Fixture.h"
#include "Runtime/Solver2D/Shapes/PolygonShape.h"
#include <algorithm>

namespace Solver2D {

/// False at a corner. For a polygon and a circle.
static bool TouchesFace(const Contact& contact) {
    const auto& polygon = static_cast<const PolygonShape&>(contact.GetFixtureA().GetShape());
    return std::ranges::count(polygon.normals, contact.GetManifold().localNormal) > 0;
}

/// How far a polygon reaches in a direction, from the world's origin.
static float GetExtent(const Fixture& fixture, Vec2 direction) {
    const auto& polygon = static_cast<const PolygonShape&>(fixture.GetShape());
    float extent = -largestFloat;
    for (int i = 0; i < polygon.count; ++i)
        extent = std::max(extent, Dot(direction, fixture.GetBody().GetTransform().Apply(polygon.vertices[i])));
    return extent;
}

/// False if they share more than their skins and a little of a face, or have sunk in deeper than that.
static bool IsAtCorners(const Contact& contact) {
    const auto& [first, second] = contact.GetManifold().points;
    const int count = contact.GetManifold().pointCount;
    const float width =
        contact.GetFixtureA().GetShape().radius + contact.GetFixtureB().GetShape().radius + 4 * linearSlop;
    if (count == 2 && SqrMagnitude(second.localPoint - first.localPoint) >= width * width) return false;
    const WorldManifold world = contact.GetWorldManifold();
    return std::ranges::min(std::span(world.separations, size_t(count))) > -width;
}

/// A box that falls through a shaft of tiles as wide as itself meets the corner of each tile in its walls. It would
/// stand on them, though none juts out of the wall that it touches above.
bool Contact::IsHiddenInWall() const {
    constexpr float kMostAlignment = 0.1f; // of the normals. A floor hides no floor
    if (GetBodyA().IsDynamic() == GetBodyB().IsDynamic() || !IsAtCorners(*this)) return false;
    const bool isTileA = GetBodyB().IsDynamic();
    const Fixture &tile = isTileA ? GetFixtureA() : GetFixtureB(), &box = isTileA ? GetFixtureB() : GetFixtureA();
    const Vec2 normal = GetWorldManifold().normal;
    for (const ContactEdge& edge : box.GetBody().GetContacts()) {
        const Contact& other = *edge.contact;
        if (other.m_Kind != m_Kind || !other.Involves(box) || !other.NeedsSolving() || edge.other->IsDynamic())
            continue;
        const bool isWallA = &other.GetFixtureB() == &box;
        const Fixture& wall = isWallA ? other.GetFixtureA() : other.GetFixtureB();
        const Vec2 outOfWall = (isWallA ? 1.f : -1.f) * other.GetWorldManifold().normal;
        if (std::abs(Dot(outOfWall, normal)) > kMostAlignment) continue;
        if (GetExtent(tile, outOfWall) < GetExtent(wall, outOfWall) + linearSlop) return true;
    }
    return false;
}

/// True where a ball touches a corner that doesn't jut out of a face which it touches, too. What falls onto a row of
/// tiles sinks in a little, and the corner of the next tile would throw it aside.
bool Contact::IsGhostCollision() const {
    constexpr float kLeastAlignment = 0.01f; // cosine between the normals. A wall hides no floor
    if (m_Kind == ContactKind::PolygonContact) return IsHiddenInWall();
    if (m_Kind != ContactKind::PolygonAndCircleContact || !GetBodyB().IsDynamic() || TouchesFace(*this)) return false;
    for (const ContactEdge& edge : GetBodyB().GetContacts()) {
        const Contact& other = *edge.contact;
        if (other.m_Kind != m_Kind || &other.GetFixtureB() != &GetFixtureB()) continue;
        if (!other.NeedsSolving() || !TouchesFace(other)) continue;
        const WorldManifold corner = GetWorldManifold(), face = other.GetWorldManifold();
        const float alignment = Dot(corner.normal, face.normal);
        const float radius = GetFixtureB().GetShape().radius;
        const float aboveCorner = corner.separations[0] + radius, aboveFace = face.separations[0] + radius;
        const bool jutsOut = aboveFace - aboveCorner * alignment > linearSlop;
        if (alignment > kLeastAlignment && aboveFace < aboveCorner && !jutsOut) return true;
    }
    return false;
}

} // namespace Solver2D
