#include "ScriptApi/Physics/Physics.h"

namespace UlmarEngine {
namespace {
Native<bool(const Vector3& origin, const Vector3& direction, RaycastHit& hitInfo, float distance, int32_t layerMask)>
    internalRaycast{"UlmarEngine.Physics::INTERNAL_CALL_Internal_Raycast"};
Native<Array<RaycastHit>(const Vector3& origin, const Vector3& direction, float distance, int32_t layerMask)>
    raycastAll{"UlmarEngine.Physics::INTERNAL_CALL_RaycastAll"};
} // namespace

bool Physics::Raycast(const Vector3& origin, const Vector3& direction, RaycastHit& hitInfo, float distance,
                      int32_t layerMask) {
    RaycastHit hit;                       // local, since the origin may refer to the last hit's point
    const bool found = internalRaycast && // unbound in an engine without physics
                       internalRaycast(origin, direction, hit, distance, layerMask);
    hitInfo = hit;
    return found;
}
Array<RaycastHit> Physics::RaycastAll(const Vector3& origin, const Vector3& direction, float distance,
                                      int32_t layerMask) {
    return raycastAll(origin, direction, distance, layerMask);
}

} // namespace UlmarEngine
