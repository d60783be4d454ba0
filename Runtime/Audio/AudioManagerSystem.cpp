// How the audio manager starts, closes and reloads the sound system.
#include "Platform/Sound/ChannelGroup.h"
#include "Runtime/Audio/AudioClip.h"
#include "Runtime/Audio/AudioListener.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/AudioReverbZone.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Audio/Filters/AudioCustomFilter.h"
#include "Runtime/Audio/Filters/AudioFilter.h"
#include "Runtime/Audio/Filters/ScriptBufferPool.h"
#include "Runtime/Core/CommandLine.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Settings/PlayerSettings.h"
#include <cassert>

using SoundKit::MemoryType;
using SoundKit::Result;
using SoundKit::SpeakerMode;

static MemLabel GetSoundLabel(MemoryType type) {
    switch (type) {
    case MemoryType::StreamFile:
    case MemoryType::StreamDecode: return MemLabel::FMODStream;
    case MemoryType::SampleData: return MemLabel::FMODSample;
    case MemoryType::DSPBuffer: return MemLabel::FMODExtraDSP;
    default: return MemLabel::FMOD;
    }
}

constexpr size_t kSoundAlignment = 16;
static void* FMODMemoryAlloc(size_t size, MemoryType type) {
    return LabeledMalloc(size, kSoundAlignment, GetSoundLabel(type), kNullWhenOutOfMemory);
}
static void* FMODMemoryRealloc(void* memory, size_t size, MemoryType type) {
    return LabeledRealloc(memory, size, kSoundAlignment, GetSoundLabel(type), kNullWhenOutOfMemory);
}
static void FMODMemoryFree(void* memory, MemoryType type) { LabeledFree(memory, GetSoundLabel(type)); }
static constexpr SoundKit::MemoryCallbacks kLabeledSoundMemory = {FMODMemoryAlloc, FMODMemoryRealloc, FMODMemoryFree};

static SoundKit::SessionCategory ChooseSessionCategory() {
    using enum SoundKit::SessionCategory;
    if (!IsPlayerSettingsPresent()) return Ambient;
    if (GetPlayerSettings().prepareIOSForRecording) return PlayAndRecord;
    return GetPlayerSettings().overrideIPodMusic ? SoloAmbient : Ambient;
}

AudioManager::AudioManager() = default;
AudioManager::~AudioManager() = default;

void AudioManager::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (!GetSystem()) {
        InitFMOD();
        m_IsPaused = m_IsPausedByGame = false;
    } else if (m_SpeakerMode != m_InitializedSpeakerMode) {
        ReloadFMOD();
    }
    if (GetSystem()) ApplySettings();
}

void AudioManager::ApplySettings() {
    m_FXUseVolume->SetVolume(m_Volume);
    m_NoFXUseVolume->SetVolume(m_Volume);
    m_System->Set3DSettings(m_DopplerFactor, m_RolloffScale);
}

void AudioManager::ReleaseMainThreadResources() {
    CloseFMOD();
    m_System.reset();
    if (!GetAudioManagerIfExists() || GetAudioManagerIfExists() == this) SoundKit::SetMemoryCallbacks(nullptr);
}

bool AudioManager::CheckFMODResult(Result result, const char* prefix) {
    if (result == Result::Ok) return true;
    m_LastError = result;
    ReportError("%s%s", prefix, GetErrorText(result));
    return false;
}

bool AudioManager::InitFMOD() {
    if (!m_System) {
        SoundKit::SetMemoryCallbacks(&kLabeledSoundMemory);
        m_System = std::make_unique<SoundKit::System>();
    }
    if (!InitFMODOutput()) return false;
    m_System->SetDeviceListCallback(OnOutputDeviceChanged);
    m_System->Set3DRolloffCallback(SourceRolloffCallback);

    const auto makeGroup = [&](const char* name, SoundKit::ChannelGroup& parent) {
        auto group = std::make_unique<SoundKit::ChannelGroup>(*m_System, name);
        parent.AddGroup(*group);
        return group;
    };
    m_FXIgnoreVolume = makeGroup("FX_IgnoreVol", m_System->GetMasterChannelGroup());
    m_System->SetReverbGroup(*m_FXIgnoreVolume);
    m_FXUseVolume = makeGroup("FX_UseVol", *m_FXIgnoreVolume);
    m_NoFXIgnoreVolume = makeGroup("NoFX_IgnoreVol", m_System->GetMasterChannelGroup());
    m_NoFXUseVolume = makeGroup("NoFX_UseVol", *m_NoFXIgnoreVolume);
    m_InitializedSpeakerMode = m_SpeakerMode;
    return true;
}

