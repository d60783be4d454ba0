#include "Runtime/Particles/ParticleSystem.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Particles/Rendering/ParticleSystemRenderer.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/Transfer.h"

// ---- Its life as an object

template <class Kind> void ParticleSystem::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    m_Settings.Transfer(transfer);
    m_Modules.ForEach([&](auto& module) { transfer.Transfer(module, module.kTypeName); });
    if (!transfer.IsReading()) return; // other transfers may run during the system's job, and change nothing
    Validate();
    m_State.proceduralModeInvalid = true;
}
IMPLEMENT_TRANSFER(ParticleSystem)

namespace {
/// Rebuilds the polynomial forms of a module's curves. Animations write only the stored fields, which outdates them.
struct CurveRebuilder {
    template <class Field> void Transfer(Field& field, const char*) {
        if constexpr (std::is_same_v<Field, MinMaxCurve>) field.Rebuild();
    }
    void SetVersion(int) {}
    void Align() {}
};
} // namespace

void ParticleSystem::Validate() {
    m_Settings.Validate();
    CurveRebuilder rebuilder;
    m_Modules.ForEach([&](auto& module) {
        module.Validate();
        module.Transfer(rebuilder);
    });
    m_State.supportsProceduralMode = SupportsProceduralMode();
}

void ParticleSystem::AwakeAfterLoad(AwakeMode mode) {
    SyncJobs();
    Super::AwakeAfterLoad(mode);
    Validate();
    m_Modules.shape.BindMesh(*this);
    if (mode == kAwakeFieldsWritten || mode == kAwakeAnimated) return; // may happen in every frame, so playback goes on

    ResetSeeds();
    if (!IsActive()) return;
    CopySurroundings();
    BuildSubEmitterTables(); // marks the children before one that is prewarmed emits by itself
    for (auto& table : m_State.subEmitters) table.clear();
    m_State.proceduralModeInvalid = m_State.isSubEmitterChild;
    if (m_Settings.playOnAwake) {
        Play(false);
        m_State.isPrewarmDue = m_Settings.prewarm;
    }
    if (GetParticleCount() > 0 || (m_State.playing && !m_State.culled)) AddToActiveList();
}

void ParticleSystem::ResetSeeds() {
    m_Modules.initial.ResetSeed(m_Settings);
    m_Modules.shape.ResetSeed(m_Settings);
}

void ParticleSystem::ResetFromContext() {
    if (!GetGameObject() || FindRenderer()) return;
    std::string error;
    if (!GetGameObject()->AddComponentWithChecks({ParticleSystemRenderer::kClassID}, error))
        ReportFormatted(__FILE__, __LINE__, kReportLog, GetInstanceID(), "%s", error.c_str());
}

void ParticleSystem::Deactivate(DeactivateMode mode) {
    StopAndClear(false);
    m_Particles.collisionEvents.Clear();
    Super::Deactivate(mode);
}

void ParticleSystem::ReleaseMainThreadResources() {
    SyncJobs(); // also when it is inactive: a parent's job may be reading its emission module
    RemoveFromActiveList();
    m_Modules.shape.ClearCachedMesh();
    Super::ReleaseMainThreadResources();
}

void ParticleSystem::OnDidModifyMesh() {
    SyncJobs();
    m_Modules.shape.BuildMeshCaches();
}

void ParticleSystem::OnDidModifyMeshDelete(Mesh*) {
    SyncJobs();
    m_Modules.shape.ClearCachedMesh();
}

ParticleSystemRenderer* ParticleSystem::FindRenderer() const {
    return GetGameObject() ? GetGameObject()->FindComponent<ParticleSystemRenderer>() : nullptr;
}

// ---- Playback

