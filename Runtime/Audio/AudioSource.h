#pragma once
#include "Platform/Sound/Channel.h"
#include "Platform/Sound/ChannelGroup.h"
#include "Runtime/Audio/AudioBehaviour.h"
#include "Runtime/Audio/AudioClip.h"
#include "Runtime/Core/MemberList.h"
#include "Runtime/Math/AnimationCurve.h"

class AudioCustomFilter;

enum class RolloffMode : int32_t { Logarithmic, Linear, Custom };

/// Plays clips from its game object's place: one on its main channel, and any number of one-shots beside it. All play
/// into its Dry group, which goes through the Wet group and the game object's filters there, unless effects are
/// bypassed. The curves' times are distances as fractions of the maximum distance.
class AudioSource : public AudioBehaviour {
    ENGINE_CLASS(AudioSource, AudioBehaviour, 82)
public:
    AudioSource() { AudioSource::CheckConsistency(); }

    /// Restarts a clip that plays, and resumes a paused one. A delay of -s starts it s seconds after the next update.
    /// Without a clip it plays what the game object's first filter, a script, writes.
    void Play(double delay = 0);
    void PlayOneShot(AudioClip& clip, float volumeScale);
    void Stop(bool stopOneShots);
    void Pause(); // pauses only the main channel
    void PauseOneShots();
    void ResumeOneShots();
    bool IsPlaying() const; // whether the main channel plays, whatever the one-shots do

    AudioClip* GetAudioClip() const;
    void SetAudioClip(AudioClip* clip); // a different clip stops the main channel and all one-shots
    float GetVolume() const { return m_Volume; }
    void SetVolume(float volume);
    void SetPitch(float pitch);
    int GetPriority() const { return m_Priority; }
    void SetPriority(int priority); // 0 is the most important, 255 the least
    float GetMinDistance() const { return m_MinDistance; }
    void SetMinDistance(float distance);
    float GetMaxDistance() const { return m_MaxDistance; }
    void SetMaxDistance(float distance);
    void SetPan(float pan);
    void SetLoop(bool loop);
    void SetMute(bool mute);
    void SetDopplerLevel(float level);
    void SetConeInsideAngle(float degrees);
    void SetConeOutsideAngle(float degrees);
    void SetConeOutsideVolume(float volume);
    void SetIgnoreListenerPause(bool ignore) { m_IgnoresListenerPause = ignore; }
    void SetIgnoreListenerVolume(bool ignore);
    RolloffMode GetRolloffMode() const { return m_RolloffMode; }
    const AnimationCurve& GetRolloffCurve() const { return m_RolloffCurve; }
    float CalculateRolloff(float distance); // a gain from 0 to 1

    static AudioSource* GetSourceFromChannel(SoundKit::Channel channel); // null once the channel has ended
    void ReleaseChannel(SoundKit::Channel channel); // called by a clip that uses the channel's stream again
    void OnDidAddComponent(Component*) { AttachFilters(); }

    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override;
    void ReleaseMainThreadResources() override;

protected:
    void JoinManager() override;
    void LeaveManager() override;

private:
    friend class AudioManager;
    struct OneShot {
        SoundKit::Channel channel;
        float volumeScale;
        PPtr<AudioClip> clip;
    };

    bool CanPlay();
    void PlayScriptFilter();
    void BeginChannel(SoundKit::Channel channel);
    void StopMainChannel();
    void LeaveIfSilent();
    bool IsHeldByManager() const;
    void ApplyPause();
    void Resume();
    void ShiftScheduledStart(uint64_t samples);
    void Cleanup();

    bool OwnsFilters() const;
    void CreateGroups(SoundKit::System& system);
    void ApplyFilterRouting();
    void AttachFilters();
    void ReleaseGroups();

    // AudioSourceProperties.cpp
    void ApplyAllProperties();
    void ApplyProperties(SoundKit::Channel channel, float volumeScale, bool loops) const;
    void UpdateChannels();
    void Update3DAttributes(SoundKit::Channel channel);
    void FollowDistanceCurves();

    PPtr<AudioClip> m_AudioClip;
    AnimationCurve m_RolloffCurve, m_PanLevelCurve, m_SpreadCurve;
    RolloffMode m_RolloffMode = RolloffMode::Logarithmic;
    int32_t m_Priority = SoundKit::kDefaultPriority;
    float m_Volume = 1, m_Pitch = 1, m_Pan2D = 0, m_DopplerLevel = 1;
    float m_MinDistance = 1, m_MaxDistance = 500;
    bool m_PlayOnAwake = true, m_Loop = false, m_Mute = false;
    bool m_BypassEffects = false, m_BypassListenerEffects = false, m_BypassReverbZones = false;

    // Not stored
    float m_ConeInsideAngle = 360, m_ConeOutsideAngle = 360, m_ConeOutsideVolume = 1;
    bool m_IgnoresListenerPause = false, m_IgnoresListenerVolume = false;
    Vector3f m_Velocity;
    float m_PanLevel = 1, m_Spread = 0; // values of the curves at the last update

    SoundKit::Channel m_Channel;
    Vector<OneShot, MemLabel::Audio> m_OneShots;
    AudioCustomFilter* m_PlayedFilter = nullptr; // the script filter that the main channel plays instead of a clip
    std::unique_ptr<SoundKit::ChannelGroup> m_DryGroup;
    std::shared_ptr<SoundKit::ChannelGroup> m_WetGroup; // shared by the sources of a game object, as its filters are
    bool m_IsPaused = true, m_IsStartScheduled = false;
    double m_ScheduledDelay = 0;
    MemberList<AudioSource>::Node m_EnabledNode{this}, m_Node{this}, m_ScheduledNode{this};
};

float SourceRolloffCallback(SoundKit::Channel channel, float distance);
