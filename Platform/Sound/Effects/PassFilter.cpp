#include "Platform/Sound/Effects/Effect.h"
#include <numbers>

namespace SoundKit {
namespace {
/// A state-variable filter with trapezoidal integrators, 12 dB an octave. Unlike a direct-form biquad it stays quiet
/// while its cutoff moves, as it does with a source's distance. A cutoff that jumps glides over one call of Process.
template <bool isHighPass> class PassFilter final : public Effect {
    void Configure(const EffectValues& values) override {
        m_TargetGain = std::tan(std::numbers::pi_v<float> * Limit(values[kPassCutoff], 10, 22000) / kMixRate);
        m_Damping = 1 / Limit(values[kPassResonance], 1, 10);
    }

    void Reset() override {
        m_Gain = m_TargetGain;
        for (State& side : m_Sides) side = {};
    }

    void Process(std::span<float> samples) override {
        const float glide = std::pow(m_TargetGain / m_Gain, kMixChannels / float(samples.size())); // 1 if it stays
        for (size_t i = 0; i < samples.size(); i += kMixChannels) {
            m_Gain *= glide;
            const float feedback = m_Gain + m_Damping, scale = 1 / (1 + m_Gain * feedback);
            for (size_t side = 0; side < kMixChannels; ++side) {
                State& state = m_Sides[side];
                const float high = (samples[i + side] - feedback * state.band - state.low) * scale;
                const float band = m_Gain * high + state.band;
                const float low = m_Gain * band + state.low;
                state = {band + m_Gain * high, low + m_Gain * band};
                samples[i + side] = isHighPass ? high : low;
            }
        }
        m_Gain = m_TargetGain;
    }

    struct State {
        float band = 0, low = 0;
    } m_Sides[kMixChannels];
    float m_Gain = 1, m_TargetGain = 1, m_Damping = 1;
};
} // namespace

std::unique_ptr<Effect> MakeLowPass() { return std::make_unique<PassFilter<false>>(); }
std::unique_ptr<Effect> MakeHighPass() { return std::make_unique<PassFilter<true>>(); }
} // namespace SoundKit
