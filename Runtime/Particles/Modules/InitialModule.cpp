#include "Runtime/Particles/Modules/InitialModule.h"
#include "Runtime/Particles/SimulationSpace.h"

void InitialModule::Validate() {
    constexpr float kShortestLifetime = 0.05f, kLongestLifetime = 100000;
    enabled = true;
    startLifetime.ClampScalar(kShortestLifetime, kLongestLifetime);
    startSize.ClampScalar(0);
    maxNumParticles = std::max(maxNumParticles, 0);
}

void InitialModule::ResetSeed(const ParticleSystemSettings& settings) { m_Random = Rand(settings.ChooseSeed()); }

size_t InitialModule::GetParticleLimit() const {
    constexpr int kMostParticles = 1 << 22; // a third of a gigabyte, so that no stored number exhausts the memory
    return size_t(std::min(maxNumParticles, kMostParticles));
}

float InitialModule::GetLifetime(float t, uint32_t draw) const {
    return ClampOrLowest(startLifetime.Evaluate(t, Rand::ToFraction(draw)), 0);
}

// One draw decides all start values, so the particle that lives longest is also the largest.
void InitialModule::StartParticle(ParticleStorage& particles, size_t i, const Matrix4x4f& emitMatrix, float t,
                                  uint32_t draw) {
    const float fraction = Rand::ToFraction(draw);
    particles.position[i] = emitMatrix.GetPosition();
    particles.velocity[i] = emitMatrix.GetAxis(2);
    particles.animatedVelocity[i] = {};
    particles.lifetime[i] = particles.startLifetime[i] = GetLifetime(t, draw);
    particles.size[i] = ClampOrLowest(startSize.Evaluate(t, fraction), 0);
    particles.rotation[i] = startRotation.Evaluate(t, fraction);
    particles.color[i] = startColor.Evaluate(t, ToRandomByte(draw));
    particles.randomSeed[i] = m_Random.Next();
    if (particles.HasAngularVelocity()) particles.angularVelocity[i] = 0;
    if (particles.HasAxisOfRotation()) particles.axisOfRotation[i] = {0, 0, 1};
    for (int k = 0; k < particles.GetEmitAccumulatorCount(); ++k) particles.emitAccumulators[k][i] = 0;
}

void InitialModule::Start(const ParticleSystemSettings& settings, ParticleStorage& particles,
                          const Matrix4x4f& emitMatrix, size_t first, float time) {
    const float t = time / settings.lengthInSec;
    for (size_t i = first; i < particles.GetCount(); ++i) StartParticle(particles, i, emitMatrix, t, m_Random.Next());
}

void InitialModule::Emit(const ParticleSystemSettings& settings, const ParticleSystemState& state,
                         ParticleStorage& particles, const ParticleEmissionBatch& batch) {
    const Matrix4x4f emitMatrix = GetEmitMatrix(settings, state);
    const float t = batch.time / settings.lengthInSec;
    size_t count = particles.GetCount();
    particles.Resize(count + batch.counts.total);
    for (size_t k = 0; k < batch.counts.total; ++k) {
        const uint32_t draw = m_Random.Next();
        const float headStart = k < batch.counts.fromRate ? (float(k) + batch.remainder) * batch.interval : 0;
        const float remaining = GetLifetime(t, draw) - batch.age - headStart;
        if (remaining < 0) continue;
        StartParticle(particles, count, emitMatrix, t, draw);
        particles.lifetime[count++] = remaining;
    }
    particles.Resize(count);
}

float InitialModule::GetStartSpeed(const ParticleSystemSettings& settings, const ParticleStorage& particles, size_t i,
                                   float time) const {
    return startSpeed.Evaluate(time / settings.lengthInSec, particles.GetRandomFraction(i, RandomOffset::StartSpeed));
}

Vector3f InitialModule::GetGravity(const ParticleSystemSettings& settings, const ParticleSystemState& state) const {
    return GetWorldToSystemTransform(settings, state)(state.worldGravity * gravityModifier);
}

void InitialModule::Update(const ParticleSystemSettings& settings, const ParticleSystemState& state,
                           ParticleStorage& particles, size_t first, size_t end, float dt) const {
    constexpr float kNegligibleSquaredGain = 9.999999e-9f;
    if (first == end) return;
    const Vector3f gain = GetGravity(settings, state) * dt;
    if (SqrMagnitude(gain) >= kNegligibleSquaredGain) AddToEachVector({&particles.velocity[first], end - first}, gain);
    memset(static_cast<void*>(&particles.animatedVelocity[first]), 0, (end - first) * sizeof(Vector3f));
    if (particles.HasAngularVelocity()) std::fill_n(&particles.angularVelocity[first], end - first, 0.f);
}
