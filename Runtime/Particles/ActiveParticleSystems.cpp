// The systems that play or still have particles, and their updates once a frame.
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Particles/ParticleSystem.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Threads/JobBatch.h"
#include <cassert>

namespace {
struct ActiveParticleSystems {
    Vector<ParticleSystem*, MemLabel::DynamicArray> list;
    JobBatch backgroundJobs;  // run alongside LateUpdate
    bool isFrameOpen = false; // the systems are between PrepareUpdate and FinishUpdate
} s_Active;
} // namespace

void ParticleSystem::InitializeClass() {
    constexpr size_t kInitialCapacity = 32;
    s_Active.list.reserve(kInitialCapacity);
}

void ParticleSystem::CleanupClass() {
    s_Active = {};
    ResetAutoRandomSeed();
}

void ParticleSystem::AddToActiveList() {
    if (m_ActiveIndex != kNotActive) return;
    m_ActiveIndex = int(s_Active.list.size());
    s_Active.list.push_back(this);
}

void ParticleSystem::RemoveFromActiveList() {
    if (m_ActiveIndex == kNotActive) return;
    ParticleSystem* last = s_Active.list.back();
    s_Active.list[size_t(m_ActiveIndex)] = last;
    last->m_ActiveIndex = m_ActiveIndex;
    s_Active.list.pop_back();
    m_ActiveIndex = kNotActive;
    m_State.emitterVelocity = {}; // nobody follows the emitter any more
}

// ---- Raycasts

void ParticleSystem::DistributeParticleRaycastBudget() {
    constexpr int kFramesSkippedAtLowQuality = 4;
    TempVector<ParticleSystem*> sharing;
    for (ParticleSystem* system : s_Active.list) {
        const CollisionModule& collision = system->m_Modules.collision;
        RaycastShare& share = system->m_Raycasts;
        if (std::exchange(share.quality, collision.quality) != collision.quality) {
            share.skipInterval = collision.quality == CollisionModule::kLow ? kFramesSkippedAtLowQuality : 0;
            share.skipCountdown = share.skipInterval;
        }
        const bool isDue = collision.enabled && collision.type == CollisionModule::kWorld && share.skipCountdown == 0;
        const bool isExact = collision.quality <= CollisionModule::kHigh;
        share.budget = isDue && isExact ? system->GetParticleCount() : 0;
        if (isDue && !isExact) sharing.push_back(system);
        share.skipCountdown = share.skipCountdown ? share.skipCountdown - 1 : share.skipInterval;
    }
    if (sharing.empty()) return;

    auto pool = size_t(std::max(GetQualitySettings().GetCurrent().particleRaycastBudget, 0));
    const auto grant = [&pool](ParticleSystem& system, size_t most) {
        const size_t granted = std::min(most, system.GetParticleCount() - system.m_Raycasts.budget);
        system.m_Raycasts.budget += granted;
        pool -= granted;
    };
    const size_t evenShare = pool / sharing.size();
    for (ParticleSystem* system : sharing) grant(*system, evenShare);
    for (ParticleSystem* system : sharing) grant(*system, pool);
    // When all particles may cast rays, the rest is for those born in this frame, which would take the others' turn.
    for (ParticleSystem* system : sharing) system->m_Raycasts.budget += pool;
}

// ---- The frame

void* ParticleSystem::UpdateJob(void* data) {
    auto& system = *static_cast<ParticleSystem*>(data);
    system.UpdateFrame(StepSize::FitsFrame, Method::Stepped, system.m_Raycasts.budget, system.m_JobDeltaTime);
    return nullptr;
}

/// Begins a job for each system that casts rays, or for each that doesn't.
static JobBatch BeginJobs(JobFunction job, bool castsRays) {
    const auto belongs = [=](ParticleSystem* system) {
        return system->GetModules().collision.CastsRays() == castsRays;
    };
    JobBatch jobs(int(std::ranges::count_if(s_Active.list, belongs)));
    for (ParticleSystem* system : s_Active.list)
        if (belongs(system)) jobs.Run(job, system);
    return jobs;
}

/// Prewarms the systems that woke since the last call. Only now are they in place, and all colliders of their level.
void ParticleSystem::PrewarmWokenSystems() {
    TempVector<ParticleSystem*> due; // apart, as prewarming changes the list
    for (ParticleSystem* system : s_Active.list)
        if (std::exchange(system->m_State.isPrewarmDue, false) && !system->m_State.stopEmitting) due.push_back(system);
    for (ParticleSystem* system : due) system->Play();
}

void ParticleSystem::BeginUpdateAll() {
    SyncJobs();
    PrewarmWokenSystems();
    const float dt = GetTimeManager().GetDeltaTime();
    if (dt < kNegligibleTime) return;

    for (size_t i = 0; i < s_Active.list.size();) {
        ParticleSystem& system = *s_Active.list[i];
        if (!system.IsActive()) {
            system.RemoveFromActiveList(); // moves the last system to index i
            continue;
        }
        system.m_State.deferTriggers = true;
        system.m_JobDeltaTime = dt * system.m_Settings.speed;
        system.PrepareUpdate(system.m_JobDeltaTime);
        ++i;
    }
    s_Active.isFrameOpen = true;
    DistributeParticleRaycastBudget();

    // Scripts may change the physics scene, so the jobs that cast rays into it end before any script runs.
    JobBatch raycastingJobs = BeginJobs(UpdateJob, true);
    s_Active.backgroundJobs = BeginJobs(UpdateJob, false);
    raycastingJobs.Wait();
}

void ParticleSystem::SyncJobs() {
    assert(IsMainThread());
    if (!std::exchange(s_Active.isFrameOpen, false)) return;
    s_Active.backgroundJobs.Wait();
    // By index, as sub-emitters that wake join the list. All new particles are there before the first system finishes,
    // as one that has finished spawns nothing more from its own.
    for (size_t i = 0; i < s_Active.list.size(); ++i) s_Active.list[i]->FlushTriggerEvents();
    for (size_t i = 0; i < s_Active.list.size(); ++i) s_Active.list[i]->FinishUpdate();
}

void ParticleSystem::EndUpdateAll() {
    SyncJobs();
    PrewarmWokenSystems(); // those that woke in LateUpdate, which are about to be drawn

    TempVector<InstanceID> senders; // IDs, as receivers may change the list or destroy systems
    for (ParticleSystem* system : s_Active.list)
        if (system->m_Particles.UsesCollisionEvents()) senders.push_back(system->GetInstanceID());
    for (InstanceID id : senders) {
        auto* system = static_cast<ParticleSystem*>(InstanceIDMap::Find(id));
        if (!system || !system->IsActive()) continue;
        system->m_Particles.collisionEvents.Swap();
        system->m_Particles.collisionEvents.SendMessages(*system);
    }

    for (size_t i = 0; i < s_Active.list.size();) {
        ParticleSystem& system = *s_Active.list[i];
        const bool isEmpty = system.GetParticleCount() == 0 && system.m_StagingParticles.GetCount() == 0;
        if (isEmpty && system.m_State.playing && system.m_State.stopEmitting) {
            system.m_State.playing = false;
            system.RemoveFromActiveList();
        } else {
            ++i;
        }
    }
}
