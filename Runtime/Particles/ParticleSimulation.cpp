// The update of one particle system by one frame's time.
#include "Runtime/Modules/IPhysics.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Particles/ParticleSystem.h"
#include "Runtime/Particles/Rendering/ParticleSystemRenderer.h"
#include "Runtime/Particles/SimulationSpace.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Settings/TimeManager.h"

// ---- On the main thread

void ParticleSystem::SimulateNow(Method method, float t) {
    m_State.deferTriggers = false;
    PrepareUpdate(t);
    const int raycastBudget = std::max(GetQualitySettings().GetCurrent().particleRaycastBudget, 0); // for each step
    UpdateFrame(StepSize::Fixed, method, size_t(raycastBudget), t);
    FinishUpdate();
}

void ParticleSystem::CopySurroundings() {
    const Transform& transform = *GetGameObject()->GetTransform();
    m_State.localToWorld = transform.GetWorldRotationTranslationMatrix();
    m_State.worldToLocal = transform.GetInverseWorldRotationTranslationMatrix();
    m_State.emitterScale = transform.GetLossyScale();
    m_State.worldGravity =
        GetIPhysics() && m_Modules.initial.gravityModifier ? GetIPhysics()->GetGravity() : Vector3f();

    const ParticleSystemRenderer* renderer = FindRenderer();
    const ParticleRenderSettings drawing = renderer ? renderer->GetSettings() : ParticleRenderSettings();
    m_State.isStretched = drawing.renderMode == ParticleSystemRenderMode::Stretched;
    m_State.stretchVelocityScale = drawing.velocityScale;
    m_State.stretchLengthScale = drawing.lengthScale;
    if (drawing.renderMode != ParticleSystemRenderMode::Mesh) return;
    TempVector<ParticleSystem*> drawn;
    CollectDrawnSystems(drawn);
    for (ParticleSystem* system : drawn) {
        system->EnableAxisOfRotation();
        system->m_State.meshReach = renderer->GetMeshReach();
    }
}

void ParticleSystem::EnableAxisOfRotation() {
    m_Particles.EnableAxisOfRotation();
    m_StagingParticles.EnableAxisOfRotation();
}

void ParticleSystem::PrepareUpdate(float dt) {
    const Vector3f positionBefore = m_State.localToWorld.GetPosition();
    CopySurroundings();
    if (m_Settings.moveWithTransform)
        m_State.emitterVelocity = {};
    else if (m_State.playing && dt > 0 && std::exchange(m_State.hasPath, true))
        m_State.emitterVelocity = (m_State.localToWorld.GetPosition() - positionBefore) / dt;
    MergeStaging();
    BuildSubEmitterTables();
    for (ParticleStorage* particles : {&m_Particles, &m_StagingParticles}) {
        if (m_Modules.rotation.enabled || m_Modules.rotationBySpeed.enabled) particles->EnableAngularVelocity();
        particles->SetEmitAccumulatorCount(int(m_State.subEmitters[kSubEmitterBirth].size()));
    }
    if (m_Modules.collision.enabled) m_Modules.collision.PrepareWorldPlanes(m_Settings, m_State);
    if (m_Modules.externalForces.enabled) ExternalForcesModule::PrepareWindZones(m_State);
}

void ParticleSystem::FinishUpdate() {
    FlushTriggerEvents();
    for (auto& table : m_State.subEmitters) table.clear();
    CollisionModule::ReleaseWorldPlanes(m_State);
    ExternalForcesModule::ReleaseWindZones(m_State);
    MergeStaging();
    HandBoundsToRenderer();
}

// ---- In the job

void ParticleSystem::MergeStaging() {
    if (m_StagingParticles.GetCount() == 0) return;
    const size_t count = m_Particles.GetCount();
    m_Particles.Resize(count + m_StagingParticles.GetCount());
    m_Particles.CopyFrom(m_StagingParticles, count, m_Particles.HasAxisOfRotation(), true);
    m_StagingParticles.Resize(0);
}

float ParticleSystem::GetStepSize(StepSize size, float dt) {
    constexpr float kLongestStep = 0.03f;
    if (size == StepSize::Fixed) return GetTimeManager().GetFixedDeltaTime();
    return dt <= kLongestStep ? dt : dt / std::ceil(dt / kLongestStep);
}

void ParticleSystem::UpdateFrame(StepSize size, Method method, size_t raycastBudget, float dt) {
    constexpr float kShortestStep = 1e-5f;
    m_State.raycastBudget = raycastBudget;
    const float step = GetStepSize(size, dt);
    if (!(step >= kShortestStep)) return;

    if (m_State.playing) {
        m_State.accumulatedTime += dt;
        const bool mayEmit = !m_State.stopEmitting && m_State.delayRemaining == 0;
        if (m_Modules.emission.type != EmissionModule::kPerSecond && mayEmit) EmitOverDistance(dt);
        RunSubSteps(method, step);
        if (method == Method::ClosedForm) SpawnEmissionBatches();
    }
    UpdateBounds();
}

