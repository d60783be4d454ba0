#pragma once
#include "Runtime/Terrain/Trees/TreeDatabase.h"

/// An asset's trees as they stand in the world, on one terrain. A tree is known by its index.
struct Forest {
    TreeDatabase& database;
    Vector3f position, size; // of the terrain

    int GetTreeCount() const { return int(database.instances.size()); }
    TreeInstance& GetTree(int tree) const { return database.instances[size_t(tree)]; }
    const TreePrototypeData& GetPrototype(int tree) const {
        return database.GetPrototypeData()[size_t(GetTree(tree).index)];
    }
    Vector3f GetRoot(int tree) const { return Scale(GetTree(tree).position, size) + position; }
    AABB GetBox(int tree) const {
        const AABB& bounds = GetPrototype(tree).bounds;
        const Vector3f scale = GetTree(tree).GetScale();
        return {GetRoot(tree) + Scale(bounds.center, scale), Scale(bounds.extent, scale)};
    }
};
