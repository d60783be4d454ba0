#pragma once
#include "Platform/Sound/Memory.h"
#include <atomic>
#include <cstdint>
#include <memory>

namespace SoundKit {
class Decoder;

/// One playback of a sound that is decoded while it plays: a lock-free ring, which the streamer fills and the mixer
/// reads. The sound is decoded as an endless loop, so that looping can be switched at any time. Frame numbers go on
/// counting through the repetitions, and frame n lies at n % kRingFrames.
class Stream {
public:
    static constexpr int kRingFrames = 32768;
    static constexpr int64_t kUnknownLength = INT64_MAX;

    Stream(std::shared_ptr<Decoder> decoder, int64_t firstFrame);
    void Fill(int mostFrames = kRingFrames);
    void ReleaseDecoder() { m_Decoder.reset(); } // after the last Fill; the mixer may go on reading the ring

    const int channels;
    const Buffer<float> ring;
    std::atomic<int64_t> written;  // frames before this one are in the ring
    std::atomic<int64_t> consumed; // frames before this one may be overwritten
    /// Frames in one repetition. Set before any frame of the second one is written.
    std::atomic<int64_t> length = kUnknownLength;
    std::atomic<bool> hasFailed = false; // decoding has failed: nothing more will be written

private:
    std::shared_ptr<Decoder> m_Decoder;
    int64_t m_RepetitionStart = 0;
};
} // namespace SoundKit
