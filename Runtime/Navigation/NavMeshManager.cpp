#include "Runtime/Navigation/NavMeshManager.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Modules/FilledSlots.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Nav/Crowd/AgentCrowd.h"
#include "Runtime/Navigation/HeightMeshQuery.h"
#include "Runtime/Navigation/NavMeshAgent.h"
#include "Runtime/Navigation/NavMeshObstacle.h"
#include "Runtime/Navigation/OffMeshLink.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Threads/JobScheduler.h"

static NavMeshManager* s_Manager;
static FilledSlots s_Slots;

void CreateNavMeshManager() {
    s_Manager = new NavMeshManager;
    s_Slots.Fill(gPlayerLoopCallbacks.updateNavigation, [] { s_Manager->Update(GetTimeManager().GetDeltaTime()); });
}

void DestroyNavMeshManager() {
    s_Slots.Clear();
    delete std::exchange(s_Manager, nullptr);
}

NavMeshManager* LookupNavMeshManager() { return s_Manager; }

NavMeshManager::NavMeshManager() = default;
NavMeshManager::~NavMeshManager() = default;

Nav::NavMeshQuery* NavMeshManager::CrowdQuery() const { return m_Crowd ? &m_Crowd->query() : nullptr; }

/// An agent's avoidance types 1 to 4, from cheap to thorough. Type 0 doesn't avoid.
static void SetAvoidancePresets(Nav::AgentCrowd& crowd) {
    constexpr Nav::AvoidanceSettings kPresets[] = {{.divisions = 5, .rings = 2, .depth = 1},
                                                   {.divisions = 5, .rings = 2, .depth = 2},
                                                   {.divisions = 7, .rings = 2, .depth = 3},
                                                   {.divisions = 7, .rings = 3, .depth = 3}};
    for (int type = 1; const Nav::AvoidanceSettings& preset : kPresets) crowd.setAvoidanceParams(type++, preset);
}

void NavMeshManager::AttachMesh(Nav::NavMesh* mesh, const HeightMeshQuery* heightQuery, InstanceID settings) {
    constexpr int kFirstAgentSlots = 4;
    constexpr int kPathIterationsPerUpdate = 100;
    constexpr float kLargestAgent = 10; // times the radius that the mesh was baked for
    const Nav::TileHeader* first = mesh && mesh->tileSlotCount() ? mesh->tileAtSlot(0).header : nullptr;
    if (!first) return DetachMesh();

    m_Mesh = mesh;
    m_Settings = settings;
    if (!m_Crowd) m_Crowd = std::make_unique<Nav::AgentCrowd>(kFirstAgentSlots, kPathIterationsPerUpdate);
    m_Crowd->attachNavMesh(*mesh, kLargestAgent * first->agentRadius);
    m_Crowd->setHeightQuery(heightQuery);
    SetAvoidancePresets(*m_Crowd);

    m_Agents.ForEach([](NavMeshAgent& agent) { agent.PlaceOrRevalidate(); });
    m_Obstacles.ForEach([](NavMeshObstacle& obstacle) { obstacle.UpdateCarveState(); });
    m_Links.ForEach([](OffMeshLink& link) { link.MarkForRebuild(); });
}

void NavMeshManager::DetachMesh() {
    m_Agents.ForEach([](NavMeshAgent& agent) { agent.TakeOutOfCrowd(); });
    m_Obstacles.ForEach([](NavMeshObstacle& obstacle) { obstacle.RemoveCrowdObstacle(); });
    m_Links.ForEach([](OffMeshLink& link) { link.ForgetConnector(); });
    m_Crowd.reset();
    m_Mesh = nullptr;
    m_Settings = 0;
}

void NavMeshManager::ForgetMeshIfCurrent(const Nav::NavMesh& mesh) {
    if (&mesh == m_Mesh) DetachMesh();
}

void NavMeshManager::NoteTraversals() {
    m_Traversals.clear();
    m_Agents.ForEach([&](NavMeshAgent& agent) {
        const Nav::PolyHandle connector = agent.CurrentConnectorOf();
        if (!connector) return;
        const int bakedIndex = m_Mesh->bakedConnectorIndex(connector);
        const InstanceID link = bakedIndex < 0 ? InstanceID(m_Mesh->connectorUserId(connector)) : 0;
        m_Traversals.push_back({&agent, int(m_Mesh->slotOf(connector)), bakedIndex, link});
    });
}

// Gives crossing agents their connectors' new handles. An agent whose connector is gone keeps the old handle, and
// finishes its crossing.
void NavMeshManager::RemapTraversals() {
    for (const Traversal& traversal : m_Traversals) {
        const OffMeshLink* link = PPtr<OffMeshLink>(traversal.link);
        const Nav::PolyHandle connector =
            link ? link->GetRunTimeConnector() : m_Mesh->bakedConnectorHandle(traversal.slot, traversal.bakedIndex);
        if (connector && traversal.agent->IsCrossingConnector()) traversal.agent->SetCurrentConnector(connector);
    }
}

bool NavMeshManager::UpdateCarving() {
    if (!m_CarvingTracker.Update() || !m_Mesh) return false;
    m_Mesh->resetRunTimeConnectors();
    m_Links.ForEach([](OffMeshLink& link) { link.MarkForRebuild(); });
    return true;
}

// An obstacle may carve in every frame, and searches that each change restarted would never end. So agents look for
// shorter paths only at intervals. Those whose path a change has broken search at once.
void NavMeshManager::ReviseWays(bool hasCarved, float deltaTime) {
    constexpr float kReplanInterval = 2; // seconds
    m_TimeToReplan -= deltaTime;
    m_IsReplanningDue |= hasCarved;
    const bool isForAll = m_IsReplanningDue && m_TimeToReplan <= 0;
    if (isForAll) {
        m_TimeToReplan = kReplanInterval;
        m_IsReplanningDue = false;
    }
    if (!isForAll && !hasCarved) return;
    m_Agents.ForEach([&](NavMeshAgent& agent) {
        if (!agent.CanWalkOn())
            agent.PlaceOrRevalidate();
        else if (isForAll)
            agent.Replan();
    });
}

void NavMeshManager::Update(float deltaTime) {
    assert(IsMainThread());
    if (!m_Crowd) return;
    NoteTraversals();
    const bool hasCarved = UpdateCarving();
    if (!m_Crowd) return; // a script that received a report has destroyed the mesh
    m_Links.ForEach([](OffMeshLink& link) { link.Upkeep(); });
    RemapTraversals();
    ReviseWays(hasCarved, deltaTime); // after the links, as paths may use them
    if (!m_Crowd) return;

    if (deltaTime == 0) return;
    m_Crowd->update(m_Profiler, deltaTime, GetJobScheduler());
    m_Agents.ForEach([](NavMeshAgent& agent) { agent.AfterCrowdUpdate(); });
    m_Agents.ForEach([&](NavMeshAgent& agent) { agent.WriteBackPose(deltaTime); });
}
