#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/AudioDownload.h"
#include "Runtime/Audio/AudioListener.h"
#include "Runtime/Audio/AudioReverbZone.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Audio/Filters/AudioCustomFilter.h"
#include "Runtime/Audio/Filters/AudioFilter.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Transfer/Transfer.h"
#include <cassert>

using SoundKit::Result;

template <class Kind> void AudioManager::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Volume, "m_Volume", kBasicField);
    transfer.Transfer(m_RolloffScale, "Rolloff Scale");
    if (!WritesShortAudioLayout(transfer)) {
        transfer.Transfer(m_SpeedOfSound, "m_SpeedOfSound");
        transfer.Transfer(m_DopplerFactor, "Doppler Factor");
        transfer.Transfer(m_SpeakerMode, "Default Speaker Mode");
        transfer.Transfer(m_DSPBufferSize, "m_DSPBufferSize");
    }
    transfer.Transfer(m_DisableAudio, "m_DisableAudio");
}
IMPLEMENT_TRANSFER(AudioManager)

AudioManager* GetAudioManagerIfExists() { return GetManagerInSlot<AudioManager>(ManagerSlot::AudioManager); }
AudioManager& GetAudioManager() { return *GetAudioManagerIfExists(); }

SoundKit::System* GetSoundSystem() {
    const AudioManager* manager = GetAudioManagerIfExists();
    return manager ? manager->GetSystem() : nullptr;
}

// ---- frames

void AudioManager::Update() {
    assert(IsMainThread());
    if (!GetSystem()) return;
    ProcessScheduledSources();
    m_Listeners.ForEach([](AudioListener& listener) { listener.Update(); });
    m_Sources.ForEach([](AudioSource& source) { source.Update(); });
    m_PlayingSources.ForEach([](AudioSource& source) { source.UpdateChannels(); });
    m_ReverbZones.ForEach([](AudioReverbZone& zone) { zone.Update(); });
    m_System->Update();
}

void AudioManager::FixedUpdate() {
    if (!GetSystem()) return;
    m_Listeners.ForEach([](AudioListener& listener) { listener.FixedUpdate(); });
    m_Sources.ForEach([](AudioSource& source) { source.FixedUpdate(); });
}

void AudioManager::ProcessScheduledSources() {
    const uint64_t clock = m_System->GetDSPClock();
    m_ScheduledSources.ForEach([&](AudioSource& source) {
        if (source.m_ScheduledDelay != 0) {
            source.m_Channel.SetDelay(
                clock + uint64_t(FloatToInt<int64_t>(std::abs(source.m_ScheduledDelay) * SoundKit::kMixRate)));
            source.m_IsStartScheduled = true;
        }
        source.m_ScheduledNode.Leave();
        source.ApplyPause();
    });
}

void AudioManager::SetPause(bool pause) {
    m_IsPausedByGame = pause;
    ApplyPause(pause);
}

void AudioManager::PauseWithPlayer(bool pause) { ApplyPause(pause || m_IsPausedByGame); }

void AudioManager::ApplyPause(bool pause) {
    if (std::exchange(m_IsPaused, pause) == pause || !GetSystem()) return;
    m_System->Update(); // without a device only this advances the clock, and no frames run during a pause
    const uint64_t clock = m_System->GetDSPClock();
    if (pause) {
        m_PauseClock = clock;
        m_PlayingSources.ForEach([&](AudioSource& source) {
            if (source.IsPlaying()) {
                source.Pause();
                TrackSource(source, true);
            }
            source.PauseOneShots();
        });
    } else {
        m_PausedSources.ForEach([&](AudioSource& source) {
            source.Resume();
            source.ShiftScheduledStart(clock - m_PauseClock);
        });
        m_PlayingSources.ForEach([](AudioSource& source) { source.ResumeOneShots(); });
    }
    // What scripts add to other sounds would go on without them.
    const auto applyToScripts = [](const AudioBehaviour& behaviour) {
        for (SoundKit::DSP* unit : GetFilterDSPs(*behaviour.GetGameObject()))
            if (auto* script = static_cast<AudioCustomFilter*>(unit->GetUserData())) script->ApplyBypass();
    };
    m_Sources.ForEach(applyToScripts);
    m_Listeners.ForEach(applyToScripts);
    m_System->Update();
}

