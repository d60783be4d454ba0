#include "Runtime/Terrain/Trees/TerrainTreeRenderer.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/ActiveColorSpace.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Terrain/TerrainShaders.h"
#include "Runtime/Terrain/VegetationMath.h"
#include "Runtime/Textures/RenderTexture.h"

namespace {
struct LightNames {
    StaticPropertyName direction, color;
    constexpr LightNames(const char* directionName, const char* colorName)
        : direction(directionName),
          color(colorName) {}
};
constinit LightNames s_Lights[] = {{"_TerrainTreeLightDirections0", "_TerrainTreeLightColors0"},
                                   {"_TerrainTreeLightDirections1", "_TerrainTreeLightColors1"},
                                   {"_TerrainTreeLightDirections2", "_TerrainTreeLightColors2"},
                                   {"_TerrainTreeLightDirections3", "_TerrainTreeLightColors3"}};
constinit StaticPropertyName s_CameraRight("_TreeBillboardCameraRight"), s_CameraUp("_TreeBillboardCameraUp"),
    s_CameraFront("_TreeBillboardCameraFront"), s_CameraPosition("_TreeBillboardCameraPos"),
    s_Distances("_TreeBillboardDistances");

/// Sets the lights for the imposters, which are painted outside the render loops.
TerrainTreeRenderer::ImposterLight PublishLights(std::span<Light* const> lights) {
    TerrainTreeRenderer::ImposterLight published;
    published.ambient = GetRenderSettings().GetAmbientLightInActiveColorSpace();
    ShadeWork::PropertySheet& globals = ShadeWork::GetGlobalPropertySheet();
    for (size_t i = 0; i < std::size(s_Lights); ++i) {
        if (i < lights.size()) {
            published.directions[i] = WithW(-lights[i]->GetForward(), 0);
            published.colors[i] = std::bit_cast<Vector4f>(lights[i]->GetFinalColor());
            globals.SetVector(s_Lights[i].direction, published.directions[i]);
        }
        globals.SetVector(s_Lights[i].color, published.colors[i]);
    }
    GetRenderSettings().SetupAmbient();
    return published;
}

TerrainTreeRenderer::Distances LimitDistances(TerrainTreeRenderer::Distances wanted, bool hasBillboards) {
    if (!hasBillboards) return {wanted.billboard, 0, wanted.billboard};
    const float billboard = std::min(wanted.billboard, wanted.tree);
    return {billboard, std::max(std::min(wanted.crossFadeLength, wanted.tree - billboard), 0.f), wanted.tree};
}
} // namespace

TerrainTreeRenderer::TerrainTreeRenderer(TreeDatabase& database, const Vector3f& position, int lightmapIndex)
    : m_Forest{database, position, database.GetOwner().GetHeightmap().TerrainSize()},
      m_LightmapIndex(lightmapIndex),
      m_ColorSpace(GetActiveColorSpace()) {
    const auto hasNoParts = [](const TreePrototypeData& prototype) { return prototype.parts.empty(); };
    if (std::ranges::all_of(database.GetPrototypeData(), hasNoParts)) return;
    m_Imposters.emplace(database);
    Shader* shader = TerrainShaderFinder().Find("Hidden/TerrainEngine/BillboardTree");
    m_BillboardMaterial.Reset(Material::CreateMaterial(shader, kHideAndDontSave));
    ReloadTrees();
}

void TerrainTreeRenderer::ReleaseBillboardMeshes() {
    for (TreePartitionNode* leaf : m_LeavesWithMeshes) leaf->ReleaseBillboards();
    m_LeavesWithMeshes.clear();
    m_SortedBillboards.Clear();
    m_SortedTrees.clear();
}

void TerrainTreeRenderer::ReloadTrees() {
    if (!m_Imposters) return;
    ReleaseBillboardMeshes();
    m_Culling.meshTrees.clear();
    m_Partition = m_Forest.GetTreeCount() ? TreePartitionNode::Build(m_Forest) : nullptr;
    m_MeshTrees.DeleteTreeRenderers();
    while (m_MeshTrees.GetTreeCount() < m_Forest.GetTreeCount()) m_MeshTrees.CreateTreeRenderers(m_Forest);
}

void TerrainTreeRenderer::InjectTree() {
    const bool lacksOnlyThatTree = m_Partition && m_MeshTrees.GetTreeCount() + 1 == m_Forest.GetTreeCount();
    if (lacksOnlyThatTree && m_Partition->Insert(m_Forest))
        m_MeshTrees.CreateTreeRenderers(m_Forest);
    else
        ReloadTrees();
}

