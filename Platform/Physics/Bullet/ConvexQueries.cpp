#include "Platform/Physics/Bullet/ConvexQueries.h"
#include "Platform/Physics/Bullet/AxisGap.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btPointCollector.h>
#include <BulletCollision/NarrowPhaseCollision/btVoronoiSimplexSolver.h>

namespace PhysicsKit {

static constexpr float kSweepTolerance = 1e-4f; // m: shapes this close count as touching
static constexpr float kMinClosingRate = 1e-3f; // sine of the angle below which a motion counts as along a surface
static constexpr int kMaxAdvances = 32;

static btPointCollector NoPoints() {
    btPointCollector none;
    none.m_normalOnBInWorld = none.m_pointInWorld = ZeroVector();
    return none;
}

/// Capsules and spheres need no GJK beside most shapes, and get exact normals.
static bool FindExactPoints(const btConvexShape& a, const btTransform& poseA, const btConvexShape& b,
                            const btTransform& poseB, btPointCollector& closest) {
    btVector3 half = ZeroVector();
    if (a.getShapeType() == CAPSULE_SHAPE_PROXYTYPE) {
        const auto& capsule = static_cast<const btCapsuleShape&>(a);
        half[capsule.getUpAxis()] = capsule.getHalfHeight();
    } else if (a.getShapeType() != SPHERE_SHAPE_PROXYTYPE)
        return false;
    const btTransform toB = poseB.inverseTimes(poseA);
    AxisGap gap;
    if (!FindAxisGap(toB * -half, toB * half, b, gap)) return false;
    const btVector3 way = gap.onAxis - gap.onCore;
    const float length = way.length();
    const btVector3 normal = poseB.getBasis() * way / length;
    closest.addContactPoint(normal, poseB * gap.onCore + normal * b.getMargin(),
                            length - a.getMargin() - b.getMargin());
    return true;
}

/// The distance is negative if the shapes overlap. The point lies on `b`, and the normal points away from `b`.
static btPointCollector FindClosestPoints(const btConvexShape& a, const btTransform& poseA, const btConvexShape& b,
                                          const btTransform& poseB) {
    btPointCollector closest = NoPoints();
    if (FindExactPoints(a, poseA, b, poseB, closest)) return closest;
    // The pair detector is for overlapping cores only: near a box that is long and thin, it errs by centimetres.
    btGjkEpaSolver2::sResults cores;
    const btVector3 guess = poseA.getOrigin() - poseB.getOrigin();
    if (btGjkEpaSolver2::Distance(&a, poseA, &b, poseB, guess, cores) && cores.distance > kSweepTolerance) {
        const btVector3 point = cores.witnesses[1] + cores.normal * b.getMargin();
        closest.addContactPoint(cores.normal, point, cores.distance - a.getMargin() - b.getMargin());
        return closest;
    }
    btVoronoiSimplexSolver simplex;
    btGjkEpaPenetrationDepthSolver penetration;
    btGjkPairDetector detector(&a, &b, &simplex, &penetration);
    btGjkPairDetector::ClosestPointInput input;
    input.m_transformA = poseA;
    input.m_transformB = poseB;
    detector.getClosestPoints(input, closest, nullptr);
    return closest;
}

/// Beside an edge, the way to the nearest point leans a little. Most edges of a triangle are seams to a neighbour in
/// the same plane, and must not stop a motion along it.
static void SnapToFace(const btConvexShape& shape, const btTransform& pose, btVector3& normal) {
    constexpr float kSameDirection = 0.999f; // cosine
    if (shape.getShapeType() != TRIANGLE_SHAPE_PROXYTYPE) return;
    btVector3 face;
    static_cast<const btTriangleShape&>(shape).calcNormal(face);
    face = pose.getBasis() * face;
    const float alignment = face.dot(normal);
    if (std::abs(alignment) > kSameDirection) normal = alignment > 0 ? face : -face;
}

/// Returns true if the convex shape stays on one side of the triangle's plane while it moves. All are in one space.
static bool StaysOffPlane(const btConvexShape& convex, const btTransform& start, const btVector3& motion,
                          const btVector3 corners[3]) {
    btVector3 normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    normal.safeNormalize(); // capsules take short directions for none
    if (normal.dot(start.getOrigin() - corners[0]) < 0) normal = -normal;
    const btVector3 nearest = start * convex.localGetSupportingVertex(-normal * start.getBasis());
    const float height = normal.dot(nearest - corners[0]);
    return std::min(height, height + normal.dot(motion)) > kSweepTolerance;
}

/// Calls visit(convex, face) for the target itself, or for each of its triangles near the moving shape.
template <class Visit> static void ForEachConvexPiece(const BulletShape& target, const btConvexShape& convex,
                                                      const btTransform& start, const btVector3& motion, Visit visit) {
    const btCollisionShape& shape = target.GetCollisionShape();
    if (auto* box = target.As<BoxGeometry>()) {
        // With Bullet's margin, a box would have round edges, and characters would slip off steps.
        btBoxShape sharp(ToBullet(box->halfExtents));
        sharp.setMargin(0);
        return visit(sharp, 0);
    }
    if (shape.isConvex()) return visit(static_cast<const btConvexShape&>(shape), 0);

    struct Triangles final : btTriangleCallback {
        const btConvexShape& convex;
        const btTransform start; // this and the motion in the target's space
        const btVector3 motion;
        Visit& visit;
        Triangles(const btConvexShape& moving, const btTransform& from, const btVector3& way, Visit& function)
            : convex(moving),
              start(from),
              motion(way),
              visit(function) {}
        void processTriangle(btVector3* corners, int, int index) override {
            if (StaysOffPlane(convex, start, motion, corners)) return; // most do, and GJK is slow
            btTriangleShape triangle(corners[0], corners[1], corners[2]);
            triangle.setMargin(0);
            visit(triangle, index);
        }
    } triangles(convex, target.GetTransform().inverseTimes(start), motion * target.GetTransform().getBasis(), visit);
    btVector3 low, high;
    convex.getAabb(triangles.start, low, high);
    btDbvtVolume reach = btDbvtVolume::FromMM(low, high);
    reach.SignedExpand(triangles.motion);
    static_cast<const btConcaveShape&>(shape).processAllTriangles(&triangles, reach.Mins(), reach.Maxs());
}

bool SweepConvex(const btConvexShape& convex, const btTransform& start, const btVector3& direction, float maxDistance,
                 const BulletShape& target, Hit& hit) {
    bool hasHit = false;
    btVector3 motion = direction * std::min(maxDistance, kMaxMagnitude);
    ForEachConvexPiece(target, convex, start, motion, [&](const btConvexShape& piece, int face) {
        btTransform pose = start;
        float travelled = 0;
        btPointCollector closest = NoPoints();
        for (int advance = 0; advance < kMaxAdvances; ++advance) {
            btPointCollector next = FindClosestPoints(convex, pose, piece, target.GetTransform());
            if (!next.m_hasResult) break; // at distance 0 GJK may find no normal; the last one is still right
            closest = next;
            SnapToFace(piece, target.GetTransform(), closest.m_normalOnBInWorld);
            float closingRate = -direction.dot(closest.m_normalOnBInWorld);
            bool touches = closest.m_distance <= kSweepTolerance;
            if (closingRate <= (touches ? kMinClosingRate : 0)) return;
            if (touches) break;
            travelled += closest.m_distance / closingRate;
            if (!(travelled <= maxDistance)) return;
            pose.setOrigin(start.getOrigin() + direction * travelled);
        }
        if (!closest.m_hasResult || (hasHit && travelled >= maxDistance)) return;
        hasHit = true;
        maxDistance = travelled;
        hit = {const_cast<BulletShape*>(&target), FromBullet(closest.m_pointInWorld),
               FromBullet(closest.m_normalOnBInWorld), travelled, uint32_t(face)};
    });
    return hasHit;
}

namespace {
struct PlacedCapsule {
    btCapsuleShape shape;
    btTransform pose;

