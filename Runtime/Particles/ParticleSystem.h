#pragma once
#include "Runtime/Objects/Component.h"
#include "Runtime/Particles/Modules/ParticleModules.h"
#include "Runtime/Particles/ParticleStorage.h"
#include "Runtime/Particles/ParticleSystemState.h"

class ParticleSystemRenderer;
struct ParticleRenderValues;

/// Emits and moves particles, as its settings and modules say; the ParticleSystemRenderer beside it draws them.
///
/// Each system that plays is updated once a frame, in three stages:
///     PrepareUpdate   main thread   copies what the job needs of other objects
///     UpdateFrame     a job         sub-steps, emission, bounds; touches this system alone
///     FinishUpdate    main thread   sub-emitters emit what the job queued; the renderer gets the bounds
/// Jobs run from BeginUpdateAll to the next SyncJobs, alongside LateUpdate. Playback calls SyncJobs itself; call it
/// before reading or changing anything else of a system.
///
/// A procedural system is one whose particles follow from their age alone. One that loops stops while no camera sees
/// it. Such systems are prewarmed and resumed in closed form.
class ParticleSystem : public Component {
    ENGINE_CLASS(ParticleSystem, Component, 198)
public:
    // ---- Playback

    void Play(bool allowPrewarm = true); // restarts, unless it was paused
    void Stop();                         // ends the emission; existing particles live on
    void Clear(bool updateBounds = true);
    bool IsStopped() const { return !m_State.playing && !m_State.resumesOnPlay; } // true once the last particle is gone
    /// Advances by t seconds of its own time in fixed steps, from the start or from where it is, and leaves it paused.
    void Simulate(bool restart, float t);

    // ---- The frame

    static void BeginUpdateAll();
    static void SyncJobs();
    static void EndUpdateAll(); // also sends OnParticleCollision

    // ---- Its parts. Call AwakeAfterLoad after changing settings or modules.

    ParticleSystemSettings& GetSettings() { return m_Settings; }
    ParticleModules& GetModules() { return m_Modules; }
    const ParticleSystemState& GetState() const { return m_State; }
    ParticleStorage& GetParticles() { return m_Particles; }
    size_t GetParticleCount() const { return m_Particles.GetCount(); }

    // ---- For the renderer

    void RendererBecameVisible();
    void RendererBecameInvisible();
    bool CanCull() const;
    /// This system, then depth first those on child transforms that have no renderer of their own.
    void CollectDrawnSystems(TempVector<ParticleSystem*>& systems);
    void EnableAxisOfRotation();
    /// Appends colours, sizes and frames for those of `particles` that `values` doesn't cover yet, up to `end`.
    void ComputeRenderValues(const ParticleStorage& particles, ParticleRenderValues& values, size_t end) const;
    UVModule::Tiles GetTextureSheetTiles() const;

    // ---- For the system whose sub-emitter this is

    enum TriggerTarget { kToLiveParticles, kToStaging };
    void EmitFromTrigger(const ParticleTriggerEvent& event, TriggerTarget target);

    void OnDidModifyMesh();
    void OnDidModifyMeshDelete(Mesh*);

    void AwakeAfterLoad(AwakeMode mode) override;
    void ResetFromContext() override;
    void Deactivate(DeactivateMode mode) override;
    void ReleaseMainThreadResources() override;
    static void InitializeClass();
    static void CleanupClass();

private:
    static constexpr int kNotActive = -1;
    static constexpr int kMaxSubSteps = 1 << 15; // in one update: eleven minutes of fixed steps; the rest is skipped
    enum class StepSize { Fixed, FitsFrame };
    enum class Method { Stepped, ClosedForm };

    /// The particles that one step starts.
    struct Launch {
        Matrix4x4f matrix;
        Vector3f emitterVelocity; // in simulation space
        EmissionAccumulator accumulator;
        EmissionCounts counts;
        float time, step;
        float remainingSteps = 0; // later steps of the update, whose movement the emitter has already made

        /// Both in steps.
        struct Birth {
            float lived;    // from the particle's birth to the end of its step
            float wayTaken; // the emitter's way that is taken off the particle's position
        };
        Birth FindBirth(size_t index, float inheritVelocity) const; // index: 0 for the first of these particles
    };

    /// The system's share of a frame's raycasts.
    struct RaycastShare {
        CollisionModule::Quality quality = CollisionModule::kHigh;
        int skipInterval = 0, skipCountdown = 0; // in frames
        size_t budget = 0;
    };

    // ParticleSystem.cpp
    void Validate();
    void ResetSeeds();
    bool SupportsProceduralMode() const;
    ParticleSystemRenderer* FindRenderer() const;
    void Restart(bool allowPrewarm);
    void PrewarmIfLooping();
    void StopAndClear(bool updateBounds);
    bool SimulateFromStart(float t);
    std::optional<float> PrepareSimulateWindow(float time);
    float ReplayEmission(float from, float to) const;
    double CountRateParticles(float from, float to) const;
    void Cull();

    // ActiveParticleSystems.cpp
    void AddToActiveList();
    void RemoveFromActiveList();
    static void PrewarmWokenSystems();
    static void DistributeParticleRaycastBudget();
    static void* UpdateJob(void* system);

    // ParticleSimulation.cpp
    static float GetStepSize(StepSize size, float dt);
    void SimulateNow(Method method, float t);
    void CopySurroundings();
    void PrepareUpdate(float dt);
    void UpdateFrame(StepSize size, Method method, size_t raycastBudget, float dt);
    void FinishUpdate();
    void MergeStaging();
    void EmitOverDistance(float dt);
    void RunSubSteps(Method method, float step);
    EmissionCounts CountEmission(float from, float to, float dt);
    void Emit(EmissionCounts counts, float time, float step, float remainingSteps);
    size_t StartParticles(ParticleStorage& particles, const Launch& launch);
    void UpdateModules(ParticleStorage& particles, size_t first, size_t end, float dt);
    void Update(ParticleStorage& particles, size_t first, float dt);
    void Advance(ParticleStorage& particles, size_t first, float seconds, float longestStep);
    void Integrate(ParticleStorage& particles, size_t first, float dt);
    void UpdateAfterIntegrate(ParticleStorage& particles, size_t first, float dt);
    void RecordEmission(EmissionCounts counts, float time, float step);
    void SpawnEmissionBatches();

    // ParticleSubEmitters.cpp
    void BuildSubEmitterTables();
    void FlushTriggerEvents();
    void JoinFrame();
    void WakeAsSubEmitter();
    float GetMaxSubEmitterLifetime(float base);

    // ParticleBounds.cpp
    bool IsProcedural() const { return m_State.supportsProceduralMode && !m_State.proceduralModeInvalid; }
    void UpdateBounds();
    MinMaxAABB EstimateProceduralBounds() const;
    MinMaxAABB MeasureBounds() const;
    float GetLargestReach() const;
    void HandBoundsToRenderer();

    ParticleStorage m_Particles;
    ParticleStorage m_StagingParticles; // emitted by a parent outside this system's update
    ParticleSystemSettings m_Settings;
    ParticleSystemState m_State;
    ParticleModules m_Modules;
    float m_JobDeltaTime = 1;
    RaycastShare m_Raycasts;
    int m_ActiveIndex = kNotActive;
};
