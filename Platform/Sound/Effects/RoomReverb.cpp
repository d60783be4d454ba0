// A room: two shelving filters, a tapped delay for the early reflections, all-pass diffusers, and a feedback delay
// network of eight damped lines for the late reverberation.
#include "Platform/Sound/Effects/DelayFade.h"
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
constexpr float kSmallestSize = 0.4f; // scales the line lengths at density 0; shorter lines have fewer modes

/// A run is no longer than any feedback loop, so it never reads what it writes itself, and each stage can process it
/// whole. Loops that need no exact count go over the full array, since a fixed length lets the compiler vectorise them.
constexpr size_t kRunFrames = 128;
static_assert(kRunFrames <= kDiffuserLengths[0] && kRunFrames <= kLineLengths[0] * kSmallestSize);
using Run = std::array<float, kRunFrames>;

constexpr size_t kLanes = 4;
using Lanes = float __attribute__((vector_size(kLanes * sizeof(float))));

/// Splits a signal at a frequency with a one-pole low-pass, and gives each band its own gain.
template <class Sample> struct Shelf {
    void Set(float frequency, Sample newLowGain, Sample newHighGain) {
        coefficient = 1 - std::exp(-2 * std::numbers::pi_v<float> * frequency / kMixRate);
        lowGain = newLowGain;
        highGain = newHighGain;
    }
    void MoveTo(const Shelf& target, float share) {
        coefficient += (target.coefficient - coefficient) * share;
        lowGain += (target.lowGain - lowGain) * share;
        highGain += (target.highGain - highGain) * share;
    }
    Sample Filter(Sample sample) {
        low += (sample - low) * coefficient;
        return low * lowGain + (sample - low) * highGain;
    }
    float coefficient = 0;
    Sample lowGain = {}, highGain = {}, low = {};
};

/// A gain that glides to its target in about 10 ms, and takes its first target at once.
struct GlidingGain {
    void Set(float gain) {
        target = gain;
        if (value < 0) value = gain;
    }
    float Next() {
        value += (target - value) * (100.0f / kMixRate);
        return value;
    }
    float value = -1, target = 0;
};

class RoomReverb final : public Effect {
    void Configure(const EffectValues& values) override {
        const auto gainOf = [&](ReverbParameter level, float highest) {
            return MillibelsToGain(Limit(values[level], kSilentLevel, highest));
        };
        const float highReference = Limit(values[kReverbHFReference], 20, 20000);
        m_Target.highShelf.Set(highReference, 1, gainOf(kReverbRoomHF, 0));
        m_Target.lowShelf.Set(Limit(values[kReverbLFReference], 20, 10000), gainOf(kReverbRoomLF, 0), 1);
        Delays& delays = m_Delays.wanted;
        delays.early = size_t(Limit(values[kReverbReflectionsDelay], 0, kLongestReflectionsDelay) * kMixRate);
        delays.late = delays.early + 1 + size_t(Limit(values[kReverbDelay], 0, kLongestReverbDelay) * kMixRate);
        m_Target.diffusion = 0.7f * Limit(values[kReverbDiffusion], 0, 100) / 100;

        const float decayTime = Limit(values[kReverbDecayTime], 0.1f, 20);
        const float highDecayTime = decayTime * Limit(values[kReverbDecayHFRatio], 0.1f, 2);
        const float size = kSmallestSize + (1 - kSmallestSize) * Limit(values[kReverbDensity], 0, 100) / 100;
        float energyKept = 0; // by the feedback network in one round trip
        for (size_t first = 0; first < kLines; first += kLanes) {
            Lanes gains = {}, highGains = {};
            for (size_t lane = 0; lane < kLanes; ++lane) {
                size_t& length = delays.lines[first + lane];
                length = size_t(float(kLineLengths[first + lane]) * size);
                const float seconds = float(length) / kMixRate;
                gains[lane] = std::pow(0.001f, seconds / decayTime);
                highGains[lane] = std::pow(0.001f, seconds / highDecayTime);
                energyKept += gains[lane] * gains[lane] / kLines;
            }
            m_Target.damping[first / kLanes].Set(highReference, gains, highGains);
        }

        // At a level of 0, reflections and reverberation each have about the energy of their input.
        const float room = gainOf(kReverbRoom, 0);
        m_Dry.Set(gainOf(kReverbDryLevel, 0));
        m_Early.Set(room * gainOf(kReverbReflectionsLevel, 1000) / std::sqrt(std::size(kReflectionTaps) / 2.0f));
        m_Late.Set(room * gainOf(kReverbLevel, 2000) * std::sqrt((1 - energyKept) * 2 / kLines));
        m_TailFrames = size_t((2 * std::max(decayTime, highDecayTime) + 1) * kMixRate);
    }

