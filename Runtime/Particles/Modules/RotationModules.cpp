#include "Runtime/Particles/Modules/RotationBySpeedModule.h"
#include "Runtime/Particles/Modules/RotationModule.h"
#include "Runtime/Particles/ParticleStorage.h"
#include "Runtime/Particles/Values/MinMaxIntegral.h"

void RotationModule::Update(ParticleStorage& particles, size_t first, size_t end) const {
    if (!particles.HasAngularVelocity()) return;
    curve.SpecializeOnPolynomials([&](auto evaluate) {
        for (size_t i = first; i < end; ++i) {
            const float random = particles.GetRandomFraction(i, RandomOffset::Rotation);
            particles.angularVelocity[i] += evaluate(particles.GetAge(i), random);
        }
    });
}

void RotationModule::Integrate(ParticleStorage& particles) const {
    const MinMaxIntegral turn(curve, MinMaxIntegral::kSingle);
    for (size_t i = 0; i < particles.GetCount(); ++i) {
        const float random = particles.GetRandomFraction(i, RandomOffset::Rotation);
        particles.rotation[i] += particles.startLifetime[i] * turn.Evaluate(particles.GetAge(i), random);
    }
}

void RotationBySpeedModule::Update(ParticleStorage& particles, size_t first, size_t end) const {
    if (!particles.HasAngularVelocity()) return;
    const RangeScaleOffset speeds = GetRangeScaleOffset(range);
    curve.SpecializeOnPolynomials([&](auto evaluate) {
        for (size_t i = first; i < end; ++i) {
            const float random = particles.GetRandomFraction(i, RandomOffset::RotationBySpeed);
            particles.angularVelocity[i] += evaluate(speeds.Map(particles.GetSpeed(i)), random);
        }
    });
}
