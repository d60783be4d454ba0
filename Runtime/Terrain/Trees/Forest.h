#pragma once
#include "Runtime/Terrain/Trees/TreeDatabase.h"

/// An asset's trees in world space, on one terrain. Trees are identified by their index.
struct Forest {
    TreeDatabase& database;
    Vector3f position, size; // of the terrain, in world units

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
