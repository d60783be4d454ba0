#include "Platform/Physics/Bullet/ConvexQueries.h"
#include "Platform/Physics/Bullet/AxisGap.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <optional>

namespace PhysicsKit {

static constexpr float kSweepTolerance = 1e-4f; // m: shapes this close count as touching
static constexpr float kMinClosingRate = 1e-3f; // sine of the angle below which a motion counts as along a surface
static constexpr int kMaxAdvances = 32;

/// Finds the gap between the cores of hulls, or of the skeletons of fast bodies, in the space of `b`. Returns false if
/// GJK and EPA find no normal, which happens where the two just touch.
static bool FindHullGap(const btConvexShape& a, const btTransform& toB, const btConvexShape& b, Gap& gap) {
    btGjkEpaSolver2::sResults found; // its normal is in the space of `a`
    if (!btGjkEpaSolver2::SignedDistance(&a, toB, &b, btTransform::getIdentity(), toB.getOrigin(), found) ||
        found.normal.fuzzyZero())
        return false;
    gap = {found.witnesses[1], toB.getBasis() * found.normal.normalized(), found.distance};
    return true;
}

/// Finds the gap from `b` to `a` in world space. Returns false, and leaves `gap` as it was, if there is no normal.
static bool FindGap(const btConvexShape& a, const btTransform& poseA, const btConvexShape& b, const btTransform& poseB,
                    Gap& gap) {
    const btTransform toB = poseB.inverseTimes(poseA);
    Gap cores;
    bool isFound = false;
    if (a.getShapeType() == CAPSULE_SHAPE_PROXYTYPE) {
        const btVector3 half(0, static_cast<const btCapsuleShape&>(a).getHalfHeight(), 0);
        isFound = FindAxisGap(toB * -half, toB * half, b, cores);
    }
    if (!isFound && !FindHullGap(a, toB, b, cores)) return false;
    gap.point = poseB * (cores.point + cores.normal * b.getMargin());
    gap.normal = poseB.getBasis() * cores.normal;
    gap.length = cores.length - a.getMargin() - b.getMargin();
    return true;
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

/// Returns true if the convex shape stays on one side of the triangle's plane, and beyond reach of it, while it moves.
/// All are in one space.
static bool StaysOffPlane(const btConvexShape& convex, const btTransform& start, const btVector3& motion, float reach,
                          const btVector3 corners[3]) {
    btVector3 normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    normal.safeNormalize(); // capsules take short directions for none
    if (normal.dot(start.getOrigin() - corners[0]) < 0) normal = -normal;
    const btVector3 nearest = start * convex.localGetSupportingVertex(-normal * start.getBasis());
    // A needle's normal is mostly rounding, so its corners may differ.
    const float height = std::min(
        {normal.dot(nearest - corners[0]), normal.dot(nearest - corners[1]), normal.dot(nearest - corners[2])});
    return std::min(height, height + normal.dot(motion)) > std::max(reach, kSweepTolerance);
}

/// Calls visit(convex, face) for the target itself, or for each of its triangles within reach of the moving shape.
template <class Visit> static void ForEachConvexPiece(const BulletShape& target, const btConvexShape& convex,
                                                      const btTransform& start, const btVector3& motion, Visit visit,
                                                      float reach = 0) {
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
        const float reach;
        Visit& visit;
        Triangles(const btConvexShape& moving, const btTransform& from, const btVector3& way, float distance,
                  Visit& function)
            : convex(moving),
              start(from),
              motion(way),
              reach(distance),
              visit(function) {}
        void processTriangle(btVector3* corners, int, int index) override {
            if (StaysOffPlane(convex, start, motion, reach, corners)) return; // most do
            btTriangleShape triangle(corners[0], corners[1], corners[2]);
            triangle.setMargin(0);
            visit(triangle, index);
        }
    } triangles(convex, target.GetTransform().inverseTimes(start), motion * target.GetTransform().getBasis(), reach,
                visit);
    btVector3 low, high;
    convex.getAabb(triangles.start, low, high);
    btDbvtVolume bounds = btDbvtVolume::FromMM(low, high);
    bounds.SignedExpand(triangles.motion);
    bounds.Expand(UniformVector(reach));
    static_cast<const btConcaveShape&>(shape).processAllTriangles(&triangles, bounds.Mins(), bounds.Maxs());
}

/// Conservative advancement: the shape meets nothing before it has closed the gap to the piece, so it moves on by that
/// much and looks again. Returns how far it gets, with the gap that is left, or nothing if it doesn't reach the piece.
static std::optional<float> AdvanceTo(const btConvexShape& piece, const btTransform& piecePose,
                                      const btConvexShape& convex, const btTransform& start, const btVector3& direction,
                                      float maxDistance, Gap& gap) {
    btTransform pose = start;
    float travelled = 0;
    for (int advance = 0; advance < kMaxAdvances; ++advance) {
        if (!FindGap(convex, pose, piece, piecePose, gap)) {
            if (advance == 0) return {};
            break; // it just touches, and the last normal is still right
        }
        const bool touches = gap.length <= kSweepTolerance;
        if (touches) SnapToFace(piece, piecePose, gap.normal);
        const float closingRate = -direction.dot(gap.normal);
        if (closingRate <= (touches ? kMinClosingRate : 0)) return {};
        if (touches) break;
        travelled += gap.length / closingRate;
        if (!(travelled <= maxDistance)) return {};
        pose.setOrigin(start.getOrigin() + direction * travelled);
    }
    return travelled;
}

bool SweepConvex(const btConvexShape& convex, const btTransform& start, const btVector3& direction, float maxDistance,
                 const BulletShape& target, Hit& hit) {
    bool hasHit = false;
    const btVector3 motion = direction * std::min(maxDistance, kMaxMagnitude);
    ForEachConvexPiece(target, convex, start, motion, [&](const btConvexShape& piece, int face) {
        Gap gap;
        const auto distance = AdvanceTo(piece, target.GetTransform(), convex, start, direction, maxDistance, gap);
        if (!distance || (hasHit && *distance >= maxDistance)) return;
        hasHit = true;
        maxDistance = *distance;
        hit = {const_cast<BulletShape*>(&target), FromBullet(gap.point), FromBullet(gap.normal), *distance,
               uint32_t(face)};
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

/// Fast path for cloth, which asks for each of its particles: a sphere against a box with rounded edges, a form that
/// includes boxes, spheres and capsules.
static bool PenetrateRoundedBox(const btTransform& pose, const btVector3& halfExtents, float rounding,
                                const Capsule& sphere, Penetration& penetration) {
    btVector3 center = pose.invXform(ToBullet(sphere.from));
    btVector3 normal = center - ClampToBox(center, halfExtents);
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
        Gap gap;
        if (!FindGap(placed.shape, placed.pose, piece, GetTransform(), gap) || -gap.length <= deepest) return;
        deepest = -gap.length;
        penetration = {FromBullet(gap.point), FromBullet(gap.normal), deepest};
    });
    return deepest > 0;
}

} // namespace PhysicsKit