void ParticleSystem::Play(bool allowPrewarm) {
    SyncJobs();
    if (!IsActive()) return;
    if (m_State.isSubEmitterChild) {
        if (m_State.playing) return;
        m_State.playing = true;
        m_State.resumesOnPlay = false;
        return AddToActiveList();
    }
    const bool wasEmitting = m_State.playing && !m_State.stopEmitting;
    // Restarted offscreen in every frame, a thruster would return without its flame. Only bursts need the restart.
    if (wasEmitting && m_State.culled && m_Modules.emission.burstCount == 0) return;
    if (!wasEmitting) m_State.hasPath = false;
    m_State.stopEmitting = false;
    if (!m_State.resumesOnPlay) {
        // The fraction of a particle that is due outlives a restart, as scripts may play and stop in every frame. Only
        // a one-shot begins anew, and so emits the same number each time.
        if (!wasEmitting && !m_Settings.looping) m_State.emission = {};
        Restart(allowPrewarm);
    }
    m_State.playing = true;
    if (m_State.culled && CanCull())
        Cull();
    else
        AddToActiveList();
}

void ParticleSystem::Restart(bool allowPrewarm) {
    if (!m_Settings.prewarm)
        m_State.delayRemaining = m_Settings.startDelay;
    else if (allowPrewarm)
        PrewarmIfLooping();
    m_State.time = m_State.accumulatedTime = 0;
    m_State.loopCount = 0;
    m_State.proceduralModeInvalid = false;
}

void ParticleSystem::PrewarmIfLooping() {
    if (m_Settings.prewarm && m_Settings.looping) Simulate(true, 0);
}

void ParticleSystem::Stop() {
    SyncJobs();
    m_State.EndEmission();
    if (m_State.culled && m_ActiveIndex == kNotActive) m_State.playing = false; // no update will end a culled system
}

void ParticleSystem::Clear(bool updateBounds) {
    SyncJobs();
    m_Particles.Resize(0);
    m_StagingParticles.Resize(0);
    m_State.emissionBatches.clear();
    m_State.isPrewarmDue = false;
    if (m_State.stopEmitting) {
        m_State.playing = false;
        RemoveFromActiveList();
    }
    if (!updateBounds) return;
    UpdateBounds();
    FinishUpdate();
}

void ParticleSystem::StopAndClear(bool updateBounds) {
    Stop();
    Clear(updateBounds);
}

// ---- Skipping ahead

void ParticleSystem::Simulate(bool restart, float t) {
    SyncJobs();
    if (!GetGameObject()) return;
    if (restart) {
        if (!SimulateFromStart(t)) return StopAndClear(true);
    } else {
        m_State.playing = true;
        SimulateNow(Method::Stepped, t);
    }
    m_State.playing = false;
    m_State.resumesOnPlay = true;
    RemoveFromActiveList();
}

bool ParticleSystem::SimulateFromStart(float t) {
    ResetSeeds();
    StopAndClear(true);
    Play(false);

    const float delay = std::min(m_State.delayRemaining, t);
    m_State.delayRemaining -= delay;
    const std::optional<float> window = PrepareSimulateWindow(t - delay);
    if (!window) return false;
    SimulateNow(CanCull() ? Method::ClosedForm : Method::Stepped, *window);
    return true;
}

/// Only the last lifetime before `time` leaves particles behind. Sets the clocks to the start of that window, and
/// returns its length in seconds, or nothing if no particles would be left.
std::optional<float> ParticleSystem::PrepareSimulateWindow(float time) {
    const float length = m_Settings.lengthInSec, step = GetTimeManager().GetFixedDeltaTime();
    const float ownLifetime = ClampOrLowest(m_Modules.initial.startLifetime.GetScalarRange().max, 0);
    if (!m_Settings.looping && length + ownLifetime < time) return {};
    const float lifetime = std::max(ownLifetime, GetMaxSubEmitterLifetime(ownLifetime));

    float window = std::fmod(time, step) + lifetime;
    float start = time - window;
    if (!m_Settings.prewarm || !m_Settings.looping) { // nothing comes before time 0
        window = std::min(window, time);
        start = std::max(start, 0.f);
    }
    const bool isBeforeZero = start < 0;
    const float span = std::abs(start);
    if (isBeforeZero) start = length + std::fmod(start, length);
    const float end = start + span;
    if (!(start + step > start) || !(end + step > end)) {
        ReportErrorAbout(GetInstanceID(), "Precision issue while prewarming particle system - 'Duration' or "
                                          "'Start Lifetime' is likely a too large value.");
        return {};
    }
    // An emission that begins before 0 gets there with no particle due. Any other has run for `span` seconds: replayed
    // from `start` instead of 0, the fraction that is due then is exact for a steady rate.
    const float remainder = ReplayEmission(start, end);
    m_State.emission.remainder = (isBeforeZero ? 1 - remainder : remainder) + kNegligibleTime;
    m_State.time = m_Settings.looping ? std::fmod(start, length) : std::min(start, length);
    return window;
}

