#include "Platform/Sound/Effects/Effect.h"

namespace SoundKit {
namespace {
/// A soft-clipping waveshaper that keeps full scale where it is: a straight line at level 0, nearly a square at 1.
class Distortion final : public Effect {
    void Configure(const EffectValues& values) override {
        const float level = Limit(values[kDistortionLevel], 0, 0.99f);
        m_Drive.target = 2 * level / (1 - level);
    }

    void Reset() override { m_Drive.Finish(); }

    void Process(std::span<float> samples) override {
        if (!m_Drive.IsMoving()) {
            for (float& sample : samples) sample = Shape(sample, m_Drive.target);
            return;
        }
        const float step = 1 / float(samples.size());
        for (size_t i = 0; i < samples.size(); ++i) samples[i] = Shape(samples[i], m_Drive.At(float(i + 1) * step));
        m_Drive.Finish();
    }

    static float Shape(float sample, float drive) { return (1 + drive) * sample / (1 + drive * std::abs(sample)); }

    Ramp m_Drive;
};
} // namespace

std::unique_ptr<Effect> MakeDistortion() { return std::make_unique<Distortion>(); }
} // namespace SoundKit
