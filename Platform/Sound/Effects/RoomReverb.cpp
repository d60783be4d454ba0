// A room: two shelving filters, a tapped delay for the early reflections, all-pass diffusers, and a feedback delay
// network of eight damped lines for the late reverberation.
#include "Platform/Sound/Effects/DelayLine.h"
#include "Platform/Sound/Effects/Effect.h"
#include <algorithm>
#include <numbers>

namespace SoundKit {
namespace {
// Lengths in frames, all prime, so that echoes don't pile up.
constexpr size_t kLineLengths[] = {1433, 1601, 1867, 2053, 2251, 2399, 2617, 2897};
constexpr size_t kDiffuserLengths[] = {149, 211, 379, 557};
constexpr size_t kReflectionTaps[] = {1, 157, 347, 509, 761, 1021}; // left and right in turn
constexpr size_t kLines = std::size(kLineLengths), kDiffusers = std::size(kDiffuserLengths);
constexpr float kLongestReflectionsDelay = 0.3f, kLongestReverbDelay = 0.1f; // seconds

/// Splits a signal at a frequency with a one-pole low-pass, and gives each band its own gain.
struct Shelf {
    void Set(float frequency, float newLowGain, float newHighGain) {
        coefficient = 1 - std::exp(-2 * std::numbers::pi_v<float> * frequency / kMixRate);
        lowGain = newLowGain;
        highGain = newHighGain;
    }
    float Filter(float sample) {
        low += (sample - low) * coefficient;
        return low * lowGain + (sample - low) * highGain;
    }
    float coefficient = 0, lowGain = 0, highGain = 0, low = 0;
};

/// A gain that glides to its target in about 10 ms, and takes its first target at once.
struct GlidingGain {
    void Set(float gain) {
        target = gain;
        if (value < 0) value = gain;
    }
    float Next() { return value += (target - value) * (100.0f / kMixRate); }
    float value = -1, target = 0;
};

class RoomReverb final : public Effect {
    void Configure(const EffectValues& values) override {
        const auto gainOf = [&](ReverbParameter level, float highest) {
            return MillibelsToGain(Limit(values[level], kSilentLevel, highest));
        };
        const float highReference = Limit(values[kReverbHFReference], 20, 20000);
        m_HighShelf.Set(highReference, 1, gainOf(kReverbRoomHF, 0));
        m_LowShelf.Set(Limit(values[kReverbLFReference], 20, 10000), gainOf(kReverbRoomLF, 0), 1);
        m_EarlyDelay = size_t(Limit(values[kReverbReflectionsDelay], 0, kLongestReflectionsDelay) * kMixRate);
        m_LateDelay = m_EarlyDelay + 1 + size_t(Limit(values[kReverbDelay], 0, kLongestReverbDelay) * kMixRate);
        m_Diffusion = 0.7f * Limit(values[kReverbDiffusion], 0, 100) / 100;

        const float decayTime = Limit(values[kReverbDecayTime], 0.1f, 20);
        const float highDecayTime = decayTime * Limit(values[kReverbDecayHFRatio], 0.1f, 2);
        const float size = 0.4f + 0.6f * Limit(values[kReverbDensity], 0, 100) / 100; // shorter lines have fewer modes
        float energyKept = 0;                                                         // in one round trip
        for (size_t i = 0; i < kLines; ++i) {
            m_Lines[i].length = size_t(float(kLineLengths[i]) * size);
            const float seconds = float(m_Lines[i].length) / kMixRate;
            const float gain = std::pow(0.001f, seconds / decayTime);
            m_Lines[i].damping.Set(highReference, gain, std::pow(0.001f, seconds / highDecayTime));
            energyKept += gain * gain / kLines;
        }

        // At a level of 0, reflections and reverberation each have about the energy of their input.
        const float room = gainOf(kReverbRoom, 0);
        m_Dry.Set(gainOf(kReverbDryLevel, 0));
        m_Early.Set(room * gainOf(kReverbReflectionsLevel, 1000) / std::sqrt(std::size(kReflectionTaps) / 2.0f));
        m_Late.Set(room * gainOf(kReverbLevel, 2000) * std::sqrt((1 - energyKept) * 2 / kLines));
        m_TailFrames = size_t((2 * std::max(decayTime, highDecayTime) + 1) * kMixRate);
    }

    void Process(std::span<float> samples) override {
        const bool isSilent = std::ranges::all_of(samples, [](float sample) { return sample == 0; });
        m_SilentFrames = isSilent ? m_SilentFrames + samples.size() / kMixChannels : 0;
        if (m_SilentFrames > m_TailFrames) return; // the room has died away

        for (size_t i = 0; i < samples.size(); i += kMixChannels) {
            m_Input.Write(m_LowShelf.Filter(m_HighShelf.Filter((samples[i] + samples[i + 1]) / 2)));
            float early[kMixChannels] = {}, late[kMixChannels] = {};
            for (size_t tap = 0; tap < std::size(kReflectionTaps); ++tap)
                early[tap % kMixChannels] += m_Input.Read(m_EarlyDelay + kReflectionTaps[tap]);
            Reverberate(Diffuse(m_Input.Read(m_LateDelay)), late);

            const float dryGain = m_Dry.Next(), earlyGain = m_Early.Next(), lateGain = m_Late.Next();
            for (size_t side = 0; side < kMixChannels; ++side)
                samples[i + side] = samples[i + side] * dryGain + early[side] * earlyGain + late[side] * lateGain;
        }
    }

    float Diffuse(float sample) {
        for (size_t i = 0; i < kDiffusers; ++i) {
            const float delayed = m_Diffusers[i].line.Read(kDiffuserLengths[i]);
            const float fed = sample + delayed * m_Diffusion;
            m_Diffusers[i].line.Write(fed);
            sample = delayed - fed * m_Diffusion;
        }
        return sample;
    }

    /// The lines feed each other through a Householder reflection, which loses no energy: only the damping does.
    void Reverberate(float input, float (&output)[kMixChannels]) {
        float damped[kLines], sum = 0;
        for (size_t i = 0; i < kLines; ++i) {
            const float delayed = m_Lines[i].line.Read(m_Lines[i].length);
            output[i % kMixChannels] += i & 2 ? -delayed : delayed;
            damped[i] = m_Lines[i].damping.Filter(delayed);
            sum += damped[i];
        }
        const float shared = input - sum * (2.0f / kLines);
        for (size_t i = 0; i < kLines; ++i) m_Lines[i].line.Write(damped[(i + 1) % kLines] + shared);
    }

    struct Diffuser {
        DelayLine line{kDiffuserLengths[kDiffusers - 1]};
    } m_Diffusers[kDiffusers];
    struct Line {
        DelayLine line{kLineLengths[kLines - 1]};
        Shelf damping;
        size_t length = 1;
    } m_Lines[kLines];
    DelayLine m_Input{size_t((kLongestReflectionsDelay + kLongestReverbDelay) * kMixRate) + 1};
    Shelf m_HighShelf, m_LowShelf;
    GlidingGain m_Dry, m_Early, m_Late;
    float m_Diffusion = 0;
    size_t m_EarlyDelay = 0, m_LateDelay = 1, m_TailFrames = 0, m_SilentFrames = 0;
};
} // namespace

std::unique_ptr<Effect> MakeRoomReverb() { return std::make_unique<RoomReverb>(); }
} // namespace SoundKit
