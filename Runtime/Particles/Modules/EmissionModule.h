#pragma once
#include "Runtime/Particles/Modules/ParticleSystemModule.h"
#include "Runtime/Particles/ParticleEmission.h"

/// How many particles a step emits: a continuous rate, and bursts at fixed times of each pass.
struct EmissionModule : ParticleSystemModule {
    static constexpr const char* kTypeName = "EmissionModule";
    static constexpr int kMaxBursts = 4;
    enum Type : int { kPerSecond, kPerDistance }; // other stored values count as kPerDistance, which has no bursts

    Type type = kPerSecond;
    MinMaxCurve rate; // over the system's time; random between two limits, it uses the upper one
    float burstTimes[kMaxBursts] = {};
    uint16_t burstCounts[kMaxBursts] = {30, 30, 30, 30};
    uint8_t burstCount = 0; // how many of the bursts are used

    EmissionModule() { enabled = true; }
    void Validate();

    /// Counts the particles of a step of `dt` seconds between two system times. `to` is less than `from` if the step
    /// went past the end of a loop of `length` seconds.
    EmissionCounts CalculateEmission(EmissionAccumulator& accumulator, const Vector3f& emitterVelocity, float from,
                                     float to, float dt, float length) const;

    template <class Kind> void Transfer(Kind& transfer) {
        static constexpr const char* kCountNames[] = {"cnt0", "cnt1", "cnt2", "cnt3"};
        static constexpr const char* kTimeNames[] = {"time0", "time1", "time2", "time3"};
        ParticleSystemModule::Transfer(transfer);
        transfer.Transfer(type, "m_Type");
        transfer.Transfer(rate, "rate");
        for (int i = 0; i < kMaxBursts; ++i) transfer.Transfer(burstCounts[i], kCountNames[i]);
        for (int i = 0; i < kMaxBursts; ++i) transfer.Transfer(burstTimes[i], kTimeNames[i]);
        transfer.Transfer(burstCount, "m_BurstCount");
        transfer.Align();
    }

private:
    size_t CountBurstParticles(float from, float to) const; // of bursts in the half-open range [from, to)
};
