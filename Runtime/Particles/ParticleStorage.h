#pragma once
#include "Runtime/Core/Containers/DynamicArray.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Particles/ParticleCollisionEventQueue.h"
#include "Runtime/Particles/Values/ParticleRandom.h"

/// All particles of one system, as parallel arrays of one length. They are unordered: the last particle takes the
/// place of one that dies. Positions and velocities are in the system's simulation space, local or world.
struct ParticleStorage {
    static constexpr int kMaxEmitAccumulators = 2;
    static constexpr size_t kMaxBytesPerParticle = 84; // with every optional array

    DynamicArray<Vector3f> position, velocity;
    DynamicArray<Vector3f> animatedVelocity; // added to the velocity; computed anew in every step
    DynamicArray<Vector3f> axisOfRotation;   // optional, for mesh particles
    DynamicArray<float> rotation;            // radians
    DynamicArray<float> angularVelocity;     // optional; computed anew in every step
    DynamicArray<float> size;                // size at birth, which modules scale for each draw
    DynamicArray<ColorRGBA32> color;         // colour at birth, which modules tint for each draw
    DynamicArray<uint32_t> randomSeed;
    DynamicArray<float> lifetime; // seconds left; a particle dies below 0
    DynamicArray<float> startLifetime;
    DynamicArray<float> emitAccumulators[kMaxEmitAccumulators]; // optional: fractions carried by birth sub-emitters
    ParticleCollisionEventQueue collisionEvents;

    size_t GetCount() const { return position.size(); }
    void Resize(size_t count); // new particles are all zero; shrinking keeps the memory
    void Swap(size_t a, size_t b);
    void CopyParticle(size_t to, size_t from);
    /// Overwrites the particles from `start` on with all of the source's.
    void CopyFrom(const ParticleStorage& source, size_t start, bool copyAxis, bool copyAccumulators);
    /// Turns an empty storage into a view of `count` particles in the caller's buffer, which needs kMaxBytesPerParticle
    /// bytes for each.
    void UseExternalBuffers(void* buffer, size_t count);

    bool HasAxisOfRotation() const { return m_HasAxisOfRotation; }
    void EnableAxisOfRotation();
    bool HasAngularVelocity() const { return m_HasAngularVelocity; }
    void EnableAngularVelocity();
    int GetEmitAccumulatorCount() const { return m_EmitAccumulatorCount; }
    void SetEmitAccumulatorCount(int count);
    bool UsesCollisionEvents() const { return m_UsesCollisionEvents; }
    void SetUsesCollisionEvents(bool uses);

    // Properties of particle i
    Vector3f GetTotalVelocity(size_t i) const { return velocity[i] + animatedVelocity[i]; }
    float GetSpeed(size_t i) const { return Magnitude(GetTotalVelocity(i)); }
    float GetSecondsLived(size_t i) const { return startLifetime[i] - lifetime[i]; }
    float GetAge(size_t i) const { return startLifetime[i] > 0 ? GetSecondsLived(i) / startLifetime[i] : 0; } // 0 to 1
    float GetRandomFraction(size_t i, RandomOffset offset) const {
        return MakeParticleRand(randomSeed[i], offset).NextFraction();
    }
    uint32_t GetRandomByte(size_t i, RandomOffset offset) const {
        return ToRandomByte(MakeParticleRand(randomSeed[i], offset).Next());
    }
    Vector3f GetRandomFractions(size_t i, RandomOffset offset) const { // one for each axis
        Rand random = MakeParticleRand(randomSeed[i], offset);
        return DrawThreeFractions(random);
    }

private:
    template <class Visit> void ForEachArray(Visit visit); // skips the optional arrays that are absent

    bool m_HasAxisOfRotation = false, m_HasAngularVelocity = false, m_UsesCollisionEvents = false;
    int m_EmitAccumulatorCount = 0;
};
