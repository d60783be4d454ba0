#include "Platform/Sound/Effects/DelayLine.h"
#include "Platform/Sound/Effects/Effect.h"
#include <complex>
#include <numbers>

namespace SoundKit {
namespace {
/// Three taps of a delay line, swept by one sine wave a quarter turn apart.
class Chorus final : public Effect {
    static constexpr int kLongestDelay = 100; // ms
    static constexpr int kTaps = 3;
    static constexpr size_t kLineLength = 2 * kLongestDelay * kMixRate / 1000 + 2;

    void Configure(const EffectValues& values) override {
        m_Dry = Limit(values[kChorusDryMix], 0, 1);
        for (int tap = 0; tap < kTaps; ++tap) m_Wet[tap] = Limit(values[size_t(kChorusWetMix1 + tap)], 0, 1);
        m_Delay = Limit(values[kChorusDelay], 0.1f, kLongestDelay) * kMixRate / 1000;
        m_Sweep = (m_Delay - 1) * Limit(values[kChorusDepth], 0, 1);
        m_Turn = std::polar(1.0, 2 * std::numbers::pi * Limit(values[kChorusRate], 0, 20) / kMixRate);
    }

    void Reset() override {
        for (DelayLine& line : m_Lines) line.Clear();
    }

    void Process(std::span<float> samples) override {
        for (size_t i = 0; i < samples.size(); i += kMixChannels) {
            m_Phase *= m_Turn;
            const float waves[kTaps] = {float(m_Phase.imag()), float(m_Phase.real()), -float(m_Phase.imag())};
            for (size_t side = 0; side < kMixChannels; ++side) {
                float sum = samples[i + side] * m_Dry;
                for (int tap = 0; tap < kTaps; ++tap)
                    sum += m_Lines[side].ReadBetween(m_Delay + m_Sweep * waves[tap]) * m_Wet[tap];
                m_Lines[side].Write(samples[i + side]);
                samples[i + side] = sum;
            }
        }
        m_Phase /= std::abs(m_Phase); // rounding would make it grow or fade
    }

    DelayLine m_Lines[kMixChannels] = {DelayLine(kLineLength), DelayLine(kLineLength)};
    std::complex<double> m_Phase = 1, m_Turn = 1;
    float m_Dry = 1, m_Wet[kTaps] = {};
    float m_Delay = 1, m_Sweep = 0; // in frames
};
} // namespace

std::unique_ptr<Effect> MakeChorus() { return std::make_unique<Chorus>(); }
} // namespace SoundKit