    explicit PlacedCapsule(const Capsule& capsule)
        : shape(capsule.radius, ToBullet(capsule.from).distance(ToBullet(capsule.to))),
          pose(btQuaternion::getIdentity(), (ToBullet(capsule.from) + ToBullet(capsule.to)) / 2) {
        btVector3 axis = ToBullet(capsule.to) - ToBullet(capsule.from);
        if (axis.length() > kTinyLength) pose.setRotation(shortestArcQuat({0, 1, 0}, axis.normalized()));
    }
};
} // namespace

bool BulletShape::Sweep(const Capsule& capsule, const Vec3& direction, float maxDistance, Hit& hit) const {
    PlacedCapsule placed(capsule);
    return SweepConvex(placed.shape, placed.pose, ToBullet(direction), maxDistance, *this, hit);
}

/// A sphere against a box with rounded edges, a form that includes boxes, spheres and capsules.
static bool PenetrateRoundedBox(const btTransform& pose, const btVector3& halfExtents, float rounding,
                                const Capsule& sphere, Penetration& penetration) {
    btVector3 center = pose.invXform(ToBullet(sphere.from));
    btVector3 nearest = center;
    nearest.setMax(-halfExtents);
    nearest.setMin(halfExtents);
    btVector3 normal = center - nearest;
    float distance = normal.length();
    if (distance >= sphere.radius + rounding) return false;

    if (distance > kTinyLength)
        normal /= distance;
    else {
        int axis = (halfExtents - center.absolute()).minAxis();
        normal.setZero();
        normal[axis] = center[axis] < 0 ? -1 : 1;
        distance = std::abs(center[axis]) - halfExtents[axis];
    }
    penetration.point = FromBullet(pose * (center + normal * (rounding - distance)));
    penetration.normal = FromBullet(pose.getBasis() * normal);
    penetration.depth = sphere.radius + rounding - distance;
    return true;
}

bool BulletShape::FindPenetration(const Capsule& capsule, Penetration& penetration) const {
    if (capsule.from == capsule.to) {
        if (auto* box = As<BoxGeometry>())
            return PenetrateRoundedBox(GetTransform(), ToBullet(box->halfExtents), 0, capsule, penetration);
        if (auto* sphere = As<SphereGeometry>())
            return PenetrateRoundedBox(GetTransform(), ZeroVector(), sphere->radius, capsule, penetration);
        if (auto* own = As<CapsuleGeometry>())
            return PenetrateRoundedBox(GetTransform(), {0, own->height / 2, 0}, own->radius, capsule, penetration);
    }
    PlacedCapsule placed(capsule);
    float deepest = 0;
    ForEachConvexPiece(*this, placed.shape, placed.pose, ZeroVector(), [&](const btConvexShape& piece, int) {
        btPointCollector closest = FindClosestPoints(placed.shape, placed.pose, piece, GetTransform());
        if (!closest.m_hasResult || -closest.m_distance <= deepest) return;
        deepest = -closest.m_distance;
        penetration = {FromBullet(closest.m_pointInWorld), FromBullet(closest.m_normalOnBInWorld), deepest};
    });
    return deepest > 0;
}

} // namespace PhysicsKit
