#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/Contacts/ComingContacts.h"
#include "Platform/Physics/Bullet/Contacts/Seams.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Sdk.h"
#include <algorithm>
#include <cassert>

namespace PhysicsKit {

ShapePairs::ShapePairs(BulletScene& scene) : m_Scene(scene) {}
ShapePairs::~ShapePairs() { assert(m_Pairs.empty() && "all shapes have to be released first"); }

static bool JointForbidsCollision(const BulletActor& a, const BulletActor& b) {
    return std::ranges::any_of(a.joints, [&](const BulletJoint* joint) {
        const JointDesc& desc = joint->GetDesc();
        return !desc.enableCollision && (desc.actors[0] == &b || desc.actors[1] == &b);
    });
}

static bool Carries(const BulletShape& carrier, const BulletShape& shape) {
    const auto isCarriedBy = shape.GetDesc().isCarriedBy;
    return shape.actor.IsKinematic() && isCarriedBy && isCarriedBy(shape, carrier);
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

void ShapePairs::FollowTeleport(BulletShape& shape, float distance) {
    Disturb(shape);
    for (ShapePair* pair : shape.pairs) pair->teleported += distance;
}

void ShapePairs::DropContacts(BulletShape& shape) {
    for (ShapePair* pair : shape.pairs) pair->DropPoints();
}

void ShapePairs::Forget(BulletShape& shape) {
    Disturb(shape);
    while (!shape.pairs.empty()) Delete(*shape.pairs.back());
    if (shape.searchIndex < 0) return;
    m_Searchers.back()->searchIndex = shape.searchIndex;
    m_Searchers[shape.searchIndex] = m_Searchers.back();
    m_Searchers.pop_back();
}

/// Of two shapes, the one with the lower rank is a pair's first. Bullet knows contact points again by their place on
/// the first one: on a floor, those of a crate that slides would stay behind.
static int GetRank(const BulletShape& shape) {
    if (shape.IsRay()) return 0;
    if (shape.GetCollisionShape().isConcave()) return 5;
    if (shape.As<BoxGeometry>()) return shape.actor.IsSimulated() ? 3 : 4;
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

static bool HasPointWithin(const ShapePair& pair, float distance) {
    for (int i = 0; i < pair.GetPointCount(); ++i)
        if (pair.manifold->getContactPoint(i).getDistance() <= distance) return true;
    return false;
}

bool ShapePair::IsSolidContact() const {
    return kind == PairKind::Contact && !a->IsRay(); // a ray is always the first
}

void ShapePair::RefreshPoints(float slack) {
    if (!manifold) return;
    const float threshold = manifold->getContactBreakingThreshold();
    manifold->setContactBreakingThreshold(threshold + slack);
    manifold->refreshContactPoints(a->GetTransform(), b->GetTransform());
    manifold->setContactBreakingThreshold(threshold);
}

/// Ends the touch of two shapes that are apart. The pair stays until that has been reported, and goes in the next step.
void ShapePairs::Separate(ShapePair& pair) {
    if (!pair.wasTouching) return Delete(pair);
    pair.DropPoints();
    pair.isTouching = false;
    pair.isDisturbed = true;
}

void ShapePairs::UpdateContacts(ShapePair& pair, float seconds) {
    m_NarrowPhase.UpdatePoints(pair, seconds);
    if (pair.IsSolidContact()) FindComingContacts(pair, m_NarrowPhase, ToBullet(m_Scene.GetGravity()), seconds);
    pair.isTouching = HasPointWithin(pair, pair.kind == PairKind::Trigger ? 0 : m_Scene.settings.skinWidth);
}

static bool BothSleep(const ShapePair& pair) { return pair.a->actor.IsSleeping() && pair.b->actor.IsSleeping(); }

void ShapePairs::Update(float seconds) {
    FindNewPairs();
    for (size_t i = m_Pairs.size(); i-- > 0;) {
        ShapePair& pair = m_Pairs[i];
        const bool wasDisturbed = std::exchange(pair.isDisturbed, false);
        if (!wasDisturbed && BothSleep(pair)) continue;
        pair.newOverlap = std::exchange(pair.teleported, 0.0f);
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
}

} // namespace PhysicsKit
