#pragma once
#include "Runtime/Navigation/Carving/CarveHull.h"

class NavMesh;
class NavMeshObstacle;

/// Keeps the holes in the level's mesh where the carving obstacles are. A tile that an obstacle has left or entered is
/// carved anew from its baked state, so its shape never depends on earlier ones.
class CarvingTracker {
public:
    // `index` is the obstacle's own field: it is kept up to date, and -1 while the obstacle has no record.
    void AddRecord(NavMeshObstacle& obstacle, int& index);
    void RemoveRecord(int& index);

    bool Update(); // true when tiles were replaced: all handles into them are stale

private:
    struct CarveRecord {
        CarveShape shape;
        MinMaxAABB worldBox; // empty until it has been carved
        NavMeshObstacle* obstacle;
        int* index;
    };

    void MarkDirty(const MinMaxAABB& box);
    void RebuildTile(NavMesh& asset, int slot, const MinMaxAABB& reach) const;

    Vector<CarveRecord, MemLabel::DynamicArray> m_Records;
    Vector<MinMaxAABB, MemLabel::DynamicArray> m_DirtyAreas; // left or entered since the last update
};