/// Emits once for the whole frame, as the emitter's movement is known only from frame to frame.
void ParticleSystem::EmitOverDistance(float dt) {
    const float unwrapped = m_State.time + m_State.accumulatedTime, length = m_Settings.lengthInSec;
    const float end = m_Settings.looping ? std::fmod(unwrapped, length) : std::min(unwrapped, length);
    Emit(CountEmission(m_State.time, end, dt), end, dt, 0);
}

void ParticleSystem::RunSubSteps(Method method, float step) {
    constexpr float kRoundingSlack = 1e-3f; // in steps, so that a frame that was cut into n steps runs all n
    float& pending = m_State.accumulatedTime;
    const float delay = std::min(m_State.delayRemaining, pending);
    m_State.delayRemaining -= delay;
    pending -= delay;
    // Particles from before a restart live on during the delay.
    Advance(m_Particles, 0, delay, step);
    if (!(pending - step < pending)) pending = 0; // NaN, or too large for a step to change it

    const int count = std::min(FloatToInt(pending / step + kRoundingSlack), kMaxSubSteps);
    pending = count < kMaxSubSteps ? std::max(pending - float(count) * step, 0.f) : 0;

    for (int remaining = count - 1; remaining >= 0; --remaining) {
        if (!m_State.deferTriggers) m_State.timeAhead = float(remaining) * step;
        const float before = m_State.time;
        m_State.Tick(m_Settings, step);
        if (!m_Settings.looping && m_State.time >= m_Settings.lengthInSec) m_State.EndEmission();

        if (method == Method::ClosedForm)
            for (ParticleEmissionBatch& batch : m_State.emissionBatches) batch.age += step;
        else
            Update(m_Particles, 0, step);

        if (m_Modules.emission.type == EmissionModule::kPerSecond && !m_State.stopEmitting) {
            const EmissionCounts counts = CountEmission(before, m_State.time, step);
            if (method == Method::ClosedForm)
                RecordEmission(counts, m_State.time, step);
            else
                Emit(counts, m_State.time, step, float(remaining));
        }
        MergeStaging();
        if (remaining > 0 && m_Modules.externalForces.enabled) UpdateBounds(); // wind zones are chosen by the bounds
    }
}

// ---- Emission

EmissionCounts ParticleSystem::CountEmission(float from, float to, float dt) {
    if (!m_Modules.emission.enabled) return {};
    return m_Modules.emission.CalculateEmission(m_State.emission, m_State.emitterVelocity, from, to, dt,
                                                m_Settings.lengthInSec);
}

void ParticleSystem::Emit(EmissionCounts counts, float time, float step, float remainingSteps) {
    if (counts.total == 0) return;
    StartParticles(m_Particles, {.matrix = GetEmitMatrix(m_Settings, m_State),
                                 .emitterVelocity = m_State.emitterVelocity,
                                 .accumulator = m_State.emission,
                                 .counts = counts,
                                 .time = time,
                                 .step = step,
                                 .remainingSteps = remainingSteps});
}

/// Particles of the rate are born one after the other within the step, each where the emitter was at that time. A burst
/// is born at the step's end, but where the emitter is when the frame ends: a script may have moved it to the next hit.
/// There the burst loses the way that the inherited velocity will take it until then.
ParticleSystem::Launch::Birth ParticleSystem::Launch::FindBirth(size_t index, float inheritVelocity) const {
    if (index >= counts.fromRate) return {0, remainingSteps * inheritVelocity};
    const float lived = ClampOrLowest((float(index) + accumulator.remainder) * accumulator.spacing, 0, 1);
    return {lived, lived + remainingSteps};
}

/// Starts particles, which live through the rest of the step by themselves. Returns the index of the first.
size_t ParticleSystem::StartParticles(ParticleStorage& particles, const Launch& launch) {
    InitialModule& initial = m_Modules.initial;
    size_t end = std::min(particles.GetCount() + launch.counts.total, initial.GetParticleLimit());
    const size_t first = std::min(particles.GetCount(), end);
    particles.Resize(end);
    initial.Start(m_Settings, particles, launch.matrix, first, launch.time);
    if (m_Modules.shape.enabled) m_Modules.shape.Emit(m_State, particles, launch.matrix, first);
    for (size_t i = first; i < end; ++i) {
        particles.velocity[i] *= initial.GetStartSpeed(m_Settings, particles, i, launch.time);
        particles.velocity[i] += launch.emitterVelocity * initial.inheritVelocity;
    }

    for (size_t i = first; i < end;) {
        const auto [lived, wayTaken] = launch.FindBirth(i - first, initial.inheritVelocity);
        const float dt = lived * launch.step;
        UpdateModules(particles, i, i + 1, dt);
        particles.position[i] -= launch.emitterVelocity * (wayTaken * launch.step);
        particles.lifetime[i] -= dt;
        if (particles.lifetime[i] < 0) {
            KillParticleWithDeathSubEmitters(m_Settings, m_State, particles, i, end);
            continue;
        }
        particles.position[i] += particles.GetTotalVelocity(i) * dt;
        if (particles.HasAngularVelocity()) particles.rotation[i] += particles.angularVelocity[i] * dt;
        SubModule::UpdateBirth(m_Settings, m_State, particles, i, i + 1, dt);
        ++i;
    }
    particles.Resize(end);
    if (launch.counts.fromRate > 0 && m_Modules.collision.CastsRays()) {
        // Something may stand right before the emitter. The window of particles that cast rays stays where it is.
        const size_t nextRaycastIndex = m_State.nextRaycastIndex;
        m_Modules.collision.Update(m_Settings, m_State, particles, first, launch.step);
        m_State.nextRaycastIndex = nextRaycastIndex;
    }
    return first;
}