bool AudioManager::InitFMODOutput() {
    m_System->SetNoSoundOutput(m_DisableAudio || m_System->CountDrivers() == 0);

    const bool needsNoSpeakers = m_SpeakerMode == SpeakerMode::MatrixSurround; // matrix surround is encoded into stereo
    const SpeakerMode mode =
        needsNoSpeakers ? m_SpeakerMode : std::min(m_SpeakerMode, m_System->GetDriverSpeakerMode());
    if (m_System->SetSpeakerMode(mode) != Result::Ok) {
        ReportError(
            "FMOD could not set speaker mode to the one specified in the project settings. Falling back to stereo.");
        if (!CheckFMODResult(m_System->SetSpeakerMode(SpeakerMode::Stereo), "FMOD failed to set speaker mode ... "))
            return false;
    }
    if (m_DSPBufferSize != 0 &&
        !CheckFMODResult(m_System->SetDSPBufferSize(m_DSPBufferSize), "FMOD failed to set DSP Buffer size ... "))
        return false;

    const Result result = m_System->Init({.session = ChooseSessionCategory(),
                                          .debugLevel = atoi(GetCommandLineValue("fmoddebuglevel").c_str()),
                                          .isProfiling = HasCommandLineSwitch("fmodprofiler")});
    CheckFMODResult(result, "FMOD failed to initialize ... ");
    return true; // without a device, the game plays on in silence and the sound clock runs
}

Result AudioManager::OnOutputDeviceChanged(SoundKit::System& system) {
    if (system.CountDrivers() == 0) return Result::Ok;
    const Result result = system.OpenDefaultDriver();
    if (result != Result::Ok)
        ReportError("Default audio device was changed, but the audio system failed to initialize it (%s). This may be "
                    "because the audio device that Ulmar was started on and the device switched to have different "
                    "sampling rates or speaker configurations. To get sound back you can either adjust the sampling "
                    "rate on the new device (on Windows using the control panel, on Mac via the Audio MIDI Setup "
                    "application), switch back to the old device or restart Ulmar.",
                    GetErrorText(result));
    return result;
}

void AudioManager::CloseFMOD() {
    if (GetSystem()) {
        for (AudioSource* source : FindObjectsOfClass<AudioSource>()) source->Cleanup();
        for (AudioFilter* filter : FindObjectsOfClass<AudioFilter>()) filter->ReleaseDSP();
        for (ScriptBehaviour* script : FindObjectsOfClass<ScriptBehaviour>())
            if (auto* caller = script->FindMethodCaller<AudioFilterCaller>()) caller->ReleaseDSP();
        for (AudioReverbZone* zone : FindObjectsOfClass<AudioReverbZone>()) zone->ReleaseReverb();
        for (auto* group : {&m_FXUseVolume, &m_NoFXUseVolume, &m_FXIgnoreVolume, &m_NoFXIgnoreVolume}) group->reset();
        for (AudioClip* clip : FindObjectsOfClass<AudioClip>()) clip->ReleaseSounds();
        m_System->Close();
    }
    m_ScriptBufferPool.reset();
    m_PauseClock = 0; // the next system's clock starts at 0
}

void AudioManager::ReloadFMOD() {
    CloseFMOD();
    if (!InitFMOD()) return;
    ApplySettings();
    for (AudioClip* clip : FindObjectsOfClass<AudioClip>()) clip->Reload();
    // Both calls ask the filters for their units, which are thereby created again with their parameters and bypass.
    for (AudioSource* source : FindObjectsOfClass<AudioSource>()) source->AwakeAfterLoad(kAwakeFieldsWritten);
    m_Listeners.ForEach([](AudioListener& listener) { listener.ApplyFilters(); });
    m_ReverbZones.ForEach([](AudioReverbZone& zone) { zone.CreateReverb(); });
}

SoundKit::ChannelGroup& AudioManager::GetGroup(bool bypassesListenerEffects, bool ignoresListenerVolume) {
    assert(GetSystem());
    if (bypassesListenerEffects) return ignoresListenerVolume ? *m_NoFXIgnoreVolume : *m_NoFXUseVolume;
    return ignoresListenerVolume ? *m_FXIgnoreVolume : *m_FXUseVolume;
}

ScriptBufferPool& AudioManager::GetScriptBufferPool() {
    assert(GetSystem());
    if (!m_ScriptBufferPool)
        m_ScriptBufferPool =
            std::make_unique<ScriptBufferPool>(size_t(m_System->GetDSPBufferSize() * SoundKit::kMixChannels));
    return *m_ScriptBufferPool;
}
