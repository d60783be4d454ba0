#include "Runtime/Audio/Filters/AudioChorusFilter.h"
#include "Platform/Sound/Basics.h"
#include "Runtime/Transfer/Transfer.h"

using SoundKit::Limit;

template <class Kind> void AudioChorusFilter::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_DryMix, "m_DryMix");
    transfer.Transfer(m_WetMix1, "m_WetMix1");
    transfer.Transfer(m_WetMix2, "m_WetMix2");
    transfer.Transfer(m_WetMix3, "m_WetMix3");
    transfer.Transfer(m_Delay, "m_Delay");
    transfer.Transfer(m_Rate, "m_Rate");
    transfer.Transfer(m_Depth, "m_Depth");
}
IMPLEMENT_TRANSFER(AudioChorusFilter)

void AudioChorusFilter::CheckConsistency() {
    m_DryMix = Limit(m_DryMix, 0, 1);
    m_WetMix1 = Limit(m_WetMix1, 0, 1);
    m_WetMix2 = Limit(m_WetMix2, 0, 1);
    m_WetMix3 = Limit(m_WetMix3, 0, 1);
    m_Delay = Limit(m_Delay, 0.1f, 100);
    m_Rate = Limit(m_Rate, 0, 20);
    m_Depth = Limit(m_Depth, 0, 1);
}

void AudioChorusFilter::SetParameters(SoundKit::DSP& unit) {
    unit.SetParameter(SoundKit::kChorusDryMix, m_DryMix);
    unit.SetParameter(SoundKit::kChorusWetMix1, m_WetMix1);
    unit.SetParameter(SoundKit::kChorusWetMix2, m_WetMix2);
    unit.SetParameter(SoundKit::kChorusWetMix3, m_WetMix3);
    unit.SetParameter(SoundKit::kChorusDelay, m_Delay);
    unit.SetParameter(SoundKit::kChorusRate, m_Rate);
    unit.SetParameter(SoundKit::kChorusDepth, m_Depth);
}
