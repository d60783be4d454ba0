#pragma once
#include <memory>
#include <span>

namespace Media {
/// Where a movie's sound goes: a queue of interleaved stereo floats, apart from the game's mixer.
class Speaker {
public:
    static constexpr int kSampleRate = 48000, kChannels = 2;
    virtual ~Speaker() = default;
    virtual void Queue(std::span<const float> samples) = 0;
    virtual void Clear() = 0; // what is queued and not yet heard
};

/// Null without a window or a sound device. Tests put their own function here.
extern std::unique_ptr<Speaker> (*openSpeaker)();
} // namespace Media
