#include "Runtime/Particles/Modules/ClampVelocityModule.h"
#include "Runtime/Particles/Modules/ForceModule.h"
#include "Runtime/Particles/Modules/VelocityModule.h"
#include "Runtime/Particles/SimulationSpace.h"
#include "Runtime/Particles/Values/MinMaxIntegral.h"

namespace {
struct AxisIntegrals {
    MinMaxIntegral x, y, z;

    AxisIntegrals(const AxisCurvesModule& module, MinMaxIntegral::Order order)
        : x(module.x, order),
          y(module.y, order),
          z(module.z, order) {}
    Vector3f Evaluate(float t, const Vector3f& random) const {
        return {x.Evaluate(t, random.x), y.Evaluate(t, random.y), z.Evaluate(t, random.z)};
    }
};
} // namespace

// ---- Velocity

void VelocityModule::Update(const ParticleSystemSettings& settings, const ParticleSystemState& state,
                            ParticleStorage& particles, size_t first, size_t end) const {
    const SpaceChange toSystem = GetModuleToSystemTransform(settings, state, inWorldSpace);
    if (IsConstant())
        return AddToEachVector({particles.animatedVelocity.data() + first, end - first}, toSystem(Evaluate(0, {})));
    for (size_t i = first; i < end; ++i) {
        const Vector3f random = particles.GetRandomFractions(i, RandomOffset::Velocity);
        particles.animatedVelocity[i] += toSystem(Evaluate(particles.GetAge(i), random));
    }
}

void VelocityModule::UpdateProcedural(const ParticleSystemSettings& settings, const ParticleSystemState& state,
                                      ParticleStorage& particles) const {
    const SpaceChange toSystem = GetModuleToSystemTransform(settings, state, inWorldSpace);
    const AxisIntegrals way(*this, MinMaxIntegral::kSingle);
    for (size_t i = 0; i < particles.GetCount(); ++i) {
        const Vector3f random = particles.GetRandomFractions(i, RandomOffset::Velocity);
        particles.position[i] += toSystem(way.Evaluate(particles.GetAge(i), random) * particles.startLifetime[i]);
    }
    Update(settings, state, particles, 0, particles.GetCount());
}

MinMaxAABB VelocityModule::CalculateProceduralBounds(const ParticleSystemState& state, float maxLifetime) const {
    return GetLocalOffsetBox(x.GetIntegralRange(), y.GetIntegralRange(), z.GetIntegralRange(), maxLifetime,
                             inWorldSpace, state);
}

// ---- Force

void ForceModule::Update(const ParticleSystemSettings& settings, const ParticleSystemState& state,
                         ParticleStorage& particles, size_t first, size_t end, float dt) {
    const SpaceChange toSystem = GetModuleToSystemTransform(settings, state, inWorldSpace);
    if (IsConstant()) {
        AddToEachVector({particles.velocity.data() + first, end - first}, toSystem(Evaluate(0, {})) * dt);
    } else if (randomizePerFrame) {
        for (size_t i = first; i < end; ++i)
            particles.velocity[i] += toSystem(Evaluate(particles.GetAge(i), DrawThreeFractions(m_Random))) * dt;
    } else {
        for (size_t i = first; i < end; ++i) {
            const float age = particles.GetAge(i);
            const Vector3f random = particles.GetRandomFractions(i, RandomOffset::Force);
            const Vector3f force = {x.EvaluateOnPolynomials(age, random.x), y.EvaluateOnPolynomials(age, random.y),
                                    z.EvaluateOnPolynomials(age, random.z)};
            particles.velocity[i] += toSystem(force) * dt;
        }
    }
}

void ForceModule::Integrate(const ParticleSystemSettings& settings, const ParticleSystemState& state,
                            ParticleStorage& particles) const {
    const SpaceChange toSystem = GetModuleToSystemTransform(settings, state, inWorldSpace);
    const AxisIntegrals speed(*this, MinMaxIntegral::kSingle), way(*this, MinMaxIntegral::kDouble);
    for (size_t i = 0; i < particles.GetCount(); ++i) {
        const float age = particles.GetAge(i), life = particles.startLifetime[i];
        const Vector3f random = particles.GetRandomFractions(i, RandomOffset::Force);
        particles.velocity[i] += toSystem(speed.Evaluate(age, random) * life);
        particles.position[i] += toSystem(way.Evaluate(age, random) * (life * life));
    }
}

MinMaxAABB ForceModule::GetBounds(const ParticleSystemState& state, float maxLifetime) const {
    return GetLocalOffsetBox(x.GetDoubleIntegralRange(), y.GetDoubleIntegralRange(), z.GetDoubleIntegralRange(),
                             maxLifetime * maxLifetime, inWorldSpace, state);
}

// ---- Limit

void ClampVelocityModule::Validate() {
    dampen = ClampOrLowest(dampen, 0, 1);
    for (MinMaxCurve* limit : {&x, &y, &z, &magnitude}) limit->ClampScalar(0);
}

void ClampVelocityModule::Update(const ParticleSystemSettings& settings, const ParticleSystemState& state,
                                 ParticleStorage& particles, size_t first, size_t end) const {
    if (!separateAxis) {
        return magnitude.SpecializeOnPolynomials([&](auto evaluate) {
            for (size_t i = first; i < end; ++i) {
                const float random = particles.GetRandomFraction(i, RandomOffset::ClampVelocity);
                const float limit = evaluate(particles.GetAge(i), random), speed = particles.GetSpeed(i);
                const float factor = speed > kNegligibleLength ? SoftLimit(speed, limit) / speed : 0;
                particles.velocity[i] = particles.GetTotalVelocity(i) * factor - particles.animatedVelocity[i];
            }
        });
    }
    const auto [toSystem, toModule] = GetSimulationSpaceTransforms(settings, state, inWorldSpace);
    for (size_t i = first; i < end; ++i) {
        const Vector3f random = particles.GetRandomFractions(i, RandomOffset::ClampVelocity);
        const Vector3f limits = Evaluate(particles.GetAge(i), random), total = toModule(particles.GetTotalVelocity(i));
        const Vector3f limited = Vector3f::Build([&](auto axis) {
            const float speed = SoftLimit(std::abs(total.*axis), limits.*axis);
            return total.*axis < 0 ? -speed : speed;
        });
        particles.velocity[i] = toSystem(limited) - particles.animatedVelocity[i];
    }
}
