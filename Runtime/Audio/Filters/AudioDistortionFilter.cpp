#include "Runtime/Audio/Filters/AudioDistortionFilter.h"
#include "Platform/Sound/Basics.h"
#include "Runtime/Transfer/Transfer.h"

using SoundKit::Limit;

template <class Kind> void AudioDistortionFilter::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_DistortionLevel, "m_DistortionLevel");
}
IMPLEMENT_TRANSFER(AudioDistortionFilter)

void AudioDistortionFilter::CheckConsistency() { m_DistortionLevel = Limit(m_DistortionLevel, 0, 1); }

void AudioDistortionFilter::SetParameters(SoundKit::DSP& unit) {
    unit.SetParameter(SoundKit::kDistortionLevel, m_DistortionLevel);
}
