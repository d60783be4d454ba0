#pragma once
#include "Runtime/Audio/Filters/AudioFilter.h"
#include "Runtime/Audio/ReverbPresets.h"

/// Puts a sound into a room, wherever the listener is. Levels are in millibels, times in seconds.
class AudioReverbFilter : public AudioFilter {
    ENGINE_CLASS(AudioReverbFilter, AudioFilter, 164)
public:
    AudioReverbFilter() : AudioFilter(SoundKit::DSPType::Reverb) {}
    void CheckConsistency() override;

private:
    void SetParameters(SoundKit::DSP& unit) override;
    void ApplyPreset();

    float m_DryLevel = 0;
    float m_Room = 0;
    float m_RoomHF = 0;
    float m_RoomRolloff = 10; // stored, but not used; the default lies outside the range on purpose
    float m_DecayTime = 1;
    float m_DecayHFRatio = 0.5f;
    float m_ReflectionsLevel = -10000;
    float m_ReverbLevel = 0;
    float m_ReverbDelay = 0.04f;
    float m_Diffusion = 100;    // percent
    float m_Density = 100;      // percent
    float m_HFReference = 5000; // Hz
    float m_RoomLF = 0;
    float m_LFReference = 250; // Hz
    float m_ReflectionsDelay = 0;
    ReverbPreset m_ReverbPreset = ReverbPreset::User;
};
