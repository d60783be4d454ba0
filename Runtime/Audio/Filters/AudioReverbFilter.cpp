#include "Runtime/Audio/Filters/AudioReverbFilter.h"
#include "Platform/Sound/Basics.h"
#include "Runtime/Transfer/Transfer.h"

using SoundKit::kSilentLevel;
using SoundKit::Limit;

template <class Kind> void AudioReverbFilter::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_DryLevel, "m_DryLevel");
    transfer.Transfer(m_Room, "m_Room");
    transfer.Transfer(m_RoomHF, "m_RoomHF");
    transfer.Transfer(m_RoomRolloff, "m_RoomRolloff");
    transfer.Transfer(m_DecayTime, "m_DecayTime");
    transfer.Transfer(m_DecayHFRatio, "m_DecayHFRatio");
    transfer.Transfer(m_ReflectionsLevel, "m_ReflectionsLevel");
    transfer.Transfer(m_ReverbLevel, "m_ReverbLevel");
    transfer.Transfer(m_ReverbDelay, "m_ReverbDelay");
    transfer.Transfer(m_Diffusion, "m_Diffusion");
    transfer.Transfer(m_Density, "m_Density");
    transfer.Transfer(m_HFReference, "m_HFReference");
    transfer.Transfer(m_RoomLF, "m_RoomLF");
    transfer.Transfer(m_LFReference, "m_LFReference");
    transfer.Transfer(m_ReflectionsDelay, "m_ReflectionsDelay");
    transfer.Transfer(m_ReverbPreset, "m_ReverbPreset");
}
IMPLEMENT_TRANSFER(AudioReverbFilter)

void AudioReverbFilter::CheckConsistency() {
    m_DryLevel = Limit(m_DryLevel, kSilentLevel, 0);
    m_Room = Limit(m_Room, kSilentLevel, 0);
    m_RoomHF = Limit(m_RoomHF, kSilentLevel, 0);
    m_RoomRolloff = Limit(m_RoomRolloff, kSilentLevel, 0);
    m_DecayTime = Limit(m_DecayTime, 0.1f, 20);
    m_DecayHFRatio = Limit(m_DecayHFRatio, 0.1f, 2);
    m_ReflectionsLevel = Limit(m_ReflectionsLevel, kSilentLevel, 1000);
    m_ReverbLevel = Limit(m_ReverbLevel, kSilentLevel, 2000);
    m_ReverbDelay = Limit(m_ReverbDelay, 0, 0.1f);
    m_Diffusion = Limit(m_Diffusion, 0, 100);
    m_Density = Limit(m_Density, 0, 100);
    m_HFReference = Limit(m_HFReference, 20, 20000);
    m_RoomLF = Limit(m_RoomLF, kSilentLevel, 0);
    m_LFReference = Limit(m_LFReference, 20, 10000);
}

void AudioReverbFilter::SetParameters(SoundKit::DSP& unit) {
    ApplyPreset();
    unit.SetParameter(SoundKit::kReverbDryLevel, m_DryLevel);
    unit.SetParameter(SoundKit::kReverbRoom, m_Room);
    unit.SetParameter(SoundKit::kReverbRoomHF, m_RoomHF);
    unit.SetParameter(SoundKit::kReverbDecayTime, m_DecayTime);
    unit.SetParameter(SoundKit::kReverbDecayHFRatio, m_DecayHFRatio);
    unit.SetParameter(SoundKit::kReverbReflectionsLevel, m_ReflectionsLevel);
    unit.SetParameter(SoundKit::kReverbLevel, m_ReverbLevel);
    unit.SetParameter(SoundKit::kReverbDelay, m_ReverbDelay);
    unit.SetParameter(SoundKit::kReverbDiffusion, m_Diffusion);
    unit.SetParameter(SoundKit::kReverbDensity, m_Density);
    unit.SetParameter(SoundKit::kReverbHFReference, m_HFReference);
    unit.SetParameter(SoundKit::kReverbRoomLF, m_RoomLF);
    unit.SetParameter(SoundKit::kReverbLFReference, m_LFReference);
    unit.SetParameter(SoundKit::kReverbReflectionsDelay, m_ReflectionsDelay);
}

void AudioReverbFilter::ApplyPreset() {
    const SoundKit::ReverbProperties* preset = FindReverbPreset(m_ReverbPreset);
    if (!preset) return;
    m_Room = float(preset->room);
    m_RoomHF = float(preset->roomHF);
    m_DecayTime = preset->decayTime;
    m_DecayHFRatio = preset->decayHFRatio;
    m_ReflectionsLevel = float(preset->reflections);
    m_ReverbLevel = float(preset->reverb);
    m_ReverbDelay = preset->reverbDelay;
    m_HFReference = preset->hfReference;
    m_Diffusion = preset->diffusion;
    m_Density = preset->density;
    m_LFReference = preset->lfReference;
    m_RoomLF = float(preset->roomLF);
}
