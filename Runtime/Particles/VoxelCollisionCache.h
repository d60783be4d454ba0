#pragma once
#include "Runtime/Math/Geometry/Plane.h"
#include <cstdint>
#include <memory>

/// What a particle will hit: the surface, and the instance IDs of its collider and rigidbody.
struct VoxelCollision {
    Plane surface;
    int32_t colliderID = 0;
    int32_t rigidbodyID = 0;
};

/// Remembers what particles will hit, so that those that move the same way in the same cell of space share one query.
/// Cells are four times as tall as wide. When it is full it starts anew, as rain may follow a player for miles. Not
/// thread-safe.
class VoxelCollisionCache {
public:
    VoxelCollisionCache();
    ~VoxelCollisionCache();

    bool Find(const Vector3f& position, const Vector3f& movement, float voxelSize, VoxelCollision& collision) const;
    /// Replaces an existing entry. Returns false for the one cell whose key the hash map reserves.
    bool Insert(const Vector3f& position, const Vector3f& movement, float voxelSize, const VoxelCollision& collision);

    /// The distance from a place to just inside the next cell in this direction, which is a unit vector.
    static float GetDistanceToNextCell(const Vector3f& position, const Vector3f& direction, float voxelSize);

private:
    struct Map;
    std::unique_ptr<Map> m_Map;
};
