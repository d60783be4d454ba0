#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Audio/AudioClip.h"
#include "Runtime/Audio/AudioListener.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/Filters/AudioCustomFilter.h"
#include "Runtime/Audio/Filters/AudioFilter.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Transfer/Transfer.h"

using SoundKit::Channel;
using SoundKit::Result;

template <class Kind> void AudioSource::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(3);
    transfer.Transfer(m_AudioClip, "m_audioClip");
    transfer.Transfer(m_PlayOnAwake, "m_PlayOnAwake", kBasicField);
    transfer.Align();
    transfer.Transfer(m_Volume, "m_Volume");
    transfer.Transfer(m_Pitch, "m_Pitch");
    transfer.Transfer(m_Loop, "Loop");
    transfer.Transfer(m_Mute, "Mute");
    transfer.Align();
    transfer.Transfer(m_Priority, "Priority");
    transfer.Transfer(m_DopplerLevel, "DopplerLevel");
    transfer.Transfer(m_MinDistance, "MinDistance");
    transfer.Transfer(m_MaxDistance, "MaxDistance");
    transfer.Transfer(m_Pan2D, "Pan2D");
    transfer.Transfer(m_RolloffMode, "rolloffMode");
    transfer.Transfer(m_BypassEffects, "BypassEffects");
    transfer.Transfer(m_BypassListenerEffects, "BypassListenerEffects");
    transfer.Transfer(m_BypassReverbZones, "BypassReverbZones");
    transfer.Align();
    transfer.Transfer(m_RolloffCurve, "rolloffCustomCurve");
    transfer.Transfer(m_PanLevelCurve, "panLevelCustomCurve");
    transfer.Transfer(m_SpreadCurve, "spreadCustomCurve");
    if constexpr (std::is_same_v<Kind, PointerRemapTransfer>) // keeps clips loaded while they play
        for (OneShot& oneShot : m_OneShots) transfer.Transfer(oneShot.clip, "clip");
}
IMPLEMENT_TRANSFER(AudioSource)

// ---- life

void AudioSource::AwakeAfterLoad(AwakeMode mode) {
    if (IsActive()) ApplyFilterRouting();
    ApplyAllProperties();
    Super::AwakeAfterLoad(mode);
}

/// Its movement is followed even while it is silent, so that a horn on a moving car begins at its pitch.
void AudioSource::JoinManager() {
    StartAt({});
    if (AudioManager* manager = GetAudioManagerIfExists()) manager->AddSource(*this);
    if (m_PlayOnAwake && !IsPlaying()) Play();
}

void AudioSource::LeaveManager() {
    Stop(true);
    m_EnabledNode.Leave();
}

void AudioSource::ReleaseMainThreadResources() {
    Cleanup();
    m_EnabledNode.Leave();
}

void AudioSource::Deactivate(DeactivateMode mode) {
    Super::Deactivate(mode);
    ReleaseGroups();
}

/// Doesn't touch the game object, which may be gone: the end of the Wet group detaches its filters.
void AudioSource::Cleanup() {
    StopMainChannel();
    for (const OneShot& oneShot : m_OneShots) oneShot.channel.Stop();
    m_OneShots.clear();
    AudioManager::UntrackSource(*this);
    ReleaseGroups();
}

// ---- playing

AudioClip* AudioSource::GetAudioClip() const { return m_AudioClip; }

void AudioSource::SetAudioClip(AudioClip* clip) {
    if (PPtr<AudioClip>(clip).GetInstanceID() == m_AudioClip.GetInstanceID()) return;
    Stop(true);
    m_AudioClip = clip;
}

AudioSource* AudioSource::GetSourceFromChannel(Channel channel) {
    return static_cast<AudioSource*>(channel.GetUserData());
}

bool AudioSource::CanPlay() {
    if (!GetSoundSystem() || GetAudioManager().IsAudioDisabled()) return false;
    if (IsEnabled() && IsActive()) return true;
    ReportFormatted(__FILE__, __LINE__, kReportWarning, GetInstanceID(), "Can not play a disabled audio source");
    return false;
}

