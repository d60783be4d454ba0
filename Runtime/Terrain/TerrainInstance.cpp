#include "Runtime/Terrain/TerrainInstance.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Terrain/TerrainCameraRenderers.h"
#include "Runtime/Terrain/TerrainManager.h"

using namespace TerrainChanged;

TerrainInstance::TerrainInstance(TerrainManager& manager, GameObject& gameObject)
    : m_Manager(manager),
      m_GameObject(&gameObject) {}
TerrainInstance::~TerrainInstance() = default;

GameObject* TerrainInstance::GetGameObject() const { return m_GameObject; }
TerrainData* TerrainInstance::GetTerrainData() const { return m_TerrainData; }

Vector3f TerrainInstance::GetPosition() const {
    const GameObject* gameObject = m_GameObject;
    return gameObject ? gameObject->GetTransform()->GetPosition() : m_LastPosition;
}

// ---- Settings

void TerrainInstance::SetTerrainData(TerrainData* data) {
    TerrainData* previous = m_TerrainData;
    m_TerrainData = data;
    if (data == previous) return;
    Flush();
    if (!m_IsEnabled) return;
    if (previous) previous->RemoveUser(m_GameObject);
    if (data) data->AddUser(m_GameObject);
}

void TerrainInstance::SetDetailObjectDensity(float density) {
    density = density > 0 ? std::min(density, 1.f) : 0;
    if (std::exchange(m_DetailObjectDensity, density) == density) return;
    for (auto& renderers : m_Renderers) renderers->details.DropAllPatches();
}

int TerrainInstance::GetDrawnLightmapIndex() const {
    return m_LightmapIndex >= 0 && m_LightmapIndex <= BaseRenderer::kNoLightmap ? m_LightmapIndex : -1;
}

void TerrainInstance::SetLightmapIndex(int index) {
    m_LightmapIndex = index;
    const int drawn = GetDrawnLightmapIndex();
    for (auto& renderers : m_Renderers) {
        renderers->heightmap.SetLightmapIndex(drawn);
        renderers->trees.SetLightmapIndex(drawn);
        renderers->details.SetLightmapIndex(drawn);
    }
    // Reported here, as each patch would report it in every frame.
    if (drawn != index) ReportErrorAbout(m_GameObject.GetInstanceID(), "Lightmap index must be less than 256");
}

void TerrainInstance::SetNeighbors(TerrainInstance* left, TerrainInstance* top, TerrainInstance* right,
                                   TerrainInstance* bottom) {
    m_Neighbors[kLeftEdge] = left;
    m_Neighbors[kTopEdge] = top;
    m_Neighbors[kRightEdge] = right;
    m_Neighbors[kBottomEdge] = bottom;
}

void TerrainInstance::ForgetNeighbor(const TerrainInstance& neighbor) {
    std::ranges::replace(m_Neighbors, &neighbor, nullptr);
}

// ---- Messages

void TerrainInstance::OnEnable() {
    m_IsEnabled = true;
    if (TerrainData* data = m_TerrainData) data->AddUser(m_GameObject);
    m_Manager.AddTerrain(*this);
}

void TerrainInstance::OnDisable() {
    m_Manager.RemoveTerrain(*this);
    if (TerrainData* data = m_TerrainData; data && m_IsEnabled) data->RemoveUser(m_GameObject);
    m_IsEnabled = false;
    Flush();
}

void TerrainInstance::Flush() {
    for (auto& renderers : std::exchange(m_Renderers, {})) m_Manager.Retire(std::move(renderers));
}

void TerrainInstance::OnTerrainChanged(int flags) {
    if (flags & (kFlushEverythingImmediately | kWillBeDestroyed)) return Flush();
    if (flags & kRemoveDirtyDetailsImmediately)
        for (auto& renderers : m_Renderers) renderers->details.DropDirtyPatches();
    m_PendingChanges |= flags;
}

// ---- The asset

float TerrainInstance::SampleHeight(const Vector3f& worldPosition) const {
    TerrainData* data = m_TerrainData;
    if (!data) return 0;
    const Heightmap& heightmap = data->GetHeightmap();
    const Vector3f local = worldPosition - GetPosition(), size = heightmap.TerrainSize();
    return heightmap.InterpolatedHeightAt(local.x / size.x, local.z / size.z);
}

