#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Geometry/Plane.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Particles/ParticleSystemSettings.h"
#include "Runtime/Particles/SubEmitterTriggers.h"

/// A wind zone as it is in one update, in world space.
struct WindRecord {
    Vector3f position;
    Vector3f direction; // scaled like the zone's transform
    int mode = 0;       // WindZone::Mode
    float radius = 0;
    float strength = 0;
};

/// The state of a running system, without its particles. None of it is stored in files. Times are in seconds.
struct ParticleSystemState {
    template <class T> using Table = Vector<T, MemLabel::DynamicArray>; // emptied after each update; its memory stays

    // Playback
    bool playing = false;
    bool stopEmitting = false;  // existing particles live on
    bool resumesOnPlay = false; // from Simulate until it stops; otherwise Play restarts
    float time = 0;             // within the current pass
    int loopCount = 0;
    float accumulatedTime = 0; // not yet simulated; less than a sub-step
    float delayRemaining = 0;
    bool isPrewarmDue = false; // from waking until scripts have put the system in place
    EmissionAccumulator emission;

    // Culling and the closed form
    bool supportsProceduralMode = true; // by its settings and modules
    bool proceduralModeInvalid = false; // these have changed since its particles started
    bool culled = false;
    double cullTime = 0;
    Table<ParticleEmissionBatch> emissionBatches;
    MinMaxAABB bounds = {{}, {}}; // in simulation space

    // The surroundings, copied on the main thread: a job looks at no other object.
    Matrix4x4f localToWorld, worldToLocal; // without scale
    Vector3f emitterVelocity;              // 0 when the particles move with the transform
    bool hasPath = false; // false until the first update of an emission, before which scripts put the emitter in place
    Vector3f emitterScale = {1, 1, 1};
    Vector3f worldGravity;
    bool isStretched = false; // whether the renderer stretches particles, by the next two factors
    float stretchVelocityScale = 0, stretchLengthScale = 0;
    float meshReach = 0;          // of a mesh particle of size 1, from its position
    Table<Plane> collisionPlanes; // in simulation space
    Table<WindRecord> windRecords;

    // World collision at the lower qualities
    size_t raycastBudget = 0; // rays for each step of this update
    size_t nextRaycastIndex = 0;

    // Sub-emitters
    bool isSubEmitterChild = false; // emits only when a parent's particle triggers it
    bool deferTriggers = false;     // true in a job, which queues what it triggers
    float timeAhead = 0;            // still to be simulated after this step, unless triggers are deferred
    Table<ParticleSubEmitterEntry> subEmitters[kSubEmitterKindCount];
    Table<ParticleTriggerEvent> triggerQueue;

    void EndEmission() {
        stopEmitting = true;
        resumesOnPlay = false;
    }

    void Tick(const ParticleSystemSettings& settings, float dt) {
        time += dt;
        for (ParticleTriggerEvent& event : triggerQueue) event.age += dt;
        if (!settings.looping) {
            time = std::min(time, settings.lengthInSec);
        } else if (time > settings.lengthInSec) {
            time -= settings.lengthInSec;
            ++loopCount;
        }
    }
};
