#include "Runtime/Terrain/TerrainManager.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Lighting/SceneLightList.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Terrain/TerrainCameraRenderers.h"
#include "Runtime/Terrain/TerrainInstance.h"

TerrainManager* GetTerrainManager() { return static_cast<TerrainManager*>(GetITerrainManager()); }

TerrainManager::TerrainManager() = default;
TerrainManager::~TerrainManager() = default;

// ---- Terrains

TerrainInstance& TerrainManager::CreateTerrain(GameObject& gameObject) {
    return *m_Terrains.emplace_back(std::make_unique<TerrainInstance>(*this, gameObject));
}

// The memory is freed later, as the terrain may be sending the very message whose handler destroys it.
void TerrainManager::DestroyTerrain(const TerrainInstance* terrain) {
    const auto found = std::ranges::find(m_Terrains, terrain, &std::unique_ptr<TerrainInstance>::get);
    if (found == m_Terrains.end()) return;
    TerrainInstance& destroyed = *m_RetiredTerrains.emplace_back(std::move(*found));
    m_Terrains.erase(found);
    destroyed.OnDisable();
    for (auto& other : m_Terrains) other->ForgetNeighbor(destroyed);
}

// The renderers own a game object, the imposters' camera, which can't be destroyed in a callback of physics or
// animation.
void TerrainManager::Retire(std::unique_ptr<TerrainCameraRenderers> renderers) {
    if (m_IsCameraDrawing || ImmediateDestroyBan::IsOn()) m_RetiredRenderers.push_back(std::move(renderers));
}

void TerrainManager::AddTerrain(TerrainInstance& terrain) {
    if (!std::ranges::count(m_EnabledTerrains, &terrain)) m_EnabledTerrains.push_back(&terrain);
    m_ActiveTerrain = &terrain;
}

void TerrainManager::RemoveTerrain(TerrainInstance& terrain) {
    std::erase(m_EnabledTerrains, &terrain);
    if (m_ActiveTerrain == &terrain) m_ActiveTerrain = nullptr;
}

void TerrainManager::SetLightmapIndexForAll(int index) {
    for (TerrainInstance* terrain : m_EnabledTerrains) terrain->SetLightmapIndex(index);
}

void TerrainManager::ReleaseGraphicsResources() {
    for (TerrainInstance* terrain : m_EnabledTerrains) terrain->ReleaseMeshes();
}

// ---- Height maps

PhysicsKit::HeightField* TerrainManager::GetPhysicsHeightField(Heightmap& heightmap) {
    return heightmap.PhysicsHeightField();
}

int TerrainManager::GetPhysicsMaterialIndex(Heightmap& heightmap) { return heightmap.PhysicsMaterialIndex(); }
Vector3f TerrainManager::GetHeightmapSize(Heightmap& heightmap) { return heightmap.TerrainSize(); }

bool TerrainManager::SampleHeightAt(Object* terrainData, const Vector3f& terrainPosition, const Vector3f& worldPosition,
                                    float& height) {
    TerrainData* data = DynamicCast<TerrainData>(terrainData);
    if (!data || data->GetHeightmap().IsEmpty()) return false;
    const Heightmap& heightmap = data->GetHeightmap();
    const Vector3f local = worldPosition - terrainPosition, size = heightmap.TerrainSize();
    const float u = local.x / size.x, v = local.z / size.z;
    if (!(u >= 0 && u <= 1 && v >= 0 && v <= 1)) return false;
    height = terrainPosition.y + heightmap.InterpolatedHeightAt(u, v);
    return true;
}

// ---- A camera's cull

