#pragma once
#include "Runtime/Audio/Filters/AudioFilter.h"
#include "Runtime/Math/AnimationCurve.h"

/// Takes away what lies above a frequency, which a curve of several keys ties to the source's distance.
class AudioLowPassFilter : public AudioFilter {
    ENGINE_CLASS(AudioLowPassFilter, AudioFilter, 169)
public:
    AudioLowPassFilter() : AudioFilter(SoundKit::DSPType::LowPass) {}
    void CheckConsistency() override;
    void ResetToDefaults() override { CheckConsistency(); }
    void FollowDistance(float fraction); // distance as a share of the source's maximum distance

private:
    void SetParameters(SoundKit::DSP& unit) override;

    float m_CutoffFrequency = 5000; // Hz
    float m_LowpassResonanceQ = 1;
    AnimationCurve m_LevelCurve; // 0 is the highest cutoff, 1 the lowest
};