/// The fraction of a particle that the emission between two times leaves over.
float ParticleSystem::ReplayEmission(float from, float to) const {
    if (!m_Modules.emission.enabled) return 0;
    const float length = m_Settings.lengthInSec;
    // One whole pass is replayed for all of them, as a system may resume after an hour.
    const float passes = std::floor((to - from) / length);
    const double inPasses = passes > 0 ? double(passes) * CountRateParticles(from, from + length) : 0;
    const double all = inPasses + CountRateParticles(from + passes * length, to);
    return float(all - std::floor(all));
}

/// The particles that the rate emits between two times, with the fraction that is still due.
double ParticleSystem::CountRateParticles(float from, float to) const {
    constexpr float kMostStepsPerPass = 500; // of a long pass with a changing rate, the result is an estimate
    const float length = m_Settings.lengthInSec;
    const float step = std::max(GetTimeManager().GetFixedDeltaTime(), length / kMostStepsPerPass);
    EmissionAccumulator scratch;
    size_t count = 0;
    for (int i = 0; i < kMaxSubSteps && from + kNegligibleTime < to; ++i) {
        const float next = std::min(from + step, to);
        count += m_Modules.emission
                     .CalculateEmission(scratch, {}, std::fmod(from, length), std::fmod(next, length), step, length)
                     .fromRate;
        from = next;
    }
    return double(count) + scratch.remainder;
}

// ---- Culling

bool ParticleSystem::SupportsProceduralMode() const {
    const ParticleModules& m = m_Modules;
    if (!m_Settings.moveWithTransform || m.initial.startLifetime.IsRandom()) return false;
    if (m.emission.type != EmissionModule::kPerSecond) return false;
    if (m.externalForces.enabled || m.clampVelocity.enabled || m.rotationBySpeed.enabled) return false;
    if (m.collision.enabled || m.sub.enabled) return false;
    if (m.rotation.enabled && !m.rotation.curve.AreCurvesPolynomial()) return false;
    if (m.velocity.enabled && !m.velocity.AreCurvesPolynomial()) return false;
    return !m.force.enabled || (m.force.AreCurvesPolynomial() && !m.force.randomizePerFrame);
}

bool ParticleSystem::CanCull() const {
    const ParticleSystemRenderer* renderer = FindRenderer();
    return IsProcedural() && !(renderer && renderer->GetSettings().renderMode == ParticleSystemRenderMode::Stretched);
}

void ParticleSystem::Cull() {
    m_State.culled = true;
    m_State.cullTime = GetTimeManager().GetTime();
    Clear(); // the bounds then hold all that it may emit
    RemoveFromActiveList();
}

void ParticleSystem::RendererBecameInvisible() {
    SyncJobs();
    const ParticleSystemRenderer* renderer = FindRenderer();
    const bool isEnding = m_State.stopEmitting && GetParticleCount() > 0; // its last particles can't be recomputed
    const bool mayRest = m_Settings.looping && !isEnding; // scripts wait for the end of a system that doesn't loop
    if (renderer && renderer->IsInScene() && !m_State.culled && mayRest && CanCull()) Cull();
}

void ParticleSystem::RendererBecameVisible() {
    SyncJobs();
    if (!std::exchange(m_State.culled, false) || !m_State.playing || m_State.stopEmitting) return;
    if (CanCull()) {
        const float unseen = float(GetTimeManager().GetTime() - m_State.cullTime) * m_Settings.speed;
        const float delayed = m_Settings.prewarm ? 0 : m_Settings.startDelay - m_State.delayRemaining;
        Simulate(true, delayed + float(m_State.loopCount) * m_Settings.lengthInSec + m_State.time + unseen);
        if (!IsStopped()) Play(); // otherwise it ended while it was culled
    } else {
        AddToActiveList(); // changed while culled: it can't skip ahead, and goes on from where it was
    }
}
