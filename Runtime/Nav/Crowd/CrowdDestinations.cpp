#include "Runtime/Nav/Crowd/AgentCrowd.h"

namespace Nav {

AgentCrowd::DestinationRequest& AgentCrowd::obtainRequest(int index) {
    CrowdMember& agent = m_Agents[index];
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
    DestinationRequest& request = obtainRequest(index);
    request.state = DestinationRequest::kPathWanted;
    request.target = target;
    m_PathQueue.cancel(std::exchange(request.ticket, 0));
    request.adjustment = {};
    request.path.clear();
    request.path.push(target.handle);
}

void AgentCrowd::shiftDestination(int index, const NearestPolygon& target) { obtainRequest(index).adjustment = target; }

void AgentCrowd::clearDestination(int index) {
    endCrossing(index);
    dropRequest(index);
    CrowdMember& agent = m_Agents[index];
    agent.corners.clear();
    agent.corridor.reset(agent.corridor.firstPolygon(), agent.position);
    agent.state = NAV_AGENT_IDLE;
    agent.remainingDistance = CrowdMember::kNotMeasured;
    agent.desiredVelocity = {};
}

void AgentCrowd::applyAdjustment(DestinationRequest& request) {
    const NearestPolygon adjustment = std::exchange(request.adjustment, {});
    const QueryFilter& filter = m_Filters[request.agentIndex];
    if (request.state == DestinationRequest::kAdjustmentOnly) {
        if (adjustment.handle) m_Agents[request.agentIndex].corridor.moveTarget(adjustment.point, *m_NavQuery, filter);
        request.state = DestinationRequest::kFinished;
    } else if (adjustment.handle) {
        FixedList<PolyHandle, 16> visited;
        const Vector3f from = request.target.point;
        m_NavQuery->slideAlongSurface(request.path.back(), from, adjustment.point, filter, request.target.point,
                                      visited.items, visited.count);
        request.path.count = mergeMovedEnd(request.path.items, request.path.count, visited);
    }
}

void AgentCrowd::submit(DestinationRequest& request) {
    CrowdMember& agent = m_Agents[request.agentIndex];
    const PolyHandle start = agent.corridor.firstPolygon();
    const PathEnds ends{start, request.target.handle, agent.corridor.position(), request.target.point};
    request.ticket = m_PathQueue.request(ends, m_Filters[request.agentIndex]);
    if (!request.ticket) return;
    // It waits where the search starts; for one that is crossing, that is the connector's exit.
    agent.corridor.setPath(agent.isOnConnector() ? ends.startPos : agent.position, *m_NavQuery, {&start, 1}, false);
    agent.corridor.markStale(false); // else whoever asks for the same again would start the search anew
    request.state = DestinationRequest::kWaitingForPath;
}

bool AgentCrowd::adoptPath(const DestinationRequest& request) {
    Corridor& corridor = m_Agents[request.agentIndex].corridor;
    PolyHandle path[kMostPathPolygons];
    int count;
    uint32_t stamp;
    const Result status = m_PathQueue.status(request.ticket);
    if (failed(m_PathQueue.takeResult(request.ticket, path, count, stamp)) || failed(status)) return false;
    corridor.setChangeStamp(stamp);
    if (request.path.count > 1) count = mergeMovedEnd(path, count, request.path);
    if (count == 0 || path[0] != corridor.lastPolygon()) return false;

    // The agent may have drifted while it waited: its corridor leads back to where the search began.
    const int lead = int(corridor.path().size()) - 1;
    count = std::min(count + lead, kMostPathPolygons);
    std::shift_right(path, path + count, lead);
    std::copy_n(corridor.path().begin(), lead, path);
    // Cut off on a connector, the path would leave no polygon to land on.
    if (count > 1 && m_NavQuery->mesh().connectorRecord(path[count - 1])) --count;

    const PolyHandle last = path[count - 1];
    Vector3f target = request.target.point;
    if (last != request.target.handle &&
        failed(m_NavQuery->closestPointOnPolygonOrConnector(last, request.target.point, target)))
        return false;
    const bool isPartial = (status & NAV_PARTIAL_PATH) || last != request.path.back();
    corridor.setPath(target, *m_NavQuery, HandleSpan(path, count), isPartial);
    return true;
}

void AgentCrowd::processRequests() {
    for (DestinationRequest& request : m_Requests) {
        applyAdjustment(request);
        if (request.state == DestinationRequest::kPathWanted) submit(request);
    }
    m_PathQueue.update(m_PathIterationBudget);

    for (DestinationRequest& request : m_Requests) {
        CrowdMember& agent = m_Agents[request.agentIndex];
        if (request.state == DestinationRequest::kWaitingForPath) {
            const Result status = m_PathQueue.status(request.ticket);
            if (!succeeded(status) && !failed(status)) continue;
            if (!adoptPath(request)) {
                agent.corridor.setValid(false);
                agent.corridor.markStale(true);
            }
            request.state = DestinationRequest::kFinished;
        }
        if (request.state == DestinationRequest::kFinished) agent.destinationPending = false;
    }
    std::erase_if(m_Requests, [](const auto& request) { return request.state == DestinationRequest::kFinished; });
}

/// One agent an update, the one that has waited longest.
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
