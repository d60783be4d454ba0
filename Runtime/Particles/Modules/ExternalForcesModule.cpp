#include "Runtime/Particles/Modules/ExternalForcesModule.h"
#include "Runtime/Camera/Lighting/WindZones.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Particles/SimulationSpace.h"
#include "Runtime/Settings/TimeManager.h"
#include <numbers>

/// Gusts are the sum of three waves whose periods seldom coincide.
static float GetGustingStrength(const WindZone& zone, float time) {
    const float phase = time * std::numbers::pi_v<float> * zone.pulseFrequency;
    const float pulse = (std::cos(phase) + std::cos(0.375f * phase) + std::cos(0.05f * phase)) * 0.333f;
    return zone.mainStrength * (1 + zone.pulseMagnitude * pulse);
}

void ExternalForcesModule::PrepareWindZones(ParticleSystemState& state) {
    const auto time = float(GetTimeManager().GetTimeSinceLevelLoad());
    state.windRecords.clear();
    GetWindZones().ForEach([&](const WindZone& zone) {
        const Matrix4x4f& place = zone.gameObject->GetTransform()->GetLocalToWorldMatrix();
        state.windRecords.push_back({.position = place.GetPosition(),
                                     .direction = place.GetAxis(2),
                                     .mode = zone.mode,
                                     .radius = zone.radius,
                                     .strength = GetGustingStrength(zone, time)});
    });
}

void ExternalForcesModule::ReleaseWindZones(ParticleSystemState& state) { state.windRecords.clear(); }

void ExternalForcesModule::Update(const ParticleSystemSettings& settings, const ParticleSystemState& state,
                                  ParticleStorage& particles, size_t first, size_t end, float dt) const {
    const SpaceChange toSystem = GetWorldToSystemTransform(settings, state);
    for (const WindRecord& wind : state.windRecords) {
        const float gain = wind.strength * multiplier * dt;
        if (wind.mode == WindZone::kDirectional)
            AddToEachVector({particles.velocity.data() + first, end - first}, toSystem(wind.direction) * gain);
        if (wind.mode != WindZone::kSpherical) continue;

        const Vector3f center = toSystem.MovePoint(wind.position);
        if (!IntersectAABBSphere(AABB(state.bounds), {center, wind.radius})) continue;
        for (size_t i = first; i < end; ++i) {
            const Vector3f inwards = center - particles.position[i];
            const float distance = ClampOrLowest(Magnitude(inwards) / wind.radius, 0, 1);
            particles.velocity[i] += GetDirectionOr(inwards) * (gain * (1 - distance * distance));
        }
    }
}
