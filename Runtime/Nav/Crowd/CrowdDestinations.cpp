#include "Runtime/Nav/Crowd/AgentCrowd.h"
#include "Runtime/Nav/Geometry.h"

namespace Nav {

AgentCrowd::DestinationRequest& AgentCrowd::obtainRequest(int index) {
    CrowdMember& agent = m_Agents[index];
    assert(agent.active);
    if (!agent.isOnConnector()) agent.state = NAV_AGENT_MOVING;
    if (std::exchange(agent.destinationPending, true))
        return *std::ranges::find(m_Requests, index, &DestinationRequest::agentIndex);
    DestinationRequest& request = m_Requests.emplace_back();
    request.agentIndex = index;
    return request;
}

void AgentCrowd::dropRequest(int index) {
    if (!std::exchange(m_Agents[index].destinationPending, false)) return;
    const auto request = std::ranges::find(m_Requests, index, &DestinationRequest::agentIndex);
    m_PathQueue.cancel(request->ticket);
    m_Requests.erase(request);
}

void AgentCrowd::requestDestination(int index, const NearestPolygon& target) {
    m_Agents[index].lacksPath = true;
    m_Agents[index].hasArrived = false;
    search(index, target);
}

void AgentCrowd::replan(int index, const NearestPolygon& target) {
    m_Agents[index].lacksPath |= !canWalkOn(index);
    search(index, target);
}

void AgentCrowd::search(int index, const NearestPolygon& target) {
    const CrowdMember& agent = m_Agents[index];
    DestinationRequest& request = obtainRequest(index);
    request.state = DestinationRequest::kPathWanted;
    request.walksOn = !agent.lacksPath || !agent.corners.empty();
    request.target = target;
    request.adjustment = {};
    request.path.clear();
    request.path.push(target.handle);
}

void AgentCrowd::shiftDestination(int index, const NearestPolygon& target) {
    constexpr float kSamePlace = 0.01f; // games may set the same destination in every frame
    CrowdMember& agent = m_Agents[index];
    if (distance2D(target.point, agent.corridor.target()) > kSamePlace) agent.hasArrived = false;
    if (agent.destinationPending) {
        obtainRequest(index).adjustment = target;
        // The path that it follows meanwhile must lead there too, or it would still count as arrived.
        if (agent.lacksPath || agent.corridor.lastPolygon() != target.handle) return;
    }
    agent.corridor.moveTarget(target.point, *m_NavQuery, m_Filters[index]);
    if (agent.isOnConnector()) return;
    agent.state = NAV_AGENT_MOVING;
    agent.corridor.findCorners(agent.corners, kMostCorners, *m_NavQuery);
    agent.remainingDistance = agent.distanceAlong(agent.corners);
}

void AgentCrowd::clearDestination(int index) {
    endCrossing(index);
    dropRequest(index);
    CrowdMember& agent = m_Agents[index];
    agent.corners.clear();
    agent.lacksPath = false;
    agent.corridor.reset(agent.corridor.firstPolygon(), agent.position);
    agent.state = NAV_AGENT_IDLE;
    agent.remainingDistance = CrowdMember::kNotMeasured;
    agent.desiredVelocity = {};
}

void AgentCrowd::applyAdjustment(DestinationRequest& request) {
    const NearestPolygon adjustment = std::exchange(request.adjustment, {});
    if (!adjustment.handle) return;
    FixedList<PolyHandle, 16> visited;
    const Vector3f from = request.target.point;
    m_NavQuery->slideAlongSurface(request.path.back(), from, adjustment.point, m_Filters[request.agentIndex],
                                  request.target.point, visited.items, visited.count);
    request.path.count = mergeMovedEnd(request.path.items, request.path.count, visited);
}

void AgentCrowd::submit(DestinationRequest& request) {
    CrowdMember& agent = m_Agents[request.agentIndex];
    const PolyHandle start = agent.corridor.firstPolygon();
    const PathEnds ends{start, request.target.handle, agent.corridor.position(), request.target.point};
    const QueryFilter& filter = m_Filters[request.agentIndex];
    if (!m_PathQueue.redirect(request.ticket, ends, filter)) request.ticket = m_PathQueue.request(ends, filter);
    if (!request.ticket) return;
    // Without a path the agent waits where the search starts. While it is crossing, that is the connector's exit.
    if (!request.walksOn)
        agent.corridor.setPath(agent.isOnConnector() ? ends.startPos : agent.position, *m_NavQuery, {&start, 1}, false);
    agent.corridor.beginTrail();
    agent.corridor.markStale(false); // a stale one would be replanned before the search ends
    request.state = DestinationRequest::kWaitingForPath;
}

/// The length of the path's straight sections, or kUnknownDistance if the path is broken.
static float straightLength(const Vector3f& start, const Vector3f& end, HandleSpan path, const NavMeshQuery& query) {
    Corner corners[AgentCrowd::kMostPathPolygons + 2];
    int count;
    if (query.buildStraightPath(start, end, path, corners, count) != NAV_RESULT_OK) return kUnknownDistance;
    float length = 0;
    Vector3f from = start;
    for (const Corner& corner : std::span(corners, count))
        length += distance(std::exchange(from, corner.point), corner.point);
    return length;
}

/// Whether the new path should replace the agent's own. It shouldn't if both are equally long. If the agent has already
/// passed the point where the new path branches off, only a shorter one is worth turning back.
static bool isWorthTurning(const Corridor& corridor, const Vector3f& target, HandleSpan path, bool leadsBack,
                           const NavMeshQuery& query) {
    constexpr float kSameLength = 0.01f;
    const float gain = straightLength(corridor.position(), corridor.target(), corridor.path(), query) -
                       straightLength(corridor.position(), target, path, query);
    const bool isSame = std::abs(gain) < kSameLength; // false for NaN, the gain if neither length is known
    return !isSame && !(leadsBack && gain < 0);
}

struct AgentCrowd::FoundPath {
    PolyHandle polygons[kMostPathPolygons];
    int count;
    Result status;
    bool leadsAway; // it leaves the polygon where the search began
    bool leadsBack; // the agent has walked off it during the search

