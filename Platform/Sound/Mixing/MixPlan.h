#pragma once
#include "Platform/Sound/Memory.h"
#include "Platform/Sound/Mixing/Space.h"
#include <vector>

namespace SoundKit {
class Stream;
class Unit;

/// Where a group with units is summed. Only the mixer touches it.
struct Bus {
    explicit Bus(int blockFrames) : samples(MemoryType::DSPBuffer, size_t(blockFrames * kMixChannels)) {}
    Buffer<float> samples;
    float gain = -1;            // at the end of the last block; below 0 before the first
    bool isWithinSound = false; // it, or what plays into it, sounded at the end of the last block
};

/// What one channel is to do.
struct VoicePlan {
    uint32_t serial = 0; // of the playback; 0 for none
    uint32_t cue = 0;    // changes when the voice must jump to firstFrame
    // One of these three is played.
    std::shared_ptr<const Buffer<float>> samples;
    std::shared_ptr<Stream> stream;
    std::shared_ptr<Unit> unit;
    int channels = 1;
    int64_t firstFrame = 0;
    uint64_t startClock = 0;
    int64_t step = 0; // frames of the sound for each frame of output, in 32.32 fixed point
    bool loops = false, isPaused = false;
    PanGains gains;
    float reverbSend = 0; // of what the gains give
    int bus = 0;
};

/// All that the mixer needs, as of one update. It keeps what it names alive, and is only ever filled and emptied on the
/// main thread: so the main thread releases things without waiting, and the mixer frees nothing.
struct MixPlan {
    struct BusPlan {
        std::shared_ptr<Bus> bus;
        size_t firstUnit, unitCount;
        float gain;         // to the parent
        float gainToMaster; // through all above it
        int parent;
    };
    VoicePlan voices[kMaxChannels];
    std::vector<BusPlan> buses; // parents before children; the first is the master's
    std::vector<std::shared_ptr<Unit>> units;
    std::shared_ptr<Unit> reverb; // null until there is a zone
};
} // namespace SoundKit
