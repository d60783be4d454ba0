#include "Runtime/Terrain/Ground/HeightmapRenderer.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/GfxDevice/Geometry/VBO.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Terrain/Ground/QuadTreeNodeRenderer.h"
#include "Runtime/Terrain/TerrainData.h"
#include <numbers>

HeightmapRenderer::HeightmapRenderer(TerrainData& data, const Vector3f& position, int lightmapIndex)
    : m_TerrainData(&data),
      m_Position(position),
      m_LightmapIndex(lightmapIndex) {
    BuildQuadtree();
}

HeightmapRenderer::~HeightmapRenderer() { ReleaseMeshes(); }

const Heightmap* HeightmapRenderer::GetHeightmap() const {
    TerrainData* data = m_TerrainData;
    return data ? &data->GetHeightmap() : nullptr;
}

// ---- The quadtree

void HeightmapRenderer::BuildQuadtree() {
    const Heightmap& heightmap = *GetHeightmap();
    m_Levels = heightmap.GetLevels();
    m_Patches.assign(size_t(heightmap.GetPatchCount()), {});
    for (int level = 0; level <= m_Levels; ++level) {
        const int side = 1 << (m_Levels - level);
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) {
                Patch& patch = GetPatch(x, y, level);
                patch.x = x;
                patch.y = y;
                patch.level = level;
            }
    }
    RecomputeErrors();
    RecomputeBounds();
}

void HeightmapRenderer::RecomputeErrors() {
    const Heightmap& heightmap = *GetHeightmap();
    for (Patch& patch : m_Patches) patch.error = heightmap.PatchError(patch.x, patch.y, patch.level);
}

void HeightmapRenderer::RecomputeBounds() {
    const Heightmap& heightmap = *GetHeightmap();
    for (Patch& patch : m_Patches) {
        patch.worldBounds = patch.subMesh.localAABB = heightmap.PatchBounds(patch.x, patch.y, patch.level);
        patch.worldBounds.center += m_Position;
    }
}

void HeightmapRenderer::Reload() {
    for (Patch& patch : m_Patches) ReturnMesh(patch);
    m_Materials.Release();
    BuildQuadtree();
}

HeightmapRenderer::Patch& HeightmapRenderer::GetPatch(int x, int y, int level) {
    return m_Patches[size_t(Heightmap::PatchIndex(x, y, level, m_Levels))];
}

void HeightmapRenderer::ForEachChild(const Patch& patch, auto function) {
    if (patch.level == 0) return;
    for (int i = 0; i < 4; ++i) function(GetPatch(2 * patch.x + i % 2, 2 * patch.y + i / 2, patch.level - 1));
}

/// The adjacent patch of the same size, in this terrain or the adjoining one, whose samples may lie at other distances.
HeightmapRenderer::FoundPatch HeightmapRenderer::FindNeighbourPatch(const Patch& patch, PatchEdge edge) {
    int x = patch.x + (edge == kRightEdge) - (edge == kLeftEdge);
    int y = patch.y + (edge == kTopEdge) - (edge == kBottomEdge);
    const int side = 1 << (m_Levels - patch.level);
    if (x >= 0 && x < side && y >= 0 && y < side) return {this, &GetPatch(x, y, patch.level)};

    HeightmapRenderer* other = m_Neighbours[edge];
    const Heightmap *map = GetHeightmap(), *otherMap = other ? other->GetHeightmap() : nullptr;
    if (!map || !otherMap) return {};
    constexpr float kMost = Heightmap::kMaxLevels;
    const float levelsFiner = std::clamp(std::log2(map->GetScale().x / otherMap->GetScale().x), -kMost, kMost);
    const int wantedLevel = patch.level + int(std::lround(levelsFiner));
    const int level = std::max(wantedLevel, 0);
    if (level > other->m_Levels) return {};
    const int otherSide = 1 << (other->m_Levels - level);
    x = x < 0 ? otherSide - 1 : x % side >> (level - wantedLevel);
    y = y < 0 ? otherSide - 1 : y % side >> (level - wantedLevel);
    if (x >= otherSide || y >= otherSide) return {};
    return {other, &other->GetPatch(x, y, level), level > wantedLevel};
}

