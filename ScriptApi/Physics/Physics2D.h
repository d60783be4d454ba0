#pragma once
#include "ScriptApi/Math/Ray.h"
#include "ScriptApi/Physics/RaycastHit2D.h"
#include <limits>

namespace UlmarEngine {

/// Rays and points against the 2D colliders of the scene. Bit n of a mask lets those on layer n be hit. A depth is the
/// z of a collider's transform; by default all count.
struct Physics2D {
    static constexpr float kInfinity = std::numeric_limits<float>::infinity();

    /// The nearest hit; look whether it has a collider.
    static RaycastHit2D Raycast(const Vector2& origin, const Vector2& direction, float distance, int32_t layerMask,
                                float minDepth = -kInfinity, float maxDepth = kInfinity);
    static Array<RaycastHit2D> RaycastAll(const Vector2& origin, const Vector2& direction, float distance,
                                          int32_t layerMask);
    /// Where a ray through space passes through colliders. Fills as much of the array as it can and returns how much
    /// that is; the rest stays as it was.
    static int32_t GetRayIntersectionNonAlloc(const Ray& ray, Array<RaycastHit2D>& results, float distance,
                                              int32_t layerMask);

    static Ref<Collider2D> OverlapPoint(const Vector2& point, int32_t layerMask); ///< or null
    static Array<Ref<Collider2D>> OverlapPointAll(const Vector2& point, int32_t layerMask);
};

} // namespace UlmarEngine
