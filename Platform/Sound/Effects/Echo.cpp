#include "Platform/Sound/Effects/DelayLine.h"
#include "Platform/Sound/Effects/Effect.h"

namespace SoundKit {
namespace {
/// A feedback comb filter. One line holds both sides, interleaved.
class Echo final : public Effect {
    static constexpr int kLongestDelay = 5000; // ms
    static constexpr int kFramesPerMillisecond = kMixRate / 1000;

    void Configure(const EffectValues& values) override {
        m_Delay = size_t(Limit(values[kEchoDelay], 10, kLongestDelay) * kFramesPerMillisecond) * kMixChannels;
        m_Decay = Limit(values[kEchoDecayRatio], 0, 1);
        m_Dry = Limit(values[kEchoDryMix], 0, 1);
        m_Wet = Limit(values[kEchoWetMix], 0, 1);
    }

    void Reset() override { m_Line.Clear(); }

    void Process(std::span<float> samples) override {
        for (float& sample : samples) {
            const float delayed = m_Line.Read(m_Delay);
            m_Line.Write(sample + delayed * m_Decay);
            sample = sample * m_Dry + delayed * m_Wet;
        }
    }

    DelayLine m_Line{kLongestDelay * kFramesPerMillisecond * kMixChannels};
    size_t m_Delay = 0;
    float m_Decay = 0, m_Dry = 1, m_Wet = 0;
};
} // namespace

std::unique_ptr<Effect> MakeEcho() { return std::make_unique<Echo>(); }
} // namespace SoundKit
