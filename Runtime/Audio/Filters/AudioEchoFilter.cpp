#include "Runtime/Audio/Filters/AudioEchoFilter.h"
#include "Platform/Sound/Basics.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>

using SoundKit::Limit;

template <class Kind> void AudioEchoFilter::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Delay, "m_Delay");
    transfer.Transfer(m_DecayRatio, "m_DecayRatio");
    transfer.Transfer(m_WetMix, "m_WetMix");
    transfer.Transfer(m_DryMix, "m_DryMix");
}
IMPLEMENT_TRANSFER(AudioEchoFilter)

void AudioEchoFilter::CheckConsistency() {
    m_Delay = std::clamp(m_Delay, 10u, 5000u);
    m_DecayRatio = Limit(m_DecayRatio, 0, 1);
    m_WetMix = Limit(m_WetMix, 0, 1);
    m_DryMix = Limit(m_DryMix, 0, 1);
}

void AudioEchoFilter::SetParameters(SoundKit::DSP& unit) {
    unit.SetParameter(SoundKit::kEchoDelay, float(m_Delay));
    unit.SetParameter(SoundKit::kEchoDecayRatio, m_DecayRatio);
    unit.SetParameter(SoundKit::kEchoWetMix, m_WetMix);
    unit.SetParameter(SoundKit::kEchoDryMix, m_DryMix);
}
