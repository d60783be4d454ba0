#pragma once
#include "Runtime/Audio/Filters/AudioFilter.h"

/// Thickens a sound with three copies whose delay slowly sweeps.
class AudioChorusFilter : public AudioFilter {
    ENGINE_CLASS(AudioChorusFilter, AudioFilter, 166)
public:
    AudioChorusFilter() : AudioFilter(SoundKit::DSPType::Chorus) {}
    void CheckConsistency() override;

private:
    void SetParameters(SoundKit::DSP& unit) override;

    float m_DryMix = 0.5f;
    float m_WetMix1 = 0.5f;
    float m_WetMix2 = 0.5f;
    float m_WetMix3 = 0.5f;
    float m_Delay = 40;    // ms
    float m_Rate = 0.8f;   // Hz
    float m_Depth = 0.03f; // how much of the delay is swept
};
