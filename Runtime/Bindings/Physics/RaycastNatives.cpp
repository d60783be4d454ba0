#include "Runtime/Bindings/Physics/BindPhysics.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Physics/RaycastHit.h"
#include <optional>

namespace Api = UlmarEngine;

static std::optional<Ray> MakeRay(const Api::Vector3& origin, const Api::Vector3& direction) {
    constexpr float kMinLength = 1e-5f;
    const float length = Magnitude(ToEngine(direction));
    if (!(length > kMinLength)) return std::nullopt;
    return Ray{ToEngine(origin), ToEngine(direction) / length};
}

static Api::RaycastHit ConvertHit(const RaycastHitRecord& hit) {
    return {ToScript(hit.point), ToScript(hit.normal), int32_t(hit.faceID),
            hit.distance,        ToScript(hit.uv),     Wrap<Api::Collider>(hit.collider)};
}

static Script::Array<Api::RaycastHit> ConvertRaycastHitsToScript(std::span<const RaycastHitRecord> records) {
    Script::Array<Api::RaycastHit> hits;
    for (const RaycastHitRecord& record : records) hits.Add(ConvertHit(record));
    return hits;
}

static bool Raycast(const Api::Vector3& origin, const Api::Vector3& direction, Api::RaycastHit& hit, float distance,
                    int32_t layerMask) {
    hit.m_Collider = nullptr;
    const std::optional<Ray> ray = MakeRay(origin, direction);
    RaycastHitRecord record;
    if (!ray || !GetPhysicsManager().Raycast(*ray, record, uint32_t(layerMask), distance)) return false;
    hit = ConvertHit(record);
    return true;
}

static Script::Array<Api::RaycastHit> RaycastAll(const Api::Vector3& origin, const Api::Vector3& direction,
                                                 float distance, int32_t layerMask) {
    const std::optional<Ray> ray = MakeRay(origin, direction);
    if (!ray) return {};
    return ConvertRaycastHitsToScript(GetPhysicsManager().RaycastAll(*ray, uint32_t(layerMask), distance));
}

void BindRaycastNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Physics::INTERNAL_CALL_Internal_Raycast", Raycast);
    binder.Bind("UlmarEngine.Physics::INTERNAL_CALL_RaycastAll", RaycastAll);
}
