#pragma once
#include "ScriptApi/Math/Ray.h"
#include "ScriptApi/Physics/RaycastHit2D.h"
#include <limits>

namespace UlmarEngine {

/// Queries of the 2D colliders in the scene. Bit n of a layer mask includes layer n. Depths limit the z of the
/// colliders' transforms. A ray also hits the colliders that it starts in: a hero who feels for the ground leaves his
/// own layer out of the mask.
struct Physics2D {
    static constexpr float kInfinity = std::numeric_limits<float>::infinity();

    /// Returns the nearest hit. Its collider is null if there is none.
    static RaycastHit2D Raycast(const Vector2& origin, const Vector2& direction, float distance, int32_t layerMask,
                                float minDepth = -kInfinity, float maxDepth = kInfinity);
    static Array<RaycastHit2D> RaycastAll(const Vector2& origin, const Vector2& direction, float distance,
                                          int32_t layerMask, float minDepth = -kInfinity, float maxDepth = kInfinity);
    /// Finds the colliders that a ray through 3D space passes through. Fills as much of the array as it can and returns
    /// the number of hits written; the rest stays unchanged.
    static int32_t GetRayIntersectionNonAlloc(const Ray& ray, Array<RaycastHit2D>& results, float distance,
                                              int32_t layerMask);

    /// Returns null if there is none.
    static Ref<Collider2D> OverlapPoint(const Vector2& point, int32_t layerMask, float minDepth = -kInfinity,
                                        float maxDepth = kInfinity);
    static Array<Ref<Collider2D>> OverlapPointAll(const Vector2& point, int32_t layerMask, float minDepth = -kInfinity,
                                                  float maxDepth = kInfinity);
};

} // namespace UlmarEngine
