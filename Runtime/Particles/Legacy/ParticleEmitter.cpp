#include "Runtime/Particles/Legacy/ParticleEmitter.h"
#include "Runtime/Math/Rand.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Particles/Legacy/LegacyParticleRenderer.h"
#include "Runtime/Particles/Legacy/ParticleAnimator.h"
#include "Runtime/Particles/Legacy/WorldParticleCollider.h"
#include "Runtime/Particles/Values/ParticleMath.h"
#include "Runtime/Settings/TimeManager.h"
#include <optional>

static constexpr uint32_t kEmitterSeed = 5;
static constinit Rand s_EmitterRandom(kEmitterSeed); // shared by all emitters
static std::optional<ParticleEmitterList> s_Emitters;

ParticleEmitterList& GetParticleEmitterList() { return s_Emitters ? *s_Emitters : s_Emitters.emplace(); }

void ParticleEmitter::CleanupClass() {
    s_EmitterRandom = Rand(kEmitterSeed);
    s_Emitters.reset();
}

void ParticleEmitter::ReleaseMainThreadResources() {
    node.Leave();
    Component::ReleaseMainThreadResources();
}

void ParticleEmitter::UpdateAllEmitters() {
    const float dt = GetTimeManager().GetDeltaTime();
    if (dt < kNegligibleTime) return;
    GetParticleEmitterList().ForEach([dt](ParticleEmitter& emitter) { emitter.UpdateParticleSystem(dt); });
}

void ParticleEmitter::UpdateParticleSystem(float dt) {
    constexpr float kLongestLife = 1e20f;
    if (!IsActive() || !enabled) return;
    info.emitterParticleSize = info.maxParticleSize = maxSize;
    info.maxEnergy = ClampOrLowest(maxEnergy, 0, kLongestLife);
    info.useWorldSpace = useWorldSpace;
    info.hadEmissionOn |= emit;
    info.isEmissionOn = emit;

    const GameObject& gameObject = *GetGameObject();
    auto* animator = gameObject.FindComponent<ParticleAnimator>();
    const bool isSpent = animator && oneShot && particles.empty() && animator->ShouldAutodestruct(info);
    if (emit && !isSpent) TimedEmit(dt);
    if (animator) animator->UpdateAnimator(particles, info, dt);
    if (auto* collider = gameObject.FindComponent<WorldParticleCollider>())
        collider->UpdateParticleCollider(particles, info, dt);
    if (IsDestroyed() || !IsActive()) return; // a receiver of the collider's messages may have done this
    if (auto* renderer = gameObject.FindComponent<LegacyParticleRenderer>()) renderer->ParticlesChanged();
}

size_t ParticleEmitter::GetCapacityTarget() const {
    constexpr float kAlmostOne = 0.99999994f;
    if (oneShot) return maxEmission <= kMaxParticles ? FloatToInt<uint32_t>(maxEmission + 0.5f) : kMaxParticles;
    const float population = maxEmission * maxEnergy;
    return population <= kMaxParticles ? FloatToInt<uint32_t>(population + kAlmostOne) : kMaxParticles + 1;
}

void ParticleEmitter::TimedEmit(float dt) {
    const size_t target = GetCapacityTarget();
    particles.reserve(target);
    const float rate = std::min(MixByFraction(maxEmission, minEmission, s_EmitterRandom.NextFraction()), float(target));

    size_t count = 0;
    if (!oneShot) {
        const float due = rate * dt + m_EmissionAccumulator;
        count = FloatToInt<uint32_t>(due);
        m_EmissionAccumulator = due - float(count);
    } else if (particles.empty()) {
        count = FloatToInt<uint32_t>(rate + 0.5f);
    }
    m_PreviousEmitterPosition = useWorldSpace ? m_EmitterPosition : Vector3f();
    m_EmitterPosition = FindEmitterPosition();
    Emit(std::min(count, particles.capacity() - particles.size()), CalcInvDeltaTime(dt));
}

void ParticleEmitter::Emit(size_t count, float inverseDeltaTime) {
    if (count == 0) return;
    if (std::exchange(m_IsFirstEmissionPending, false)) ResetEmitterPosition();
    const size_t first = particles.size(), end = std::min(first + count, kMaxParticles);
    if (end <= first) return;
    particles.resize(end);
    Vector3f velocity;
    Matrix3x3f rotation;
    GetEmitterVelocityAndRotation(velocity, rotation, inverseDeltaTime);
    SetupParticles(particles, velocity, rotation, first);
}

Vector3f ParticleEmitter::FindEmitterPosition() const {
    return useWorldSpace ? GetGameObject()->GetTransform()->GetPosition() : Vector3f();
}

void ParticleEmitter::ResetEmitterPosition() { m_PreviousEmitterPosition = m_EmitterPosition = FindEmitterPosition(); }

void ParticleEmitter::GetEmitterVelocityAndRotation(Vector3f& velocity, Matrix3x3f& rotation, float inverseDeltaTime) {
    const Transform& transform = *GetGameObject()->GetTransform();
    if (!useWorldSpace) {
        rotation = {};
        velocity = localVelocity + transform.InverseTransformDirection(worldVelocity);
        return;
    }
    m_EmitterPosition = transform.GetPosition();
    QuaternionToMatrix3x3(transform.GetRotation(), rotation);
    const Vector3f ownVelocity = (m_EmitterPosition - m_PreviousEmitterPosition) * inverseDeltaTime;
    velocity = rotation.TransformVector(localVelocity) + worldVelocity + ownVelocity * emitterVelocityScale;
}
