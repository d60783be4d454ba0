#include "Platform/Physics/Bullet/TouchReporter.h"
#include "Platform/Physics/Bullet/BulletScene.h"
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

void TouchReporter::AddPoints(const ShapePair& pair, ContactPair& report, float seconds) {
    bool isSwapped = &pair.a->actor != report.actors[0];
    float sign = isSwapped ? -1 : 1;
    float forcePerImpulse = seconds > 0 ? sign / seconds : 0;
    for (int i = 0; i < pair.GetPointCount(); ++i) {
        const btManifoldPoint& point = pair.manifold->getContactPoint(i);
        m_Points.push_back({{isSwapped ? pair.b : pair.a, isSwapped ? pair.a : pair.b},
                            FromBullet(point.m_positionWorldOnB),
                            FromBullet(point.m_normalWorldOnB * sign)});
        btVector3 normalImpulse = point.m_normalWorldOnB * point.m_appliedImpulse;
        report.sumNormalForce = FromBullet(ToBullet(report.sumNormalForce) + normalImpulse * forcePerImpulse);
        report.sumFrictionForce =
            FromBullet(ToBullet(report.sumFrictionForce) + GetFrictionImpulse(point) * forcePerImpulse);
    }
}

/// Makes one report of all pairs of shapes between the same two actors.
void TouchReporter::ReportActors(std::span<ShapePair* const> pairs, float seconds) {
    BulletActor* first = &pairs[0]->a->actor;
    BulletActor* second = &pairs[0]->b->actor;
    if (second->serialNumber < first->serialNumber) std::swap(first, second);
    const bool touches = std::ranges::any_of(pairs, &ShapePair::isTouching);
    const bool touched = std::ranges::any_of(pairs, &ShapePair::wasTouching);
    unsigned event = touches ? kStartOfTouch : kEndOfTouch;
    if (touches && touched) event = first->IsSleeping() && second->IsSleeping() ? 0u : kContinuingTouch;
    if (!(event & GetWantedEvents(*pairs[0]))) return;

    ContactPair report{.actors = {first, second},
                       .velocities = {first->GetVelocityBeforeStep(), second->GetVelocityBeforeStep()}};
    m_Points.clear();
    for (const ShapePair* pair : pairs)
        if (pair->isTouching) AddPoints(*pair, report, seconds);
    report.points = m_Points;
    contacts->OnContactNotify(report, event);
}

void TouchReporter::Report(const ShapePairs& pairs, float seconds) {
    m_Wanted.clear();
    for (auto& pair : pairs.GetAll()) {
        if (!pair->isTouching && !pair->wasTouching) continue;
        if (pair->kind != PairKind::Trigger && contacts && GetWantedEvents(*pair)) {
            m_Wanted.push_back(pair.get());
            continue;
        }
        if (pair->kind == PairKind::Trigger && triggers) ReportTrigger(*pair);
        pair->wasTouching = pair->isTouching;
    }

    std::ranges::sort(m_Wanted, {}, [](ShapePair* pair) { return std::pair(GetActorPairKey(pair), pair->listIndex); });
    for (size_t first = 0, end = 0; first < m_Wanted.size(); first = end) {
        while (end < m_Wanted.size() && GetActorPairKey(m_Wanted[end]) == GetActorPairKey(m_Wanted[first])) ++end;
        ReportActors(std::span(m_Wanted).subspan(first, end - first), seconds);
    }
    for (ShapePair* pair : m_Wanted) pair->wasTouching = pair->isTouching;
}

} // namespace PhysicsKit
