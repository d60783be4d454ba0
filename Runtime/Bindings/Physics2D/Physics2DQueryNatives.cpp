#include "Runtime/Bindings/Physics2D/BindPhysics2D.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Physics/RaycastHit2D.h"

namespace Api = UlmarEngine;
using ScriptHits = Script::Array<Api::RaycastHit2D>;
using ScriptCollider = Script::Ref<Api::Collider2D>;

static Api::RaycastHit2D WrapHit(const RaycastHit2D& hit) {
    return {ToScript(hit.m_Centroid), ToScript(hit.m_Point), ToScript(hit.m_Normal),
            hit.m_Distance,           hit.m_Fraction,        Wrap<Api::Collider2D>(hit.m_Collider)};
}

static void Raycast(const Api::Vector2& origin, const Api::Vector2& direction, float distance, int32_t layerMask,
                    float minDepth, float maxDepth, Api::RaycastHit2D& result) {
    RaycastHit2D hit;
    GetPhysics2DManager().Raycast(ToEngine(origin), ToEngine(direction), distance, {layerMask, minDepth, maxDepth},
                                  {&hit, 1});
    result = WrapHit(hit);
}

static ScriptHits RaycastAll(const Api::Vector2& origin, const Api::Vector2& direction, float distance,
                             int32_t layerMask, float minDepth, float maxDepth) {
    Physics2DManager::Hits hits;
    ScriptHits results(GetPhysics2DManager().RaycastAll(ToEngine(origin), ToEngine(direction), distance,
                                                        {layerMask, minDepth, maxDepth}, hits));
    std::ranges::transform(hits, results.begin(), WrapHit);
    return results;
}

static int32_t GetRayIntersectionNonAlloc(const Api::Ray& ray, ScriptHits& results, float distance, int32_t layerMask) {
    Physics2DManager::Hits hits(results.size());
    const int count = GetPhysics2DManager().GetRayIntersectionNonAlloc(ToEngine(ray), distance, layerMask, hits);
    std::transform(hits.begin(), hits.begin() + count, results.begin(), WrapHit);
    return count;
}

static ScriptCollider OverlapPoint(const Api::Vector2& point, int32_t layerMask, float minDepth, float maxDepth) {
    return Wrap<Api::Collider2D>(GetPhysics2DManager().OverlapPoint(ToEngine(point), {layerMask, minDepth, maxDepth}));
}

static Script::Array<ScriptCollider> OverlapPointAll(const Api::Vector2& point, int32_t layerMask, float minDepth,
                                                     float maxDepth) {
    TempVector<Collider2D*> colliders;
    Script::Array<ScriptCollider> results(
        GetPhysics2DManager().OverlapPointAll(ToEngine(point), {layerMask, minDepth, maxDepth}, colliders));
    std::ranges::transform(colliders, results.begin(), Wrap<Api::Collider2D>);
    return results;
}

void BindPhysics2DQueryNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Physics2D::INTERNAL_CALL_Internal_Raycast", Raycast);
    binder.Bind("UlmarEngine.Physics2D::INTERNAL_CALL_RaycastAll", RaycastAll);
    binder.Bind("UlmarEngine.Physics2D::INTERNAL_CALL_GetRayIntersectionNonAlloc", GetRayIntersectionNonAlloc);
    binder.Bind("UlmarEngine.Physics2D::INTERNAL_CALL_OverlapPoint", OverlapPoint);
    binder.Bind("UlmarEngine.Physics2D::INTERNAL_CALL_OverlapPointAll", OverlapPointAll);
}
