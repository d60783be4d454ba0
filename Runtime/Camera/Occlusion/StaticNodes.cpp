#include "Platform/Occlusion/Query.h"
#include "Runtime/Camera/Occlusion/OcclusionPortal.h"
#include "Runtime/Camera/Occlusion/SceneSettings.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Camera/Scene/RendererScene.h"
#include <utility>

// How the RendererScene ties its first nodes, and the level's portals, to the occlusion data.

void RendererScene::InvalidateOcclusion() {
    CleanupOcclusion();
    m_NeedsOcclusionInit = true;
}

void RendererScene::InitializeOcclusionIfNeeded() {
    if (!m_NeedsOcclusionInit || m_PreventChanges) return;
    m_NeedsOcclusionInit = false;
    InitializeOcclusion();
}

void RendererScene::InitializeOcclusion() {
    CleanupOcclusion();
    UpdateDirtyBounds(); // which also takes the removed nodes out
    const SceneSettings* settings = GetSceneSettings();
    m_OcclusionData = settings ? settings->GetOcclusionData() : nullptr;
    if (!m_OcclusionData) return;
    SortStaticNodes(*settings);
    m_OcclusionQuery = std::make_unique<Occlusion::Query>(*m_OcclusionData);
    if (settings->HasPortals()) ConnectPortals(*settings);
}

void RendererScene::SortStaticNodes(const SceneSettings& settings) {
    m_StaticCount = m_OcclusionData->GetObjectCount();
    for (int object = 0; object < m_StaticCount; ++object) {
        const Renderer* renderer = settings.FindRenderer(m_OcclusionData->GetObjectUserIndex(object));
        // The nodes before this one are placed, so a renderer among them is named for the second time.
        const bool hasFreeNode = renderer && renderer->GetSceneHandle() >= object;
        SwapNodes(object, hasFreeNode ? renderer->GetSceneHandle() : AddNode(nullptr, 0, AABB::zero));
        GetNode(object).occlusionIndex = object;
    }
}

void RendererScene::ConnectPortals(const SceneSettings& settings) {
    for (int gate = 0; gate < m_OcclusionData->GetGateCount(); ++gate) {
        m_OcclusionQuery->SetGateOpen(gate, false); // a gate without a portal stays closed
        if (const OcclusionPortal* portal = settings.FindPortal(m_OcclusionData->GetGateUserIndex(gate)))
            m_GatePortals.push_back({gate, portal->GetInstanceID()});
    }
}

const Occlusion::Query* RendererScene::PrepareOcclusionQuery() {
    for (const auto [gate, id] : m_GatePortals) {
        const OcclusionPortal* portal = DynamicCast<OcclusionPortal>(InstanceIDMap::Find(id));
        m_OcclusionQuery->SetGateOpen(gate, !portal || portal->IsOpen());
    }
    return m_OcclusionQuery.get();
}

void RendererScene::CleanupOcclusion() {
    m_OcclusionData = nullptr;
    m_OcclusionQuery.reset();
    m_GatePortals.clear();
    const int formerCount = std::exchange(m_StaticCount, 0);
    for (int handle = formerCount - 1; handle >= 0; --handle) {
        GetNode(handle).occlusionIndex = -1;
        if (!GetNode(handle).renderer) RemoveRenderer(handle);
    }
}
