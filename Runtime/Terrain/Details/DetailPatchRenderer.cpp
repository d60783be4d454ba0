#include "Runtime/Terrain/Details/DetailPatchRenderer.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Scene/MeshIntermediateRenderer.h"
#include "Runtime/Math/Direction.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Terrain/TerrainShaders.h"
#include "Runtime/Terrain/VegetationMath.h"
#include "Runtime/Textures/Texture2D.h"
#include <numbers>

namespace {
constexpr const char* kShaderNames[kDetailRenderModeCount] = {"Hidden/TerrainEngine/Details/BillboardWavingDoublePass",
                                                              "Hidden/TerrainEngine/Details/Vertexlit",
                                                              "Hidden/TerrainEngine/Details/WavingDoublePass"};
constexpr float kAlphaCutoff = 0.375f;
// Factors from the asset's waving settings to the shaders' units
constexpr float kWaveTimePerStrength = 0.05f, kWaveNumberPerSpeed = 0.4f, kAmplitudePerAmount = 6;
// When all waves of the shader are back where they began, their time starts anew: it would lose its precision in days.
constexpr float kWavePeriod = 2 * std::numbers::pi_v<float>;

constinit StaticPropertyName s_MaxDistanceSqr("_maxDistanceSqr"), s_CameraPosition("_CameraPosition"),
    s_WaveAndDistance("_WaveAndDistance"), s_WavingTint("_WavingTint"), s_CameraRight("_CameraRight"),
    s_CameraUp("_CameraUp");
} // namespace

struct DetailPatchRenderer::View {
    /// The patches along one axis that may lie within the distance.
    struct PatchRange {
        int first, last;

        PatchRange(float camera, float distance, float terrainSize, int patchCount) {
            const float count = float(patchCount);
            const float center = std::floor(count * camera / terrainSize + 0.5f);
            const float radius = std::ceil(count * distance / terrainSize) + 1;
            first = std::clamp(FloatToInt(center - radius), 0, patchCount - 1);
            last = std::clamp(FloatToInt(center + radius), 0, patchCount - 1);
        }
    };

    Vector3f position; // relative to the terrain
    float sqrDistance, density;
    PatchRange alongX, alongZ;
    bool collectPatches;
    Plane frustum[6] = {};
    Vector3f right = {}, up = {}; // axes of billboards

    /// Billboards face the camera, but don't roll with it unless it looks straight down.
    void TurnBillboardsTo(const Transform& camera) {
        const Vector3f back = camera.TransformDirection({0, 0, -1});
        up = GetDirectionOr(Vector3f{0, 1, 0} - back * back.y, camera.TransformDirection({0, 1, 0}));
        right = GetDirectionOr(Cross(back, up));
    }
};

DetailPatchRenderer::DetailPatchRenderer(TerrainData& data, const Vector3f& position, int lightmapIndex)
    : m_TerrainData(&data),
      m_Position(position),
      m_LightmapIndex(lightmapIndex) {
    const auto& prototypes = data.GetDetailDatabase().prototypes;
    TerrainShaderFinder finder;
    for (int mode = 0; mode < kDetailRenderModeCount; ++mode) {
        // A shader that nothing needs isn't loaded, as its many programs take a while.
        if (!std::ranges::count(prototypes, mode, &DetailPrototype::renderMode)) continue;
        Material* material = Material::CreateMaterial(finder.Find(kShaderNames[mode]), kHideAndDontSave);
        material->SetFloat(TerrainProperty::cutoff, kAlphaCutoff);
        m_Modes[mode].material.Reset(material);
    }
}

void DetailPatchRenderer::DropAllPatches() {
    for (Mode& mode : m_Modes) mode.patches.clear();
}

void DetailPatchRenderer::DropDirtyPatches() {
    TerrainData* data = m_TerrainData;
    if (!data) return;
    const auto& patches = data->GetDetailDatabase().patches;
    for (Mode& mode : m_Modes)
        std::erase_if(mode.patches, [&](const auto& entry) { return patches[size_t(entry.first)].isDirty; });
}

