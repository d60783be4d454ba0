/*
 * Runs one update of the crowd as a fixed sequence of stages. It lists who is active, serves path
 * requests and fills a grid, through which agents then sense their neighbours. Next they enter
 * connectors, steer and plan velocities; movement, collisions, crossings and settling on the mesh
 * come last. Sensing, steering, planning and settling are cut into slices for the job scheduler,
 * and each of them ends before the next stage begins. Steps that share state, such as the set of
 * occupied connectors, run on the calling thread.
 */
#include "Runtime/Nav/Crowd/AgentCrowd.h"
#include "Runtime/Nav/Geometry.h"
#include "Runtime/Threads/JobBatch.h"

namespace Nav {

// Below 100 agents this gives 1, and the calling thread does all the work. With 3 workers, 230
// agents give 230 / 50 = 4 jobs; 1000 would give 20, but are held to 4 * (3 + 1) = 16, or to
// kMostJobs if that is less.
int AgentCrowd::countJobs(int activeAgents, int workers) {
    constexpr int kAgentsPerJob = 50, kJobsPerThread = 4;
    if (workers == 0) return 1;
    return std::clamp(activeAgents / kAgentsPerJob, 1, std::min(kJobsPerThread * (workers + 1), kMostJobs));
}

/// Calls stage(agent indices, query) for slices of the active agents, and waits for them all.
void AgentCrowd::runSlices(JobScheduler* scheduler, auto stage) {
    const int count = countJobs(int(m_ActiveAgents.size()), scheduler ? scheduler->GetWorkerCount() : 0);
    std::span<const int> rest = m_ActiveAgents;
    if (count == 1) return stage(rest, *m_WorkerQueries[0]);

    struct Slice {
        decltype(stage)* run;
        std::span<const int> agents;
        NavMeshQuery* query;
    } slices[kMostJobs];
    const JobFunction runSlice = [](void* data) -> void* {
        const Slice& slice = *static_cast<Slice*>(data);
        (*slice.run)(slice.agents, *slice.query);
        return nullptr;
    };
    // Declared after `slices` and so destroyed before it, as the jobs hold pointers into that
    // array.
    JobBatch jobs(count, scheduler);
    for (int k = 0; k < count; ++k) {
        // Dividing what is left each time keeps the sizes within one of each other: 170 agents in
        // 3 jobs make 56, 57 and 57.
        const size_t agents = rest.size() / (count - k);
        slices[k] = {&stage, rest.first(agents), &*m_WorkerQueries[k]};
        rest = rest.subspan(agents);
        jobs.Run(runSlice, &slices[k]);
    }
}

void AgentCrowd::listActive() {
    m_ActiveAgents.clear();
    m_ActiveObstacles.clear();
    // Rebuilt from the crossings in each update, so a connector stays taken for as long as an
    // agent's crossing names it.
    m_OccupiedConnectors.reset(m_Agents.size());
    for (int index = 0; index < int(m_Agents.size()); ++index) {
        if (!m_Agents[index].active) continue;
        m_ActiveAgents.push_back(index);
        if (m_Crossings[index].connector) m_OccupiedConnectors.add(m_Crossings[index].connector);
    }
    for (int index = 0; index < int(m_Obstacles.size()); ++index)
        if (m_ObstacleInUse[index]) m_ActiveObstacles.push_back(index);
}

// Both passes must number the items alike, and as CrowdView does: members first, then obstacles.
// When the grid is full, the rest are left out, obstacles before members.
void AgentCrowd::fillGrid() {
    const auto forEachItem = [&](auto visit) {
        int item = 0;
        for (int index : m_ActiveAgents)
            if (item < NeighbourGrid::kMostEntries) visit(item++, m_Agents[index]);
        for (int index : m_ActiveObstacles)
            if (item < NeighbourGrid::kMostEntries) visit(item++, m_Obstacles[index]);
    };
    // A cell is as large as the largest swept box: a radius of 0.5 and a speed of 3 along x need 1
    // + 2 * 3 = 7.
    float cellSizeX = 0, cellSizeZ = 0;
    forEachItem([&](int, const auto& mover) {
        cellSizeX = std::max(cellSizeX, 2 * mover.radius + kLookAheadTime * std::abs(mover.velocity.x));
        cellSizeZ = std::max(cellSizeZ, 2 * mover.radius + kLookAheadTime * std::abs(mover.velocity.z));
    });
    m_Grid.clear(cellSizeX, cellSizeZ);
    forEachItem([&](int item, const auto& mover) { m_Grid.add(uint16_t(item), sweptBox(mover)); });
}

/// The length of the way to its last corner, seen from above. The straight distance won't do: the corner may lie on the
/// next floor, right above the agent.
static float walkToLastCorner(const CrowdMember& agent) {
    float length = 0;
    Vector3f from = agent.position;
    for (const Corner& corner : agent.corners) length += distance2D(std::exchange(from, corner.point), corner.point);
    return length;
}

/// Has agents enter the connectors that they have reached. Those that have waited longest go first.
void AgentCrowd::triggerConnectors(float dt) {
    m_AgentsNearConnectors.clear();
    for (int index : m_ActiveAgents) {
        CrowdMember& agent = m_Agents[index];
        if (agent.isOnConnector()) continue;
        // Corners end at the first connector, so only the last one can be it.
        const bool isAhead = !agent.corners.empty() && (agent.corners.back().flags & NAV_CORNER_CONNECTOR);
        if (!isAhead) agent.connectorWait = 0; // being pushed out of reach doesn't cost it its turn
        if (isAhead && walkToLastCorner(agent) < kConnectorReach * agent.radius) {
            agent.state = NAV_AGENT_NEAR_CONNECTOR;
            agent.connectorWait += dt;
            m_AgentsNearConnectors.push_back(index);
        } else if (agent.state == NAV_AGENT_NEAR_CONNECTOR) {
            agent.state = NAV_AGENT_MOVING;
        }
    }
    // The index settles equal waits, which makes the order the same in every run.
    std::ranges::sort(m_AgentsNearConnectors, {},
                      [this](int index) { return std::pair(-m_Agents[index].connectorWait, index); });
    for (int index : m_AgentsNearConnectors) enterConnector(index);
}

void AgentCrowd::enterConnector(int index) {
    CrowdMember& agent = m_Agents[index];
    const PolyHandle connector = agent.corners.back().polygon;
    // The agent stays near the connector and its wait grows on, which moves it forward in the next
    // update's order.
    if (m_OccupiedConnectors.contains(connector)) return;
    Vector3f entry, exit;
    if (!agent.corridor.enterConnector(connector, entry, exit)) return agent.corridor.setValid(false);
    m_OccupiedConnectors.add(connector);
    m_Crossings[index] = {agent.position, entry, exit, connector};
    agent.state = NAV_AGENT_ON_CONNECTOR;
    agent.connectorWait = 0;
    // These led to the entry, but the corridor now starts at the exit.
    agent.corners.clear();
    agent.neighbours.clear(); // so that no collision displaces it
}

// Each pass measures all agents before it moves any, so the result doesn't depend on their order.
// The next pass sees the new positions, and can resolve overlaps that this one caused.
void AgentCrowd::resolveCollisions(const CrowdView& view, float dt) {
    constexpr int kPasses = 4;
    for (int pass = 0; pass < kPasses; ++pass) {
        for (int index : m_ActiveAgents) measureDisplacement(m_Agents[index], view, dt);
        for (int index : m_ActiveAgents) m_Agents[index].position += m_Agents[index].displacement;
    }
}

// A stopped agent keeps its progress, and its connector remains occupied.
void AgentCrowd::advanceCrossings(float dt) {
    for (int index : m_ActiveAgents) {
        CrowdMember& agent = m_Agents[index];
        const bool isCarried =
            agent.isOnConnector() && !agent.stopped && (agent.updateFlags & NAV_AGENT_CROSS_CONNECTORS);
        if (isCarried && !advanceCrossing(agent, m_Crossings[index], dt)) endCrossing(index);
    }
}

/// Looks around: neighbours, walls, the next corners, and whether the path still holds.
void AgentCrowd::sense(int index, const CrowdView& view, NavMeshQuery& query) {
    CrowdMember& agent = m_Agents[index];
    agent.previousPosition = agent.position;
    collectNeighbours(agent, view);
    updateWalls(agent, query, m_Filters[index]);
    updateCorners(agent, query, m_Filters[index]);
    checkPath(agent, query, m_Filters[index]);
}

void AgentCrowd::update(Context& context, float dt, JobScheduler* scheduler) {
    listActive();
    if (m_ActiveAgents.empty()) return;
    context.time(Timer::Requests, [&] {
        processRequests();
        optimizeTopology(dt);
    });
    context.time(Timer::NeighbourGrid, [&] { fillGrid(); });
    // The view points into these arrays, so none may grow or shrink until the update ends.
    const CrowdView view{m_Agents.data(), m_Obstacles.data(), m_ActiveAgents, m_ActiveObstacles, m_Grid};

    runSlices(scheduler, [&](std::span<const int> slice, NavMeshQuery& query) {
        for (int index : slice) sense(index, view, query);
    });
    // Needs the corners from sensing, and runs unsliced because agents compete for the same
    // connectors.
    triggerConnectors(dt);

    runSlices(scheduler, [&](std::span<const int> slice, NavMeshQuery&) {
        for (int index : slice) steer(m_Agents[index], view, dt);
    });
    runSlices(scheduler, [&](std::span<const int> slice, NavMeshQuery&) {
        VelocityPlanner planner;
        for (int index : slice)
            planVelocity(m_Agents[index], view, planner, m_AvoidanceParams[m_Agents[index].avoidanceType]);
    });

    for (int index : m_ActiveAgents) integrate(m_Agents[index], dt);
    resolveCollisions(view, dt);
    advanceCrossings(dt);
    // Collisions shift positions without consulting the mesh, so this has to follow them.
    runSlices(scheduler, [&](std::span<const int> slice, NavMeshQuery& query) {
        for (int index : slice) settleOnMesh(m_Agents[index], query, m_Filters[index], dt);
    });
}

} // namespace Nav
