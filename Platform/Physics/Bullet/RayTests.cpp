// Rays against one shape, in the shape's own space. Primitives are solved analytically: the boxes of widgets have no
// depth, and an iterative method would miss them or their edges.
#include "Platform/Physics/Bullet/Shapes/BulletMesh.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Bullet/Shapes/RaySlabs.h"
#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>

namespace PhysicsKit {

static constexpr float kEdgeTolerance = 1e-5f; // in barycentric weights: no ray passes between two triangles
static constexpr float kSeamWidth = 1e-4f;     // m: no ray passes between two boxes that rounding has parted
static constexpr float kBoundsPadding = 0.01f; // m
static constexpr float kCellsPerStretch = 3;   // cells of a height field that are searched at a time along a ray

namespace {
/// A ray in a shape's space, with its nearest hit so far.
struct LocalRay final : btTriangleCallback {
    btVector3 origin, direction;
    float distance; // to the nearest hit, or the ray's length while there is none
    bool hasHit = false;
    btVector3 normal = ZeroVector();
    int face = 0;
    float u = 0, v = 0;

    btVector3 At(float t) const { return origin + direction * t; }
    bool Offer(float t, const btVector3& outwards) {
        if (!(t >= 0 && t <= distance) || (hasHit && t == distance)) return false;
        distance = t;
        normal = outwards;
        hasHit = true;
        return true;
    }

