#pragma once
#include "Platform/Sound/Mixing/MixPlan.h"

namespace SoundKit {
/// The mixer's side of a channel: resamples by linear interpolation, pans, and adds to a block. Gains ramp across the
/// block, and the last value of a voice that breaks off fades out, so that neither clicks.
class Voice {
public:
    /// The block's first frame is heard at the clock. The scratch holds two blocks. False when the sound has ended.
    bool Mix(const VoicePlan& plan, uint64_t clock, std::span<float> block, float* scratch);
    bool IsSounding() const { return m_Last[0] != 0 || m_Last[1] != 0; }
    void ScaleGains(float factor) { m_Gains = m_Gains * factor; } // of the last block
    bool IsAt(uint32_t cue) const { return m_Cue == cue; }
    void FadeOut(std::span<float> block); // once it is paused or stopped, and before it mixes another cue

private:
    /// Frames that lie in a row, each followed by the one to interpolate towards.
    struct Window {
        const float* samples = nullptr; // null: none for now, or none any more
        int64_t first = 0, count = 0;
        bool hasEnded = false;
    };
    Window FindSampleWindow(const VoicePlan& plan);
    Window FindStreamWindow(const VoicePlan& plan);
    Window JoinFrames(const float* frame, const float* next, int channels); // next is null for silence
    int CountStepsWithin(const Window& window, int64_t step, int most) const;
    void Resample(const float* frame, int channels, int64_t step, const PanGains& ramp, float* output, int frames);

    uint32_t m_Cue = 0;
    int64_t m_Frame = 0;
    uint32_t m_Fraction = 0;
    int64_t m_Repetition = 0; // of a stream
    PanGains m_Gains;
    bool m_HasStarted = false;
    float m_Last[kMixChannels] = {};
    float m_Seam[2 * kMixChannels] = {}; // two frames that are no neighbours in memory
};
} // namespace SoundKit
