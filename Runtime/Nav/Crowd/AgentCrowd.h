#pragma once
#include "Runtime/Nav/Crowd/Context.h"
#include "Runtime/Nav/Crowd/CrowdStages.h"
#include "Runtime/Nav/Crowd/PathRequestQueue.h"

class JobScheduler;

namespace Nav {

/// Moves agents over one mesh: along their paths, around each other and around obstacles.
///
///     AgentCrowd crowd(4, 100);
///     crowd.attachNavMesh(mesh, 5);
///     const int sheep = crowd.admitAgent(position, {});
///     crowd.requestDestination(sheep, crowd.findNearest(sheep, meadow));
///     crowd.update(context, dt, GetJobScheduler()); // every frame
///
/// Agents and obstacles keep their slot until they are released; -1 stands for none. Only one thread may call a crowd.
/// An update allocates nothing, and gives the same result with any number of workers.
class AgentCrowd : public Allocated {
public:
    static constexpr int kMostPathPolygons = 256, kMostJobs = 16;

    /// The number of slots doubles when they run out. All agents share the budget of path search iterations per update.
    AgentCrowd(int slots, int pathIterationBudget);

    /// Call it before any agent is admitted, and again to change the mesh; each agent then needs resnapAgent. The crowd
    /// refers to the mesh, but doesn't own it.
    void attachNavMesh(const NavMesh& mesh, float maxAgentRadius);
    void setHeightQuery(const HeightQuery* heightQuery);
    NavMeshQuery& query() {
        assert(m_NavQuery && "call attachNavMesh first");
        return *m_NavQuery;
    }

    const AvoidanceSettings& avoidanceParams(int type) const { return m_AvoidanceParams[type]; }
    void setAvoidanceParams(int type, const AvoidanceSettings& settings) { m_AvoidanceParams[type] = settings; }

    // Agents
    int admitAgent(const Vector3f& position, const AgentParameters& parameters); // -1 without ground nearby
    void releaseAgent(int index);
    const CrowdMember& agent(int index) const { return m_Agents[index]; }
    const QueryFilter& filter(int index) const { return m_Filters[index]; }
    void applyAgentParameters(int index, const AgentParameters& parameters);
    void setAreaCosts(int index, std::span<const float> costs);
    void warpAgent(int index, const Vector3f& position);
    // After a change of the mesh. Returns false if there is no ground near the position, nor where the agent was.
    bool resnapAgent(int index, const Vector3f& position);
    bool canWalkOn(int index) const;   // its ground and the way ahead still exist after a change of the mesh
    bool isSearchDue(int index) const; // a path search is wanted, but hasn't begun
    bool isSearching(int index) const; // a path search is running, and its result will fit the agent's position
    void setStopFlag(int index) { m_Agents[index].stopped = true; }
    void clearStopFlag(int index) { m_Agents[index].stopped = false; }

    // Destinations
    NearestPolygon findNearest(int index, const Vector3f& point) const; // on ground that this agent may enter
    // During a search the agent follows its old path, if it has one.
    void requestDestination(int index, const NearestPolygon& target);
    void replan(int index, const NearestPolygon& target);           // keeps the old path unless the new one is shorter
    void shiftDestination(int index, const NearestPolygon& target); // moves the end of its path, without a search
    void clearDestination(int index);
    float remainingDistance(int index) const;

    // Connectors, which take one agent at a time
    const ConnectorCrossing& crossing(int index) const { return m_Crossings[index]; }
    void setCrossingConnector(int index, PolyHandle connector) { m_Crossings[index].connector = connector; }
    void endCrossing(int index);

    // Obstacles
    int takeObstacleSlot();
    void freeObstacleSlot(int index) {
        assert(m_ObstacleInUse[index]);
        m_ObstacleInUse[index] = false;
    }
    const CrowdObstacle& obstacle(int index) const { return m_Obstacles[index]; }
    void setObstaclePosition(int index, const Vector3f& position) { m_Obstacles[index].position = position; }
    void setObstacleVelocity(int index, const Vector3f& velocity) { m_Obstacles[index].velocity = velocity; }
    void setObstacleSize(int index, float radius, float height);

    void update(Context& context, float dt, JobScheduler* scheduler); // the scheduler may be null
    static int countJobs(int activeAgents, int workers);

private:
    /// An agent has one exactly while its destinationPending is set.
    struct DestinationRequest {
        enum State : uint8_t { kFinished, kPathWanted, kWaitingForPath };
        State state = kPathWanted;
        bool walksOn = false; // the agent follows its old path during the search
        int agentIndex = 0;
        NearestPolygon target;
        PathRequestQueue::Ticket ticket = 0;
        NearestPolygon adjustment;      // the target's new place, if it has moved since the last update
        FixedList<PolyHandle, 32> path; // the polygons that the target has crossed since the search began
    };

    struct FoundPath; // a search's result

    void growAgents(int slots);
    void growObstacles(int slots);
    void resizeGrid();
    void filterChanged(int index);
    void moveCorridorTo(int index, const Vector3f& position);
    void leadToNextCorner(int index);
    bool isWayAheadThere(HandleSpan path) const; // the next polygons still exist

    DestinationRequest& obtainRequest(int index);
    void dropRequest(int index);
    void processRequests();
    void applyAdjustment(DestinationRequest& request);
    void search(int index, const NearestPolygon& target);
    void submit(DestinationRequest& request);
    bool takePath(const DestinationRequest& request, FoundPath& found);
    bool adoptPath(const DestinationRequest& request);
    void optimizeTopology(float dt);

    void listActive();
    void fillGrid();
    void triggerConnectors(float dt);
    void enterConnector(int index);
    void sense(int index, const CrowdView& view, NavMeshQuery& query);
    void resolveCollisions(const CrowdView& view, float dt);
    void advanceCrossings(float dt);
    void runSlices(JobScheduler* scheduler, auto stage);

    int m_PathIterationBudget;
    AvoidanceSettings m_AvoidanceParams[kAvoidanceTypeCount];
    Vector3f m_QueryExtents; // half the size of the box in which a point's polygon is searched

    // By agent slot
    Array<CrowdMember> m_Agents;
    Array<ConnectorCrossing> m_Crossings;
    Array<QueryFilter> m_Filters;
    Array<int> m_FreeAgents; // a stack

    Array<CrowdObstacle> m_Obstacles;
    Array<uint8_t> m_ObstacleInUse;

    Array<DestinationRequest> m_Requests; // oldest first
    PathRequestQueue m_PathQueue;
    std::optional<NavMeshQuery> m_NavQuery, m_WorkerQueries[kMostJobs];

    // Rebuilt in every update
    Array<int> m_ActiveAgents, m_ActiveObstacles, m_AgentsNearConnectors;
    HandleSet m_OccupiedConnectors;
    NeighbourGrid m_Grid;
};

} // namespace Nav
