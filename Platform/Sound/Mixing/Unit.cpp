#include "Platform/Sound/Mixing/Unit.h"
#include <algorithm>

namespace SoundKit {
void Unit::SetParameter(int index, float value) {
    if (index < 0 || index >= kMaxEffectParameters) return;
    if (m_Values[index].exchange(value) != value) m_HasNewValues = true;
}

void Unit::SetBypass(bool bypass) {
    const std::lock_guard lock(m_CallbackMutex);
    m_IsBypassed = bypass;
}

void Unit::Process(std::span<float> samples, uint64_t clock, float* scratch) {
    if (!m_IsActive || m_IsBypassed) return;
    if (m_Effect) {
        if (m_HasNewValues.exchange(false)) {
            EffectValues values;
            std::copy_n(m_Values, values.size(), values.begin());
            m_Effect->Configure(values);
        }
        if (clock != m_NextClock) m_Effect->Reset(); // or the tail of an earlier sound would come back
        m_NextClock = clock + samples.size() / kMixChannels;
        m_Effect->Process(samples);
        return;
    }

    const std::lock_guard lock(m_CallbackMutex);
    if (m_IsBypassed) return; // meanwhile
    std::ranges::copy(samples, scratch);
    m_Callback(m_UserData, scratch, samples.data(), int(samples.size()) / kMixChannels, kMixChannels);
    for (float& sample : samples) sample = TameSample(sample);
}
} // namespace SoundKit
