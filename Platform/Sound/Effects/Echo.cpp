#include "Platform/Sound/Effects/DelayFade.h"
#include "Platform/Sound/Effects/Effect.h"

namespace SoundKit {
namespace {
/// A feedback comb filter. One line holds both sides, interleaved.
class Echo final : public Effect {
    static constexpr int kShortestDelay = 10, kLongestDelay = 5000; // ms
    static constexpr int kFramesPerMillisecond = kMixRate / 1000;

    /// A run is no longer than the shortest delay, so it never reads what it writes itself.
    static constexpr size_t kRunSamples = kShortestDelay * kFramesPerMillisecond * kMixChannels;

    void Configure(const EffectValues& values) override {
        const float delay = Limit(values[kEchoDelay], kShortestDelay, kLongestDelay);
        m_Delay.wanted = size_t(delay * kFramesPerMillisecond) * kMixChannels;
        m_Decay.target = Limit(values[kEchoDecayRatio], 0, 1);
        m_Dry.target = Limit(values[kEchoDryMix], 0, 1);
        m_Wet.target = Limit(values[kEchoWetMix], 0, 1);
    }

    void Reset() override {
        m_Line.Clear();
        m_Delay.Finish();
        FinishRamps();
    }

    void Process(std::span<float> samples) override {
        for (size_t first = 0; first < samples.size(); first += kRunSamples)
            ProcessRun(samples.subspan(first, std::min(kRunSamples, samples.size() - first)));
    }

    void ProcessRun(std::span<float> samples) {
        float delayed[kRunSamples], fed[kRunSamples];
        m_Delay.Advance(samples.size() / kMixChannels);
        m_Delay.Read(m_Line, m_Delay.last, m_Delay.now, {delayed, samples.size()});
        const bool isMoving = m_Decay.IsMoving() || m_Dry.IsMoving() || m_Wet.IsMoving();
        (isMoving ? &Echo::Mix<true> : &Echo::Mix<false>)(*this, samples, delayed, fed);
        m_Line.Write({fed, samples.size()});
        FinishRamps();
    }

    template <bool isMoving>
    static void Mix(const Echo& echo, std::span<float> samples, const float* delayed, float* fed) {
        const Ramp decay = echo.m_Decay, dry = echo.m_Dry, wet = echo.m_Wet; // copies stay in registers
        const float step = 1 / float(samples.size());
        for (size_t i = 0; i < samples.size(); ++i) {
            const float share = isMoving ? float(i + 1) * step : 1;
            fed[i] = samples[i] + delayed[i] * decay.At(share);
            samples[i] = samples[i] * dry.At(share) + delayed[i] * wet.At(share);
        }
    }

    void FinishRamps() {
        for (Ramp* ramp : {&m_Decay, &m_Dry, &m_Wet}) ramp->Finish();
    }

    DelayLine m_Line{kLongestDelay * kFramesPerMillisecond * kMixChannels};
    DelayFade<size_t> m_Delay; // in samples
    Ramp m_Decay, m_Dry, m_Wet;
};
} // namespace

std::unique_ptr<Effect> MakeEcho() { return std::make_unique<Echo>(); }
} // namespace SoundKit
