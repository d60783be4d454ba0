#include "Runtime/Navigation/Carving/CarvingTracker.h"
#include "Runtime/Navigation/Carving/CarveMesh.h"
#include "Runtime/Navigation/NavMesh.h"
#include "Runtime/Navigation/NavMeshObstacle.h"
#include "Runtime/Navigation/NavMeshSettings.h"
#include <cassert>
#include <tuple>

/// Boxes that only touch don't overlap.
static bool Overlap(const MinMaxAABB& a, const MinMaxAABB& b) {
    for (int axis = 0; axis < 3; ++axis)
        if (!(a.min[axis] < b.max[axis] && b.min[axis] < a.max[axis])) return false;
    return true;
}

/// Obstacles within this box may cut the tile.
static MinMaxAABB ReachOf(const Nav::TileHeader& header) {
    const float radius = header.agentRadius;
    return {header.boundsMin - Vector3f{radius, 0, radius}, header.boundsMax + Vector3f{radius, radius, radius}};
}

void CarvingTracker::AddRecord(NavMeshObstacle& obstacle, int& index) {
    if (index >= 0) return;
    index = int(m_Records.size());
    m_Records.push_back({{}, {}, &obstacle, &index});
}

void CarvingTracker::RemoveRecord(int& index) {
    if (index < 0) return;
    assert(m_Records[index].index == &index);
    MarkDirty(m_Records[index].worldBox);
    *m_Records.back().index = index;
    m_Records[index] = m_Records.back();
    m_Records.pop_back();
    index = -1;
}

void CarvingTracker::MarkDirty(const MinMaxAABB& box) {
    if (!box.IsEmpty()) m_DirtyAreas.push_back(box);
}

void CarvingTracker::RebuildTile(NavMesh& asset, int slot, const MinMaxAABB& reach) const {
    TempVector<CarveShape> shapes;
    for (const CarveRecord& record : m_Records)
        if (Overlap(record.worldBox, reach)) shapes.push_back(record.shape);
    // Sorted by position, so that the result doesn't depend on the order in which obstacles were added. Only finite
    // boxes overlap, so no position is NaN.
    std::ranges::sort(shapes, {}, [](const CarveShape& shape) {
        const Vector3f at = shape.localToWorld.GetPosition();
        return std::tuple(at.x, at.z, at.y, -SqrMagnitude(shape.halfExtents));
    });

    asset.RestoreTile(slot);
    if (!shapes.empty()) CarveTile(*asset.GetRuntimeMesh(), slot, shapes);
}

bool CarvingTracker::Update() {
    const NavMeshSettings* settings = LookupNavMeshSettings();
    NavMesh* asset = settings ? settings->ResolveMeshAsset() : nullptr;
    if (!asset) return false;

    for (CarveRecord& record : m_Records) {
        if (!record.obstacle->NeedsRecarve()) continue;
        MarkDirty(record.worldBox);
        record.shape = record.obstacle->TakeCarveSnapshot();
        record.worldBox = record.shape.GetWorldBox();
        MarkDirty(record.worldBox);
    }
    if (m_DirtyAreas.empty()) return false;

    const TempVector<MinMaxAABB> dirty(m_DirtyAreas.begin(), m_DirtyAreas.end());
    m_DirtyAreas.clear();
    bool hasRebuilt = false;
    for (int slot = 0; asset->GetRuntimeMesh() && slot < asset->GetRuntimeMesh()->tileSlotCount(); ++slot) {
        const Nav::TileHeader* header = asset->GetRuntimeMesh()->tileAtSlot(slot).header;
        if (!header) continue;
        const MinMaxAABB reach = ReachOf(*header);
        if (std::ranges::none_of(dirty, [&](const MinMaxAABB& area) { return Overlap(area, reach); })) continue;
        RebuildTile(*asset, slot, reach);
        hasRebuilt = true;
    }
    return hasRebuilt;
}
