#pragma once
#include "Platform/Sound/DSP.h"
#include "Platform/Sound/Effects/Effect.h"
#include <atomic>
#include <cstdint>
#include <mutex>

namespace SoundKit {
/// The half of a DSP that the mixer shares, and which may outlive it by a few blocks.
class Unit {
public:
    explicit Unit(std::unique_ptr<Effect> effect) : m_Effect(std::move(effect)) {}
    Unit(DSP::ReadCallback callback, void* userData) : m_Callback(callback), m_UserData(userData) {}

    bool isInGroup = false; // main thread only
    void SetParameter(int index, float value);
    void SetActive(bool active) { m_IsActive = active; }
    void SetBypass(bool bypass);           // waits for a callback that is running
    void Forget() { m_MustForget = true; } // resets the effect before the next block

    /// Processes a block in place, on the mixer's thread. The clock is that of the first sample, in frames. The scratch
    /// is at least as long as the samples. An effect that starts within a sound fades in.
    void Process(std::span<float> samples, uint64_t clock, float* scratch, bool isWithinSound = false);
    bool WasOn() const { return m_WasOn; } // whether it changed the last block; any thread

private:
    void ApplyEffect(std::span<float> samples, uint64_t clock, float* scratch, bool isWithinSound);
    void CrossFade(std::span<float> samples, float* scratch, bool goesOn);
    void ApplyCallback(std::span<float> samples, uint64_t clock, float* scratch, bool isWithinSound);
    bool RunCallback(std::span<float> samples, float* scratch); // false if it is off

    const std::unique_ptr<Effect> m_Effect;
    uint64_t m_NextClock = UINT64_MAX; // the clock of the next block, if there is no gap
    std::atomic<bool> m_WasOn = false, m_MustForget = false;
    std::atomic<float> m_Values[kMaxEffectParameters] = {};
    std::atomic<bool> m_HasNewValues = true, m_IsActive = true, m_IsBypassed = false;

    const DSP::ReadCallback m_Callback = nullptr;
    void* const m_UserData = nullptr;
    float m_LastFrame[kMixChannels] = {}; // of the last block
    /// Recursive, since without a device the main thread mixes, and a callback may destroy its own DSP.
    std::recursive_mutex m_CallbackMutex;
};
} // namespace SoundKit
