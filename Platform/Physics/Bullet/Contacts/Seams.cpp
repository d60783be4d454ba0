#include "Platform/Physics/Bullet/Contacts/Seams.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/Contacts/Face.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletMesh.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <algorithm>

namespace PhysicsKit {

static constexpr float kSeamHeight = 0.001f;     // m: the tiles of one floor may differ in height by this
static constexpr float kSameDirection = 0.9999f; // cosine of the largest angle between normals of one surface
static constexpr float kClearlyFarther = 1e-4f;  // m: more than the error of a distance between shapes
/// What has more neighbours is a floor itself, not something that slides over one. Looking for seams below a deck would
/// take time with the square of what lies on it.
static constexpr size_t kMostSeamNeighbours = 100;

/// Returns how far a shape reaches in a unit direction, from the origin.
static float GetReach(const BulletShape& shape, const btVector3& direction) {
    const btTransform& pose = shape.GetTransform();
    if (shape.GetCollisionShape().isConvex()) {
        auto& convex = static_cast<const btConvexShape&>(shape.GetCollisionShape());
        return direction.dot(pose * convex.localGetSupportingVertex(direction * pose.getBasis()));
    }
    return direction.dot(shape.GetBounds().Center()) + direction.absolute().dot(shape.GetBounds().Extents());
}

/// Finds the triangle of a mesh that has a contact, in world space. Returns false if the mesh has lost it since.
static bool FindTriangle(const BulletShape& shape, const btManifoldPoint& contact, btVector3 (&corners)[3]) {
    const auto& mesh = static_cast<const BulletMesh&>(*shape.As<MeshGeometry>()->mesh);
    const size_t triangle = size_t(contact.m_index1);
    if (triangle >= mesh.GetTriangleCount()) return false;
    mesh.GetTriangle(triangle, corners);
    for (btVector3& corner : corners) corner = shape.GetTransform() * corner;
    return true;
}

/// Returns how far the triangle of a mesh that has a contact reaches in a unit direction, from the origin.
static float GetReachOfTriangle(const BulletShape& shape, const btManifoldPoint& contact, const btVector3& direction) {
    btVector3 corners[3];
    if (!FindTriangle(shape, contact, corners)) return kUnlimited;
    return std::max({direction.dot(corners[0]), direction.dot(corners[1]), direction.dot(corners[2])});
}

/// Whether a contact with a floor is on an edge of its mesh. What hangs over the edge of a stair lies aslant, and the
/// next stair bears it although it is below that plane.
static bool IsOnEdge(const BulletShape& floor, const btManifoldPoint& contact, const btVector3& normal) {
    if (!floor.As<MeshGeometry>() || floor.GetCollisionShape().isConvex()) return false;
    btVector3 corners[3];
    if (!FindTriangle(floor, contact, corners)) return true;
    return (corners[1] - corners[0]).cross(corners[2] - corners[0]).normalized().dot(normal) < kSameDirection;
}

/// Whether a mesh goes on above a floor where it has a contact. A house whose walls reach below the ground may have an
/// edge along it, and is still no part of the floor.
static bool IsWall(const BulletShape& mesh, const btManifoldPoint& contact, const btVector3& normal,
                   const btVector3& up, float height) {
    constexpr float kLift = 0.01f, kReach = 0.02f; // in metres
    const btVector3& point = contact.m_positionWorldOnB;
    const btVector3 above = point + up * (height + kLift - up.dot(point));
    const btVector3 out = (normal - up * up.dot(normal)).normalized(); // along the floor
    Hit hit;
    return mesh.Raycast(FromBullet(above + out * kReach), FromBullet(-out), 2 * kReach, hit);
}

/// Whether this ground lies below a plane, so that nothing slides into it there. The pieces of a track may lead uphill,
/// or have kerbs and walls: of them, the triangle that is touched counts.
static bool LiesBelow(const BulletShape& ground, bool isPiece, const btManifoldPoint& contact, const btVector3& up,
                      float height) {
    if (isPiece) return GetReachOfTriangle(ground, contact, up) < height + kSeamHeight;
    // The margin around a hull is no step in the floor.
    const bool isHull = ground.As<MeshGeometry>() && ground.GetCollisionShape().isConvex();
    const float highest = height + kSeamHeight + (isHull ? GetOuterMargin(ground) : 0);
    return up.dot(ground.GetBounds().Center()) <= highest && GetReach(ground, up) < highest;
}

/// Whether something round that lies on a floor comes to the edge where the next piece begins, which may lead uphill.
/// It would touch a wall higher up, and is as near to a slope that it has reached as to the floor.
static bool IsEdgeInFloor(const btManifoldPoint& contact, const btManifoldPoint& onFloor, const btVector3& up,
                          float height) {
    return up.dot(contact.m_positionWorldOnB) < height + kSeamHeight &&
           contact.getDistance() > onFloor.getDistance() + kClearlyFarther;
}

/// Returns the normal of a floor's side where it has a contact. The contact's own may be that of the crate that lies
/// there, against which a script has just tilted the floor.
static btVector3 GetNormalOfSide(const BulletShape& floor, const btVector3& normal) {
    constexpr float kMostTilt = 0.999f; // cosine
    const btMatrix3x3& axes = floor.GetTransform().getBasis();
    for (const btVector3& side : GetFaceNormals(floor))
        if (normal.dot(axes * side) > kMostTilt) return axes * side;
    return normal;
}

/// Whether a plane on which the shape already lies separates it from this ground, too. Then both grounds are parts of
/// one surface, such as a floor of tiles, and the edge between them must neither stop nor lift what slides over it.
static bool IsSeam(const BulletShape& sliding, const BulletShape& ground, const btManifoldPoint& contact,
                   const btVector3& normal) {
    if (sliding.pairs.size() > kMostSeamNeighbours) return false;
    for (const ShapePair* pair : sliding.pairs) {
        const bool isFirst = pair->a == &sliding;
        const BulletShape& floor = isFirst ? *pair->b : *pair->a;
        if (&floor == &ground || pair->kind != PairKind::Contact || pair->a->IsRay()) continue;
        const bool isTrack = !ground.GetCollisionShape().isConvex() && !floor.actor.IsSimulated();
        const bool isPiece = isTrack && ground.As<MeshGeometry>();
        const bool rolls = !sliding.GetCollisionShape().isPolyhedral();
        for (int i = 0; i < pair->GetPointCount(); ++i) {
            const btManifoldPoint& point = pair->manifold->getContactPoint(i);
            const btVector3 normalOfPoint = isFirst ? point.m_normalWorldOnB : -point.m_normalWorldOnB;
            if (normalOfPoint.dot(normal) > kSameDirection) continue;
            const btVector3 up = GetNormalOfSide(floor, normalOfPoint);
            const float height = up.dot(isFirst ? point.m_positionWorldOnB : point.m_positionWorldOnA);
            const bool isEdge = rolls && IsEdgeInFloor(contact, point, up, height);
            if (!isEdge && !LiesBelow(ground, isPiece, contact, up, height)) continue;
            if (GetReach(sliding, -up) >= kSeamHeight - height - point.getDistance()) continue;
            if (IsOnEdge(floor, point, up)) continue;
            if (isEdge || !isPiece || !IsWall(ground, contact, normal, up, height)) return true;
        }
    }
    return false;
}

bool DropSeams(ShapePair& pair) {
    const int count = pair.GetPointCount();
    for (int i = count; i-- > 0;) {
        const btManifoldPoint& point = pair.manifold->getContactPoint(i);
        if (point.m_appliedImpulse > 0) continue; // only new contacts can be seams, which never bear a load
        if ((pair.a->actor.IsSimulated() && IsSeam(*pair.a, *pair.b, point, point.m_normalWorldOnB)) ||
            (pair.b->actor.IsSimulated() && IsSeam(*pair.b, *pair.a, point, -point.m_normalWorldOnB)))
            pair.manifold->removeContactPoint(i);
    }
    return pair.GetPointCount() < count;
}

} // namespace PhysicsKit