    operator HandleSpan() const { return {polygons, size_t(count)}; }
    PolyHandle back() const { return polygons[count - 1]; }
};

/// Takes a search's result, and joins its ends to where the agent and the target are now. Returns false if there is no
/// path, or none that still starts at the agent.
bool AgentCrowd::takePath(const DestinationRequest& request, FoundPath& found) {
    Corridor& corridor = m_Agents[request.agentIndex].corridor;
    uint32_t stamp;
    found.status = m_PathQueue.status(request.ticket);
    const Result taken = m_PathQueue.takeResult(request.ticket, found.polygons, found.count, stamp);
    if (failed(taken) || failed(found.status)) return false;
    corridor.setChangeStamp(stamp);
    if (request.path.count > 1) found.count = mergeMovedEnd(found.polygons, found.count, request.path);

    const HandleSpan trail = corridor.trail(), path = found;
    if (path.empty() || !corridor.endsTrail() || path.front() != trail.front()) return false;
    found.leadsAway = path.size() > 1;
    found.leadsBack = std::ranges::find(path, trail.back()) == path.end();
    found.count = mergeMovedStart(found.polygons, found.count, trail);
    return true;
}

/// Returns false if the search has brought nothing that the agent can follow.
bool AgentCrowd::adoptPath(const DestinationRequest& request) {
    Corridor& corridor = m_Agents[request.agentIndex].corridor;
    FoundPath path;
    if (!takePath(request, path)) return false;
    // The mesh may have changed again during the search.
    const bool hasPath = !m_Agents[request.agentIndex].lacksPath && !corridor.isPartial();
    if (hasPath && !isWayAheadThere(path)) return false;
    // A path that is cut off on a connector would have no polygon to land on.
    if (path.count > 1 && m_NavQuery->mesh().connectorRecord(path.back())) --path.count;

    Vector3f target = request.target.point;
    if (path.back() != request.target.handle &&
        failed(m_NavQuery->closestPointOnPolygonOrConnector(path.back(), request.target.point, target)))
        return false;
    if (hasPath && !isWorthTurning(corridor, target, path, path.leadsBack, *m_NavQuery)) {
        corridor.moveTarget(target, *m_NavQuery, m_Filters[request.agentIndex]);
        return true;
    }
    const PolyHandle goal = request.path.back();
    const bool fallsShort = path.back() != goal && m_NavQuery->mesh().isHandleValid(goal);
    const bool isPartial = (path.status & NAV_PARTIAL_PATH) || fallsShort;
    corridor.setPath(target, *m_NavQuery, path, isPartial);
    // In a large world a search may run into its limits. As the path is stale, another search follows at its end.
    const bool wasCutOff = (path.status & (NAV_NODES_EXHAUSTED | NAV_BUFFER_FULL)) || path.count == kMostPathPolygons;
    if (isPartial && wasCutOff && path.leadsAway) corridor.markStale(true);
    return true;
}

void AgentCrowd::processRequests() {
    for (DestinationRequest& request : m_Requests) applyAdjustment(request);
    for (const bool lacksPath : {true, false}) // agents without a path go first
        for (DestinationRequest& request : m_Requests)
            if (request.state == DestinationRequest::kPathWanted && m_Agents[request.agentIndex].lacksPath == lacksPath)
                submit(request);
    m_PathQueue.update(m_PathIterationBudget);

    for (DestinationRequest& request : m_Requests) {
        if (request.state != DestinationRequest::kWaitingForPath) continue;
        const Result status = m_PathQueue.status(request.ticket);
        const bool hasEnded = succeeded(status) || failed(status);
        if (!hasEnded) continue;
        CrowdMember& agent = m_Agents[request.agentIndex];
        if (adoptPath(request)) {
            agent.lacksPath = false;
        } else {
            agent.corridor.markStale(true);
            if (agent.lacksPath) agent.corridor.setValid(false);
        }
        request.state = DestinationRequest::kFinished;
        agent.destinationPending = false;
    }
    std::erase_if(m_Requests, [](const auto& request) { return request.state == DestinationRequest::kFinished; });
}

/// Looks for a shortcut for one agent in each update, the one that has waited longest.
void AgentCrowd::optimizeTopology(float dt) {
    constexpr float kShortestInterval = 0.5f; // seconds
    int chosen = -1;
    float longest = kShortestInterval;
    for (int index : m_ActiveAgents) {
        CrowdMember& agent = m_Agents[index];
        if (agent.state != NAV_AGENT_MOVING || agent.corridor.path().size() <= 2) continue;
        agent.topologyTimer += dt;
        if (agent.topologyTimer <= longest) continue;
        longest = agent.topologyTimer;
        chosen = index;
    }
    if (chosen < 0) return;
    m_Agents[chosen].corridor.shortcutTopology(*m_NavQuery, m_Filters[chosen]);
    m_Agents[chosen].topologyTimer = 0;
}

} // namespace Nav
