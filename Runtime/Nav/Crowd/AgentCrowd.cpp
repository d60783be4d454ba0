#include "Runtime/Nav/Crowd/AgentCrowd.h"
#include "Runtime/Nav/Geometry.h"

namespace Nav {

AgentCrowd::AgentCrowd(int slots, int pathIterationBudget) : m_PathIterationBudget(pathIterationBudget) {
    growAgents(slots);
    growObstacles(slots);
}

void AgentCrowd::attachNavMesh(const NavMesh& mesh, float maxAgentRadius) {
    constexpr int kPathSearchNodes = 4096, kShortcutSearchNodes = 512;
    m_PathQueue.init(kMostPathPolygons, kPathSearchNodes, mesh);
    m_NavQuery.emplace(mesh, kShortcutSearchNodes);
    for (auto& query : m_WorkerQueries) query.emplace(mesh, 0);
    for (CrowdMember& agent : m_Agents) agent.corridor.setMesh(mesh);
    m_QueryExtents = Vector3f{2, 1.5f, 2} * maxAgentRadius;
}

void AgentCrowd::setHeightQuery(const HeightQuery* heightQuery) {
    query().setHeightQuery(heightQuery);
    for (auto& query : m_WorkerQueries) query->setHeightQuery(heightQuery);
    m_PathQueue.setHeightQuery(heightQuery);
}

// ---- slots

void AgentCrowd::growAgents(int slots) {
    const int before = int(m_Agents.size());
    m_Agents.resize(slots);
    m_Crossings.resize(slots);
    m_Filters.resize(slots, QueryFilter());
    m_Requests.reserve(slots);
    m_ActiveAgents.reserve(slots);
    m_AgentsNearConnectors.reserve(slots);
    m_FreeAgents.reserve(slots);
    for (int slot = slots; slot-- > before;) m_FreeAgents.push_back(slot);
    resizeGrid();
}

void AgentCrowd::growObstacles(int slots) {
    m_Obstacles.resize(slots);
    m_ObstacleInUse.resize(slots);
    m_ActiveObstacles.reserve(slots);
    resizeGrid();
}

void AgentCrowd::resizeGrid() {
    constexpr int kCellsPerItem = 4; // an item is never larger than a cell, so it touches four at most
    m_Grid.init(int(m_Agents.size() + m_Obstacles.size()) * kCellsPerItem);
}

int AgentCrowd::takeObstacleSlot() {
    const int index = int(std::ranges::find(m_ObstacleInUse, 0) - m_ObstacleInUse.begin());
    if (index == int(m_Obstacles.size())) growObstacles(std::max(2 * index, 1));
    m_ObstacleInUse[index] = true;
    m_Obstacles[index] = {};
    return index;
}

void AgentCrowd::setObstacleSize(int index, float radius, float height) {
    m_Obstacles[index].radius = radius;
    m_Obstacles[index].height = height;
}

// ---- agents

int AgentCrowd::admitAgent(const Vector3f& position, const AgentParameters& parameters) {
    if (!m_NavQuery) return -1;
    const QueryFilter filter(parameters.passMask);
    const NearestPolygon ground = m_NavQuery->findNearestPoly(position, m_QueryExtents, filter);
    if (!ground.handle) return -1;

    if (m_FreeAgents.empty()) growAgents(std::max(2 * int(m_Agents.size()), 1));
    const int index = m_FreeAgents.back();
    m_FreeAgents.pop_back();
    m_Filters[index] = filter;
    CrowdMember& agent = m_Agents[index];
    agent.corridor.init(m_NavQuery->mesh(), kMostPathPolygons);
    agent.corridor.reset(ground.handle, ground.point);
    agent.position = ground.point;
    agent.active = true;
    applyAgentParameters(index, parameters);
    return index;
}

void AgentCrowd::releaseAgent(int index) {
    if (!m_Agents[index].active) return;
    endCrossing(index);
    dropRequest(index);
    m_Agents[index] = {};
    m_FreeAgents.push_back(index);
}

void AgentCrowd::applyAgentParameters(int index, const AgentParameters& parameters) {
    AgentParameters& own = m_Agents[index];
    own = parameters;
    own.avoidanceType = std::min<uint8_t>(own.avoidanceType, kAvoidanceTypeCount - 1);
    if (std::exchange(m_Filters[index].passMask, parameters.passMask) != parameters.passMask) filterChanged(index);
}

void AgentCrowd::setAreaCosts(int index, std::span<const float> costs) {
    std::copy_n(costs.begin(), std::min<size_t>(costs.size(), kAreaCount), m_Filters[index].costPerArea);
}

void AgentCrowd::filterChanged(int index) {
    CrowdMember& agent = m_Agents[index];
    Corridor& corridor = agent.corridor;
    const bool hasPath = !agent.corners.empty() || corridor.path().size() > 1 || corridor.isPartial();
    if (hasPath) corridor.markStale(true); // there may be a shorter one now, or this one may be barred
    if (agent.destinationPending) m_PathQueue.markStale(obtainRequest(index).ticket);
}

NearestPolygon AgentCrowd::findNearest(int index, const Vector3f& point) const {
    return m_NavQuery->findNearestPoly(point, m_QueryExtents, m_Filters[index]);
}

void AgentCrowd::warpAgent(int index, const Vector3f& position) {
    CrowdMember& agent = m_Agents[index];
    if (!std::isfinite(SqrMagnitude(position))) return;
    if (agent.isOnConnector()) {
        const bool isCarriedByScript = !(agent.updateFlags & NAV_AGENT_CROSS_CONNECTORS);
        const bool isPush = distance(agent.position, position) <= agent.radius;
        agent.position = position;
        if (isCarriedByScript || isPush) return;
        endCrossing(index);
    }

    moveCorridorTo(index, position);
    agent.position = agent.corridor.position();
    agent.remainingDistance = CrowdMember::kNotMeasured;
    agent.hasArrived = false;
    if (agent.state != NAV_AGENT_IDLE) return;
    agent.corridor.reset(agent.corridor.firstPolygon(), agent.position);
    agent.corners.clear();
}

/// Moves the agent's end of its corridor. Where the surface doesn't lead, as to another floor or far away, the corridor
/// starts anew, and the path is lost.
void AgentCrowd::moveCorridorTo(int index, const Vector3f& position) {
    CrowdMember& agent = m_Agents[index];
    Corridor& corridor = agent.corridor;
    corridor.movePosition(position, *m_NavQuery, m_Filters[index]);
    const float missedBy = distance(corridor.position(), position);
    if (missedBy <= agent.radius) return;
    const NearestPolygon ground = findNearest(index, position);
    const bool isNearer = ground.handle && distance(ground.point, position) < missedBy - agent.radius;
    if (!isNearer) return;

    const bool hasGoal = agent.state != NAV_AGENT_IDLE;
    corridor.reset(ground.handle, ground.point);
    corridor.setValid(!hasGoal); // an agent with an invalid corridor gets a new path
    corridor.markStale(true);    // otherwise a request for its old destination would start no search
    agent.lacksPath = hasGoal;
    agent.corners.clear();
}

bool AgentCrowd::resnapAgent(int index, const Vector3f& position) {
    CrowdMember& agent = m_Agents[index];
    Corridor& corridor = agent.corridor;
    NearestPolygon ground = findNearest(index, agent.isOnConnector() ? corridor.position() : position);
    if (!ground.handle) ground = findNearest(index, corridor.position()); // a script has moved it off the mesh
    if (!ground.handle) {
        clearDestination(index);
        corridor.setValid(false);
        return false;
    }

    if (agent.isOnConnector()) // its corridor already starts at the exit
        m_Crossings[index].exit = ground.point;
    else
        agent.position = ground.point;
    corridor.reset(ground.handle, ground.point);
    corridor.markStale(true);
    corridor.setPartial(true);
    agent.lacksPath = agent.state != NAV_AGENT_IDLE;
    if (!agent.corners.empty()) leadToNextCorner(index);
    return true;
}

/// Gives an agent without a path the straight way to its next corner, as far as that is free, to walk on meanwhile.
void AgentCrowd::leadToNextCorner(int index) {
    CrowdMember& agent = m_Agents[index];
    Corridor& corridor = agent.corridor;
    Corner& corner = agent.corners[0];
    const Vector3f start = corridor.position();
    Vector3f stop = start;
    PolyHandle crossed[kMostPathPolygons];
    RayHit hit;
    m_NavQuery->castRay(corridor.firstPolygon(), start, corner.point, m_Filters[index], crossed, hit);
    if (hit.pathCount) {
        stop = pointAlong(start, corner.point, std::min(hit.t, 1.f));
        corridor.setPath(stop, *m_NavQuery, HandleSpan(crossed, hit.pathCount), true);
    }
    corner = {stop, corridor.lastPolygon(), NAV_CORNER_END};
    agent.corners.count = 1;
}

bool AgentCrowd::isWayAheadThere(HandleSpan path) const {
    constexpr size_t kPolygonsAhead = 10;
    const auto isThere = [&](PolyHandle handle) { return bool(m_NavQuery->mesh().resolveHandle(handle)); };
    return std::ranges::all_of(path.first(std::min(path.size(), kPolygonsAhead)), isThere);
}

bool AgentCrowd::canWalkOn(int index) const {
    const CrowdMember& agent = m_Agents[index];
    const bool leadsOn = !agent.lacksPath || agent.destinationPending;
    return agent.corridor.isValid() && leadsOn && isWayAheadThere(agent.corridor.path());
}

bool AgentCrowd::isSearchDue(int index) const {
    if (!m_Agents[index].destinationPending) return false;
    const auto request = std::ranges::find(m_Requests, index, &DestinationRequest::agentIndex);
    return request->state == DestinationRequest::kPathWanted;
}

bool AgentCrowd::isSearching(int index) const {
    const CrowdMember& agent = m_Agents[index];
    return agent.destinationPending && !isSearchDue(index) && agent.corridor.endsTrail();
}

float AgentCrowd::remainingDistance(int index) const {
    const CrowdMember& agent = m_Agents[index];
    if (agent.lacksPath) return kUnknownDistance;
    if (agent.remainingDistance >= 0) return agent.remainingDistance;
    if (agent.isOnConnector()) return kUnknownDistance;
    Corners corners;
    agent.corridor.findCorners(corners, kMostCorners, *m_NavQuery);
    return agent.distanceAlong(corners);
}

void AgentCrowd::endCrossing(int index) {
    ConnectorCrossing& crossing = m_Crossings[index];
    if (!crossing.connector) return;
    m_OccupiedConnectors.remove(std::exchange(crossing.connector, 0));
    m_Agents[index].state = NAV_AGENT_MOVING;
    m_Agents[index].position = crossing.exit;
}

} // namespace Nav