// ---- sounds

Result AudioManager::CreateSound(std::unique_ptr<SoundKit::File> file, uint32_t mode, const SoundKit::SoundFormat& hint,
                                 SoundPointer& sound) {
    const Result result = file ? SoundKit::Sound::Create(std::move(file), mode, hint, sound) : Result::NotReady;
    if (result == Result::Ok)
        sound->SetMode(SoundKit::kLoopOff);
    else if (AudioManager* manager = GetAudioManagerIfExists())
        manager->m_LastError = result;
    return result;
}

Result AudioManager::CreateStreamFromWWW(AudioDownload& download, bool is3D, const SoundKit::SoundFormat& hint,
                                         bool stream, bool compressed, SoundPointer& sound) {
    uint32_t mode = SoundKit::kCustomRolloff | (is3D ? SoundKit::k3D : SoundKit::k2D);
    if (stream)
        mode |= SoundKit::kCreateStream;
    else if (compressed)
        mode |= SoundKit::kCreateCompressed;
    return CreateSound(OpenDownloadFile(download), mode, hint, sound);
}

SoundKit::Channel AudioManager::PlaySound(SoundKit::Sound& sound, bool paused, int priority) {
    assert(IsMainThread());
    SoundKit::Channel channel;
    if (GetSystem() && m_System->PlaySound(sound, paused || m_IsPaused, priority, channel) == Result::Ok)
        return channel;
    return {};
}

// ---- listeners, zones and sources

void AudioManager::AddListener(AudioListener& listener) { m_Listeners.Add(listener.m_Node); }
void AudioManager::RemoveListener(AudioListener& listener) { listener.m_Node.Leave(); }

AudioListener* AudioManager::GetFirstListener() {
    AudioListener* newest = nullptr;
    m_Listeners.ForEach([&](AudioListener& listener) { newest = &listener; });
    return newest;
}

void AudioManager::UpdateListenerAttributes(const Vector3f& position, const Vector3f& velocity, const Vector3f& up,
                                            const Vector3f& forward) {
    m_ListenerVelocity = velocity;
    if (m_System)
        m_System->Set3DListenerAttributes(
            {ToSoundKit(position), ToSoundKit(velocity), ToSoundKit(forward), ToSoundKit(up)});
}

void AudioManager::AddReverbZone(AudioReverbZone& zone) { m_ReverbZones.Add(zone.m_Node); }
void AudioManager::RemoveReverbZone(AudioReverbZone& zone) { zone.m_Node.Leave(); }

void AudioManager::AddSource(AudioSource& source) { m_Sources.Add(source.m_EnabledNode); }

void AudioManager::TrackSource(AudioSource& source, bool paused) {
    (paused ? m_PausedSources : m_PlayingSources).Add(source.m_Node);
}

void AudioManager::AddScheduledSource(AudioSource& source, double delay) {
    source.m_ScheduledDelay = delay;
    m_ScheduledSources.Add(source.m_ScheduledNode);
}

void AudioManager::UntrackSource(AudioSource& source) {
    source.m_ScheduledNode.Leave();
    source.m_Node.Leave();
}

VelocityUpdateMode AudioManager::GetVelocityUpdateMode(const GameObject& gameObject) {
    for (const Transform* transform = gameObject.GetTransform(); transform; transform = transform->GetParent())
        if (const auto* body = transform->GetGameObject()->FindComponent<Rigidbody>(); body && !body->IsKinematic())
            return VelocityUpdateMode::Fixed;
    return VelocityUpdateMode::Dynamic;
}
