#pragma once
#include "Platform/Sound/Mixing/MixPlan.h"

namespace SoundKit {
/// The mixer's side of a channel: resamples by linear interpolation, pans, and adds to a block. Gains ramp across the
/// block, and the last value of a voice that breaks off fades out, so that neither clicks.
class Voice {
public:
    /// Adds to a block, whose first frame is heard at the clock. The scratch has room for two blocks. Returns false
    /// when the sound has ended.
    bool Mix(const VoicePlan& plan, uint64_t clock, std::span<float> block, float* scratch);
    bool IsSounding() const { return m_Last[0] != 0 || m_Last[1] != 0; }
    void ScaleGains(float factor) { m_Gains = m_Gains * factor; } // sets where the next block's ramp begins
    bool IsAt(uint32_t cue) const { return m_Cue == cue; }
    void FadeOut(std::span<float> block); // call it when the voice pauses, stops or is about to jump

private:
    /// Frames that are adjacent in memory, each followed by the one to interpolate towards.
    struct Window {
        const float* samples = nullptr; // null if no frames are there yet, or the sound has ended
        int64_t first = 0, count = 0;
        bool hasEnded = false;
    };
    Window FindSampleWindow(const VoicePlan& plan);
    Window FindStreamWindow(const VoicePlan& plan);
    Window JoinFrames(const float* frame, const float* next, int channels); // next is null for silence
    int CountStepsWithin(const Window& window, int64_t step, int most) const;
    void Resample(const float* frame, int channels, int64_t step, const PanGains& ramp, float* output, int frames);
    /// Returns false when the sound has ended.
    bool MixSound(const VoicePlan& plan, const PanGains& ramp, std::span<float> block);

    uint32_t m_Cue = 0;
    int64_t m_Frame = 0;
    uint32_t m_Fraction = 0;
    int64_t m_Repetition = 0; // how often a stream has started over
    PanGains m_Gains;
    bool m_HasStarted = false;
    float m_Last[kMixChannels] = {};
    float m_Seam[2 * kMixChannels] = {}; // joins two frames that aren't adjacent in memory
};
} // namespace SoundKit
