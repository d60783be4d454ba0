#pragma once
#include "Runtime/Nav/Crowd/Context.h"
#include "Runtime/Navigation/Carving/CarvingTracker.h"
#include "Runtime/Objects/ClassRegistry.h"
#include <cassert>
#include <memory>

class HeightMeshQuery;
class NavMeshAgent;
class NavMeshObstacle;
class OffMeshLink;
namespace Nav {
class AgentCrowd;
class NavMesh;
class NavMeshQuery;
} // namespace Nav

/// The player keeps no timings of the crowd.
class CrowdProfiler : public Nav::Context {};

/// Knows the enabled agents, obstacles and links, and owns the crowd on the level's mesh. Components stay enrolled
/// while there is no mesh, and are placed when one comes. Main thread only.
class NavMeshManager : public Nav::Allocated {
public:
    NavMeshManager();
    ~NavMeshManager();

    // `index` is the component's own field: it is kept up to date, and -1 while the component isn't enrolled.
    void EnrolAgent(NavMeshAgent& agent, int& index) { m_Agents.Enrol(agent, index); }
    void DismissAgent(int& index) { m_Agents.Dismiss(index); }
    void EnrolObstacle(NavMeshObstacle& obstacle, int& index) { m_Obstacles.Enrol(obstacle, index); }
    void DismissObstacle(int& index) { m_Obstacles.Dismiss(index); }
    void EnrolOffMeshLink(OffMeshLink& link, int& index) { m_Links.Enrol(link, index); }
    void DismissOffMeshLink(int& index) { m_Links.Dismiss(index); }

    void AttachMesh(Nav::NavMesh* mesh, const HeightMeshQuery* heightQuery, InstanceID settings); // either may be null
    void DetachMesh();
    void ForgetMeshIfCurrent(const Nav::NavMesh& mesh);
    InstanceID GetAttachingSettings() const { return m_Settings; }

    // These are null without a mesh.
    Nav::AgentCrowd* GetCrowd() const { return m_Crowd.get(); }
    Nav::NavMeshQuery* CrowdQuery() const;
    Nav::NavMesh* CrowdMesh() const { return m_Mesh; }

    CarvingTracker& GetCarvingTracker() { return m_CarvingTracker; }

    /// Once a frame, before the scripts' Update. While the game is paused the mesh still changes, but no agent moves.
    void Update(float deltaTime);

private:
    template <class T> class Registry {
    public:
        void Enrol(T& component, int& index) {
            if (index >= 0) return;
            index = int(m_Entries.size());
            m_Entries.push_back({&component, &index});
        }
        void Dismiss(int& index) {
            if (index < 0) return;
            assert(m_Entries[index].index == &index);
            *m_Entries.back().index = index;
            m_Entries[index] = m_Entries.back();
            m_Entries.pop_back();
            index = -1;
        }
        /// A visit may run scripts, which may add and remove components.
        void ForEach(auto visit) {
            for (size_t i = 0; i < m_Entries.size(); ++i) visit(*m_Entries[i].component);
        }

    private:
        struct Entry {
            T* component;
            int* index;
        };
        Vector<Entry, MemLabel::DynamicArray> m_Entries;
    };

    /// The connector that an agent is crossing, named by what stays valid when carving changes its handle.
    struct Traversal {
        NavMeshAgent* agent;
        int slot, bakedIndex;
        InstanceID link; // the OffMeshLink of a run-time connector; 0 for a baked one
    };

    void NoteTraversals();
    void RemapTraversals();
    bool UpdateCarving(); // returns true if the mesh has changed
    void ReviseWays(bool hasCarved, float deltaTime);

    Registry<NavMeshAgent> m_Agents;
    Registry<NavMeshObstacle> m_Obstacles;
    Registry<OffMeshLink> m_Links;
    CarvingTracker m_CarvingTracker;
    float m_TimeToReplan = 0;       // seconds until all agents may replan again
    bool m_IsReplanningDue = false; // the mesh has changed since all agents last replanned
    CrowdProfiler m_Profiler;
    Vector<Traversal, MemLabel::DynamicArray> m_Traversals;

    Nav::NavMesh* m_Mesh = nullptr; // owned by its asset
    InstanceID m_Settings = 0;
    std::unique_ptr<Nav::AgentCrowd> m_Crowd;
};

void CreateNavMeshManager();
void DestroyNavMeshManager();
NavMeshManager* LookupNavMeshManager(); // null before it is created and after it is destroyed