    void Reset() override {
        for (Diffuser& diffuser : m_Diffusers) diffuser.line.Clear();
        for (Line& line : m_Lines) line.line.Clear();
        m_Delays.Finish();
        m_Input.Clear();
        m_Filters = m_Target;
    }

    void Process(std::span<float> samples) override {
        const bool isSilent = std::ranges::all_of(samples, [](float sample) { return sample == 0; });
        m_SilentFrames = isSilent ? m_SilentFrames + samples.size() / kMixChannels : 0;
        if (m_SilentFrames > m_TailFrames) return m_Delays.Finish(); // the reverberation has died away

        for (size_t first = 0; first < samples.size(); first += kRunFrames * kMixChannels)
            ProcessRun(samples.subspan(first, std::min(kRunFrames * kMixChannels, samples.size() - first)));
    }

    /// Moves them over several runs: a jump would click, and every delay line would repeat the click.
    void MoveFilters() {
        constexpr float kShare = 0.1f;
        m_Filters.highShelf.MoveTo(m_Target.highShelf, kShare);
        m_Filters.lowShelf.MoveTo(m_Target.lowShelf, kShare);
        for (size_t i = 0; i < std::size(m_Filters.damping); ++i)
            m_Filters.damping[i].MoveTo(m_Target.damping[i], kShare);
        m_Filters.diffusion = std::lerp(m_Filters.diffusion, m_Target.diffusion, kShare);
    }

    void ProcessRun(std::span<float> samples) {
        MoveFilters();
        const size_t frames = samples.size() / kMixChannels;
        Run input = {};
        Shelf<float> high = m_Filters.highShelf, low = m_Filters.lowShelf; // copies stay in registers
        for (size_t i = 0; i < frames; ++i)
            input[i] = low.Filter(high.Filter((samples[2 * i] + samples[2 * i + 1]) / 2));
        m_Filters.highShelf = high;
        m_Filters.lowShelf = low;
        m_Input.Write({input.data(), frames});

        m_Delays.Advance(frames);
        const Delays &last = m_Delays.last, &now = m_Delays.now;
        const size_t written = frames - 1; // m_Input is read after this run was written to it, the other lines before
        Run early[kMixChannels] = {}, late[kMixChannels] = {};
        for (size_t tap = 0; tap < std::size(kReflectionTaps); ++tap) {
            const size_t place = kReflectionTaps[tap] + written;
            m_Delays.Read(m_Input, last.early + place, now.early + place, {input.data(), frames});
            for (size_t i = 0; i < kRunFrames; ++i) early[tap % kMixChannels][i] += input[i];
        }
        m_Delays.Read(m_Input, last.late + written, now.late + written, {input.data(), frames});
        Reverberate(Diffuse(input, frames), frames, late);

        GlidingGain dry = m_Dry, earlyLevel = m_Early, lateLevel = m_Late;
        for (size_t i = 0; i < frames; ++i) {
            const float dryGain = dry.Next(), earlyGain = earlyLevel.Next(), lateGain = lateLevel.Next();
            samples[2 * i] = samples[2 * i] * dryGain + early[0][i] * earlyGain + late[0][i] * lateGain;
            samples[2 * i + 1] = samples[2 * i + 1] * dryGain + early[1][i] * earlyGain + late[1][i] * lateGain;
        }
        m_Dry = dry;
        m_Early = earlyLevel;
        m_Late = lateLevel;
    }

