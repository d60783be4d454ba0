#include "Platform/Physics/Bullet/Contacts/NarrowPhase.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/Contacts/RemainingTriangles.h"
#include "Platform/Physics/Bullet/Contacts/WayApart.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <BulletCollision/BroadphaseCollision/btCollisionAlgorithm.h>
#include <algorithm>
#include <optional>

namespace PhysicsKit {

static constexpr float kRayLookAhead = 0.02f; // m beyond a ray's end, so that a resting one keeps its contact

/// Small pools: creating them writes to all of their memory, and most scenes have few pairs. Beyond them, Bullet takes
/// single blocks from the heap.
static btDefaultCollisionConstructionInfo PoolSizes() {
    constexpr int kPooledPairs = 1024;
    btDefaultCollisionConstructionInfo info;
    info.m_defaultMaxPersistentManifoldPoolSize = kPooledPairs;
    info.m_defaultMaxCollisionAlgorithmPoolSize = kPooledPairs;
    return info;
}

/// The pools of the last scene that ended, for the next one: a game creates a scene for each level.
static std::unique_ptr<btDefaultCollisionConfiguration> s_SparePools;

static std::unique_ptr<btDefaultCollisionConfiguration> TakePools() {
    return s_SparePools ? std::move(s_SparePools) : std::make_unique<btDefaultCollisionConfiguration>(PoolSizes());
}

NarrowPhase::NarrowPhase() : m_Pools(TakePools()), m_Dispatcher(m_Pools.get()) {}
NarrowPhase::~NarrowPhase() { s_SparePools = std::move(m_Pools); }
void NarrowPhase::FreeSparePools() { s_SparePools.reset(); }

/// Returns half of the second of a shape's three sizes, in metres: the narrower one of the side on which it lies.
static float GetHalfWidth(const btCollisionObject& object) {
    const btVector3 half = GetHalfExtents(*object.getCollisionShape());
    return half[3 - half.minAxis() - half.maxAxis()];
}

btPersistentManifold* NarrowPhase::Dispatcher::getNewManifold(const btCollisionObject* a, const btCollisionObject* b) {
    btPersistentManifold* manifold = btCollisionDispatcher::getNewManifold(a, b);
    const float width = std::min(GetHalfWidth(*a), GetHalfWidth(*b));
    manifold->setContactBreakingThreshold(std::min(manifold->getContactBreakingThreshold(), width));
    return manifold;
}

void NarrowPhase::UpdatePoints(ShapePair& pair, float seconds) {
    const bool isContact = pair.kind != PairKind::Trigger;
    if (isContact && pair.a->IsRay())
        CollideRay(pair);
    else if (pair.a->As<SphereGeometry>() && pair.b->As<SphereGeometry>())
        CollideSpheres(pair, isContact ? seconds : 0);
    else
        Collide(pair);
}

void NarrowPhase::Release(ShapePair& pair) {
    if (pair.algorithm) {
        pair.algorithm->~btCollisionAlgorithm();
        m_Dispatcher.freeCollisionAlgorithm(pair.algorithm);
    } else if (pair.manifold)
        m_Dispatcher.releaseManifold(pair.manifold);
}

/// Lets the contact points of a ball or a capsule stay below its centre. Taken along as it rolls, they would hold it.
static void TurnPointsBack(ShapePair& pair) {
    auto* sphere = pair.a->As<SphereGeometry>();
    auto* capsule = pair.a->As<CapsuleGeometry>();
    if (!sphere && !capsule) return;
    const float radius = sphere ? sphere->radius : capsule->radius, half = capsule ? capsule->height / 2 : 0;
    for (int i = 0; i < pair.GetPointCount(); ++i) {
        btManifoldPoint& point = pair.manifold->getContactPoint(i);
        const btVector3 normal = point.m_normalWorldOnB * pair.a->GetTransform().getBasis();
        const float center = btClamped(point.m_localPointA.y() + radius * normal.y(), -half, half);
        point.m_localPointA = btVector3(0, center, 0) - radius * normal;
    }
}

void NarrowPhase::Collide(ShapePair& pair) {
    auto wrap = [](const BulletShape& shape) {
        return btCollisionObjectWrapper(nullptr, &shape.GetCollisionShape(), &shape.GetCollisionObject(),
                                        shape.GetTransform(), -1, -1);
    };
    btCollisionObjectWrapper a = wrap(*pair.a);
    btCollisionObjectWrapper b = wrap(*pair.b);
    if (!pair.algorithm) {
        pair.algorithm = m_Dispatcher.findAlgorithm(&a, &b, nullptr, BT_CONTACT_POINT_ALGORITHMS);
        btManifoldArray manifolds; // empty unless one of them is a mesh or a height field
        pair.algorithm->getAllContactManifolds(manifolds);
        if (manifolds.size() > 0) pair.manifold = manifolds[0];
    }
    if (pair.kind == PairKind::Trigger) return FindOverlap(pair, a, b);

    TurnPointsBack(pair);
    if (FaceContacts::AreFor(pair))
        CollideFaces(pair, a, b);
    else {
        CorrectedContacts result(pair, a, b, m_Scratch);
        std::optional<RemainingTriangles> triangles;
        if (b.getCollisionShape()->isConcave() && a.getCollisionShape()->isPolyhedral())
            b.m_shape = &triangles.emplace(*b.getCollisionShape(), result);
        pair.algorithm->processCollision(&a, &b, btDispatcherInfo(), &result);
        result.Finish();
        pair.manifold = result.getPersistentManifold();
    }
}

/// Takes Bullet's points as they are. Corrected ones lead out through the front of a triangle: a hero whose centre is
/// inside a coin wouldn't touch the coin's mesh.
void NarrowPhase::FindOverlap(ShapePair& pair, const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b) {
    pair.DropPoints();
    btManifoldResult result(&a, &b);
    pair.algorithm->processCollision(&a, &b, btDispatcherInfo(), &result);
    pair.manifold = result.getPersistentManifold();
}

namespace {
/// Receives the point where two convex shapes are nearest, and leaves the manifold as it is.
struct NearestPoint final : btManifoldResult {
    using btManifoldResult::btManifoldResult;
    void addContactPoint(const btVector3& normal, const btVector3& onB, btScalar distance) override {
        point = TouchingPoint{normal, onB, distance};
    }
    std::optional<TouchingPoint> point;
};
} // namespace

void NarrowPhase::CollideFaces(ShapePair& pair, const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b) {
    NearestPoint nearest(&a, &b);
    pair.algorithm->processCollision(&a, &b, btDispatcherInfo(), &nearest);
    pair.manifold = nearest.getPersistentManifold();
    m_FaceContacts.Update(pair, nearest.point ? &*nearest.point : nullptr);
}

/// Returns the only contact point of a ray or of two spheres. It keeps its last impulses, from which the solver starts:
/// without them, heaps of balls would never come to rest.
btManifoldPoint& NarrowPhase::GetOnlyPoint(ShapePair& pair) {
    if (!pair.manifold)
        pair.manifold = m_Dispatcher.getNewManifold(&pair.a->GetCollisionObject(), &pair.b->GetCollisionObject());
    if (pair.manifold->getNumContacts() == 0) {
        pair.manifold->setNumContacts(1);
        pair.manifold->getContactPoint(0) = btManifoldPoint(ZeroVector(), ZeroVector(), ZeroVector(), 0);
    }
    return pair.manifold->getContactPoint(0);
}

/// Returns the vector from b's centre to a's where the spheres touch: now if they overlap, or else at some time in this
/// step. Nothing if they won't meet.
static std::optional<btVector3> FindMeeting(const ShapePair& pair, float reach, float seconds) {
    const btVector3 apart = pair.a->GetTransform().getOrigin() - pair.b->GetTransform().getOrigin();
    const float gap = apart.length2() - reach * reach;
    if (gap <= 0) return apart;

    // The first root of (apart + time * motion)^2 = reach^2
    const btVector3 motion = seconds * (pair.a->actor.GetSolverBody().getLinearVelocity() -
                                        pair.b->actor.GetSolverBody().getLinearVelocity());
    const float approach = -apart.dot(motion);
    const float discriminant = approach * approach - motion.length2() * gap;
    if (approach <= 0 || discriminant < 0) return {};
    const float time = gap / (approach + std::sqrt(discriminant));
    if (time > 1) return {};
    return apart + time * motion;
}

/// The contact's normal is the direction in which the spheres meet. After a fast ball has sunk into another one, their
/// centres are in another direction, and neither ball would go where the player has aimed.
void NarrowPhase::CollideSpheres(ShapePair& pair, float seconds) {
    const float radiusOfA = pair.a->As<SphereGeometry>()->radius, radiusOfB = pair.b->As<SphereGeometry>()->radius;
    const float reach = radiusOfA + radiusOfB;
    const auto meeting = FindMeeting(pair, reach, seconds);
    if (!meeting) return pair.DropPoints();
    btManifoldPoint& point = GetOnlyPoint(pair);
    point.m_normalWorldOnB = meeting->length() < kOnePlace * reach ? GetWayApart(pair) : meeting->normalized();
    point.m_positionWorldOnA = pair.a->GetTransform().getOrigin() - radiusOfA * point.m_normalWorldOnB;
    point.m_positionWorldOnB = pair.b->GetTransform().getOrigin() + radiusOfB * point.m_normalWorldOnB;
    point.m_distance1 = (point.m_positionWorldOnA - point.m_positionWorldOnB).dot(point.m_normalWorldOnB);
}

/// Finds the contact point of a ray, if it has one. Its distance is along the normal for a swept capsule, and along the
/// ray for a wheel.
void NarrowPhase::CollideRay(ShapePair& pair) {
    const btTransform& pose = pair.a->GetTransform();
    auto* wheel = pair.a->As<WheelGeometry>();
    float length = wheel ? wheel->radius + wheel->suspensionTravel : pair.a->As<CapsuleGeometry>()->height;
    btVector3 direction = pose.getBasis().getColumn(1) * (wheel ? -1.0f : 1.0f);
    btVector3 origin = wheel ? pose.getOrigin() : pose.getOrigin() - direction * (length / 2);

    Hit hit;
    if (!pair.b->Raycast(FromBullet(origin), FromBullet(direction), length + kRayLookAhead, hit))
        return pair.DropPoints();
    btManifoldPoint& point = GetOnlyPoint(pair);
    point.m_normalWorldOnB = ToBullet(hit.normal);
    point.m_positionWorldOnA = point.m_positionWorldOnB = ToBullet(hit.point);
    point.m_distance1 = (hit.distance - length) * (wheel ? 1 : -direction.dot(point.m_normalWorldOnB));
    point.m_index1 = int(hit.faceID);
}

} // namespace PhysicsKit
