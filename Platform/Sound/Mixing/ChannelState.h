#pragma once
#include "Platform/Sound/Mixing/Space.h"

namespace SoundKit {
class ChannelGroup;
class DSP;
class Sound;
class Stream;

/// The main thread's side of a channel: what was set, from which each update derives a VoicePlan.
struct ChannelState {
    uint32_t serial = 0; // 0 while the channel is free
    uint32_t cue = 0;
    Sound* sound = nullptr;
    DSP* dsp = nullptr; // played instead of a sound
    std::shared_ptr<Stream> stream;
    ChannelGroup* group = nullptr; // null for the master group
    void* userData = nullptr;

    uint32_t mode = 0;
    int priority = kDefaultPriority;
    bool isPaused = false, isMuted = false;
    float volume = 1, pan = 0, frequency = kMixRate, reverbGain = 1;
    int64_t firstFrame = 0;
    uint64_t startClock = 0;
    Emitter emitter;

    float audibility = 1;      // gain at the last update, by which the quietest channel is found
    bool isCuePlanned = false; // a plan has told the mixer to start at firstFrame, so it may have played on
};
} // namespace SoundKit