// ---- One step

void ParticleSystem::Update(ParticleStorage& particles, size_t first, float dt) {
    UpdateModules(particles, first, particles.GetCount(), dt);
    Integrate(particles, first, dt);
    UpdateAfterIntegrate(particles, first, dt);
}

/// Lets particles live on by themselves while the system's own time stands still.
void ParticleSystem::Advance(ParticleStorage& particles, size_t first, float seconds, float longestStep) {
    if (!(seconds > kNegligibleTime && longestStep > kNegligibleTime)) return;
    const int count = std::clamp(FloatToInt(std::ceil(seconds / longestStep)), 1, kMaxSubSteps);
    for (int i = 0; i < count && particles.GetCount() > first; ++i) Update(particles, first, seconds / float(count));
}

void ParticleSystem::UpdateModules(ParticleStorage& particles, size_t first, size_t end, float dt) {
    ParticleModules& m = m_Modules;
    m.initial.Update(m_Settings, m_State, particles, first, end, dt);
    if (m.rotation.enabled) m.rotation.Update(particles, first, end);
    if (m.velocity.enabled) m.velocity.Update(m_Settings, m_State, particles, first, end);
    if (m.force.enabled) m.force.Update(m_Settings, m_State, particles, first, end, dt);
    if (m.externalForces.enabled) m.externalForces.Update(m_Settings, m_State, particles, first, end, dt);
    if (m.clampVelocity.enabled) m.clampVelocity.Update(m_Settings, m_State, particles, first, end);
    if (m.rotationBySpeed.enabled) m.rotationBySpeed.Update(particles, first, end);
}

void ParticleSystem::Integrate(ParticleStorage& particles, size_t first, float dt) {
    if (ShortenLifetimes({particles.lifetime.data() + first, particles.GetCount() - first}, dt))
        KillExpiredParticles(m_Settings, m_State, particles, first);
    const size_t count = particles.GetCount();
    AdvancePositions({particles.position.data() + first, count - first}, particles.velocity.data() + first,
                     particles.animatedVelocity.data() + first, dt);
    if (!particles.HasAngularVelocity()) return;
    for (size_t i = first; i < count; ++i) particles.rotation[i] += particles.angularVelocity[i] * dt;
}

void ParticleSystem::UpdateAfterIntegrate(ParticleStorage& particles, size_t first, float dt) {
    SubModule::UpdateBirth(m_Settings, m_State, particles, first, particles.GetCount(), dt);
    if (m_Modules.collision.enabled) m_Modules.collision.Update(m_Settings, m_State, particles, first, dt);
}

// ---- The closed form

void ParticleSystem::RecordEmission(EmissionCounts counts, float time, float step) {
    size_t room = m_Modules.initial.GetParticleLimit();
    for (const ParticleEmissionBatch& batch : m_State.emissionBatches) room -= batch.counts.total;
    counts.total = std::min(counts.total, room);
    if (counts.total == 0) return;
    m_State.emissionBatches.push_back({.time = time,
                                       .remainder = m_State.emission.remainder,
                                       .interval = m_State.emission.spacing * step,
                                       .counts = counts});
}

void ParticleSystem::SpawnEmissionBatches() {
    ParticleModules& m = m_Modules;
    ParticleStorage& particles = m_Particles;
    const Vector3f gravity = m.initial.GetGravity(m_Settings, m_State);
    particles.Resize(0);
    for (const ParticleEmissionBatch& batch : m_State.emissionBatches) {
        const size_t first = particles.GetCount();
        m.initial.Emit(m_Settings, m_State, particles, batch);
        if (m.shape.enabled) m.shape.Emit(m_State, particles, GetEmitMatrix(m_Settings, m_State), first);
        for (size_t i = first; i < particles.GetCount(); ++i) {
            const float lived = particles.GetSecondsLived(i);
            particles.velocity[i] *= m.initial.GetStartSpeed(m_Settings, particles, i, batch.time);
            particles.position[i] += particles.velocity[i] * lived + gravity * (lived * lived / 2);
            particles.velocity[i] += gravity * lived;
        }
    }
    m_State.emissionBatches.clear();
    if (m.rotation.enabled) m.rotation.Integrate(particles);
    if (m.velocity.enabled) m.velocity.UpdateProcedural(m_Settings, m_State, particles);
    if (m.force.enabled) m.force.Integrate(m_Settings, m_State, particles);
}
