#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Terrain/Trees/Forest.h"

/// The quads of some trees, in as many meshes as 16-bit indices need. All four vertices of a quad lie at the tree's
/// root, in world space; their texture coordinates tell the shader where to move them.
class TreeBillboards {
public:
    static constexpr size_t kMaxQuadsPerMesh = 16383;

    explicit TreeBillboards(bool isDynamic);

    /// Quads are drawn in the order of `trees`. `imposters` has each prototype's rectangle in the imposter texture.
    void FillBillboardMesh(const Forest& forest, std::span<const int> trees, std::span<const Rectf> imposters);
    /// Changes only the indices, so that trees farther along the direction are drawn later. `trees` must be the list
    /// that the meshes were filled with.
    void Sort(const Forest& forest, std::span<const int> trees, const Vector3f& towardsCamera);
    void Clear();

    std::span<const OwnedObject<Mesh>> GetMeshes() const { return m_Meshes; }
    const AABB& GetBounds() const { return m_Bounds; }

private:
    TerrainVector<OwnedObject<Mesh>> m_Meshes;
    AABB m_Bounds;
    const bool m_IsDynamic;
};
