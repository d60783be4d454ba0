#include "ScriptApi/Physics/Physics2D.h"

namespace UlmarEngine {
namespace {
Native<void(const Vector2& origin, const Vector2& direction, float distance, int32_t layerMask, float minDepth,
            float maxDepth, RaycastHit2D& raycastHit)>
    internalRaycast2D{"UlmarEngine.Physics2D::INTERNAL_CALL_Internal_Raycast"};
Native<Array<RaycastHit2D>(const Vector2& origin, const Vector2& direction, float distance, int32_t layerMask,
                           float minDepth, float maxDepth)>
    raycastAll2D{"UlmarEngine.Physics2D::INTERNAL_CALL_RaycastAll"};
Native<int32_t(const Ray& ray, Array<RaycastHit2D>& results, float distance, int32_t layerMask)>
    getRayIntersectionNonAlloc{"UlmarEngine.Physics2D::INTERNAL_CALL_GetRayIntersectionNonAlloc"};
Native<Ref<Collider2D>(const Vector2& point, int32_t layerMask, float minDepth, float maxDepth)> overlapPoint{
    "UlmarEngine.Physics2D::INTERNAL_CALL_OverlapPoint"};
Native<Array<Ref<Collider2D>>(const Vector2& point, int32_t layerMask, float minDepth, float maxDepth)> overlapPointAll{
    "UlmarEngine.Physics2D::INTERNAL_CALL_OverlapPointAll"};
} // namespace

RaycastHit2D Physics2D::Raycast(const Vector2& origin, const Vector2& direction, float distance, int32_t layerMask,
                                float minDepth, float maxDepth) {
    RaycastHit2D hit;
    internalRaycast2D(origin, direction, distance, layerMask, minDepth, maxDepth, hit);
    return hit;
}
Array<RaycastHit2D> Physics2D::RaycastAll(const Vector2& origin, const Vector2& direction, float distance,
                                          int32_t layerMask, float minDepth, float maxDepth) {
    return raycastAll2D(origin, direction, distance, layerMask, minDepth, maxDepth);
}
int32_t Physics2D::GetRayIntersectionNonAlloc(const Ray& ray, Array<RaycastHit2D>& results, float distance,
                                              int32_t layerMask) {
    if (!getRayIntersectionNonAlloc) return 0; // unbound in an engine without physics
    return getRayIntersectionNonAlloc(ray, results, distance, layerMask);
}
Ref<Collider2D> Physics2D::OverlapPoint(const Vector2& point, int32_t layerMask, float minDepth, float maxDepth) {
    return overlapPoint(point, layerMask, minDepth, maxDepth);
}
Array<Ref<Collider2D>> Physics2D::OverlapPointAll(const Vector2& point, int32_t layerMask, float minDepth,
                                                  float maxDepth) {
    return overlapPointAll(point, layerMask, minDepth, maxDepth);
}

} // namespace UlmarEngine
