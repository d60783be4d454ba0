#pragma once
#include "ScriptApi/Math/Ray.h"
#include "ScriptApi/Physics/RaycastHit.h"

namespace UlmarEngine {

/// Raycasts against the colliders of the scene. Bit n of a layer mask includes layer n. A direction of length 0 hits
/// nothing.
struct Physics {
    /// Finds the nearest hit. Returns false if there is none.
    static bool Raycast(const Ray& ray, RaycastHit& hitInfo, float distance, int32_t layerMask) {
        return Raycast(ray.origin(), ray.direction(), hitInfo, distance, layerMask);
    }
    static bool Raycast(const Vector3& origin, const Vector3& direction, RaycastHit& hitInfo, float distance,
                        int32_t layerMask);

    static Array<RaycastHit> RaycastAll(const Ray& ray, float distance, int32_t layerMask) {
        return RaycastAll(ray.origin(), ray.direction(), distance, layerMask);
    }
    static Array<RaycastHit> RaycastAll(const Vector3& origin, const Vector3& direction, float distance,
                                        int32_t layerMask);
};

} // namespace UlmarEngine
