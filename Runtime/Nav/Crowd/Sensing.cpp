#include "Runtime/Nav/Crowd/CrowdStages.h"
#include "Runtime/Nav/Geometry.h"

namespace Nav {

/// The seconds until the two touch; negative if they don't.
static float timeToContact(const CrowdMember& member, const auto& other) {
    constexpr float kTouching = 0.00001f;
    if (other.position.y > member.position.y + member.height || other.position.y + other.height < member.position.y)
        return -1;
    const float apart = distance2D(member.position, other.position);
    const float gap = apart - other.radius - member.radius;
    if (gap <= kTouching) return 0;
    return apart * gap / dot2D(member.velocity - other.velocity, other.position - member.position);
}

void collectNeighbours(CrowdMember& member, const CrowdView& crowd) {
    auto& neighbours = member.neighbours;
    neighbours.clear();
    if (!member.avoids()) return;

    // Most items are no threat, in no pattern that a branch predictor could learn. So every candidate is written, and
    // only a threat advances the count.
    constexpr int kMostItems = 64;
    Neighbour threats[kMostItems];
    int threatCount = 0;
    const auto consider = [&](const Neighbour& candidate) {
        threats[threatCount] = candidate;
        threatCount += (candidate.time >= 0) & (candidate.time <= kLookAheadTime);
    };
    // The nearest cells are visited first, in case there are too many items.
    const int order = (member.velocity.x < 0 ? NeighbourGrid::kDescendingX : 0) |
                      (member.velocity.z < 0 ? NeighbourGrid::kDescendingZ : 0);
    uint16_t items[kMostItems];
    for (size_t item : std::span(items, crowd.grid.query(sweptBox(member), items, order))) {
        if (item >= crowd.activeMembers.size()) {
            const int slot = crowd.activeObstacles[item - crowd.activeMembers.size()];
            consider({slot, true, timeToContact(member, crowd.obstacles[slot])});
            continue;
        }
        const int slot = crowd.activeMembers[item];
        const CrowdMember& other = crowd.members[slot];
        if (&other != &member && member.yieldsTo(other) > 0) consider({slot, false, timeToContact(member, other)});
    }

    for (const Neighbour& threat : std::span(threats, threatCount)) {
        int index = neighbours.count;
        while (index > 0 && neighbours[index - 1].time > threat.time) --index;
        neighbours.insert(index, threat);
    }
}

void updateWalls(CrowdMember& member, NavMeshQuery& query, const QueryFilter& filter) {
    constexpr float kRefreshShare = 0.25f; // it refreshes after a move of this share of the range
    if (!member.avoids()) return;
    const Corridor& corridor = member.corridor;
    const bool seesItsGoal =
        !member.corners.empty() && (member.corners[0].flags & (NAV_CORNER_END | NAV_CORNER_CONNECTOR));
    // Alone, it only follows its path: walls around a doorway would slow it down.
    if (member.neighbours.empty() || seesItsGoal || corridor.firstPolygon() == corridor.lastPolygon())
        return member.walls.reset();

    const float range = member.radius + kLookAheadTime * Magnitude(member.velocity);
    if (distance2D(member.walls.center, member.position) >= kRefreshShare * range)
        member.walls.refresh(corridor.firstPolygon(), member.position, range, query, filter);
}

static bool isCheaperToSkipCorner(const CrowdMember& member, const NavMeshQuery& query, const QueryFilter& filter) {
    const PolyHandle start = member.corridor.firstPolygon();
    const Corner &first = member.corners[0], &second = member.corners[1];
    CostedRayHit direct, toFirst, toSecond;
    query.castRayWithCost(start, member.position, second.point, filter, direct);
    if (direct.t != 1) return false;
    query.castRayWithCost(start, member.position, first.point, filter, toFirst);
    query.castRayWithCost(first.polygon, first.point, second.point, filter, toSecond);
    return direct.cost < toFirst.cost + toSecond.cost;
}

void updateCorners(CrowdMember& member, const NavMeshQuery& query, const QueryFilter& filter) {
    constexpr int kPositionAndTwoCorners = 3;
    constexpr float kShortestShortcut = 0.01f;
    if (member.state != NAV_AGENT_MOVING) return;
    const Result result = member.corridor.findCorners(member.corners, kPositionAndTwoCorners, query);
    if (member.corners.empty()) return;
    const bool isSingle = member.corners.count == 1;
    if (isSingle && (result & NAV_PARTIAL_PATH)) return member.corridor.setValid(false);

    const Vector3f& next = member.corners[isSingle ? 0 : 1].point;
    if (sqrDistance2D(member.position, next) < square(kShortestShortcut)) return;
    if (isSingle || isCheaperToSkipCorner(member, query, filter))
        member.corridor.shortcutToVisible(next, query, filter);
}

// The path is checked only as far as the next corner: what lies behind it may change again before the agent is there.
void checkPath(CrowdMember& member, const NavMeshQuery& query, const QueryFilter& filter) {
    Corridor& corridor = member.corridor;
    const HandleSpan path = corridor.path();
    if (!corridor.isValid() || path.empty()) return;
    const bool hasCornerPolygon = !member.corners.empty() && member.corners[0].polygon;
    const PolyHandle watched = hasCornerPolygon ? member.corners[0].polygon : path[path.size() > 1 ? 1 : 0];
    if (!watched) return;

    for (size_t i = 0; i < path.size(); ++i) {
        if (!query.passes(path[i], filter)) return corridor.setValid(false);
        if (path[i] == watched)
            return corridor.setValid(i == 0 || query.mesh().isConnectorAttached(path[i - 1], watched));
    }
}

float CrowdMember::distanceAlong(const Corners& ahead) const {
    if (ahead.empty()) return corridor.path().size() == 1 ? distance(position, corridor.target()) : kUnknownDistance;
    if (!(ahead.back().flags & NAV_CORNER_END)) return kUnknownDistance;
    float length = 0;
    Vector3f from = position;
    for (const Corner& corner : ahead) length += distance(std::exchange(from, corner.point), corner.point);
    return length;
}

static void noteArrival(CrowdMember& member) {
    constexpr float kArrived = 0.01f;
    member.hasArrived |= member.stopped || (!member.lacksPath && member.remainingDistance < kArrived);
}

/// Measures how long others have held the member up. After kPatience, it gives way by other rules: see yieldsTo.
static void noteDelay(CrowdMember& member, float dt) {
    constexpr float kCrawl = 0.2f;  // a share of the speed that it wants
    constexpr float kHeadStart = 2; // seconds in which it can get out of the jam
    // Those who crowd round the same goal wait without pushing.
    const bool seesItsGoal = member.corners.empty() || member.corners[0].flags == NAV_CORNER_END;
    const bool isWaiting = member.desiredSpeed == 0 || (seesItsGoal && !member.isOpposed);
    // Only progress counts: agents that jostle in a jam move too.
    const float progress = dot2D(member.actualVelocity, direction2D(member.desiredVelocity));
    const float delay = isWaiting ? -1 : std::clamp(1 - progress / (kCrawl * member.desiredSpeed), -1.f, 1.f);
    member.heldUpTime = std::max(member.heldUpTime + delay * dt, 0.f);
    if (delay > 0 && member.heldUpTime >= CrowdMember::kPatience)
        member.heldUpTime = CrowdMember::kPatience + kHeadStart;
}

void settleOnMesh(CrowdMember& member, NavMeshQuery& query, const QueryFilter& filter, float dt) {
    member.actualVelocity = (member.position - member.previousPosition) / dt;
    if (member.isOnConnector()) {
        member.remainingDistance = kUnknownDistance;
        return;
    }
    member.corridor.movePosition(member.position, query, filter);
    member.position = member.corridor.position();
    // Others may push an idle agent. It stays there, so that is its target.
    if (member.state == NAV_AGENT_IDLE) member.corridor.reset(member.corridor.firstPolygon(), member.position);
    member.corridor.findCorners(member.corners, kMostCorners, query);
    member.remainingDistance = member.distanceAlong(member.corners);
    noteArrival(member);
    noteDelay(member, dt);
}

} // namespace Nav
