#include "Platform/Sound/Effects/DelayFade.h"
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
        m_Dry.target = Limit(values[kChorusDryMix], 0, 1);
        for (int tap = 0; tap < kTaps; ++tap) m_Wet[tap].target = Limit(values[size_t(kChorusWetMix1 + tap)], 0, 1);
        const float delay = Limit(values[kChorusDelay], 0.1f, kLongestDelay) * kMixRate / 1000;
        m_Sweep.wanted = {delay, (delay - 1) * Limit(values[kChorusDepth], 0, 1)};
        m_Turn = std::polar(1.0, 2 * std::numbers::pi * Limit(values[kChorusRate], 0, 20) / kMixRate);
    }

    void Reset() override {
        for (DelayLine& line : m_Lines) line.Clear();
        m_Sweep.Finish();
        FinishRamps();
    }

    void Process(std::span<float> samples) override {
        m_Sweep.Advance(samples.size() / kMixChannels);
        const bool isMoving = m_Sweep.IsFading() || m_Dry.IsMoving() || std::ranges::any_of(m_Wet, &Ramp::IsMoving);
        isMoving ? Mix<true>(samples) : Mix<false>(samples);
        m_Phase /= std::abs(m_Phase); // keeps its length at 1 despite rounding errors
        FinishRamps();
    }

    template <bool isMoving> void Mix(std::span<float> samples) {
        const float step = kMixChannels / float(samples.size());
        float share = isMoving ? 0 : 1;
        for (size_t i = 0; i < samples.size(); i += kMixChannels) {
            if (isMoving) share += step;
            m_Phase *= m_Turn;
            const float waves[kTaps] = {float(m_Phase.imag()), float(m_Phase.real()), -float(m_Phase.imag())};
            for (size_t side = 0; side < kMixChannels; ++side) {
                DelayLine& line = m_Lines[side];
                float sum = samples[i + side] * m_Dry.At(share);
                for (int tap = 0; tap < kTaps; ++tap) {
                    float delayed = line.ReadBetween(m_Sweep.now.At(waves[tap]));
                    if (isMoving) delayed = m_Sweep.Mix(line.ReadBetween(m_Sweep.last.At(waves[tap])), delayed, share);
                    sum += delayed * m_Wet[tap].At(share);
                }
                line.Write(samples[i + side]);
                samples[i + side] = sum;
            }
        }
    }

    void FinishRamps() {
        m_Dry.Finish();
        for (Ramp& wet : m_Wet) wet.Finish();
    }

    struct Sweep {
        float middle = 1, depth = 0; // centre and amplitude of the swept delay, in frames
        float At(float wave) const { return middle + depth * wave; }
        bool operator==(const Sweep&) const = default;
    };
    DelayLine m_Lines[kMixChannels] = {DelayLine(kLineLength), DelayLine(kLineLength)};
    std::complex<double> m_Phase = 1, m_Turn = 1;
    Ramp m_Dry, m_Wet[kTaps];
    DelayFade<Sweep> m_Sweep;
};
} // namespace

std::unique_ptr<Effect> MakeChorus() { return std::make_unique<Chorus>(); }
} // namespace SoundKit