void TerrainInstance::ApplyDelayedHeightmapModification() {
    TerrainData* data = m_TerrainData;
    if (!data) return;
    TerrainVector<int> refreshed;
    data->GetHeightmap().RefreshStalePatches(refreshed);
    if (refreshed.empty()) return;
    data->GetTreeDatabase().RecalculateTreeHeights();
    if (data->IsDestroyed()) return;
    for (auto& renderers : m_Renderers) {
        renderers->heightmap.RecomputeErrors();
        renderers->heightmap.RecomputeBounds();
        renderers->details.DropAllPatches();
    }
}

void TerrainInstance::AddTreeInstance(const TreeInstance& tree) {
    TerrainData* data = m_TerrainData;
    if (data && data->GetTreeDatabase().AddTree(tree)) UpdateTreeRenderers(true);
}

void TerrainInstance::RemoveTrees(const Vector2f& position, float radius, int prototypeIndex) {
    TerrainData* data = m_TerrainData;
    if (data && data->GetTreeDatabase().RemoveTrees(position, radius, prototypeIndex)) UpdateTreeRenderers(false);
}

void TerrainInstance::UpdateTreeRenderers(bool wasOneAdded) {
    // A drawing camera holds pointers to the renderers of mesh trees.
    if (m_Manager.IsCameraDrawing() || !GetTerrainData()) {
        m_PendingChanges |= kTreeInstances;
        return;
    }
    for (auto& renderers : m_Renderers)
        if (wasOneAdded)
            renderers->trees.InjectTree();
        else
            renderers->trees.ReloadTrees();
}

// ---- Each camera's renderers

bool TerrainInstance::IsOnLayers(uint32_t cullingMask) const {
    const GameObject* gameObject = m_GameObject;
    return gameObject && cullingMask >> gameObject->GetLayer() & 1;
}

void TerrainInstance::PrepareToCull() {
    const Vector3f position = GetPosition();
    const bool hasMoved = std::exchange(m_LastPosition, position) != position;
    const TerrainData* data = m_TerrainData;
    for (auto& renderers : m_Renderers)
        if (hasMoved || renderers->data != data || gPlayerFrameCounter - renderers->lastUsedFrame > kMaxUnusedFrames)
            m_Manager.Retire(std::move(renderers));
    std::erase(m_Renderers, nullptr);
    ApplyPendingChanges();
}

void TerrainInstance::ApplyPendingChanges() {
    const int changes = std::exchange(m_PendingChanges, 0);
    for (auto& renderers : m_Renderers) {
        if (changes & kDelayedHeightmapUpdate) renderers->heightmap.RecomputeErrors();
        if (changes & (kHeightmap | kTreeInstances)) renderers->trees.ReloadTrees();
        if (changes & kHeightmap) {
            renderers->details.DropAllPatches();
            renderers->heightmap.Reload();
        }
    }
}

TerrainCameraRenderers* TerrainInstance::FindRenderers(const Camera& camera) const {
    if (!IsOnLayers(camera.GetCullingMask())) return nullptr;
    for (const auto& renderers : m_Renderers)
        if (renderers->camera == camera.GetInstanceID()) return renderers.get();
    return nullptr;
}

TerrainCameraRenderers* TerrainInstance::GetOrCreateRenderers(const Camera& camera) {
    TerrainData* data = m_TerrainData;
    if (!data || data->GetHeightmap().IsEmpty() || !IsOnLayers(camera.GetCullingMask())) return nullptr;
    TerrainCameraRenderers* renderers = FindRenderers(camera);
    if (!renderers) {
        m_Renderers.push_back(std::make_unique<TerrainCameraRenderers>(camera.GetInstanceID(), *data, GetPosition(),
                                                                       GetDrawnLightmapIndex()));
        renderers = m_Renderers.back().get();
    }
    renderers->lastUsedFrame = gPlayerFrameCounter;
    return renderers;
}

void TerrainInstance::ReleaseMeshes() {
    for (auto& renderers : m_Renderers) renderers->heightmap.ReleaseMeshes();
}