    Run Diffuse(Run run, size_t frames) {
        const float diffusion = m_Filters.diffusion;
        Run delayed = {}, fed;
        for (size_t stage = 0; stage < kDiffusers; ++stage) {
            m_Diffusers[stage].line.Read(kDiffuserLengths[stage], {delayed.data(), frames});
            for (size_t i = 0; i < kRunFrames; ++i) {
                fed[i] = run[i] + delayed[i] * diffusion;
                run[i] = delayed[i] - fed[i] * diffusion;
            }
            m_Diffusers[stage].line.Write({fed.data(), frames});
        }
        return run;
    }

    /// The lines feed each other through a Householder reflection, which loses no energy: only the damping does.
    void Reverberate(const Run& input, size_t frames, Run (&output)[kMixChannels]) {
        Run lines[kLines] = {};
        for (size_t line = 0; line < kLines; ++line) {
            m_Delays.Read(m_Lines[line].line, m_Delays.last.lines[line], m_Delays.now.lines[line],
                          {lines[line].data(), frames});
            const float sign = line & 2 ? -1 : 1;
            for (size_t i = 0; i < kRunFrames; ++i) output[line % kMixChannels][i] += sign * lines[line][i];
        }
        Damp(lines, frames);

        Run shared = {};
        for (const Run& damped : lines)
            for (size_t i = 0; i < kRunFrames; ++i) shared[i] += damped[i];
        for (size_t i = 0; i < kRunFrames; ++i) shared[i] = input[i] - shared[i] * (2.0f / kLines);
        for (size_t line = 0; line < kLines; ++line) {
            Run& fed = lines[(line + 1) % kLines];
            for (size_t i = 0; i < kRunFrames; ++i) fed[i] += shared[i];
            m_Lines[line].line.Write({fed.data(), frames});
        }
    }

    /// A recursive filter has to wait for its last result, so four lines are filtered side by side.
    void Damp(Run (&lines)[kLines], size_t frames) {
        for (size_t first = 0; first < kLines; first += kLanes) {
            Shelf<Lanes> filter = m_Filters.damping[first / kLanes];
            Run &a = lines[first], &b = lines[first + 1], &c = lines[first + 2], &d = lines[first + 3];
            for (size_t i = 0; i < frames; ++i) {
                const Lanes damped = filter.Filter(Lanes{a[i], b[i], c[i], d[i]});
                a[i] = damped[0];
                b[i] = damped[1];
                c[i] = damped[2];
                d[i] = damped[3];
            }
            m_Filters.damping[first / kLanes] = filter;
        }
    }

    struct Delays { // in frames
        size_t early = 0, late = 1, lines[kLines] = {};
        bool operator==(const Delays&) const = default;
    };
    DelayFade<Delays> m_Delays;
    struct Diffuser {
        DelayLine line{kDiffuserLengths[kDiffusers - 1]};
    } m_Diffusers[kDiffusers];
    struct Line {
        DelayLine line{kLineLengths[kLines - 1]};
    } m_Lines[kLines];
    DelayLine m_Input{size_t((kLongestReflectionsDelay + kLongestReverbDelay) * kMixRate) + 1 + kRunFrames};
    struct Filters {
        Shelf<float> highShelf, lowShelf;
        Shelf<Lanes> damping[kLines / kLanes];
        float diffusion = 0;
    } m_Filters, m_Target; // the filter states of m_Target stay 0
    GlidingGain m_Dry, m_Early, m_Late;
    size_t m_TailFrames = 0, m_SilentFrames = 0;
};
} // namespace

std::unique_ptr<Effect> MakeRoomReverb() { return std::make_unique<RoomReverb>(); }
} // namespace SoundKit
