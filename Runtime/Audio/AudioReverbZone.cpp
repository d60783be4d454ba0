#include "Runtime/Audio/AudioReverbZone.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Transfer/Transfer.h"

using SoundKit::kSilentLevel;
using SoundKit::Limit;

template <class Kind> void AudioReverbZone::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_MinDistance, "m_MinDistance");
    transfer.Transfer(m_MaxDistance, "m_MaxDistance");
    transfer.Transfer(m_ReverbPreset, "m_ReverbPreset");
    transfer.Transfer(m_Properties.room, "m_Room");
    transfer.Transfer(m_Properties.roomHF, "m_RoomHF");
    transfer.Transfer(m_Properties.decayTime, "m_DecayTime");
    transfer.Transfer(m_Properties.decayHFRatio, "m_DecayHFRatio");
    transfer.Transfer(m_Properties.reflections, "m_Reflections");
    transfer.Transfer(m_Properties.reflectionsDelay, "m_ReflectionsDelay");
    transfer.Transfer(m_Properties.reverb, "m_Reverb");
    transfer.Transfer(m_Properties.reverbDelay, "m_ReverbDelay");
    transfer.Transfer(m_Properties.hfReference, "m_HFReference");
    transfer.Transfer(m_RoomRolloffFactor, "m_RoomRolloffFactor");
    transfer.Transfer(m_Properties.diffusion, "m_Diffusion");
    transfer.Transfer(m_Properties.density, "m_Density");
    transfer.Transfer(m_Properties.lfReference, "m_LFReference");
    transfer.Transfer(m_Properties.roomLF, "m_RoomLF");
}
IMPLEMENT_TRANSFER(AudioReverbZone)

void AudioReverbZone::CheckConsistency() {
    constexpr float kFarthest = std::numeric_limits<float>::max();
    m_MinDistance = Limit(m_MinDistance, 0, kFarthest);
    m_MaxDistance = Limit(m_MaxDistance, m_MinDistance, kFarthest);
    m_Properties.room = std::clamp(m_Properties.room, kSilentLevel, 0);
    m_Properties.roomHF = std::clamp(m_Properties.roomHF, kSilentLevel, 0);
    m_Properties.decayTime = Limit(m_Properties.decayTime, 0.1f, 20);
    m_Properties.decayHFRatio = Limit(m_Properties.decayHFRatio, 0.1f, 2);
    m_Properties.reflections = std::clamp(m_Properties.reflections, kSilentLevel, 1000);
    m_Properties.reflectionsDelay = Limit(m_Properties.reflectionsDelay, 0, 0.3f);
    m_Properties.reverb = std::clamp(m_Properties.reverb, kSilentLevel, 2000);
    m_Properties.reverbDelay = Limit(m_Properties.reverbDelay, 0, 0.1f);
    m_Properties.hfReference = Limit(m_Properties.hfReference, 1000, 20000);
    m_RoomRolloffFactor = Limit(m_RoomRolloffFactor, 0, 10);
    m_Properties.diffusion = Limit(m_Properties.diffusion, 0, 100);
    m_Properties.density = Limit(m_Properties.density, 0, 100);
    m_Properties.lfReference = Limit(m_Properties.lfReference, 20, 1000);
    m_Properties.roomLF = std::clamp(m_Properties.roomLF, kSilentLevel, 0);
}

void AudioReverbZone::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    LoadPresetProperties();
    ApplyReverb();
}

void AudioReverbZone::ReleaseMainThreadResources() {
    ReleaseReverb();
    AudioManager::RemoveReverbZone(*this);
}

SoundKit::ReverbProperties AudioReverbZone::GetReverbProperties(ReverbPreset preset) const {
    if (const SoundKit::ReverbProperties* standard = FindReverbPreset(preset)) return *standard;
    const SoundKit::ReverbProperties unset;
    SoundKit::ReverbProperties own = m_Properties;
    own.environment = unset.environment;
    own.environmentDiffusion = unset.environmentDiffusion;
    own.modulationTime = unset.modulationTime;
    own.modulationDepth = unset.modulationDepth;
    own.flags = unset.flags;
    return own;
}

void AudioReverbZone::LoadPresetProperties() {
    m_Properties = GetReverbProperties(m_ReverbPreset);
    m_RoomRolloffFactor = 0;
}

void AudioReverbZone::JoinManager() {
    CreateReverb();
    if (AudioManager* manager = GetAudioManagerIfExists()) manager->AddReverbZone(*this);
}

void AudioReverbZone::LeaveManager() {
    if (m_Reverb) m_Reverb->isActive = false;
    AudioManager::RemoveReverbZone(*this);
}

void AudioReverbZone::CreateReverb() {
    SoundKit::System* system = GetSoundSystem();
    if (!system) return;
    if (!m_Reverb) m_Reverb = std::make_unique<SoundKit::Reverb>(*system);
    m_Reverb->isActive = true;
    ApplyReverb();
}

void AudioReverbZone::ApplyReverb() {
    if (m_Reverb) m_Reverb->properties = GetReverbProperties(m_ReverbPreset);
    Update();
}

void AudioReverbZone::Update() {
    if (!m_Reverb) return;
    m_Reverb->position = ToSoundKit(GetGameObject()->GetTransform()->GetPosition());
    m_Reverb->minDistance = m_MinDistance;
    m_Reverb->maxDistance = m_MaxDistance;
}
