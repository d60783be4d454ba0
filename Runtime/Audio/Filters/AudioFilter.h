#pragma once
#include "Platform/Sound/DSP.h"
#include "Runtime/Objects/Behaviour.h"

/// A built-in effect. It owns its unit, which a source or a listener of the same game object puts into its signal path.
/// A disabled filter stays there, bypassed.
class AudioFilter : public Behaviour {
    ENGINE_CLASS(AudioFilter, Behaviour, 181)
public:
    SoundKit::DSP* GetDSP(); // created on the first call; null without a sound system
    void ReleaseDSP() { m_DSP.reset(); }

    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override { ReleaseDSP(); }

protected:
    explicit AudioFilter(SoundKit::DSPType type) : m_Type(type) {}
    void UpdateParameters();
    virtual void SetParameters(SoundKit::DSP& unit) = 0;
    void JoinManager() override;
    void LeaveManager() override;

private:
    void CreateDSP();
    const SoundKit::DSPType m_Type;
    std::unique_ptr<SoundKit::DSP> m_DSP;
};

/// The units of a game object's filters and of its scripts with OnAudioFilterRead, in the order of the components.
TempVector<SoundKit::DSP*> GetFilterDSPs(const GameObject& gameObject);
/// Moves these into the group, except for a script's that a source plays: it would run twice a block.
void AddFiltersTo(SoundKit::ChannelGroup& group, const GameObject& gameObject);
