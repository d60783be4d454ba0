#include "Platform/Physics/Bullet/Contacts/Face.h"
#include "Platform/Physics/Bullet/Shapes/BulletMesh.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"

namespace PhysicsKit {

/// All in the box's own space.
static btVector3 FindSideOfBox(const btVector3& halfExtents, const btVector3& direction,
                               std::vector<btVector3>& corners) {
    const int axis = direction.absolute().maxAxis();
    const float sign = direction[axis] > 0 ? 1 : -1;
    const btMatrix3x3 sides = btMatrix3x3::getIdentity().scaled(halfExtents);
    const btVector3 middle = sides.getColumn(axis) * sign;
    const btVector3 u = sides.getColumn((axis + 1) % 3), v = sides.getColumn((axis + 2) % 3) * sign;
    corners = {middle + u + v, middle - u + v, middle - u - v, middle + u - v};
    return btMatrix3x3::getIdentity().getColumn(axis) * sign;
}

void Face::Find(const BulletShape& shape, const btVector3& direction) {
    const btTransform& pose = shape.GetTransform();
    const btVector3 local = direction * pose.getBasis();
    if (auto* hull = shape.As<MeshGeometry>())
        normal = static_cast<const BulletMesh&>(*hull->mesh).FindFace(local, corners);
    else if (auto* capsule = shape.As<CapsuleGeometry>()) {
        normal = local;
        corners = {{0, capsule->height / 2, 0}, {0, -capsule->height / 2, 0}};
    } else {
        auto& box = static_cast<const btBoxShape&>(shape.GetCollisionShape());
        normal = FindSideOfBox(box.getHalfExtentsWithMargin(), local, corners);
    }
    normal = pose.getBasis() * normal;
    for (btVector3& corner : corners) corner = pose * corner;
}

std::span<const btVector3> GetFaceNormals(const BulletShape& shape) {
    static const btVector3 kNormalsOfBox[] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}};
    if (shape.As<BoxGeometry>()) return kNormalsOfBox;
    auto* hull = shape.GetCollisionShape().isConvex() ? shape.As<MeshGeometry>() : nullptr;
    if (!hull) return {};
    return static_cast<const BulletMesh&>(*hull->mesh).GetNormals();
}

float GetOuterMargin(const BulletShape& shape) {
    if (auto* capsule = shape.As<CapsuleGeometry>()) return capsule->radius;
    return shape.As<BoxGeometry>() ? 0 : shape.GetCollisionShape().getMargin(); // a box has it inside
}

btVector3 GetHalfExtents(const btCollisionShape& shape) {
    btVector3 low, high;
    shape.getAabb(btTransform::getIdentity(), low, high);
    return (high - low) / 2;
}

float GetLeastHalfExtent(const BulletShape& shape) {
    const btVector3 half = GetHalfExtents(shape.GetCollisionShape());
    return half[half.minAxis()];
}

void ClipArea(std::vector<btVector3>& area, std::span<const btVector3> polygon, const btVector3& normal,
              std::vector<btVector3>& rest) {
    for (size_t i = 0; i < polygon.size(); ++i) {
        const btVector3& corner = polygon[i];
        const btVector3 inwards = normal.cross(polygon[(i + 1) % polygon.size()] - corner);
        rest.clear();
        for (size_t j = 0; j < area.size(); ++j) {
            const btVector3 &from = area[j], &to = area[(j + 1) % area.size()];
            const float depthOfFrom = inwards.dot(from - corner), depthOfTo = inwards.dot(to - corner);
            if (depthOfFrom > 0) rest.push_back(from);
            if ((depthOfFrom > 0) != (depthOfTo > 0))
                rest.push_back(from.lerp(to, depthOfFrom / (depthOfFrom - depthOfTo)));
        }
        area.swap(rest);
    }
}

} // namespace PhysicsKit
