#pragma once
#include "Platform/Sound/Reverb.h"
#include "Runtime/Audio/ReverbPresets.h"
#include "Runtime/Core/MemberList.h"
#include "Runtime/Objects/Behaviour.h"
#include <memory>

/// A room that the listener hears fully within the minimum distance, and not at all beyond the maximum.
class AudioReverbZone : public Behaviour {
    ENGINE_CLASS(AudioReverbZone, Behaviour, 167)
public:
    /// Returns the zone's own fields unless the preset is a standard one.
    SoundKit::ReverbProperties GetReverbProperties(ReverbPreset preset) const;
    void CreateReverb();
    void ReleaseReverb() { m_Reverb.reset(); }

    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;
    void Update() override;

protected:
    void JoinManager() override;
    void LeaveManager() override;

private:
    friend class AudioManager;
    void LoadPresetProperties();
    void ApplyReverb();

    float m_MinDistance = 10, m_MaxDistance = 15;
    ReverbPreset m_ReverbPreset = ReverbPreset::Generic;
    SoundKit::ReverbProperties m_Properties = *FindReverbPreset(ReverbPreset::Generic);
    float m_RoomRolloffFactor = 0; // stored, but not used
    std::unique_ptr<SoundKit::Reverb> m_Reverb;
    MemberList<AudioReverbZone>::Node m_Node{this};
};