// ---- Choosing levels

void HeightmapRenderer::SelectLOD(const Camera& camera, int maximumLOD, float pixelError, float basemapDistance) {
    const float halfFov = camera.GetFov() * (std::numbers::pi_v<float> / 360), slope = std::abs(std::tan(halfFov));
    m_LODLimit = std::clamp(maximumLOD, 0, m_Levels);
    m_LODFactor = camera.GetPixelRect().height / (2 * pixelError * slope);
    const float longest = camera.IsOrthographic() ? camera.GetOrthographicSize() / slope : MinMaxAABB::kInfinity;
    m_LongestSqrLODDistance = longest * longest;
    m_CameraPosition = camera.GetPosition();
    m_SqrBasemapDistance = basemapDistance * basemapDistance;
    std::ranges::fill(m_Neighbours, nullptr);
    SelectPatch(m_Patches.back());
}

void HeightmapRenderer::SelectPatch(Patch& patch) {
    const float sqrDistance = CalculateSqrDistanceToAABB(m_CameraPosition, patch.worldBounds);
    const float splitDistance = m_LODFactor * patch.error;
    const bool isFar = std::min(sqrDistance, m_LongestSqrLODDistance) > splitDistance * splitDistance;
    if (patch.level == m_LODLimit || isFar) return MarkDrawn(patch, sqrDistance);
    patch.state = kSplit;
    ForEachChild(patch, [this](Patch& child) { SelectPatch(child); });
}

void HeightmapRenderer::MarkDrawn(Patch& patch, float sqrDistance) {
    HideChildren(patch);
    patch.state = kDrawn;
    patch.isNear = sqrDistance < m_SqrBasemapDistance;
}

/// The children of a patch that isn't split are hidden already.
void HeightmapRenderer::HideChildren(const Patch& patch) {
    if (patch.state != kSplit) return;
    ForEachChild(patch, [this](Patch& child) {
        HideChildren(child);
        child.state = kHidden;
    });
}

void HeightmapRenderer::SetNeighbour(PatchEdge edge, HeightmapRenderer* neighbour) {
    m_Neighbours[edge] = neighbour;
    const InstanceID data = neighbour ? neighbour->m_TerrainData.GetInstanceID() : 0;
    if (std::exchange(m_NeighbourData[edge], data) == data) return;
    const auto isOnBorder = [&](const Patch& patch) { return FindNeighbourPatch(patch, edge).owner != this; };
    for (Patch& patch : m_Patches) patch.needsVertices |= isOnBorder(patch);
}

// ---- Stitching

void HeightmapRenderer::Stitch() { StitchPatch(m_Patches.back()); }

void HeightmapRenderer::StitchPatch(Patch& patch) {
    if (patch.state == kSplit) ForEachChild(patch, [this](Patch& child) { StitchPatch(child); });
    if (patch.state != kDrawn) return;
    for (PatchEdge edge : kPatchEdges) {
        const auto [owner, neighbour, isLarger] = FindNeighbourPatch(patch, edge);
        if (!neighbour || neighbour->state != kHidden) continue;
        if (isLarger)
            owner->MakeDrawn(*neighbour);
        else if (neighbour->level < owner->m_Levels)
            owner->MakeDrawn(owner->GetParent(*neighbour));
    }
}

/// Splits ancestors until the patch is no longer hidden. Their children are stitched in turn, as they may be too fine
/// for other neighbours.
void HeightmapRenderer::MakeDrawn(const Patch& patch) {
    if (patch.state != kHidden || patch.level == m_Levels) return;
    Patch& parent = GetParent(patch);
    MakeDrawn(parent);
    if (parent.state != kDrawn) return;
    parent.state = kSplit;
    ForEachChild(parent, [this](Patch& child) {
        MarkDrawn(child, CalculateSqrDistanceToAABB(m_CameraPosition, child.worldBounds));
    });
    StitchPatch(parent);
}

// ---- Submitting

