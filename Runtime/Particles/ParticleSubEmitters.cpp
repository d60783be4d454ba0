// Sub-emitters, as seen by the parent system and by the child. All of this runs on the main thread.
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Particles/ParticleSystem.h"
#include "Runtime/Particles/SimulationSpace.h"
#include "Runtime/Settings/TimeManager.h"
#include <cassert>

// ---- The parent

// Emitting can't recurse along a cycle of systems: a child has tables only during a frame's update, and then it queues
// its own triggers. Only a system that names itself could recurse, so it is skipped.
void ParticleSystem::BuildSubEmitterTables() {
    for (SubEmitterKind kind : {kSubEmitterBirth, kSubEmitterCollision, kSubEmitterDeath}) {
        m_State.subEmitters[kind].clear();
        SubModule::EmittersOfAKind children = {};
        if (m_Modules.sub.enabled) m_Modules.sub.GetEmittersOfKind(kind, children);
        for (ParticleSystem* child : children) {
            if (!child || child == this) continue;
            const ParticleSystemSettings& settings = child->m_Settings;
            const float duration = settings.looping ? std::numeric_limits<float>::max() : settings.lengthInSec;
            m_State.subEmitters[kind].push_back({child, &child->m_Modules.emission, settings.startDelay, duration});
            if (m_State.deferTriggers) m_State.triggerQueue.reserve(kMaxTriggersPerUpdate);

            ParticleSystemState& state = child->m_State;
            state.isSubEmitterChild = state.stopEmitting = state.proceduralModeInvalid = true;
            state.delayRemaining = 0; // its delay counts from each parent particle's birth, and must not freeze it
        }
    }
}

void ParticleSystem::FlushTriggerEvents() {
    for (const ParticleTriggerEvent& event : m_State.triggerQueue)
        m_State.subEmitters[event.kind][size_t(event.index)].system->EmitFromTrigger(event, kToLiveParticles);
    m_State.triggerQueue.clear();
}

namespace {
/// Finds how long the sub-emitters of a system can outlive its particles. Each system is measured once; a reference
/// back to one that is still being measured counts as 0.
class LifetimeSearch {
public:
    float MeasureChildren(ParticleSystem& system) {
        const size_t index = m_Visits.size();
        m_Visits.push_back({&system});
        SubModule::Emitters children = {};
        if (system.GetModules().sub.enabled) system.GetModules().sub.GetSubEmitters(children);
        float longest = 0;
        for (ParticleSystem* child : children)
            if (child) longest = std::max(longest, Measure(*child));
        m_Visits[index].lifetime = longest + system.GetModules().initial.startLifetime.GetScalarRange().max;
        return longest;
    }

private:
    struct Visit {
        ParticleSystem* system;
        float lifetime = 0; // longest life of its particles plus that of their sub-emitters
    };

    float Measure(ParticleSystem& system) {
        const auto index = size_t(std::ranges::find(m_Visits, &system, &Visit::system) - m_Visits.begin());
        if (index == m_Visits.size()) MeasureChildren(system);
        return m_Visits[index].lifetime;
    }

    TempVector<Visit> m_Visits;
};
} // namespace

float ParticleSystem::GetMaxSubEmitterLifetime(float base) {
    const float longest = LifetimeSearch().MeasureChildren(*this);
    return longest > 0 ? base + longest : 0;
}

// ---- The child

/// The space in which the child emits: at the parent particle, with z along its velocity.
static Matrix4x4f GetTriggerFrame(const ParticleTriggerEvent& event) {
    const Vector3f direction = GetDirectionOr(event.velocity);
    const float alongZ = std::abs(direction.z);
    Matrix3x3f rotation;
    if (!LookRotationToMatrix(direction, {0, alongZ, 1 - alongZ}, rotation)) rotation = {};
    Matrix4x4f frame;
    frame.SetPositionAndOrthoNormalBasis(event.position, rotation.GetColumn(0), rotation.GetColumn(1),
                                         rotation.GetColumn(2));
    return frame;
}

void ParticleSystem::EmitFromTrigger(const ParticleTriggerEvent& event, TriggerTarget target) {
    assert(IsMainThread());
    if (event.counts.total == 0) return;
    if (!IsActive()) return;           // an inactive system never ages its particles
    if (m_ActiveIndex == kNotActive) { // it may have moved since its last update
        if (target == kToLiveParticles)
            JoinFrame();
        else
            CopySurroundings();
    }

    const SpaceChange toSystem = GetWorldToSystemTransform(m_Settings, m_State);
    const Matrix4x4f frame = toSystem.matrix ? *toSystem.matrix * GetTriggerFrame(event) : GetTriggerFrame(event);
    const float time = m_Settings.looping ? std::fmod(event.time, m_Settings.lengthInSec) : event.time;
    ParticleStorage& particles = target == kToStaging ? m_StagingParticles : m_Particles;
    const size_t first = StartParticles(particles, {.matrix = frame,
                                                    .emitterVelocity = toSystem(event.velocity),
                                                    .accumulator = event.accumulator,
                                                    .counts = event.counts,
                                                    .time = time,
                                                    .step = event.step});
    m_Modules.collision.StartBeforeSurfaces(m_Settings, m_State, particles, first, event.position);
    if (first == 0) WakeAsSubEmitter();

    // The parent went on while the trigger was queued, so the new particles are advanced by that time.
    Advance(particles, first, event.age, GetTimeManager().GetFixedDeltaTime());
}

/// For a system that was not playing when the frame began: its new particles have sub-emitters too, whose triggers are
/// flushed with those of the other systems.
void ParticleSystem::JoinFrame() {
    m_State.deferTriggers = true;
    PrepareUpdate(0);
    AddToActiveList();
}

void ParticleSystem::WakeAsSubEmitter() {
    if (!IsActive()) return;
    m_State.playing = m_State.stopEmitting = true;
    AddToActiveList();
}
