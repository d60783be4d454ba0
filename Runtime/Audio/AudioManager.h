#pragma once
#include "Platform/Sound/Sound.h"
#include "Platform/Sound/System.h"
#include "Runtime/Audio/AudioBehaviour.h"
#include "Runtime/Core/MemberList.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include <atomic>

class AudioDownload;
class AudioListener;
class AudioReverbZone;
class AudioSource;
class ScriptBufferPool;

/// The game's audio settings, and the owner of the sound system. It updates playing sources, listeners and reverb
/// zones, and pauses them with the game. Sources play into one of four groups:
///
///     master <- FX_IgnoreVol (the listener's filters) <- FX_UseVol (the master volume)
///            <- NoFX_IgnoreVol                        <- NoFX_UseVol (the master volume)
///
/// What comes back from reverb zones plays into FX_IgnoreVol.
/// Main thread only, except that any thread may create sounds.
class AudioManager : public GlobalGameManager {
    ENGINE_CLASS(AudioManager, GlobalGameManager, 11)
public:
    AudioManager();
    void AwakeAfterLoad(AwakeMode mode) override; // starts the system, or applies changed settings
    void ReleaseMainThreadResources() override;
    void ReloadFMOD(); // restarts the sound system, with new sounds, filters and reverbs

    void Update();
    void FixedUpdate();
    void SetPause(bool pause); // for the game, whose pause outlasts the player's
    void PauseWithPlayer(bool pause);
    bool IsPaused() const { return m_IsPaused; }
    bool IsAudioDisabled() const { return m_DisableAudio; }
    float GetRolloffScale() const { return m_RolloffScale; }

    SoundKit::System* GetSystem() const { return m_System && m_System->IsRunning() ? m_System.get() : nullptr; }
    // Only while the system is running
    SoundKit::ChannelGroup& GetGroup(bool bypassesListenerEffects, bool ignoresListenerVolume);
    ScriptBufferPool& GetScriptBufferPool();

    SoundKit::Result GetLastError() const { return m_LastError; }

    // Any thread. They report nothing, and a failure becomes the manager's last error.
    using SoundPointer = std::unique_ptr<SoundKit::Sound>;
    static SoundKit::Result CreateSound(std::unique_ptr<SoundKit::File> file, uint32_t mode,
                                        const SoundKit::SoundFormat& hint, SoundPointer& sound);
    static SoundKit::Result CreateStreamFromWWW(AudioDownload& download, bool is3D, const SoundKit::SoundFormat& hint,
                                                bool stream, bool compressed, SoundPointer& sound);
    /// Returns an empty handle if it fails.
    SoundKit::Channel PlaySound(SoundKit::Sound& sound, bool paused, int priority);

    void AddListener(AudioListener& listener);
    static void RemoveListener(AudioListener& listener);
    AudioListener* GetFirstListener(); // the one that was added last, or null
    void UpdateListenerAttributes(const Vector3f& position, const Vector3f& velocity, const Vector3f& up,
                                  const Vector3f& forward);
    const Vector3f& GetListenerVelocity() const { return m_ListenerVelocity; } // that of the last update
    void AddReverbZone(AudioReverbZone& zone);
    static void RemoveReverbZone(AudioReverbZone& zone);
    void AddSource(AudioSource& source); // once it is enabled
    void TrackSource(AudioSource& source, bool paused);
    void AddScheduledSource(AudioSource& source, double delay); // see AudioSource::Play
    static void UntrackSource(AudioSource& source);
    static VelocityUpdateMode GetVelocityUpdateMode(const GameObject& gameObject);

protected:
    ~AudioManager() override;

private:
    using ScheduledSourceList = MemberList<AudioSource>;
    bool InitFMOD();
    bool InitFMODOutput();
    bool CheckFMODResult(SoundKit::Result result, const char* prefix);
    void ApplySettings();
    void CloseFMOD();
    void ProcessScheduledSources();
    void ApplyPause(bool pause);
    static SoundKit::Result OnOutputDeviceChanged(SoundKit::System& system);

    float m_Volume = 1, m_RolloffScale = 1, m_DopplerFactor = 1;
    float m_SpeedOfSound = 347; // stored, but not used
    SoundKit::SpeakerMode m_SpeakerMode = SoundKit::SpeakerMode::Stereo, m_InitializedSpeakerMode = m_SpeakerMode;
    int32_t m_DSPBufferSize = 0; // frames; 0 keeps the system's default
    bool m_DisableAudio = false;

    std::unique_ptr<SoundKit::System> m_System;
    std::unique_ptr<SoundKit::ChannelGroup> m_FXIgnoreVolume, m_FXUseVolume, m_NoFXIgnoreVolume, m_NoFXUseVolume;
    std::unique_ptr<ScriptBufferPool> m_ScriptBufferPool;
    std::atomic<SoundKit::Result> m_LastError = SoundKit::Result::Ok;

    MemberList<AudioSource> m_Sources, m_PlayingSources, m_PausedSources;
    ScheduledSourceList m_ScheduledSources; // those that were played since the last update
    MemberList<AudioListener> m_Listeners;
    Vector3f m_ListenerVelocity;
    MemberList<AudioReverbZone> m_ReverbZones;
    bool m_IsPaused = false, m_IsPausedByGame = false;
    uint64_t m_PauseClock = 0;
};

AudioManager& GetAudioManager();
AudioManager* GetAudioManagerIfExists();
SoundKit::System* GetSoundSystem(); // null while no sound system is running

/// Two build targets store the manager and clips in layouts of their own, which this player never reads.
constexpr int kShortAudioBuildTarget = 18, kAlignedShortAudioBuildTarget = 20;
template <class Kind> bool WritesShortAudioLayout(const Kind& transfer) {
    if constexpr (requires { transfer.buildTarget; })
        return transfer.buildTarget == kShortAudioBuildTarget || transfer.buildTarget == kAlignedShortAudioBuildTarget;
    else
        return false;
}
