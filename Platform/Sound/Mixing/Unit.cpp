#include "Platform/Sound/Mixing/Unit.h"
#include <algorithm>
#include <utility>

namespace SoundKit {
void Unit::SetParameter(int index, float value) {
    if (index < 0 || index >= kMaxEffectParameters) return;
    if (m_Values[index].exchange(value) != value) m_HasNewValues = true;
}

void Unit::SetBypass(bool bypass) {
    const std::lock_guard lock(m_CallbackMutex);
    m_IsBypassed = bypass;
}

void Unit::ApplyEffect(std::span<float> samples, uint64_t clock, float* scratch, bool isWithinSound) {
    const bool isOn = m_IsActive && !m_IsBypassed, goesOn = !m_MustForget.exchange(false) && clock == m_NextClock;
    // A sound that begins has the effect from its first sample; within a sound, the effect fades in.
    const bool wasOn = goesOn ? m_WasOn.load() : isOn && !isWithinSound;
    m_NextClock = clock + samples.size() / kMixChannels;
    m_WasOn = isOn;
    if (!isOn && !wasOn) return;

    if (m_HasNewValues.exchange(false)) {
        EffectValues values;
        std::copy_n(m_Values, values.size(), values.begin());
        m_Effect->Configure(values);
    }
    if (!goesOn || !wasOn) m_Effect->Reset(); // else the tail of an earlier sound would be heard
    if (isOn == wasOn)
        m_Effect->Process(samples);
    else
        CrossFade(samples, scratch, isOn);
}

/// An effect that is switched within a sound cross-fades over one block. When it goes off, its output fades out, tail
/// included. When it goes on, its input fades in, since a delay line would repeat the click of a hard start.
void Unit::CrossFade(std::span<float> samples, float* scratch, bool goesOn) {
    const float step = 1 / float(samples.size());
    const auto fade = [&](std::span<float> rising, std::span<float> falling) {
        for (size_t i = 0; i < samples.size(); ++i) {
            const float share = float(i + 1) * step;
            rising[i] *= share;
            falling[i] *= 1 - share;
        }
    };
    const std::span<float> dry(scratch, samples.size());
    std::ranges::copy(samples, scratch);
    if (goesOn) fade(samples, dry);
    m_Effect->Process(samples);
    if (!goesOn) fade(dry, samples);
    for (size_t i = 0; i < samples.size(); ++i) samples[i] += dry[i];
}

bool Unit::RunCallback(std::span<float> samples, float* scratch) {
    if (!m_IsActive || m_IsBypassed) return false;
    const std::lock_guard lock(m_CallbackMutex);
    if (m_IsBypassed) return false; // it was bypassed while this thread waited
    std::ranges::copy(samples, scratch);
    m_Callback(m_UserData, scratch, samples.data(), int(samples.size()) / kMixChannels, kMixChannels);
    for (float& sample : samples) sample = TameSample(sample);
    return true;
}

/// A callback that was switched off must not run again, so there is nothing to cross-fade with. Instead, the step that
/// the switch makes is added to the new sound, and fades out over the block.
void Unit::ApplyCallback(std::span<float> samples, uint64_t clock, float* scratch, bool isWithinSound) {
    const bool wasOn = std::exchange(m_NextClock, clock + samples.size() / kMixChannels) == clock && m_WasOn;
    const bool isOn = RunCallback(samples, scratch);
    m_WasOn = isOn;
    const float* const before = wasOn ? m_LastFrame : scratch; // the scratch holds the unchanged sound
    if (isOn != wasOn && (wasOn || isWithinSound || (before[0] == 0 && before[1] == 0))) {
        const float steps[kMixChannels] = {before[0] - samples[0], before[1] - samples[1]};
        for (size_t i = 0; i < samples.size(); ++i)
            samples[i] += steps[i % kMixChannels] * (1 - float(i) / float(samples.size()));
    }
    std::ranges::copy(samples.last(kMixChannels), m_LastFrame);
}

void Unit::Process(std::span<float> samples, uint64_t clock, float* scratch, bool isWithinSound) {
    if (m_Effect)
        ApplyEffect(samples, clock, scratch, isWithinSound);
    else
        ApplyCallback(samples, clock, scratch, isWithinSound);
}
} // namespace SoundKit
