#pragma once
#include "Runtime/Audio/Filters/AudioFilter.h"

/// Overdrives a sound.
class AudioDistortionFilter : public AudioFilter {
    ENGINE_CLASS(AudioDistortionFilter, AudioFilter, 170)
public:
    AudioDistortionFilter() : AudioFilter(SoundKit::DSPType::Distortion) {}
    void CheckConsistency() override;

private:
    void SetParameters(SoundKit::DSP& unit) override;

    float m_DistortionLevel = 0.5f;
};
