#include "Platform/Sound/Mixing/Voice.h"
#include "Platform/Sound/Decoding/Stream.h"
#include "Platform/Sound/Mixing/Unit.h"
#include <algorithm>

namespace SoundKit {
constexpr int kFractionBits = 32;
constexpr int64_t kUnitStep = int64_t(1) << kFractionBits;
using Pair = float __attribute__((vector_size(2 * sizeof(float)))); // left and right

/// The inner loop: interpolates, pans and adds. Returns the last frame that it added.
template <int channels> static Pair AddResampled(const float* input, int64_t position, int64_t step,
                                                 const PanGains& gains, const PanGains& ramp, float* output,
                                                 int frames) {
    Pair fromLeft = {gains.leftToLeft, gains.leftToRight}, fromRight = {gains.rightToLeft, gains.rightToRight};
    const Pair leftRamp = {ramp.leftToLeft, ramp.leftToRight}, rightRamp = {ramp.rightToLeft, ramp.rightToRight};
    Pair added = {};
    for (int i = 0; i < frames; ++i, position += step, output += kMixChannels) {
        const float* a = input + (position >> kFractionBits) * channels;
        const float* b = a + channels;
        const float fraction = float(uint32_t(position)) * (1.0f / kUnitStep);
        added = fromLeft * (a[0] + (b[0] - a[0]) * fraction);
        fromLeft += leftRamp;
        if constexpr (channels == 2) {
            added += fromRight * (a[1] + (b[1] - a[1]) * fraction);
            fromRight += rightRamp;
        }
        Pair sum;
        memcpy(&sum, output, sizeof sum);
        sum += added;
        memcpy(output, &sum, sizeof sum);
    }
    return added;
}

void Voice::Resample(const float* frame, int channels, int64_t step, const PanGains& ramp, float* output, int frames) {
    Pair last = {};
    if (m_Gains != PanGains() || ramp != PanGains()) // a silent voice only moves its position
        last =
            (channels == 1 ? AddResampled<1> : AddResampled<2>)(frame, m_Fraction, step, m_Gains, ramp, output, frames);
    m_Last[0] = last[0];
    m_Last[1] = last[1];
    m_Gains = m_Gains + ramp * float(frames);
    const int64_t position = m_Fraction + step * frames;
    m_Frame += position >> kFractionBits;
    m_Fraction = uint32_t(position);
}

Voice::Window Voice::JoinFrames(const float* frame, const float* next, int channels) {
    for (int side = 0; side < channels; ++side) {
        m_Seam[side] = frame[side];
        m_Seam[channels + side] = next ? next[side] : 0;
    }
    return {m_Seam, m_Frame, 1};
}

Voice::Window Voice::FindSampleWindow(const VoicePlan& plan) {
    const float* samples = plan.samples->data();
    const int64_t length = int64_t(plan.samples->size()) / plan.channels;
    if (m_Frame < 0 || m_Frame >= length) {
        if (!plan.loops) return {.hasEnded = true};
        m_Frame = (m_Frame % length + length) % length;
    }
    if (m_Frame < length - 1) return {samples, 0, length - 1};
    return JoinFrames(samples + m_Frame * plan.channels, plan.loops ? samples : nullptr, plan.channels);
}

Voice::Window Voice::FindStreamWindow(const VoicePlan& plan) {
    const Stream& stream = *plan.stream;
    const bool hasFailed = stream.hasFailed; // these three are read in reverse of the streamer's order of writing
    const int64_t written = stream.written, length = stream.length;
    if (plan.loops) m_Repetition = m_Frame / length;
    const int64_t untilEnd = (m_Repetition + 1) * length - m_Frame;
    if (untilEnd <= 0) return {.hasEnded = true};
    if (m_Frame + 1 >= written) return {.hasEnded = hasFailed};

    const int64_t place = m_Frame % Stream::kRingFrames;
    const float* frame = stream.ring.data() + place * plan.channels;
    const int64_t count = std::min({written - m_Frame, Stream::kRingFrames - place, untilEnd}) - 1;
    if (count > 0) return {frame, m_Frame, count};
    const float* next = stream.ring.data() + (place + 1) % Stream::kRingFrames * plan.channels;
    return JoinFrames(frame, untilEnd > 1 || plan.loops ? next : nullptr, plan.channels);
}

int Voice::CountStepsWithin(const Window& window, int64_t step, int most) const {
    const int64_t position = (m_Frame - window.first) * kUnitStep + m_Fraction;
    const int64_t room = step > 0 ? window.count * kUnitStep - 1 - position : position;
    return int(std::min<int64_t>(room / std::abs(step) + 1, most));
}

bool Voice::Mix(const VoicePlan& plan, uint64_t clock, std::span<float> block, float* scratch) {
    if (m_Cue != plan.cue) {
        *this = {};
        m_Cue = plan.cue;
        m_Frame = plan.firstFrame;
    }
    const int frames = int(block.size()) / kMixChannels;
    if (plan.isPaused || plan.step == 0 || plan.startClock >= clock + uint64_t(frames)) {
        FadeOut(block);
        return true;
    }
    if (!m_HasStarted) m_Gains = plan.gains; // a ramp would blunt the attack
    m_HasStarted = true;
    const int wait = plan.startClock > clock ? int(plan.startClock - clock) : 0;
    const PanGains ramp = (plan.gains - m_Gains) * (1 / float(frames - wait));
    const std::span<float> audible = block.subspan(size_t(wait * kMixChannels));
    if (!plan.unit) return MixSound(plan, ramp, audible);

    std::fill_n(scratch, block.size() + kMixChannels, 0.0f);
    plan.unit->Process({scratch, block.size()}, clock, scratch + block.size());
    Resample(scratch, kMixChannels, kUnitStep, ramp, audible.data(), frames - wait);
    m_Gains = plan.gains;
    return true;
}

bool Voice::MixSound(const VoicePlan& plan, const PanGains& ramp, std::span<float> block) {
    const int frames = int(block.size()) / kMixChannels;
    int done = 0;
    Window window;
    while (done < frames) {
        window = plan.stream ? FindStreamWindow(plan) : FindSampleWindow(plan);
        if (!window.samples) break;
        const int count = CountStepsWithin(window, plan.step, frames - done);
        Resample(window.samples + (m_Frame - window.first) * plan.channels, plan.channels, plan.step, ramp,
                 &block[size_t(done * kMixChannels)], count);
        done += count;
    }
    if (plan.stream) plan.stream->consumed = m_Frame;

    if (window.hasEnded)
        std::ranges::fill(m_Last, 0.0f); // a sound that has played to its end is not faded out
    else if (done < frames)
        FadeOut(block.subspan(size_t(done * kMixChannels))); // decoding the stream has fallen behind
    else
        m_Gains = plan.gains;
    return !window.hasEnded;
}

void Voice::FadeOut(std::span<float> block) {
    constexpr size_t kFadeFrames = 96;
    m_Gains = {}; // the next block, if any, ramps up from silence
    if (!IsSounding()) return;
    const size_t frames = std::min(kFadeFrames, block.size() / kMixChannels);
    for (size_t i = 0; i < frames * kMixChannels; ++i)
        block[i] += m_Last[i % kMixChannels] * (1 - float(i / kMixChannels + 1) / float(frames));
    std::ranges::fill(m_Last, 0.0f);
}
} // namespace SoundKit