void TerrainTreeRenderer::Render(Camera& camera, std::span<Light* const> lights, int layer, Distances distances) {
    // The database may change without a message to the terrain.
    if (m_MeshTrees.GetTreeCount() != m_Forest.GetTreeCount()) ReloadTrees();
    if (!m_Partition) return;
    if (m_Imposters->IsSupported() != RenderTexturesAvailable()) m_Imposters.emplace(m_Forest.database);
    if (std::exchange(m_ColorSpace, GetActiveColorSpace()) != GetActiveColorSpace()) ReleaseBillboardMeshes();

    const bool hasBillboards = m_Imposters->IsSupported();
    distances = LimitDistances(distances, hasBillboards);
    Cull(camera, distances);
    const ImposterLight light = PublishLights(lights);
    if (hasBillboards) {
        if (std::exchange(m_ImposterLight, light) != light) m_Imposters->RepaintAtNextUpdate();
        if (m_Culling.HasTrees()) m_Imposters->Update(camera);
        SetBillboardProperties(camera);
        DrawBillboards(camera, layer);
    }

    const MeshTrees::Frame frame = {.billboardDistance = distances.billboard,
                                    .crossFadeLength = distances.crossFadeLength,
                                    .cameraForward =
                                        camera.GetGameObject()->GetTransform()->TransformDirection({0, 0, 1}),
                                    .billboardOffset = hasBillboards ? m_Imposters->GetAngleFactors().offset : 1,
                                    .time = float(GetTimeManager().GetTimeSinceLevelLoad()),
                                    .layer = layer,
                                    .lightmapIndex = m_LightmapIndex};
    for (int tree : m_Culling.meshTrees) m_MeshTrees.SetupTreeRenderer(m_Forest, tree, frame);
}

void TerrainTreeRenderer::Cull(const Camera& camera, const Distances& distances) {
    const float meshRange = distances.billboard + distances.crossFadeLength;
    m_Culling.cameraPosition = camera.GetPosition();
    ExtractProjectionPlanes(camera.GetWorldToClipMatrix(), m_Culling.frustum);
    m_Culling.sqrTreeDistance = distances.tree * distances.tree;
    m_Culling.sqrMeshRange = meshRange * meshRange;
    m_Culling.meshTrees.clear();
    m_Culling.billboardTrees.clear();
    m_Culling.farLeaves.clear();
    m_Partition->Cull(m_Forest, m_Culling);
}

void TerrainTreeRenderer::SetBillboardProperties(const Camera& camera) {
    if (Material* material = m_BillboardMaterial.Get(); material && material->HasProperty(TerrainProperty::mainTex))
        material->SetTexture(TerrainProperty::mainTex, m_Imposters->GetTexture());
    const Matrix4x4f& painter = m_Imposters->GetCameraMatrix();
    const TreeImposterRenderer::AngleFactors factors = m_Imposters->GetAngleFactors();
    m_BillboardProperties.Clear();
    m_BillboardProperties.AddVector(s_CameraRight, WithW(painter.GetAxis(0), 0));
    m_BillboardProperties.AddVector(s_CameraUp, WithW(painter.GetAxis(1), factors.offset));
    m_BillboardProperties.AddVector(s_CameraFront, WithW(painter.GetAxis(2), 0));
    m_BillboardProperties.AddVector(s_CameraPosition, WithW(camera.GetPosition(), factors.tilt));
    m_BillboardProperties.AddVector(s_Distances, {m_Culling.sqrTreeDistance, 0, 0, 0});
}

void TerrainTreeRenderer::DrawBillboards(Camera& camera, int layer) {
    const std::span<const Rectf> imposters = m_Imposters->GetRectangles();
    ++m_RenderCount;
    for (TreePartitionNode* leaf : m_Culling.farLeaves) {
        leaf->lastDrawn = m_RenderCount;
        DrawBillboardMesh(leaf->EnsureLeafMesh(m_Forest, imposters, m_Culling.cameraPosition), camera, layer);
    }
    for (TreePartitionNode* leaf : m_LeavesWithMeshes)
        if (leaf->lastDrawn != m_RenderCount) leaf->ReleaseBillboards();
    m_LeavesWithMeshes = m_Culling.farLeaves;

    TerrainVector<int>& trees = m_Culling.billboardTrees;
    if (trees.empty()) return;
    std::ranges::sort(trees, std::greater(), [this](int tree) { return m_Forest.GetTree(tree).temporaryDistance; });
    if (trees != m_SortedTrees) {
        m_SortedTrees = trees;
        m_SortedBillboards.FillBillboardMesh(m_Forest, trees, imposters);
    }
    DrawBillboardMesh(m_SortedBillboards, camera, layer);
}

// The meshes have the same bounds, so the render loop keeps their order.
void TerrainTreeRenderer::DrawBillboardMesh(const TreeBillboards& billboards, Camera& camera, int layer) {
    const IntermediateRenderer::Settings settings = {
        .localBounds = billboards.GetBounds(), .material = m_BillboardMaterial.GetPPtr(), .layer = layer};
    uint16_t order = 0;
    for (const OwnedObject<Mesh>& mesh : billboards.GetMeshes()) {
        IntermediateRenderer& renderer =
            CreateMeshIntermediateRendererWithDistanceSortingOrder(settings, mesh.Get(), 0, order++, &camera);
        renderer.customProperties = &m_BillboardProperties;
        renderer.UpdateCustomPropertiesHash();
    }
}

void TerrainTreeRenderer::CollectMeshTreeRenderers(DynamicArray<SceneNode>& nodes, DynamicArray<AABB>& bounds) {
    for (int tree : m_Culling.meshTrees) m_MeshTrees.Collect(tree, nodes, bounds);
}
