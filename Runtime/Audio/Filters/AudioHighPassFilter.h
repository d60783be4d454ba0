#pragma once
#include "Runtime/Audio/Filters/AudioFilter.h"

/// Takes away what lies below a frequency.
class AudioHighPassFilter : public AudioFilter {
    ENGINE_CLASS(AudioHighPassFilter, AudioFilter, 165)
public:
    AudioHighPassFilter() : AudioFilter(SoundKit::DSPType::HighPass) {}
    void CheckConsistency() override;

private:
    void SetParameters(SoundKit::DSP& unit) override;

    float m_CutoffFrequency = 5000; // Hz
    float m_HighpassResonanceQ = 1;
};
