#pragma once
#include "Runtime/Math/BitField.h"
#include "Runtime/Modules/IRaycast.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Particles/Modules/ParticleSystemModule.h"
#include "Runtime/Particles/VoxelCollisionCache.h"

class Transform;

/// Bounces particles off up to six planes, or off the colliders of 3D physics.
///
/// In the world, each particle's flight in a step is a line. Where it leads through a surface, the particle
/// bounces, and its way onward ends before the next surface.
///
/// At high quality every particle casts a ray along its way, also against moving bodies. Below that, only a window of
/// particles casts rays, ahead and against static colliders; the window is as large as the system's share of the
/// frame's raycast budget, and moves on with each step. All other particles use the planes that were found earlier in
/// their voxel.
struct CollisionModule : ParticleSystemModule {
    static constexpr const char* kTypeName = "CollisionModule";
    static constexpr int kMaxPlanes = 6;
    enum Type : int { kPlanes, kWorld }; // other stored values collide with the world too, but get no raycast budget
    enum Quality : int { kHigh, kMedium, kLow };

    Type type = kPlanes;
    PPtr<Transform> planes[kMaxPlanes]; // each through the transform's position, facing along its y axis
    float dampen = 0;                   // fraction of the speed that a collision takes
    float bounce = 1;                   // factor on the velocity along the surface normal
    float energyLossOnCollision = 0;    // fraction of the start lifetime that a collision takes
    float minKillSpeed = 0;             // particles that leave a collision more slowly die
    float particleRadius = 0.01f;       // for collisions with planes
    BitField collidesWith = {~0u};
    Quality quality = kHigh;
    float voxelSize = 0.5f;
    bool collisionMessages = false; // sends OnParticleCollision for hits on colliders, not on planes

    CollisionModule();
    void Validate();
    bool CastsRays() const { return enabled && type != kPlanes; }

    // Called on the main thread, before and after an update
    void PrepareWorldPlanes(const ParticleSystemSettings& settings, ParticleSystemState& state) const;
    static void ReleaseWorldPlanes(ParticleSystemState& state);

    /// Called after the particles from `first` on have moved by dt.
    void Update(const ParticleSystemSettings& settings, ParticleSystemState& state, ParticleStorage& particles,
                size_t first, float dt);
    /// Called after the particles from `first` on were born around `centre` in the world, which may be a hit on a wall.
    /// Those born behind a surface start in front of it.
    void StartBeforeSurfaces(const ParticleSystemSettings& settings, ParticleSystemState& state,
                             ParticleStorage& particles, size_t first, const Vector3f& centre) const;

    template <class Kind> void Transfer(Kind& transfer) {
        static constexpr const char* kPlaneNames[] = {"plane0", "plane1", "plane2", "plane3", "plane4", "plane5"};
        ParticleSystemModule::Transfer(transfer);
        transfer.Transfer(type, "type");
        for (int i = 0; i < kMaxPlanes; ++i) transfer.Transfer(planes[i], kPlaneNames[i]);
        transfer.Transfer(dampen, "dampen");
        transfer.Transfer(bounce, "bounce");
        transfer.Transfer(energyLossOnCollision, "energyLossOnCollision");
        transfer.Transfer(minKillSpeed, "minKillSpeed");
        transfer.Transfer(particleRadius, "particleRadius");
        transfer.Align();
        transfer.Transfer(collidesWith, "collidesWith");
        transfer.Transfer(quality, "quality");
        transfer.Align();
        transfer.Transfer(voxelSize, "voxelSize");
        transfer.Transfer(collisionMessages, "collisionMessages");
    }

private:
    struct Step;
    struct Encounter {
        uint32_t particleIndex;
        VoxelCollision hit; // in world space
    };
    using Encounters = TempVector<Encounter>;
    using Segments = TempVector<IRaycast::Segment>;

    void CollideWithPlanes(const Step& step) const;
    void CollideWithWorld(const Step& step);
    Vector3f Bounce(const Step& step, size_t i, const VoxelCollision& hit, float clearance) const;

    bool UsesCache() const { return quality > kHigh; }
    std::span<const IRaycast::Segment> WithinBudget(const Step& step, const Segments& rays) const;
    TempVector<IRaycast::SegmentHit> CastRays(std::span<const IRaycast::Segment> rays) const;
    Encounters FindSurfaces(const Step& step, const Segments& ways) const;
    void StopAtSurfaces(const Step& step, std::span<const IRaycast::Segment> ways) const;

    Encounters RecallSurfaces(const Step& step, const Segments& ways);
    TempVector<VoxelCollision> CastRaysAhead(std::span<const IRaycast::Segment> ways);
    void Remember(const IRaycast::Segment& ray, const VoxelCollision& hit);

    VoxelCollisionCache m_PlaneCache; // planes in world space
};
