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

    bool isInGroup = false; // only the main thread looks at it
    void SetParameter(int index, float value);
    void SetActive(bool active) { m_IsActive = active; }
    void SetBypass(bool bypass);           // waits for a callback that is running
    void Forget() { m_MustForget = true; } // what it has heard, before the next block

    /// On the mixer's thread. The first sample is heard at the clock. The scratch is at least as long as the samples. A
    /// unit that is new within a sound fades in.
    void Process(std::span<float> samples, uint64_t clock, float* scratch, bool isWithinSound = false);
    bool WasOn() const { return m_WasOn; } // in the last block; any thread. Only effects have it.

private:
    void ApplyEffect(std::span<float> samples, uint64_t clock, float* scratch, bool isWithinSound);

    const std::unique_ptr<Effect> m_Effect;
    uint64_t m_NextClock = UINT64_MAX; // if it goes on without a break
    std::atomic<bool> m_WasOn = false, m_MustForget = false;
    std::atomic<float> m_Values[kMaxEffectParameters] = {};
    std::atomic<bool> m_HasNewValues = true, m_IsActive = true, m_IsBypassed = false;

    const DSP::ReadCallback m_Callback = nullptr;
    void* const m_UserData = nullptr;
    std::recursive_mutex m_CallbackMutex; // without a device the main thread mixes, and a callback may end its own unit
};
} // namespace SoundKit