void AudioSource::Play(double delay) {
    if (!CanPlay()) return;
    ApplyFilterRouting();
    AudioClip* clip = m_AudioClip;
    if (clip && !clip->EnsureSoundReady()) return;
    if (m_Channel.IsPlaying() && (m_IsPaused || IsHeldByManager())) return Resume();
    if (m_Channel) Stop(false);

    if (clip)
        m_Channel = clip->CreateChannel(*this);
    else
        PlayScriptFilter();
    if (!m_Channel) return;
    BeginChannel(m_Channel);
    GetAudioManager().AddScheduledSource(*this, delay);
    Resume();
}

void AudioSource::PlayScriptFilter() {
    const TempVector<SoundKit::DSP*> units = GetFilterDSPs(*GetGameObject());
    if (units.empty()) return;
    auto* filter = static_cast<AudioCustomFilter*>(units.front()->GetUserData());
    if (!filter) {
        ReportFormatted(
            __FILE__, __LINE__, kReportWarning, GetInstanceID(),
            "Only custom filters can be played. Please add a custom filter or an audioclip to the audiosource (%s).",
            GetName());
        return;
    }
    if (filter->playingSource) filter->playingSource->Stop(false); // only one source can play a filter
    if (GetSoundSystem()->PlayDSP(*units.front(), true, m_Priority, m_Channel) != Result::Ok) return;
    units.front()->Remove();
    m_Channel.SetMode(SoundKit::k3D);
    m_PlayedFilter = filter;
    filter->playingSource = this;
}

void AudioSource::PlayOneShot(AudioClip& clip, float volumeScale) {
    if (!CanPlay()) return;
    ApplyFilterRouting();
    const Channel channel = clip.CreateChannel(*this);
    if (!channel) return;
    BeginChannel(channel);
    std::erase_if(m_OneShots, [](const OneShot& oneShot) { return !oneShot.channel.IsPlaying(); });
    m_OneShots.push_back({channel, volumeScale, &clip});
    ApplyProperties(channel, volumeScale, false);
    channel.SetPaused(IsHeldByManager());
    GetAudioManager().TrackSource(*this, IsHeldByManager());
}

void AudioSource::BeginChannel(Channel channel) {
    m_Velocity = GetVelocity();
    channel.SetChannelGroup(*m_DryGroup);
    channel.SetUserData(this);
    AttachFilters();
    FollowDistanceCurves();
    Update3DAttributes(channel);
}

void AudioSource::StopMainChannel() {
    std::exchange(m_Channel, {}).Stop();
    m_IsStartScheduled = false;
    m_ScheduledNode.Leave();
    if (AudioCustomFilter* filter = std::exchange(m_PlayedFilter, nullptr)) filter->playingSource = nullptr;
}

void AudioSource::Stop(bool stopOneShots) {
    StopMainChannel();
    if (stopOneShots) {
        for (const OneShot& oneShot : m_OneShots) oneShot.channel.Stop();
        m_OneShots.clear();
    }
    LeaveIfSilent();
}

void AudioSource::ReleaseChannel(Channel channel) {
    if (channel == m_Channel) StopMainChannel();
    channel.Stop();
    std::erase_if(m_OneShots, [&](const OneShot& oneShot) { return oneShot.channel == channel; });
    LeaveIfSilent();
}

void AudioSource::LeaveIfSilent() {
    if (m_Channel || !m_OneShots.empty()) return;
    if (m_WetGroup && !m_WetGroup->HasChannels()) m_WetGroup->RemoveDSPs(); // a listener keeps those it has taken
    AudioManager::UntrackSource(*this);
}

// ---- pausing

bool AudioSource::IsPlaying() const {
    bool isChannelPaused;
    return m_Channel.GetPaused(isChannelPaused) == Result::Ok && (!m_IsPaused || !isChannelPaused);
}

bool AudioSource::IsHeldByManager() const { return GetAudioManager().IsPaused() && !m_IgnoresListenerPause; }

