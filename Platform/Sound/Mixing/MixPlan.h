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
    float gain = -1;            // reached at the end of the last block; below 0 before the first
    float reverbSend = -1;      // likewise
    bool isWithinSound = false; // the group, or one below it, sounded at the end of the last block
};

/// What the mixer plays on one channel.
struct VoicePlan {
    uint32_t serial = 0; // identifies the playback; 0 if the channel is free
    uint32_t cue = 0;    // changes when the voice must jump to firstFrame
    // Exactly one of these three is the source.
    std::shared_ptr<const Buffer<float>> samples;
    std::shared_ptr<Stream> stream;
    std::shared_ptr<Unit> unit;
    int channels = 1;
    int64_t firstFrame = 0;
    uint64_t startClock = 0;
    int64_t step = 0; // frames of the sound for each frame of output, in 32.32 fixed point
    bool loops = false, isPaused = false;
    PanGains gains;
    float reverbSend = 0; // gain of the reverb send, which follows the pan gains
    int bus = 0;
};

/// Everything that the mixer reads, as of one update. Its pointers keep the objects alive. Only the main thread fills
/// and clears plans, so it releases things without waiting, and the mixer frees nothing.
struct MixPlan {
    struct BusPlan {
        std::shared_ptr<Bus> bus;
        size_t firstUnit, unitCount;
        float gainToParent;
        float gainToMaster; // product of all gains up to the master's bus
        float reverbSend;   // gain from what leaves its units to the reverb
        int parent;         // -1 for the master's bus
    };
    VoicePlan voices[kMaxChannels];
    std::vector<BusPlan> buses; // parents before children; the first is the master's
    std::vector<std::shared_ptr<Unit>> units;
    std::shared_ptr<Unit> reverb; // null until the listener first enters a reverb zone
    float reverbSend = 0;         // level at which the zones around the listener hear anything
    int reverbBus = 0;            // where the reverb plays: the master's bus or a child of it, before all others
};
} // namespace SoundKit
