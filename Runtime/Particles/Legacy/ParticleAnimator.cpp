#include "Runtime/Particles/Legacy/ParticleAnimator.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Particles/Values/PackedColor.h"
#include "Runtime/Particles/Values/ParticleMath.h"
#include "Runtime/Particles/Values/ParticleRandom.h"

static constexpr uint32_t kAnimatorSeed = 2;
static constinit Rand s_AnimatorRandom(kAnimatorSeed); // shared by all animators

void ParticleAnimator::CleanupClass() { s_AnimatorRandom = Rand(kAnimatorSeed); }

bool ParticleAnimator::ShouldAutodestruct(const LegacyParticleInfo& info) const {
    if (autodestruct == kAutodestructOff) return false;
    return autodestruct == kHasSeenParticles || (info.hadEmissionOn && !info.isEmissionOn);
}

void ParticleAnimator::UpdateAnimator(LegacyParticles& particles, LegacyParticleInfo& info, float dt) {
    constexpr float kOverdue = -100; // a delay in seconds that has already passed
    if (particles.empty()) {
        if (ShouldAutodestruct(info)) ScheduleObjectDestroy(*GetGameObject(), kOverdue);
        return;
    }
    if (autodestruct == kAwaitsParticles) autodestruct = kHasSeenParticles;
    if (stopSimulation) return;
    info.bounds = {};
    AnimateParticles(particles, info, dt);
    info.maxParticleSize = info.emitterParticleSize * (sizeGrow >= 0 ? std::pow(1 + sizeGrow, info.maxEnergy) : 1);
}

ColorRGBA32 ParticleAnimator::GetColor(const LegacyParticle& particle) const {
    constexpr int kLastKey = kColorKeyCount - 1;
    constexpr float kJustBeforeFirstKey = 3.99999f;
    const float keysLeft = ClampOrLowest(kLastKey * particle.energy / particle.startEnergy, 0, kJustBeforeFirstKey);
    const int whole = int(keysLeft), later = kLastKey - whole;
    return BlendPackedColors(colorKeys[later], colorKeys[later - 1], uint32_t((keysLeft - float(whole)) * 255 + 0.5f));
}

void ParticleAnimator::AnimateParticles(LegacyParticles& particles, LegacyParticleInfo& info, float dt) const {
    const Transform& transform = *GetGameObject()->GetTransform();
    const Vector3f axis = info.useWorldSpace
                              ? worldRotationAxis + transform.TransformDirection(localRotationAxis)
                              : localRotationAxis + transform.InverseTransformDirection(worldRotationAxis);
    const Vector3f turn = axis * dt, push = force * dt, jitter = randomForce * dt;
    const float kept = std::pow(damping, dt), growth = std::pow(1 + sizeGrow, dt);

    for (size_t i = 0; i < particles.size();) {
        LegacyParticle& particle = particles[i];
        particle.energy -= dt;
        if (!(particle.energy > 0)) {
            RemoveLegacyParticle(particles, i);
            continue;
        }
        if (animateColor) particle.color = GetColor(particle);
        const Vector3f signedRandom = Vector3f{1, 1, 1} - DrawThreeFractions(s_AnimatorRandom) * 2;
        particle.velocity = push + particle.velocity * kept + Scale(jitter, signedRandom);
        particle.velocity += Cross(turn, particle.velocity);
        particle.position += particle.velocity * dt;
        particle.size *= growth;
        particle.rotation += particle.angularVelocity * dt;
        info.bounds.Encapsulate(particle.position);
        ++i;
    }
}
