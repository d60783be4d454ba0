#include "Platform/Physics/Bullet/TriangleContacts.h"
#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>

namespace PhysicsKit {

static constexpr float kGrazingDepth = 0.02f;     // m: shallower overlaps with a triangle's plane are face contacts
static constexpr float kSmoothEdgeCosine = 0.85f; // cosine of the steepest edge that smooth meshes hide from spheres
static constexpr float kFacePreference = 1.5f;    // a face contact is preferred up to this ratio of depths
static constexpr float kBackwardsCosine = 0.1f;   // normals that point this far behind the face are dropped

/// Returns how deep the convex shape reaches below the plane with this normal and point.
float TriangleContacts::GetDepthThroughPlane(const btVector3& face, const btVector3& point) const {
    const btTransform& pose = m_body0Wrap->getWorldTransform();
    auto* convex = static_cast<const btConvexShape*>(m_body0Wrap->getCollisionShape());
    return face.dot(point - pose * convex->localGetSupportingVertex(-face * pose.getBasis()));
}

static bool LiesOver(const btVector3& point, const btVector3 triangle[3], const btVector3& face) {
    for (int i = 0; i < 3; ++i)
        if (face.triple(triangle[(i + 1) % 3] - triangle[i], point - triangle[i]) < 0) return false;
    return true;
}

/// Returns the radius of a sphere or a capsule, or 0 for other shapes.
static float GetRadius(const btCollisionShape& shape) {
    switch (shape.getShapeType()) {
    case SPHERE_SHAPE_PROXYTYPE: return static_cast<const btSphereShape&>(shape).getRadius();
    case CAPSULE_SHAPE_PROXYTYPE: return static_cast<const btCapsuleShape&>(shape).getRadius();
    default: return 0;
    }
}

/// Adds the corners of a box or a hull that lie below the face: a whole side of it rests there, not one point.
void TriangleContacts::AddSunkenCorners(const btVector3 triangle[3], const btVector3& face) {
    const btCollisionShape& shape = *m_body0Wrap->getCollisionShape();
    if (!shape.isPolyhedral()) return;
    const btTransform& pose = m_body0Wrap->getWorldTransform();
    auto& polyhedron = static_cast<const btPolyhedralConvexShape&>(shape);
    float margin = shape.getShapeType() == BOX_SHAPE_PROXYTYPE ? 0 : shape.getMargin(); // a box has its margin inside
    for (int i = 0; i < polyhedron.getNumVertices(); ++i) {
        btVector3 corner;
        polyhedron.getVertex(i, corner);
        corner = pose * corner;
        float height = face.dot(corner - triangle[0]);
        if (height < margin && LiesOver(corner, triangle, face))
            btManifoldResult::addContactPoint(face, corner - face * height, height - margin);
    }
}

void TriangleContacts::addContactPoint(const btVector3& normal, const btVector3& point, btScalar distance) {
    const btCollisionShape& second = *m_body1Wrap->getCollisionShape();
    if (second.getShapeType() != TRIANGLE_SHAPE_PROXYTYPE)
        return btManifoldResult::addContactPoint(normal, point, distance);

    btVector3 triangle[3];
    for (int i = 0; i < 3; ++i)
        triangle[i] = m_body1Wrap->getWorldTransform() * static_cast<const btTriangleShape&>(second).m_vertices1[i];
    btVector3 face = (triangle[1] - triangle[0]).cross(triangle[2] - triangle[0]);
    if (!(face.length2() > 0)) return; // no area: neighbouring triangles have the same edges
    face.normalize();

    // A shape that only grazes the triangle's plane can't catch on an edge.
    const float depth = GetDepthThroughPlane(face, point);
    bool isFaceContact = depth < kGrazingDepth || (m_IsSmoothSphere && face.dot(normal) > kSmoothEdgeCosine);
    if (distance < -kGrazingDepth) {
        // For a deep overlap, the shortest way out of a single triangle often leads into its neighbours.
        btVector3 low, high;
        m_body0Wrap->getCollisionShape()->getAabb(m_body0Wrap->getWorldTransform(), low, high);
        const btVector3 middle = (low + high) / 2;
        if (face.dot(middle - triangle[0]) > 0)
            isFaceContact |= LiesOver(middle, triangle, face) || depth < -distance * kFacePreference;
    }
    if (!isFaceContact && face.dot(normal) < -kBackwardsCosine) return; // triangles are one-sided
    if (!isFaceContact) return btManifoldResult::addContactPoint(normal, point, distance);

    const float radius = GetRadius(*m_body0Wrap->getCollisionShape());
    if (radius == 0) {
        btManifoldResult::addContactPoint(face, point, distance);
        return AddSunkenCorners(triangle, face);
    }
    // The point goes straight below the centre: anywhere else, the surface of a rolling ball moves into the plane.
    const btVector3 center = point + normal * (distance + radius);
    const float height = face.dot(center - triangle[0]);
    const btVector3 foot = center - face * height;
    if (distance <= 0 || LiesOver(foot, triangle, face)) btManifoldResult::addContactPoint(face, foot, height - radius);
}

} // namespace PhysicsKit