void AudioSource::ApplyPause() {
    const bool isPaused = m_IsPaused || IsHeldByManager();
    const bool awaitsItsDelay = m_ScheduledNode.IsInList() && m_ScheduledDelay != 0;
    m_Channel.SetPaused(isPaused || awaitsItsDelay);
    GetAudioManager().TrackSource(*this, isPaused);
}

void AudioSource::Pause() {
    m_IsPaused = true;
    m_Channel.SetPaused(true);
}

/// Resumes only what has been started: a source that has nothing but one-shots does not start its clip.
void AudioSource::Resume() {
    m_IsPaused = false;
    ApplyAllProperties();
    ApplyPause();
}

void AudioSource::PauseOneShots() {
    for (const OneShot& oneShot : m_OneShots) oneShot.channel.SetPaused(true);
}

void AudioSource::ResumeOneShots() {
    for (const OneShot& oneShot : m_OneShots) oneShot.channel.SetPaused(IsHeldByManager());
}

void AudioSource::ShiftScheduledStart(uint64_t samples) {
    uint64_t start;
    if (m_IsStartScheduled && m_Channel.GetDelay(start) == Result::Ok) m_Channel.SetDelay(start + samples);
}

// ---- groups and filters

/// Filters beside an active listener are the listener's, and process this source with all the others. Only a script
/// that a source plays is not.
bool AudioSource::OwnsFilters() const {
    const auto* listener = GetGameObject()->FindComponent<AudioListener>();
    return !listener || !listener->IsActiveAndEnabled();
}

void AudioSource::CreateGroups(SoundKit::System& system) {
    m_DryGroup = std::make_unique<SoundKit::ChannelGroup>(system, "Dry Group");
    for (const GameObject::ComponentEntry& entry : GetGameObject()->GetComponents())
        if (const auto* other = DynamicCast<AudioSource>(entry.component.Get()))
            if (other->m_WetGroup && other->m_BypassListenerEffects == m_BypassListenerEffects)
                m_WetGroup = other->m_WetGroup;
    if (!m_WetGroup) m_WetGroup = std::make_shared<SoundKit::ChannelGroup>(system, "Wet Group");
}

void AudioSource::ApplyFilterRouting() {
    SoundKit::System* system = GetSoundSystem();
    if (!system || !IsActive()) return;
    if (!m_DryGroup) CreateGroups(*system);
    SoundKit::ChannelGroup& parent = GetAudioManager().GetGroup(m_BypassListenerEffects, m_IgnoresListenerVolume);
    parent.AddGroup(*m_WetGroup);
    (m_BypassEffects ? parent : *m_WetGroup).AddGroup(*m_DryGroup);

    const std::span<const GameObject::ComponentEntry> components = GetGameObject()->GetComponents();
    const auto doesAnySource = [&](bool AudioSource::*setting, bool value) {
        return std::ranges::any_of(components, [=](const GameObject::ComponentEntry& entry) {
            const auto* source = DynamicCast<AudioSource>(entry.component.Get());
            return source && source->*setting == value;
        });
    };
    // What is muffled stays so in a reverb zone. Where a source isn't heard there, each channel sends for itself.
    m_WetGroup->SetSendsToReverb(!doesAnySource(&AudioSource::m_BypassReverbZones, true));

    if (!OwnsFilters()) return;
    const bool areActive = doesAnySource(&AudioSource::m_BypassEffects, false);
    for (const GameObject::ComponentEntry& entry : components)
        if (auto* filter = DynamicCast<AudioFilter>(entry.component.Get()))
            if (SoundKit::DSP* unit = filter->GetDSP()) unit->SetActive(areActive);
}

void AudioSource::AttachFilters() {
    if (m_WetGroup && OwnsFilters()) AddFiltersTo(*m_WetGroup, *GetGameObject());
}

void AudioSource::ReleaseGroups() {
    m_DryGroup.reset();
    m_WetGroup.reset();
}
