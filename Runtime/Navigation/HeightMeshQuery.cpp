#include "Runtime/Navigation/HeightMeshQuery.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Modules/ITerrainManager.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Nav/Geometry.h"

/// A worker thread must not load objects. What it finds stays alive, since the main thread waits for it.
static Object* FindTerrainData(const HeightmapData& heightmap) {
    if (IsMainThread()) return heightmap.terrainData;
    InstanceIDMap::Lock lock;
    return InstanceIDMap::Find(heightmap.terrainData.GetInstanceID());
}

Nav::Result HeightMeshQuery::heightOnPolygon(const Nav::MeshTile& tile, const Nav::Polygon& polygon,
                                             const Vector3f& point, float& height) const {
    const Vector3f raised{point.x, point.y + m_VerticalOffset, point.z};
    float nearest = FLT_MAX, candidate;
    height = point.y;
    const auto consider = [&] {
        if (!(std::abs(candidate - raised.y) < nearest)) return;
        nearest = std::abs(candidate - raised.y);
        height = candidate;
    };

    // Terrains first: they win a tie.
    if (ITerrainManager* terrains = GetITerrainManager(); terrains && m_Heightmaps)
        for (const HeightmapData& heightmap : *m_Heightmaps)
            if (Object* data = FindTerrainData(heightmap))
                if (terrains->SampleHeightAt(data, heightmap.position, raised, candidate)) consider();
    tile.anyDetailTriangle(polygon, [&](const Vector3f& a, const Vector3f& b, const Vector3f& c) {
        if (Nav::heightOnTriangle(raised, a, b, c, candidate)) consider();
        return false;
    });
    return nearest < FLT_MAX ? Nav::NAV_RESULT_OK : Nav::NAV_RESULT_FAILED;
}
