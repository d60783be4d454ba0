/*
 * Registers the plane's fields and finds where a ray meets the plane.
 */
#include "ScriptApi/Math/Plane.h"

namespace UlmarEngine {

void Plane::Describe(Description<Plane>& type) {
    type.Struct("UlmarEngine.Plane");
    type.Field("m_Normal", &Plane::m_Normal);
    type.Field("m_Distance", &Plane::m_Distance);
}

bool Plane::Raycast(const Ray& ray, float& enter) const {
    const float towards = Vector3::Dot(ray.direction(), m_Normal);
    const bool isParallel = Mathf::Approximately(towards, 0);
    // Solves Dot(m_Normal, origin + direction * enter) + m_Distance = 0 for enter; the parallel
    // case would divide by about 0.
    enter = isParallel ? 0 : (-Vector3::Dot(m_Normal, ray.origin()) - m_Distance) / towards;
    return enter > 0;
}

} // namespace UlmarEngine
