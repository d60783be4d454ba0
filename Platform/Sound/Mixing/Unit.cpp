#include "Platform/Sound/Mixing/Unit.h"
#include <algorithm>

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
    if (isOn == wasOn) return m_Effect->Process(samples);

    // An effect that is switched within a sound cross-fades over one block. When it goes off, its output fades out,
    // tail included. When it goes on, its input fades in, since a delay line would repeat the click of a hard start.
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
    if (isOn) fade(samples, dry);
    m_Effect->Process(samples);
    if (!isOn) fade(dry, samples);
    for (size_t i = 0; i < samples.size(); ++i) samples[i] += dry[i];
}

void Unit::Process(std::span<float> samples, uint64_t clock, float* scratch, bool isWithinSound) {
    if (m_Effect) return ApplyEffect(samples, clock, scratch, isWithinSound);
    if (!m_IsActive || m_IsBypassed) return;

    const std::lock_guard lock(m_CallbackMutex);
    if (m_IsBypassed) return; // it was bypassed while this thread waited
    std::ranges::copy(samples, scratch);
    m_Callback(m_UserData, scratch, samples.data(), int(samples.size()) / kMixChannels, kMixChannels);
    for (float& sample : samples) sample = TameSample(sample);
}
} // namespace SoundKit
