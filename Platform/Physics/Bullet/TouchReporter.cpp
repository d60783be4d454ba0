#include "Platform/Physics/Bullet/TouchReporter.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/ConvexQueries.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Bullet/Solving/Friction.h"
#include "Platform/Physics/Sdk.h"
#include <algorithm>

namespace PhysicsKit {

static uint64_t GetActorPairKey(const ShapePair* pair) {
    auto [low, high] = std::minmax(pair->a->actor.serialNumber, pair->b->actor.serialNumber);
    return uint64_t(low) << 32 | high;
}

unsigned TouchReporter::GetWantedEvents(const ShapePair& pair) const {
    return groupPairEvents[pair.a->actor.GetGroup()][pair.b->actor.GetGroup()];
}

void TouchReporter::ReportTrigger(const ShapePair& pair) {
    TriggerStatus status = TriggerStatus::Stay;
    if (pair.isTouching != pair.wasTouching) status = pair.isTouching ? TriggerStatus::Enter : TriggerStatus::Leave;
    if (pair.a->GetDesc().isTrigger)
        triggers->OnTrigger(*pair.a, *pair.b, status);
    else
        triggers->OnTrigger(*pair.b, *pair.a, status);
}

/// Returns how far apart the two shapes are at most where they touch. Corners have their contacts before they land, and
/// nobody expects sparks below one that is still in the air.
static float GetTouchDistance(const ShapePair& pair) {
    constexpr float kSameDistance = 0.01f; // in metres
    float nearest = kMaxMagnitude;
    for (int i = 0; i < pair.GetPointCount(); ++i)
        nearest = std::min(nearest, pair.manifold->getContactPoint(i).getDistance());
    return nearest + kSameDistance;
}

void TouchReporter::AddPoints(ShapePair& pair, ContactPair& report, float seconds) {
    bool isSwapped = &pair.a->actor != report.actors[0];
    float sign = isSwapped ? -1 : 1;
    float forcePerImpulse = seconds > 0 ? sign / seconds : 0;
    const float touchDistance = GetTouchDistance(pair);
    for (int i = 0; i < pair.GetPointCount(); ++i) {
        const btManifoldPoint& point = pair.manifold->getContactPoint(i);
        if (point.getDistance() <= touchDistance) {
            m_Points.push_back({{isSwapped ? pair.b : pair.a, isSwapped ? pair.a : pair.b},
                                FromBullet(point.m_positionWorldOnB),
                                FromBullet(point.m_normalWorldOnB * sign)});
            pair.heardNormal = point.m_normalWorldOnB;
        }
        btVector3 normalImpulse = point.m_normalWorldOnB * point.m_appliedImpulse;
        report.sumNormalForce = FromBullet(ToBullet(report.sumNormalForce) + normalImpulse * forcePerImpulse);
        report.sumFrictionForce =
            FromBullet(ToBullet(report.sumFrictionForce) + GetFrictionImpulse(point) * forcePerImpulse);
    }
}

/// Adds the place where two actors that have touched are nearest, if they are still near each other. It keeps the
/// normal of the last contact there: beside a tile that a crate has just left, the shortest way is level, as from a
/// wall.
void TouchReporter::AddNearestPoint(const ContactPair& report) {
    constexpr float kReach = 2; // in skin widths, within which a touch begins
    const auto &first = static_cast<const BulletActor&>(*report.actors[0]),
               &second = static_cast<const BulletActor&>(*report.actors[1]);
    const auto &body = first.IsDynamic() ? first : second, &other = first.IsDynamic() ? second : first;
    float reach = kReach * body.scene.settings.skinWidth;
    for (Shape* shape : body.GetShapes())
        for (ShapePair* pair : ToBullet(shape).pairs) {
            const bool isBetweenThem = &pair->a->actor == &other || &pair->b->actor == &other;
            if (!isBetweenThem || !pair->isWanted || pair->kind == PairKind::Trigger || pair->a->IsRay()) continue;
            Gap gap;
            if (!AreNear(*pair->a, *pair->b, reach, gap)) continue;
            reach = gap.length;
            pair->isHeard = true;
            const bool isSwapped = &pair->a->actor != &first;
            const btVector3& normal = pair->heardNormal.isZero() ? gap.normal : pair->heardNormal;
            m_Points.assign(1, {{isSwapped ? pair->b : pair->a, isSwapped ? pair->a : pair->b},
                                FromBullet(gap.point),
                                FromBullet(normal * (isSwapped ? -1.0f : 1.0f))});
        }
}

/// Makes one report of all pairs of shapes between the same two actors.
void TouchReporter::ReportActors(std::span<ShapePair* const> pairs, float seconds) {
    BulletActor* first = &pairs[0]->a->actor;
    BulletActor* second = &pairs[0]->b->actor;
    if (second->serialNumber < first->serialNumber) std::swap(first, second);
    bool touched = false, touches = false;
    for (ShapePair* pair : pairs) {
        touched |= std::exchange(pair->isHeard, pair->isTouching);
        touches |= pair->isTouching;
    }
    unsigned wanted = GetWantedEvents(*pairs[0]);
    if (first->IsSleeping() && second->IsSleeping()) wanted &= ~kContinuingTouch;
    if (touches && touched && !(wanted & kContinuingTouch)) return;

    ContactPair report{.actors = {first, second},
                       .velocities = {first->GetVelocityBeforeStep(), second->GetVelocityBeforeStep()}};
    m_Points.clear();
    for (ShapePair* pair : pairs)
        if (pair->isTouching) AddPoints(*pair, report, seconds);
    // The narrow phase loses contacts for a few steps: between boxes that are a hair apart, where something lands fast,
    // and at the seams of a floor. If a touch ended there, each landing would be heard twice.
    if (touched && m_Points.empty()) AddNearestPoint(report);
    report.points = m_Points;

    unsigned event = touched ? kContinuingTouch : kStartOfTouch;
    if (m_Points.empty()) event = touched && !touches ? kEndOfTouch : 0u;
    if (event & wanted) contacts->OnContactNotify(report, event);
}

void TouchReporter::Report(const ShapePairs& pairs, float seconds) {
    m_Wanted.clear();
    for (auto& pair : pairs.GetAll()) {
        if (!pair->isTouching && !pair->wasTouching && !pair->isHeard) continue;
        if (pair->kind == PairKind::Trigger) {
            if (triggers) ReportTrigger(*pair);
        } else if (contacts && GetWantedEvents(*pair))
            m_Wanted.push_back(pair.get());
        else
            pair->isHeard = pair->isTouching;
        pair->wasTouching = pair->isTouching;
    }

    std::ranges::sort(m_Wanted, {}, [](ShapePair* pair) { return std::pair(GetActorPairKey(pair), pair->listIndex); });
    for (size_t first = 0, end = 0; first < m_Wanted.size(); first = end) {
        while (end < m_Wanted.size() && GetActorPairKey(m_Wanted[end]) == GetActorPairKey(m_Wanted[first])) ++end;
        ReportActors(std::span(m_Wanted).subspan(first, end - first), seconds);
    }
}

} // namespace PhysicsKit
