#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/Contacts/ComingContacts.h"
#include "Platform/Physics/Bullet/Contacts/RollingShapes.h"
#include "Platform/Physics/Bullet/Contacts/Seams.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Sdk.h"
#include <algorithm>
#include <cassert>

namespace PhysicsKit {

/// How far a contact point may move on a shape that is scaled between two steps, in metres. Beyond that it is dropped.
static constexpr float kLongestBreath = 0.05f;
/// How far a script may move a shape at once and still push or carry what it touches, in metres. Beyond that it jumps.
static constexpr float kLongestWay = 0.5f;
/// How far a load may be behind a surface that a script lowers and still touch it, as a multiple of the surface's way
/// in a step.
static constexpr float kLongestLag = 3;

ShapePairs::ShapePairs(BulletScene& scene) : m_Scene(scene) {}
ShapePairs::~ShapePairs() { assert(m_Pairs.empty() && "all shapes have to be released first"); }

static bool JointForbidsCollision(const BulletActor& a, const BulletActor& b) {
    return std::ranges::any_of(a.joints, [&](const BulletJoint* joint) {
        const JointDesc& desc = joint->GetDesc();
        return !desc.enableCollision && (desc.actors[0] == &b || desc.actors[1] == &b);
    });
}

static bool Carries(const BulletShape& ship, const BulletShape& sailor) {
    const auto isCarriedBy = sailor.GetDesc().isCarriedBy;
    return sailor.actor.IsKinematic() && isCarriedBy && isCarriedBy(sailor, ship);
}

PairKind ShapePairs::Classify(const BulletShape& a, const BulletShape& b) const {
    if (&a.actor == &b.actor || !m_Scene.GetGroupCollisionFlag(a.GetDesc().group, b.GetDesc().group))
        return PairKind::None;
    if (a.GetCollisionShape().isConcave() && b.GetCollisionShape().isConcave()) return PairKind::None;
    if (a.HasVanished() || b.HasVanished()) return PairKind::None;
    if (a.GetDesc().isTrigger || b.GetDesc().isTrigger) return PairKind::Trigger;
    if (!a.actor.IsSimulated() && !b.actor.IsSimulated()) return PairKind::None;
    if ((a.IsRay() && b.IsRay()) || JointForbidsCollision(a.actor, b.actor)) return PairKind::None;
    return Carries(a, b) || Carries(b, a) ? PairKind::Touch : PairKind::Contact;
}

void ShapePairs::SearchAround(BulletShape& shape) {
    if (shape.searchIndex >= 0) return;
    shape.searchIndex = int(m_Searchers.size());
    m_Searchers.push_back(&shape);
}

void ShapePairs::Refilter(BulletShape& shape) {
    SearchAround(shape);
    Disturb(shape);
    for (ShapePair* pair : shape.pairs) {
        const PairKind kind = Classify(*pair->a, *pair->b);
        pair->isWanted = kind != PairKind::None && (kind == PairKind::Trigger) == (pair->kind == PairKind::Trigger);
        if (pair->isWanted) pair->kind = kind; // between Contact and Touch, the two go on touching
    }
}

static void WakeBoth(const ShapePair& pair) {
    for (BulletShape* shape : {pair.a, pair.b})
        if (shape->actor.IsSimulated()) shape->actor.WakeUp();
}

void ShapePairs::Disturb(BulletShape& shape) {
    for (ShapePair* pair : shape.pairs) {
        pair->isDisturbed = true;
        if (pair->kind == PairKind::Contact && pair->GetPointCount() > 0) WakeBoth(*pair);
    }
}

void ShapePairs::FollowTeleport(BulletShape& shape, const btTransform& start) {
    Disturb(shape);
    const btTransform motion = shape.GetTransform() * start.inverse();
    const float distance = shape.GetTransform().getOrigin().distance(start.getOrigin());
    for (ShapePair* pair : shape.pairs) {
        float farthest = distance;
        for (int i = 0; i < pair->GetPointCount(); ++i) { // a turn moves some farther, as at a board's edge
            const btManifoldPoint& point = pair->manifold->getContactPoint(i);
            const btVector3 shift = motion * point.m_positionWorldOnB - point.m_positionWorldOnB;
            farthest = std::max(farthest, std::abs(shift.dot(point.m_normalWorldOnB)));
        }
        pair->scripted.farthest += farthest;
        if (pair->kind != PairKind::Contact) continue;
        const BulletShape& other = pair->a == &shape ? *pair->b : *pair->a;
        const bool isLift = other.actor.IsSimulated();
        const btVector3 load = isLift ? other.GetBounds().Center() : start.getOrigin();
        const btVector3 way = motion * load - load;
        if (way.length2() < kLongestWay * kLongestWay)
            (isLift ? pair->scripted.liftWay : pair->scripted.loadWay) += pair->a == &shape ? way : -way;
        else
            pair->DropPoints(); // a jump takes nothing along, also if it crosses the other one
    }
}

void ShapePairs::DropContacts(BulletShape& shape) {
    for (ShapePair* pair : shape.pairs) pair->DropPoints();
}

void ShapePairs::ScaleContacts(BulletShape& shape, const btVector3& ratio) {
    for (ShapePair* pair : shape.pairs)
        for (int i = pair->GetPointCount(); i-- > 0;) {
            btManifoldPoint& point = pair->manifold->getContactPoint(i);
            const bool isFirst = pair->manifold->getBody0() == &shape.GetCollisionObject();
            btVector3 &own = isFirst ? point.m_localPointA : point.m_localPointB,
                      &opposite = isFirst ? point.m_localPointB : point.m_localPointA;
            const BulletShape& other = pair->a == &shape ? *pair->b : *pair->a;
            const btVector3 way = shape.GetTransform().getBasis() * (own * ratio - own);
            if (!(way.length2() <= kLongestBreath * kLongestBreath)) { // also if a flat hull has no ratio
                pair->manifold->removeContactPoint(i);
                continue;
            }
            const btVector3 sideways = way - way.dot(point.m_normalWorldOnB) * point.m_normalWorldOnB;
            own *= ratio;
            opposite += sideways * other.GetTransform().getBasis(); // times its inverse from the left
            btVector3 low, high; // the other shape's bounds: it bears nothing beyond them
            other.GetCollisionShape().getAabb(btTransform::getIdentity(), low, high);
            opposite.setMax(low);
            opposite.setMin(high);
        }
}

void ShapePairs::Forget(BulletShape& shape) {
    Disturb(shape);
    while (!shape.pairs.empty()) Delete(*shape.pairs.back());
    if (shape.searchIndex < 0) return;
    m_Searchers.back()->searchIndex = shape.searchIndex;
    m_Searchers[shape.searchIndex] = m_Searchers.back();
    m_Searchers.pop_back();
}

/// Of two shapes, the one with the lower rank is a pair's first.
static int GetRank(const BulletShape& shape) {
    if (shape.IsRay()) return 0;
    if (shape.GetCollisionShape().isConcave()) return 4;
    if (shape.As<BoxGeometry>()) return 3;
    return shape.As<MeshGeometry>() ? 2 : 1;
}

void ShapePairs::AddIfNew(BulletShape& first, BulletShape& second) {
    PairKind kind = Classify(first, second);
    if (kind == PairKind::None) return;
    bool swap = GetRank(second) < GetRank(first);
    BulletShape* a = swap ? &second : &first;
    BulletShape* b = swap ? &first : &second;
    for (const ShapePair* pair : a->pairs.size() < b->pairs.size() ? a->pairs : b->pairs) {
        bool hasBoth = (pair->a == a && pair->b == b) || (pair->a == b && pair->b == a);
        if (hasBoth && pair->kind == kind) return;
    }

    if (m_Spare.empty()) m_Spare.push_back(std::make_unique<ShapePair>());
    *m_Spare.back() = {.a = a, .b = b, .kind = kind};
    ShapePair* pair = m_Pairs.Add(std::move(m_Spare.back()));
    m_Spare.pop_back();
    a->pairs.push_back(pair);
    b->pairs.push_back(pair);
}

void ShapePairs::Delete(ShapePair& pair) {
    for (BulletShape* shape : {pair.a, pair.b}) {
        *std::find(shape->pairs.rbegin(), shape->pairs.rend(), &pair) = shape->pairs.back();
        shape->pairs.pop_back();
    }
    m_NarrowPhase.Release(pair);
    m_Spare.push_back(m_Pairs.Remove(pair));
}

/// The solver takes pairs in the order in which they were found. So that a machine that is built anew goes the same
/// way, that is the order of the shapes, and not the one in the trees, which remember what was there before.
void ShapePairs::FindNewPairs() {
    for (BulletShape* shape : m_Searchers) {
        shape->searchIndex = -1;
        auto meet = [&](BulletShape& other) {
            if (other.searchIndex < 0) m_Neighbours.push_back(&other); // otherwise it finds the pair in its own search
        };
        m_Scene.dynamicShapes.ForEachInBounds(shape->GetFatBounds(), meet);
        if (shape->actor.IsDynamic()) m_Scene.staticShapes.ForEachInBounds(shape->GetFatBounds(), meet);
        std::ranges::sort(m_Neighbours, {}, [](const BulletShape* other) {
            return std::pair(!other->actor.IsDynamic(), other->serialNumber);
        });
        for (BulletShape* other : m_Neighbours) AddIfNew(*shape, *other);
        m_Neighbours.clear();
    }
    m_Searchers.clear();
}

/// How far from a surface that was taken away something still touches it.
static float GetSlack(const ShapePair& pair) {
    if (!pair.wasTouching || pair.scripted.way.isZero()) return 0;
    float slack = 0;
    for (int i = 0; i < pair.GetPointCount(); ++i)
        slack =
            std::max(slack, kLongestLag * pair.scripted.GetRetreat(pair.manifold->getContactPoint(i).m_normalWorldOnB));
    return slack;
}

static bool HasPointWithin(const ShapePair& pair, float distance) {
    distance += GetSlack(pair);
    for (int i = 0; i < pair.GetPointCount(); ++i)
        if (pair.manifold->getContactPoint(i).getDistance() <= distance) return true;
    return false;
}

bool ShapePair::IsSolidContact() const {
    return kind == PairKind::Contact && !a->IsRay(); // a ray is always the first
}

void ShapePair::RefreshPoints(float slack) {
    const float threshold = manifold->getContactBreakingThreshold();
    manifold->setContactBreakingThreshold(threshold + slack);
    manifold->refreshContactPoints(a->GetTransform(), b->GetTransform());
    manifold->setContactBreakingThreshold(threshold);
}

/// Finds the contacts of what lags behind a surface that was taken away as if the two still touched: between boxes that
/// are apart, Bullet finds none.
void ShapePairs::UpdateLaggingPoints(ShapePair& pair, float slack, float seconds) {
    btVector3 lag = ZeroVector();
    float nearest = slack;
    for (int i = 0; i < pair.GetPointCount(); ++i) {
        const btManifoldPoint& point = pair.manifold->getContactPoint(i);
        const btVector3 apart =
            pair.a->GetTransform() * point.m_localPointA - pair.b->GetTransform() * point.m_localPointB;
        const float distance = apart.dot(point.m_normalWorldOnB);
        if (distance >= nearest) continue;
        nearest = distance;
        lag = point.m_normalWorldOnB * std::max(distance + m_Scene.settings.skinWidth, 0.0f);
    }
    pair.b->WhileShifted(lag, [&] { m_NarrowPhase.UpdatePoints(pair, seconds); });
    pair.RefreshPoints(slack);
}

/// Ends the touch of two shapes that are apart. The pair stays until that has been reported, and goes in the next step.
void ShapePairs::Separate(ShapePair& pair) {
    if (!pair.wasTouching && !pair.isHeard) return Delete(pair);
    pair.DropPoints();
    pair.isTouching = false;
    pair.isDisturbed = true;
}

void ShapePairs::UpdateContacts(ShapePair& pair, float seconds) {
    if (const float slack = GetSlack(pair); slack > 0 && pair.algorithm)
        UpdateLaggingPoints(pair, slack, seconds);
    else
        m_NarrowPhase.UpdatePoints(pair, seconds);
    if (pair.IsSolidContact()) {
        FindComingContacts(pair, m_NarrowPhase, ToBullet(m_Scene.GetGravity()), seconds);
        DropPassedEdges(pair, seconds);
    }
    pair.isTouching = HasPointWithin(pair, pair.kind == PairKind::Trigger ? 0 : m_Scene.settings.skinWidth);
}

static bool BothSleep(const ShapePair& pair) { return pair.a->actor.IsSleeping() && pair.b->actor.IsSleeping(); }

void ShapePairs::Update(float seconds) {
    FindNewPairs();
    for (size_t i = m_Pairs.size(); i-- > 0;) {
        ShapePair& pair = m_Pairs[i];
        const bool wasDisturbed = std::exchange(pair.isDisturbed, false);
        if (!wasDisturbed && BothSleep(pair)) continue;
        pair.scripted.BeginStep(pair.a->As<WheelGeometry>());
        if (!pair.isWanted || !Intersect(pair.a->GetFatBounds(), pair.b->GetFatBounds())) {
            Separate(pair);
            continue;
        }
        UpdateContacts(pair, seconds);
        if (wasDisturbed && pair.kind == PairKind::Contact && pair.isTouching) WakeBoth(pair);
    }
    // A seam is told by the contacts with the pieces around it, so these have to be there. What touches it already goes
    // on doing so, or a crate that slides over tiles would be told of leaving one while it still lies there.
    for (auto& pair : m_Pairs)
        if (pair->IsSolidContact() && !BothSleep(*pair) && DropSeams(*pair) && !pair->wasTouching)
            pair->isTouching = HasPointWithin(*pair, m_Scene.settings.skinWidth);
    for (auto& body : m_Scene.bodies)
        if (body->IsSimulated() && !body->IsSleeping())
            for (Shape* shape : body->GetShapes())
                m_LandingEnds.Find(ToBullet(shape), ToBullet(m_Scene.GetGravity()), seconds);
}

} // namespace PhysicsKit
