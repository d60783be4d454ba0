#pragma once
#include "Runtime/Audio/Filters/AudioFilter.h"

/// Repeats a sound, each time softer.
class AudioEchoFilter : public AudioFilter {
    ENGINE_CLASS(AudioEchoFilter, AudioFilter, 168)
public:
    AudioEchoFilter() : AudioFilter(SoundKit::DSPType::Echo) {}
    void CheckConsistency() override;

private:
    void SetParameters(SoundKit::DSP& unit) override;

    uint32_t m_Delay = 500;    // ms
    float m_DecayRatio = 0.5f; // gain from one repetition to the next
    float m_WetMix = 1;
    float m_DryMix = 1;
};