void DetailPatchRenderer::Render(Camera& camera, int layer, bool collectPatches, float distance, float density) {
    TerrainData& data = *m_TerrainData;
    DetailDatabase& database = data.GetDetailDatabase();
    const float elapsed = GetTimeManager().GetDeltaTime() * database.wavingGrassStrength * kWaveTimePerStrength;
    m_WaveTime = std::fmod(m_WaveTime + elapsed, kWavePeriod);
    ++m_RenderCount;
    if (database.patchCount == 0) return;
    database.UpdateIfDirty();

    const Vector3f size = data.GetHeightmap().TerrainSize(), position = camera.GetPosition() - m_Position;
    View view = {.position = position,
                 .sqrDistance = distance * distance,
                 .density = density > 0 ? std::min(density, 1.f) : 0,
                 .alongX = View::PatchRange(position.x, distance, size.x, database.patchCount),
                 .alongZ = View::PatchRange(position.z, distance, size.z, database.patchCount),
                 .collectPatches = collectPatches};
    ExtractProjectionPlanes(camera.GetWorldToClipMatrix(), view.frustum);
    view.TurnBillboardsTo(*camera.GetGameObject()->GetTransform());

    for (DetailRenderMode mode : {kDetailBillboard, kDetailVertexLit, kDetailWaving}) {
        if (!PrepareMaterial(database, mode)) continue;
        RequestPatches(database, mode, view);
        FillProperties(database, mode, view);
        SubmitPatches(m_Modes[mode], camera, layer);
    }
}

/// Returns false if nothing is drawn in this mode.
bool DetailPatchRenderer::PrepareMaterial(const DetailDatabase& database, DetailRenderMode mode) {
    Material* material = m_Modes[mode].material.Get();
    if (!material) return false;
    const Shader* shader = material->GetShader();
    if (mode == kDetailBillboard && shader && !shader->IsSupported()) return false;
    if (material->HasProperty(TerrainProperty::mainTex))
        material->SetTexture(TerrainProperty::mainTex, database.GetAtlas());
    return true;
}

void DetailPatchRenderer::RequestPatches(const DetailDatabase& database, DetailRenderMode mode, const View& view) {
    PatchCache& cache = m_Modes[mode].patches;
    for (auto& [key, patch] : cache) patch.isVisible = false;

    const auto getBounds = [&](const View::PatchRange& range) {
        return view.collectPatches ? std::pair(range.first, range.last) : std::pair(0, database.patchCount - 1);
    };
    const auto [firstX, lastX] = getBounds(view.alongX);
    const auto [firstY, lastY] = getBounds(view.alongZ);
    for (int y = firstY; y <= lastY; ++y)
        for (int x = firstX; x <= lastX; ++x) {
            if (database.IsPatchEmpty(x, y)) continue;
            const auto [entry, isNew] = cache.try_emplace(x + y * database.patchCount);
            CachedPatch& patch = entry->second;
            if (isNew) patch.mesh.Reset(database.BuildPatchMesh(x, y, mode, view.density));
            patch.lastRequest = m_RenderCount;

            const Mesh* mesh = patch.mesh.Get();
            if (!mesh || x > view.alongX.last || y > view.alongZ.last) continue;
            const AABB& bounds = mesh->GetBounds();
            patch.isVisible = CalculateSqrDistanceToAABB(view.position, bounds) <= view.sqrDistance &&
                              IntersectAABBFrustum({bounds.center + m_Position, bounds.extent}, view.frustum);
        }
    if (view.collectPatches)
        std::erase_if(cache, [this](const auto& entry) { return entry.second.lastRequest != m_RenderCount; });
}

void DetailPatchRenderer::FillProperties(const DetailDatabase& database, DetailRenderMode mode, const View& view) {
    const float amplitude = mode == kDetailVertexLit ? 0 : database.wavingGrassAmount * kAmplitudePerAmount;
    PropertyBlock& block = m_Modes[mode].properties;
    block.Clear();
    block.AddFloat(s_MaxDistanceSqr, view.sqrDistance);
    block.AddVector(s_CameraPosition, WithW(view.position, 1 / view.sqrDistance));
    block.AddVector(s_WaveAndDistance,
                    {m_WaveTime, database.wavingGrassSpeed * kWaveNumberPerSpeed, amplitude, view.sqrDistance});
    block.AddColor(s_WavingTint, database.wavingGrassTint);
    block.AddVector(s_CameraRight, WithW(view.right, 0));
    block.AddVector(s_CameraUp, WithW(view.up, 0));
}

void DetailPatchRenderer::SubmitPatches(Mode& mode, Camera& camera, int layer) {
    IntermediateRenderer::Settings settings = {
        .material = mode.material.GetPPtr(), .layer = layer, .castShadows = false};
    settings.matrix.SetTranslate(m_Position);
    for (const auto& [key, patch] : mode.patches) {
        if (!patch.isVisible) continue;
        IntermediateRenderer& renderer = CreateMeshIntermediateRendererFromMesh(settings, patch.mesh.Get(), 0, &camera);
        renderer.customProperties = &mode.properties;
        renderer.UpdateCustomPropertiesHash();
        renderer.SetLightmapIndex(m_LightmapIndex);
    }
}
