#include "Runtime/Camera/Scene/RendererScene.h"
#include "Platform/Occlusion/Query.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Core/Report.h"
#include <cassert>
#include <cstring>
#include <utility>

static RendererScene* s_Scene;

RendererScene& GetRendererScene() { return *s_Scene; }
void CreateRendererScene() { s_Scene = new RendererScene; }
void DestroyRendererScene() { delete std::exchange(s_Scene, nullptr); }

RendererScene::RendererScene() = default;
RendererScene::~RendererScene() = default;

SceneNodeList RendererScene::GetStaticNodes() const {
    const size_t count = size_t(m_StaticCount);
    return {std::span(m_Nodes).first(count), std::span(m_Bounds).first(count)};
}

SceneNodeList RendererScene::GetDynamicNodes() const {
    const size_t start = size_t(m_StaticCount);
    return {std::span(m_Nodes).subspan(start), std::span(m_Bounds).subspan(start)};
}

int RendererScene::AddRenderer(Renderer& renderer) {
    if (m_PreventChanges) return Renderer::kNoSceneHandle;
    return AddNode(&renderer, renderer.GetLayer(), renderer.GetWorldAABB());
}

int RendererScene::AddNode(BaseRenderer* renderer, int layer, const AABB& bounds) {
    m_Nodes.push_back({.renderer = renderer, .layer = layer});
    m_Bounds.push_back(bounds);
    m_Visibility.push_back(0);
    return GetNodeCount() - 1;
}

BaseRenderer* RendererScene::RemoveRenderer(int handle) {
    if (handle < 0 || handle >= GetNodeCount()) {
        ReportError("Invalid SceneHandle");
        return nullptr;
    }
    SceneNode& node = GetNode(handle);
    if (!std::exchange(node.pendingRemoval, true)) m_PendingRemovals.push_back(handle);
    return node.renderer;
}

void RendererScene::SwapNodes(int a, int b) {
    assert(!IsLocked());
    std::swap(GetNode(a), GetNode(b));
    std::swap(m_Bounds[size_t(a)], m_Bounds[size_t(b)]);
    std::swap(m_Visibility[size_t(a)], m_Visibility[size_t(b)]);
    AnnounceHandle(a);
    AnnounceHandle(b);
}

void RendererScene::AnnounceHandle(int handle) {
    const SceneNode& node = GetNode(handle);
    if (node.renderer) static_cast<Renderer*>(node.renderer)->SetSceneHandle(handle);
    if (node.boundsQueued) m_DirtyBounds.push_back(handle);
}

void RendererScene::SetPreventChanges(bool prevent) {
    m_PreventChanges += prevent ? 1 : -1;
    if (!m_PreventChanges) ApplyPendingRemovals();
}

/// The others keep their order. It decides which of two sprites at equal depth is in front, and must not change because
/// a third one goes.
void RendererScene::ApplyPendingRemovals() {
    if (m_PendingRemovals.empty()) return;
    for (int handle : m_PendingRemovals) {
        const bool isStatic = handle < m_StaticCount; // leaves a placeholder
        GetNode(handle) = {.occlusionIndex = GetNode(handle).occlusionIndex, .pendingRemoval = !isStatic};
        m_Visibility[size_t(handle)] = 0;
    }
    int end = std::max(m_StaticCount, std::ranges::min(m_PendingRemovals));
    for (int handle = end; handle < GetNodeCount(); ++handle)
        if (!GetNode(handle).pendingRemoval) SwapNodes(end++, handle);
    m_Nodes.resize(size_t(end));
    m_Bounds.resize(size_t(end));
    m_Visibility.resize(size_t(end));
    m_PendingRemovals.clear();
}

// ---- Bounds

void RendererScene::SetBounds(int handle, const AABB& bounds) {
    m_Bounds[size_t(handle)] = bounds;
    GetNode(handle).boundsQueued = false;
}

void RendererScene::QueueBoundsUpdate(int handle) {
    if (!std::exchange(GetNode(handle).boundsQueued, true)) m_DirtyBounds.push_back(handle);
}

void RendererScene::UpdateDirtyBounds() {
    if (!m_PreventChanges) ApplyPendingRemovals();
    for (size_t i = 0; i < m_DirtyBounds.size(); ++i) { // by index: a renderer that loads its mesh queues others
        const int handle = m_DirtyBounds[i];
        if (handle >= GetNodeCount()) continue;
        const SceneNode& node = GetNode(handle);
        if (node.boundsQueued && !node.pendingRemoval) SetBounds(handle, node.renderer->GetWorldAABB());
    }
    m_DirtyBounds.clear();
}

// ---- Visibility

bool RendererScene::NotifyVisible(const IndexLists& visible) {
    TempVector<int> appeared;
    auto mark = [&](int handle) {
        uint8_t& visibility = m_Visibility[size_t(handle)];
        if (!visibility) {
            appeared.push_back(handle);
            visibility = kWasNotified;
        }
        visibility |= kVisibleNow;
    };
    for (int index : visible[kStaticNodes]) mark(index);
    for (int index : visible[kDynamicNodes]) mark(m_StaticCount + index);

    const ChangeLock lock(*this);
    for (int handle : appeared)
        if (const SceneNode& node = GetNode(handle); !node.pendingRemoval) node.renderer->RendererBecameVisible();
    return !appeared.empty();
}

void RendererScene::NotifyInvisible() {
    if (m_Visibility.empty()) return;
    const ChangeLock lock(*this);
    uint8_t* const begin = m_Visibility.data();
    uint8_t* const end = begin + m_Visibility.size();
    // A byte with that flag alone belongs to a node that no cull has found since.
    auto findNext = [end](uint8_t* from) {
        return static_cast<uint8_t*>(memchr(from, kVisibleLastFrame, size_t(end - from)));
    };
    for (uint8_t* gone = findNext(begin); gone; gone = findNext(gone + 1))
        if (const SceneNode& node = GetNode(int(gone - begin)); !node.pendingRemoval)
            node.renderer->RendererBecameInvisible();
    for (uint8_t* visibility = begin; visibility != end; ++visibility)
        *visibility = *visibility & kVisibleNow ? kVisibleLastFrame : 0;
}
