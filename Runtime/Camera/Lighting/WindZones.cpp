#include "Runtime/Camera/Lighting/WindZones.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/TimeManager.h"
#include <numbers>

/// A factor around 1. Three waves of unrelated periods make gusts that don't seem to repeat, and that travel over the
/// ground.
static float ComputePulse(const WindZone& zone, const Vector3f& position, float time) {
    constexpr float kRadiansPerUnit = 0.1f;
    const float timePhase = time * std::numbers::pi_v<float> * zone.pulseFrequency;
    const float phase = position.x * kRadiansPerUnit + timePhase + position.z * kRadiansPerUnit;
    const float wave = (std::cos(phase) + std::cos(phase * 0.375f) + std::cos(phase * 0.05f)) * 0.333f;
    return zone.pulseMagnitude * wave + 1;
}

Vector4f WindZone::ComputeForce(const AABB& bounds, float time) const {
    const Transform& transform = *gameObject->GetTransform();
    float pulse = ComputePulse(*this, bounds.center, time);
    Vector3f direction = transform.TransformDirection({0, 0, 1});
    if (mode != kDirectional) {
        const Vector3f origin = transform.GetPosition();
        const float falloff = 1 - CalculateSqrDistanceToAABB(origin, bounds) / (radius * radius);
        const Vector3f crown = bounds.center + Vector3f{0, bounds.extent.y * 0.5f, 0};
        direction = crown - origin;
        if (!(falloff > 0) || SqrMagnitude(direction) == 0) return {};
        pulse *= falloff;
    }
    const Vector3f force = Normalize(direction) * (pulse * mainStrength);
    return {force.x, force.y, force.z, pulse * turbulence};
}

WindZoneList& GetWindZones() {
    static WindZoneList s_Zones;
    return s_Zones;
}

Vector4f ComputeWindForceAtPoint(WindZoneList& zones, const AABB& bounds) {
    const float time = float(GetTimeManager().GetTimeSinceLevelLoad());
    Vector4f force;
    zones.ForEach([&](const WindZone& zone) { force += zone.ComputeForce(bounds, time); });
    return force;
}
