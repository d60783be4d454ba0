#pragma once
#include "Runtime/Camera/Scene/IntermediateRenderers.h"
#include "Runtime/Camera/Scene/SceneCullingParameters.h"
#include "Runtime/Core/MemberList.h"
#include "Runtime/Objects/ClassRegistry.h"
#include <memory>

class Renderer;
class SceneSettings;
namespace Occlusion {
class Data;
}

/// The flat table that culling walks in place of the hierarchy: a node and a world box for each renderer that should
/// draw. A handle is a node's index, and changes when nodes move. With occlusion data, node k is the data's object k
/// (the static range) and all others follow. Main thread only.
class RendererScene : public Labeled<MemLabel::Renderer> {
public:
    RendererScene();
    ~RendererScene();

    int AddRenderer(Renderer& renderer);      // returns its handle, or -1 under a ChangeLock
    BaseRenderer* RemoveRenderer(int handle); // the node is only marked; it goes before the next cull
    SceneNode& GetNode(int handle) { return m_Nodes[size_t(handle)]; }
    int GetNodeCount() const { return int(m_Nodes.size()); }

    MemberList<Renderer>& GetPendingRenderers() { return m_PendingRenderers; } // see UpdatePendingRenderers

    void SetBounds(int handle, const AABB& bounds);
    void QueueBoundsUpdate(int handle);
    void UpdateDirtyBounds();

    /// Holds the nodes in place while indices of them are in use and scripts run. Locks nest; removals are applied when
    /// the last one ends.
    class ChangeLock {
    public:
        explicit ChangeLock(RendererScene& scene) : m_Scene(scene) { scene.SetPreventChanges(true); }
        ~ChangeLock() { m_Scene.SetPreventChanges(false); }
        ChangeLock(const ChangeLock&) = delete;

    private:
        RendererScene& m_Scene;
    };
    bool IsLocked() const { return m_PreventChanges > 0; }

    /// Called after each cull of a camera or of shadow casters. Tells the renderers that were not visible before, and
    /// returns whether there were any: then scripts may have run.
    bool NotifyVisible(const IndexLists& visible);
    /// Called once a frame, before rendering. Tells the renderers that no cull has found since the last call.
    void NotifyInvisible();

    SceneNodeList GetStaticNodes() const;
    SceneNodeList GetDynamicNodes() const;
    IntermediateRenderers& GetIntermediateRenderers() { return m_IntermediateRenderers; } // seen by every camera
    void ClearIntermediateRenderers() { m_IntermediateRenderers.Clear(); }

    void InvalidateOcclusion(); // call it when the level's occlusion data comes or goes
    void InitializeOcclusionIfNeeded();
    const Occlusion::Data* GetOcclusionData() const { return m_OcclusionData; }
    /// The query for the next cull, with its gates as open as their portals are. Null without occlusion data.
    const Occlusion::Query* PrepareOcclusionQuery();

private:
    enum Visibility : uint8_t { kVisibleNow = 1, kVisibleLastFrame = 2, kWasNotified = 4 };

    int AddNode(BaseRenderer* renderer, int layer, const AABB& bounds);
    void AnnounceHandle(int handle);
    void SwapNodes(int a, int b);
    void SetPreventChanges(bool prevent);
    void ApplyPendingRemovals();
    void InitializeOcclusion();
    void SortStaticNodes(const SceneSettings& settings);
    void ConnectPortals(const SceneSettings& settings);
    void CleanupOcclusion();

    Vector<SceneNode, MemLabel::DynamicArray> m_Nodes;
    Vector<AABB, MemLabel::DynamicArray> m_Bounds;
    Vector<uint8_t, MemLabel::DynamicArray> m_Visibility;
    Vector<int, MemLabel::DynamicArray> m_DirtyBounds, m_PendingRemovals; // handles
    IntermediateRenderers m_IntermediateRenderers;
    MemberList<Renderer> m_PendingRenderers;
    int m_PreventChanges = 0;

    const Occlusion::Data* m_OcclusionData = nullptr; // owned by the level's SceneSettings
    std::unique_ptr<Occlusion::Query> m_OcclusionQuery;
    struct GatePortal {
        int gate;
        InstanceID portal;
    };
    Vector<GatePortal, MemLabel::PVS> m_GatePortals;
    int m_StaticCount = 0;
    bool m_NeedsOcclusionInit = false;
};

RendererScene& GetRendererScene();
void CreateRendererScene();
void DestroyRendererScene();
