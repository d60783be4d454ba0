#pragma once
#include "Runtime/Core/Containers/DynamicArray.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Particles/ParticleCollisionEventQueue.h"
#include "Runtime/Particles/Values/ParticleRandom.h"

/// All particles of one system, as parallel arrays of one length. Their order means nothing: the last particle takes
/// the place of one that dies. Positions and velocities are in the system's simulation space, local or world.
struct ParticleStorage {
    static constexpr int kMaxEmitAccumulators = 2;
    static constexpr size_t kMaxBytesPerParticle = 84; // with every optional array

    DynamicArray<Vector3f> position, velocity;
    DynamicArray<Vector3f> animatedVelocity; // moves the particle too, but is computed anew in every step
    DynamicArray<Vector3f> axisOfRotation;   // optional: of mesh particles
    DynamicArray<float> rotation;            // radians
    DynamicArray<float> angularVelocity;     // optional; computed anew in every step
    DynamicArray<float> size;                // at birth: modules scale it for each draw
    DynamicArray<ColorRGBA32> color;         // likewise
    DynamicArray<uint32_t> randomSeed;
    DynamicArray<float> lifetime; // seconds left; it dies below 0
    DynamicArray<float> startLifetime;
    DynamicArray<float> emitAccumulators[kMaxEmitAccumulators]; // optional: fractions carried by birth sub-emitters
    ParticleCollisionEventQueue collisionEvents;

    size_t GetCount() const { return position.size(); }
    void Resize(size_t count); // the caller fills what is new; the memory stays when it shrinks
    void Swap(size_t a, size_t b);
    void CopyParticle(size_t to, size_t from);
    /// All of the source's particles over those from `start` on.
    void CopyFrom(const ParticleStorage& source, size_t start, bool copyAxis, bool copyAccumulators);
    /// An empty storage becomes a view of `count` particles in the caller's memory: kMaxBytesPerParticle each will do.
    void UseExternalBuffers(void* buffer, size_t count);

    bool HasAxisOfRotation() const { return m_HasAxisOfRotation; }
    void EnableAxisOfRotation();
    bool HasAngularVelocity() const { return m_HasAngularVelocity; }
    void EnableAngularVelocity();
    int GetEmitAccumulatorCount() const { return m_EmitAccumulatorCount; }
    void SetEmitAccumulatorCount(int count);
    bool UsesCollisionEvents() const { return m_UsesCollisionEvents; }
    void SetUsesCollisionEvents(bool uses);

    // Of one particle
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
    template <class Visit> void ForEachArray(Visit visit); // that is present

    bool m_HasAxisOfRotation = false, m_HasAngularVelocity = false, m_UsesCollisionEvents = false;
    int m_EmitAccumulatorCount = 0;
};