struct HeightmapRenderer::Submission {
    Camera& camera;
    IntermediateRenderer::Settings settings;
    std::span<const OwnedObject<Material>> nearMaterials, farMaterials;
};

void HeightmapRenderer::Submit(Camera& camera, int layer, bool castShadows, Material* materialTemplate) {
    TerrainData& data = *m_TerrainData;
    Submission submission = {camera,
                             {.layer = layer, .castShadows = castShadows},
                             m_Materials.GetPassMaterials(data, materialTemplate),
                             {&m_Materials.GetBaseMapMaterial(data, materialTemplate), 1}};
    submission.settings.matrix.SetTranslate(m_Position);
    VisitPatch(m_Patches.back(), submission);
}

void HeightmapRenderer::VisitPatch(Patch& patch, const Submission& submission) {
    if (patch.state != patch.previousState) ReleaseSubtree(patch);
    patch.previousState = patch.state;
    if (patch.state == kSplit) ForEachChild(patch, [&](Patch& child) { VisitPatch(child, submission); });
    if (patch.state != kDrawn) return;
    UpdateDrawnPatch(patch);
    SubmitPatch(patch, submission);
}

void HeightmapRenderer::UpdateDrawnPatch(Patch& patch) {
    int edgeMask = 0;
    for (PatchEdge edge : kPatchEdges) {
        const auto [owner, neighbour, isLarger] = FindNeighbourPatch(patch, edge);
        if (!neighbour || (neighbour->state != kHidden && !isLarger)) edgeMask |= 1 << edge;
    }
    patch.needsVertices |= patch.error == Heightmap::kStaleError;
    patch.needsIndices |= edgeMask != patch.edgeMask;
    patch.edgeMask = edgeMask;
}

void HeightmapRenderer::SubmitPatch(Patch& patch, const Submission& submission) {
    IntermediateRenderer::Settings settings = submission.settings;
    settings.localBounds = patch.subMesh.localAABB;
    for (const OwnedObject<Material>& material : patch.isNear ? submission.nearMaterials : submission.farMaterials) {
        settings.material = material.GetPPtr();
        QuadTreeNodeRenderer::Create(settings, submission.camera, *this, patch).SetLightmapIndex(m_LightmapIndex);
    }
}

// ---- Meshes

void HeightmapRenderer::DrawPatch(Patch& patch, const VertexChannelBindings& channels) {
    const Heightmap* heightmap = GetHeightmap();
    if (!heightmap) return; // a script destroyed the asset after culling
    const bool isBlank = !patch.mesh || patch.mesh->IsVertexBufferLost();
    if (!patch.mesh) {
        if (m_MeshPool.empty()) m_MeshPool.push_back(GetGfxDevice().CreateVBO());
        patch.mesh = m_MeshPool.back();
        m_MeshPool.pop_back();
    }
    SubMesh& range = patch.subMesh;
    if (std::exchange(patch.needsVertices, false) || isBlank)
        heightmap->BuildPatchVertices(*patch.mesh, range, patch.x, patch.y, patch.level, *this);
    if (std::exchange(patch.needsIndices, false) || isBlank)
        Heightmap::BuildPatchIndices(*patch.mesh, range, patch.edgeMask);
    patch.mesh->DrawVBO(channels, range.firstByte, range.indexCount, range.topology, range.firstVertex,
                        range.vertexCount);
}

/// Returns the meshes of the patches that were last submitted below this one to the pool.
void HeightmapRenderer::ReleaseSubtree(Patch& patch) {
    if (patch.previousState == kSplit) ForEachChild(patch, [this](Patch& child) { ReleaseSubtree(child); });
    ReturnMesh(patch);
    patch.previousState = kHidden;
}

void HeightmapRenderer::ReturnMesh(Patch& patch) {
    if (patch.mesh) m_MeshPool.push_back(std::exchange(patch.mesh, nullptr));
}

void HeightmapRenderer::ReleaseMeshes() {
    for (Patch& patch : m_Patches) ReturnMesh(patch);
    for (VBO* mesh : m_MeshPool) GetGfxDevice().DeleteVBO(mesh);
    m_MeshPool.clear();
}
