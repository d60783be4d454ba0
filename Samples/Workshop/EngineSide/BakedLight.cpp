/*
 * Works out lamp light at points in space, for lightmap texels and for light probes. Both paths
 * take each lamp's share from LightFrom, which weakens it by cone, distance and shadow and finds
 * the shadow by marching towards the lamp with DistanceToBlockers. LightSurface weights that share
 * by the surface's angle and adds ambient light, while BakeProbes keeps the direction and gathers
 * it in spherical harmonics.
 */
#include "Samples/Workshop/EngineSide/BakedLight.h"
#include "Packer/Lighting/ProbeGrid.h"
#include "Runtime/Camera/Lighting/Probes/LightProbes.h"
#include <numbers>

using UlmarEngine::Mathf;

float BakedLight::DistanceToBlockers(const Vector3& position) const {
    float nearest = INFINITY;
    for (const UlmarEngine::Bounds& box : blockers) {
        // Clamping the position into the box gives the box's nearest point, so a position inside
        // has distance 0. Without blockers the result is infinite, which counts as open and
        // unshadowed.
        const Vector3 onBox = Vector3::Max(box.min(), Vector3::Min(box.max(), position));
        nearest = Mathf::Min(nearest, Vector3::Distance(position, onBox));
    }
    return nearest;
}

BakedLight::Vector3 BakedLight::LightFrom(const Lamp& lamp, const Vector3& position) const {
    const float distance = Vector3::Distance(lamp.position, position);
    const Vector3 toLamp = (lamp.position - position) / distance, axis = lamp.position - lamp.target;
    // `coneAngle` spans the whole cone, so its rim lies at half of it, hence 360: for 60 degrees,
    // the cosine of 30, about 0.866.
    const float rim = Mathf::Cos(lamp.coneAngle * std::numbers::pi_v<float> / 360);
    const float inCone = Mathf::InverseLerp(rim, 1, Vector3::Dot(toLamp, axis.normalized()));

    // Sphere tracing: the nearer the ray passes to a blocker, the deeper the point lies in its penumbra.
    constexpr float kSharpness = 12, kShortestStep = 0.02f;
    float visible = 1;
    for (float way = kShortestStep; inCone > 0 && visible > 0 && way < distance;) {
        const float clearance = DistanceToBlockers(position + toLamp * way);
        // A blocker 0.1 away from the ray after 2 units leaves 12 * 0.1 / 2 = 0.6 of the light.
        visible = Mathf::Min(visible, kSharpness * clearance / way);
        way += Mathf::Max(clearance, kShortestStep);
    }
    // The polynomial softens the cone's rim. Light falls off with the distance, not its square,
    // and is 1 at the target's distance and a half at twice that.
    return lamp.color * (inCone * inCone * (3 - 2 * inCone) * visible * axis.magnitude() / distance);
}

UlmarEngine::Color BakedLight::LightSurface(const Vector3& position, const Vector3& normal) const {
    float openness = 0;
    // A blocker nearer than the sample's height takes away part of that sample's third, so corners
    // get less ambient light.
    for (const float height : {0.08f, 0.2f, 0.45f})
        openness += Mathf::Clamp01(DistanceToBlockers(position + normal * height) / height) / 3;

    Vector3 light = ambient * openness;
    for (const Lamp& lamp : lamps) {
        const float facing = Vector3::Dot(normal, (lamp.position - position).normalized());
        light = light + LightFrom(lamp, position) * Mathf::Max(facing, 0);
    }
    return {light.x / 2, light.y / 2, light.z / 2}; // shaders double a lightmap's colours
}

PackedObject BakedLight::BakeProbes(const UlmarEngine::Bounds& box, const std::array<int, 3>& counts) const {
    const auto toEngine = [](const Vector3& v) { return Vector3f(v.x, v.y, v.z); };
    auto* probes = CreateObject<LightProbes>();
    probes->SetMesh(BakeProbeGrid({toEngine(box.min()), toEngine(box.max())}, counts, [&](const Vector3f& probe) {
        const Vector3 position(probe.x, probe.y, probe.z);
        SphericalHarmonics light;
        for (const Lamp& lamp : lamps)
            light.AddDirectionalLight(toEngine((lamp.position - position).normalized()),
                                      toEngine(LightFrom(lamp, position)));
        return light;
    }));
    return probes;
}
