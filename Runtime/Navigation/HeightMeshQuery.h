#pragma once
#include "Runtime/Nav/Query/NavMeshQuery.h"
#include "Runtime/Objects/PPtr.h"

struct HeightmapData {
    static constexpr const char* kTypeName = "HeightmapData";
    Vector3f position; // the terrain's position in the world
    PPtr<Object> terrainData;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(position, "position");
        transfer.Transfer(terrainData, "terrainData");
    }
};
using Heightmaps = Nav::Array<HeightmapData>;

/// The true height of the ground: of a polygon's detail triangles and the terrains there, the one nearest to the point.
/// It only reads, so the crowd's jobs share one.
class HeightMeshQuery : public Nav::HeightQuery, public Nav::Allocated {
public:
    /// The list is not copied. Searches start verticalOffset above the point, so that a step up still counts.
    void Configure(const Heightmaps& heightmaps, float verticalOffset) {
        m_Heightmaps = &heightmaps;
        m_VerticalOffset = verticalOffset;
    }
    Nav::Result heightOnPolygon(const Nav::MeshTile& tile, const Nav::Polygon& polygon, const Vector3f& point,
                                float& height) const override;

private:
    const Heightmaps* m_Heightmaps = nullptr;
    float m_VerticalOffset = 0;
};
