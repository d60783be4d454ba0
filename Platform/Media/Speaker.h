#pragma once
#include <memory>
#include <span>

namespace Media {
/// Plays a movie's sound: a queue of interleaved stereo floats, independent of the game's mixer.
class Speaker {
public:
    static constexpr int kSampleRate = 48000, kChannels = 2;
    virtual ~Speaker() = default;
    virtual void Queue(std::span<const float> samples) = 0;
    virtual void Clear() = 0; // drops what is queued and not yet played
};

/// Opens the default sound device. Returns null without one, or without a window. Tests replace this function.
extern std::unique_ptr<Speaker> (*openSpeaker)();
} // namespace Media
