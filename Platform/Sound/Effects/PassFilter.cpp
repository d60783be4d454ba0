#include "Platform/Sound/Effects/Effect.h"
#include <numbers>

namespace SoundKit {
namespace {
/// A state-variable filter with trapezoidal integrators, 12 dB an octave. Unlike a direct-form biquad it stays quiet
/// while its cutoff moves, as it does with a source's distance.
template <bool isHighPass> class PassFilter final : public Effect {
    void Configure(const EffectValues& values) override {
        m_Gain = std::tan(std::numbers::pi_v<float> * Limit(values[kPassCutoff], 10, 22000) / kMixRate);
        m_Damping = 1 / Limit(values[kPassResonance], 1, 10);
    }

    void Reset() override {
        for (State& side : m_Sides) side = {};
    }

    void Process(std::span<float> samples) override {
        const float feedback = m_Gain + m_Damping, scale = 1 / (1 + m_Gain * feedback);
        for (size_t i = 0; i < samples.size(); ++i) {
            State& state = m_Sides[i % kMixChannels];
            const float high = (samples[i] - feedback * state.band - state.low) * scale;
            const float band = m_Gain * high + state.band;
            const float low = m_Gain * band + state.low;
            state = {band + m_Gain * high, low + m_Gain * band};
            samples[i] = isHighPass ? high : low;
        }
    }

    struct State {
        float band = 0, low = 0;
    } m_Sides[kMixChannels];
    float m_Gain = 0, m_Damping = 1;
};
} // namespace

std::unique_ptr<Effect> MakeLowPass() { return std::make_unique<PassFilter<false>>(); }
std::unique_ptr<Effect> MakeHighPass() { return std::make_unique<PassFilter<true>>(); }
} // namespace SoundKit
