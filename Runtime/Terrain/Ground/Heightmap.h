#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Terrain/TerrainVector.h"
#include <span>

class HeightmapRenderer;
class PhysicMaterial;
class TerrainCollider;
class TerrainData;
class VBO;
struct SubMesh;
namespace PhysicsKit {
class HeightField;
}

/// A square grid of 16-bit heights, and a quadtree of patches over it. A patch has 17 x 17 vertices: on level 0 these
/// are neighbouring samples, on each further level they lie twice as far apart, and the last level is one patch.
///
/// A sample's x runs along world x and its y along world z; u and v run from 0 to 1 across the grid. Results are in
/// world units, relative to the terrain's position. The const queries only read, so any thread may call them.
class Heightmap {
public:
    static constexpr const char* kTypeName = "Heightmap";
    static constexpr int kPatchCells = 16, kPatchVertices = kPatchCells + 1; // along one side
    static constexpr int kMaxLevels = 9;
    static constexpr float kFullSample = 32766; // the sample value whose height is scale.y
    static constexpr float kStaleError = std::numeric_limits<float>::infinity();

    explicit Heightmap(TerrainData& owner) : m_Owner(owner) {}

    static constexpr int GetSamplesPerSide(int levels) { return (kPatchCells << levels) + 1; }
    /// For tools. Sample (x, y) is heights[x * side + y]. All patches are stale afterwards.
    void SetHeights(int levels, const Vector3f& scale, std::span<const int16_t> heights);
    void SetDefaultPhysicMaterial(PPtr<PhysicMaterial> material) { m_DefaultPhysicMaterial = material; }

    bool IsEmpty() const { return m_Heights.empty(); } // without samples there are no patches, and all heights are 0
    int GetLevels() const { return m_Levels; }         // the level of the quadtree's root
    const Vector3f& GetScale() const { return m_Scale; }
    Vector3f TerrainSize() const;

    // Coordinates outside the grid are clamped. Normals come from a Sobel filter.
    float HeightAt(int x, int y) const;
    Vector3f NormalAt(int x, int y) const;
    float InterpolatedHeightAt(float u, float v) const; // on the two triangles of a cell
    Vector3f InterpolatedNormalAt(float u, float v) const;
    // Beyond the border, these read the height maps of the renderer's neighbours.
    float HeightAcrossNeighbours(int x, int y, const HeightmapRenderer& renderer) const;
    Vector3f NormalAcrossNeighbours(int x, int y, const HeightmapRenderer& renderer) const;

    // Patches. All levels are in one array, the finest first.
    static int PatchIndex(int x, int y, int level, int levels);
    int PatchIndex(int x, int y, int level) const { return PatchIndex(x, y, level, m_Levels); }
    int GetPatchCount() const { return PatchIndex(0, 0, m_Levels) + 1; }
    /// The greatest vertical distance between the patch and the samples that it skips.
    float PatchError(int x, int y, int level) const { return m_PrecomputedError[size_t(PatchIndex(x, y, level))]; }
    AABB PatchBounds(int x, int y, int level) const;
    /// Measures the patches whose error is kStaleError, and lists their indices.
    void RefreshStalePatches(TerrainVector<int>& refreshed);
    void BuildPatchVertices(VBO& buffer, SubMesh& subMesh, int x, int y, int level,
                            const HeightmapRenderer& renderer) const;
    static void BuildPatchIndices(VBO& buffer, SubMesh& subMesh, int edgeMask);

    // Physics
    PhysicsKit::HeightField* PhysicsHeightField(); // made on first request; null without physics
    int PhysicsMaterialIndex() const;
    /// The collider's shape is rebuilt together with the height field.
    void AddCollider(MemberList<TerrainCollider>::Node& node) { m_Colliders.Add(node); }
    void AfterLoad();
    void ReleaseHeightField(); // also destroys the shapes of all colliders

    void CheckConsistency();
    template <class Kind> void Transfer(Kind& transfer);

private:
    using PatchGrid = float[kPatchVertices][kPatchVertices];

    const char* FindFault() const;
    float SampleHeight(int x, int y) const { return m_Heights[size_t(x * m_Height + y)] * m_Scale.y / kFullSample; }
    void ReadPatchGrid(int x, int y, int level, PatchGrid& grid) const;
    float MeasurePatchError(int x, int y, int level) const;
    void MeasurePatchMinMax(int x, int y, int level);
    void CreateOrRefreshHeightField();

    TerrainData& m_Owner;
    TerrainVector<int16_t> m_Heights;
    TerrainVector<float> m_PrecomputedError;
    TerrainVector<float> m_MinMaxPatchHeights; // lowest and highest for each patch, as fractions of scale.y
    int m_Width = 0, m_Height = 0, m_Levels = 0;
    Vector3f m_Scale = {1, 1, 1}; // x and z are the distances between samples, y the full height
    PPtr<PhysicMaterial> m_DefaultPhysicMaterial{0};

    MemberList<TerrainCollider> m_Colliders;
    PhysicsKit::HeightField* m_HeightField = nullptr;
    int m_MaterialInHeightField = 0;
};

inline int Heightmap::PatchIndex(int x, int y, int level, int levels) {
    const int side = 1 << (levels - level), finestSide = 1 << levels;
    const int inFinerLevels = (finestSide * finestSide - side * side) / 3 * 4; // a geometric series
    return inFinerLevels + y * side + x;
}