    // The Moeller-Trumbore intersection test, for front faces only.
    void processTriangle(btVector3* corners, int, int index) override {
        btVector3 edge1 = corners[1] - corners[0];
        btVector3 edge2 = corners[2] - corners[0];
        btVector3 across = direction.cross(edge2);
        float determinant = edge1.dot(across);
        if (!(determinant > 0)) return;
        btVector3 offset = origin - corners[0];
        btVector3 up = offset.cross(edge1);
        float weight1 = offset.dot(across) / determinant;
        float weight2 = direction.dot(up) / determinant;
        if (weight1 < -kEdgeTolerance || weight2 < -kEdgeTolerance || weight1 + weight2 > 1 + kEdgeTolerance) return;
        if (!Offer(edge2.dot(up) / determinant, edge1.cross(edge2))) return;
        face = index;
        u = weight1;
        v = weight2;
    }
};
} // namespace

static void CastAtBox(LocalRay& ray, const btVector3& halfExtents) {
    float enter = -kUnlimited;
    float leave = kUnlimited;
    btVector3 normal = ZeroVector();
    for (int axis = 0; axis < 3; ++axis) {
        float speed = ray.direction[axis];
        float widened = halfExtents[axis] + kSeamWidth;
        if (speed == 0) {
            if (std::abs(ray.origin[axis]) > widened) return;
            continue;
        }
        float side = speed > 0 ? -1 : 1;
        float toFront = (side * halfExtents[axis] - ray.origin[axis]) / speed;
        leave = std::min(leave, (-side * widened - ray.origin[axis]) / speed);
        if (toFront <= enter) continue;
        enter = toFront;
        normal.setZero();
        normal[axis] = side;
    }
    if (enter <= leave) ray.Offer(enter, normal);
}

/// Returns where a line enters a sphere about the origin, or NaN if it misses. Measuring from the point of the line
/// that is nearest to the centre keeps rays from afar precise.
static float EnterSphere(const btVector3& origin, const btVector3& direction, float radius) {
    float nearest = -origin.dot(direction) / direction.length2();
    float missBy = (origin + direction * nearest).length2();
    return nearest - std::sqrt((radius * radius - missBy) / direction.length2());
}

static void CastAtCapsule(LocalRay& ray, float radius, float height) {
    float half = height / 2;
    btVector3 onAxis(0, btClamped(ray.origin.y(), -half, half), 0);
    if (ray.origin.distance2(onAxis) < radius * radius) return;

    const btVector3 flatten(1, 0, 1);
    float side = EnterSphere(ray.origin * flatten, ray.direction * flatten, radius);
    if (std::abs(ray.At(side).y()) <= half) ray.Offer(side, ray.At(side) * flatten);
    for (float end : {-half, half}) {
        btVector3 center(0, end, 0);
        float cap = EnterSphere(ray.origin - center, ray.direction, radius);
        ray.Offer(cap, ray.At(cap) - center);
    }
}

/// A ray that starts inside a hull meets only back faces, and so misses.
static void CastAtHull(LocalRay& ray, const BulletMesh& hull) {
    for (size_t i = 0; i < hull.GetTriangleCount(); ++i) {
        btVector3 corners[3];
        hull.GetTriangle(i, corners);
        ray.processTriangle(corners, 0, int(i));
    }
}

static bool ClipToBounds(const LocalRay& ray, const btCollisionShape& shape, float& enter, float& leave) {
    btVector3 low, high;
    shape.getAabb(btTransform::getIdentity(), low, high);
    enter = 0;
    leave = ray.distance;
    btVector3 padding = UniformVector(kBoundsPadding);
    return RaySlabs(ray.origin, ray.direction).Clip(low - padding, high + padding, enter, leave);
}

static void CastAtMesh(LocalRay& ray, const BulletMesh& mesh) {
    float enter, leave;
    if (!ClipToBounds(ray, mesh.GetCollisionShape(), enter, leave)) return;
    if (mesh.IsConvex()) return CastAtHull(ray, mesh);
    auto& triangles = static_cast<btBvhTriangleMeshShape&>(mesh.GetCollisionShape());
    triangles.performRaycast(&ray, ray.At(enter - kBoundsPadding), ray.At(leave + kBoundsPadding));
    if (mesh.IsFlipped()) std::swap(ray.u, ray.v);
}

static void CastAtHeightField(LocalRay& ray, const HeightFieldShape& field) {
    float enter, leave;
    if (!ClipToBounds(ray, field, enter, leave)) return;
    constexpr float kMaxStretches = 1 << 16;
    float overGround = std::hypot(ray.direction.x(), ray.direction.z()) * (leave - enter);
    int stretches = 1 + int(std::fmin(overGround / (field.GetCellSize() * kCellsPerStretch), kMaxStretches));
    float length = (leave - enter) / float(stretches);
    for (int i = 0; i < stretches && enter + length * float(i) <= ray.distance; ++i) {
        btVector3 ends[] = {ray.At(enter + length * float(i)), ray.At(enter + length * float(i + 1))};
        btDbvtVolume stretch = btDbvtVolume::FromPoints(ends, 2);
        stretch.Expand(UniformVector(kBoundsPadding));
        field.processAllTriangles(&ray, stretch.Mins(), stretch.Maxs());
    }
}

bool BulletShape::Raycast(const Vec3& origin, const Vec3& direction, float maxDistance, Hit& hit) const {
    const btTransform& pose = GetTransform();
    LocalRay ray;
    ray.origin = pose.invXform(ToBullet(origin));
    ray.direction = ToBullet(direction) * pose.getBasis();
    ray.distance = maxDistance;

    if (auto* box = As<BoxGeometry>())
        CastAtBox(ray, ToBullet(box->halfExtents));
    else if (auto* sphere = As<SphereGeometry>())
        CastAtCapsule(ray, sphere->radius, 0);
    else if (auto* capsule = As<CapsuleGeometry>())
        CastAtCapsule(ray, capsule->radius, capsule->height);
    else if (auto* geometry = As<MeshGeometry>())
        CastAtMesh(ray, static_cast<const BulletMesh&>(*geometry->mesh));
    else if (auto* field = std::get_if<HeightFieldShape>(&m_OwnShape))
        CastAtHeightField(ray, *field);
    if (!ray.hasHit) return false;

    btVector3 normal = ray.normal.length2() > 0 ? ray.normal.normalized() : -ray.direction;
    hit.shape = const_cast<BulletShape*>(this);
    hit.point = FromBullet(ToBullet(origin) + ToBullet(direction) * ray.distance);
    hit.normal = FromBullet(pose.getBasis() * normal);
    hit.distance = ray.distance;
    hit.faceID = uint32_t(ray.face);
    hit.u = ray.u;
    hit.v = ray.v;
    return true;
}

} // namespace PhysicsKit