namespace {
constexpr float kLeastDrawDistance = 0.001f;

bool DrawsGround(const TerrainSettings& settings) { return settings.editorRenderFlags & kTerrainHeightmap; }

bool DrawsDetails(const TerrainSettings& settings) {
    return settings.editorRenderFlags & kTerrainDetails && settings.drawTreesAndFoliage &&
           settings.detailObjectDistance > kLeastDrawDistance;
}

bool DrawsTrees(const TerrainSettings& settings) {
    return settings.editorRenderFlags & kTerrainTrees && settings.drawTreesAndFoliage &&
           settings.treeDistance > kLeastDrawDistance;
}

void SelectPatches(const TerrainSettings& settings, HeightmapRenderer& ground, const Camera& camera) {
    const bool isGroundAlone = settings.editorRenderFlags == kTerrainHeightmap;
    const float basemapDistance = isGroundAlone ? std::numeric_limits<float>::max() : settings.basemapDistance;
    ground.SelectLOD(camera, settings.heightmapMaximumLOD, settings.heightmapPixelError, basemapDistance);
}

/// A neighbour that doesn't draw its ground has chosen no patches to stitch to.
void ConnectNeighbours(const TerrainInstance& terrain, HeightmapRenderer& ground, const Camera& camera) {
    for (PatchEdge edge : kPatchEdges) {
        const TerrainInstance* neighbour = terrain.GetNeighbor(edge);
        TerrainCameraRenderers* renderers =
            neighbour && DrawsGround(neighbour->settings) ? neighbour->FindRenderers(camera) : nullptr;
        ground.SetNeighbour(edge, renderers ? &renderers->heightmap : nullptr);
    }
}

void SubmitTerrain(const TerrainInstance& terrain, TerrainCameraRenderers& renderers, Camera& camera) {
    const TerrainSettings& settings = terrain.settings;
    const int layer = terrain.GetGameObject()->GetLayer();
    if (DrawsGround(settings))
        renderers.heightmap.Submit(camera, layer, settings.castShadows, settings.materialTemplate);
    if (DrawsDetails(settings))
        renderers.details.Render(camera, layer, settings.collectDetailPatches, settings.detailObjectDistance,
                                 terrain.GetDetailObjectDensity());
    if (!DrawsTrees(settings)) return;

    TempVector<Light*> lights;
    GetSceneLightList().ForEach([&](Light& light) {
        const bool lightsLayer = light.GetCullingMask() >> layer & 1;
        if (light.GetType() == kLightDirectional && light.GetLightmapMode() != kLightmappingBakedOnly && lightsLayer)
            lights.push_back(&light);
    });
    renderers.trees.Render(camera, lights, layer,
                           {settings.treeBillboardDistance, settings.treeCrossFadeLength, settings.treeDistance});
}
} // namespace

void TerrainManager::RenderTerrainsForCamera(uint32_t cullingMask) {
    m_VisibleTerrains.clear();
    Camera* camera = GetRenderManager().GetCurrentCamera();
    if (!camera) return;
    for (TerrainInstance* terrain : m_EnabledTerrains) {
        if (!terrain->IsOnLayers(cullingMask)) continue;
        terrain->PrepareToCull();
        TerrainCameraRenderers* renderers = terrain->GetOrCreateRenderers(*camera);
        if (!renderers) continue;
        m_VisibleTerrains.push_back({terrain, renderers});
        terrain->GetTerrainData()->GetSplatDatabase().UpdateBaseMapIfDirty();
        if (DrawsGround(terrain->settings)) SelectPatches(terrain->settings, renderers->heightmap, *camera);
    }
    for (auto [terrain, renderers] : m_VisibleTerrains) ConnectNeighbours(*terrain, renderers->heightmap, *camera);
    for (auto [terrain, renderers] : m_VisibleTerrains)
        if (DrawsGround(terrain->settings)) renderers->heightmap.Stitch();

    m_IsCameraDrawing = true;
    for (auto [terrain, renderers] : m_VisibleTerrains) SubmitTerrain(*terrain, *renderers, *camera);
}

void TerrainManager::CollectTreeMeshRenderers(DynamicArray<SceneNode>& nodes, DynamicArray<AABB>& bounds) {
    for (auto [terrain, renderers] : m_VisibleTerrains)
        if (DrawsTrees(terrain->settings)) renderers->trees.CollectMeshTreeRenderers(nodes, bounds);
}

void TerrainManager::CameraHasDrawn() {
    m_IsCameraDrawing = false;
    m_VisibleTerrains.clear();
    m_RetiredRenderers.clear();
    m_RetiredTerrains.clear();
}
