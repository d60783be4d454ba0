#include "Runtime/Audio/Filters/AudioHighPassFilter.h"
#include "Platform/Sound/Basics.h"
#include "Runtime/Transfer/Transfer.h"

using SoundKit::Limit;

template <class Kind> void AudioHighPassFilter::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_CutoffFrequency, "m_CutoffFrequency");
    transfer.Transfer(m_HighpassResonanceQ, "m_HighpassResonanceQ");
}
IMPLEMENT_TRANSFER(AudioHighPassFilter)

void AudioHighPassFilter::CheckConsistency() {
    m_CutoffFrequency = Limit(m_CutoffFrequency, 10, 22000);
    m_HighpassResonanceQ = Limit(m_HighpassResonanceQ, 1, 10);
}

void AudioHighPassFilter::SetParameters(SoundKit::DSP& unit) {
    unit.SetParameter(SoundKit::kPassCutoff, m_CutoffFrequency);
    unit.SetParameter(SoundKit::kPassResonance, m_HighpassResonanceQ);
}
