#pragma once
#include "Platform/Media/Speaker.h"
#include "Platform/Media/TrackDecoder.h"
#include <vector>

struct SwrContext;

namespace Media {
/// Decodes a movie's audio track, resamples it and keeps a speaker's queue filled.
class SoundTrack {
public:
    SoundTrack(const std::string& url, std::unique_ptr<Speaker> speaker);
    ~SoundTrack();

    void Restart(double seconds); // drops what is queued, and goes on from that time
    void QueueUpTo(double seconds, float volume);
    double GetQueuedUntil() const { return m_QueuedUntil; }

private:
    bool DecodeNext(); // false at the end
    void Queue(std::span<const float> samples);

    TrackDecoder m_Decoder;
    const std::unique_ptr<Speaker> m_Speaker;
    SwrContext* m_Resampler = nullptr;
    std::vector<float> m_Samples; // decoded, and not yet queued
    // Times of the movie, in seconds: the start of m_Samples, the last restart, the end of what is queued.
    double m_SamplesTime = 0, m_Start = 0, m_QueuedUntil = 0;
};
} // namespace Media
