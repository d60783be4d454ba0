#include "Runtime/Audio/Filters/AudioLowPassFilter.h"
#include "Platform/Sound/Basics.h"
#include "Runtime/Transfer/Transfer.h"

using SoundKit::Limit;

constexpr float kLowestCutoff = 10, kHighestCutoff = 22000;

template <class Kind> void AudioLowPassFilter::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(3);
    transfer.Transfer(m_CutoffFrequency, "m_CutoffFrequency");
    transfer.Transfer(m_LowpassResonanceQ, "m_LowpassResonanceQ");
    transfer.Transfer(m_LevelCurve, "lowpassLevelCustomCurve");
}
IMPLEMENT_TRANSFER(AudioLowPassFilter)

void AudioLowPassFilter::CheckConsistency() {
    m_CutoffFrequency = Limit(m_CutoffFrequency, kLowestCutoff, kHighestCutoff);
    m_LowpassResonanceQ = Limit(m_LowpassResonanceQ, 1, 10);
    if (m_LevelCurve.GetKeys().empty()) m_LevelCurve.AddKey({0, 1 - m_CutoffFrequency / kHighestCutoff});
}

void AudioLowPassFilter::SetParameters(SoundKit::DSP& unit) {
    unit.SetParameter(SoundKit::kPassCutoff, m_CutoffFrequency);
    unit.SetParameter(SoundKit::kPassResonance, m_LowpassResonanceQ);
}

void AudioLowPassFilter::FollowDistance(float fraction) {
    if (m_LevelCurve.GetKeys().size() <= 1) return;
    m_CutoffFrequency = kHighestCutoff - (kHighestCutoff - kLowestCutoff) * m_LevelCurve.EvaluateClamp(fraction);
    UpdateParameters();
}
