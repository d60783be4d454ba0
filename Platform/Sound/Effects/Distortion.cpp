#include "Platform/Sound/Effects/Effect.h"

namespace SoundKit {
namespace {
/// A soft-clipping waveshaper that keeps full scale where it is: a straight line at level 0, nearly a square at 1.
class Distortion final : public Effect {
    void Configure(const EffectValues& values) override {
        const float level = Limit(values[kDistortionLevel], 0, 0.99f);
        m_Drive = 2 * level / (1 - level);
    }

    void Process(std::span<float> samples) override {
        for (float& sample : samples) sample = (1 + m_Drive) * sample / (1 + m_Drive * std::abs(sample));
    }

    float m_Drive = 0;
};
} // namespace

std::unique_ptr<Effect> MakeDistortion() { return std::make_unique<Distortion>(); }
} // namespace SoundKit
