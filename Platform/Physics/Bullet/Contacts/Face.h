#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"
#include <BulletCollision/CollisionShapes/btCollisionShape.h>
#include <span>
#include <vector>

namespace PhysicsKit {

class BulletShape;

/// How far apart faces may be to get contacts, in metres. If it is too small, what rocks loses them, and what lands
/// flat turns over the point that comes first.
constexpr float kFaceReach = 0.005f;

/// A side of a box or a hull, or the line along a capsule, in the world's space.
struct Face {
    btVector3 normal;
    std::vector<btVector3> corners; // counterclockwise, seen from outside

    /// Finds the one that looks most in this direction.
    void Find(const BulletShape& shape, const btVector3& direction);
};

/// Returns the normals of a box's or a hull's sides, in its own space. Other shapes have none.
std::span<const btVector3> GetFaceNormals(const BulletShape& shape);

/// Returns how far a shape's surface lies outside of these corners, in metres.
float GetOuterMargin(const BulletShape& shape);

/// Returns half of a shape's sizes along its own axes, in metres.
btVector3 GetHalfExtents(const btCollisionShape& shape);

/// Returns half of how thick a shape is, in metres.
float GetLeastHalfExtent(const BulletShape& shape);

/// Cuts off the part of an area that lies beside a polygon, seen along the polygon's normal (Sutherland-Hodgman). What
/// only touches the polygon's border has no area left. `rest` is scratch memory.
void ClipArea(std::vector<btVector3>& area, std::span<const btVector3> polygon, const btVector3& normal,
              std::vector<btVector3>& rest);

} // namespace PhysicsKit
