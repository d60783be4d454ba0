#pragma once
#include "Platform/Sound/Mixing/Voice.h"
#include <atomic>
#include <mutex>

namespace SoundKit {
/// Renders blocks from the newest plan. Three plans go round: the main thread's draft, the published one, and the one
/// that is being mixed. The only lock that both threads take here is held for the swap of two pointers.
class Mixer {
public:
    Mixer(int blockFrames, bool isMono);
    int GetBlockFrames() const { return int(m_Output.size()) / kMixChannels; }
    uint64_t GetClock() const { return m_Clock; } // frames mixed so far; any thread

    // The main thread
    MixPlan& GetDraft() { return *m_Draft; } // holds an older plan
    void Publish();

    /// For each channel the serial of the playback that may sound, or 0. The main thread sets it, and both clear it.
    std::atomic<uint32_t> liveSerials[kMaxChannels] = {};

    // The mixer's thread
    void Render(std::span<float> output); // any number of frames; whole blocks are mixed, and the rest is kept

private:
    void MixBlock();
    struct VoiceSlot {
        Voice voice;
        float reverbSend = -1;
        const Bus* bus = nullptr; // where it last sounded; only compared
        float busGain = 1;        // of that, to the master
    };
    const MixPlan::BusPlan* MoveToBus(VoiceSlot& slot, const MixPlan::BusPlan& to, const MixPlan& plan);
    void MixVoice(int index, const MixPlan& plan);
    void MixBuses(const MixPlan& plan);

    std::mutex m_SwapMutex;
    std::unique_ptr<MixPlan> m_Draft, m_Published, m_Current;
    bool m_HasNewPlan = false;

    const bool m_IsMono;
    std::atomic<uint64_t> m_Clock = 0;
    VoiceSlot m_Voices[kMaxChannels];
    Buffer<float> m_Output, m_VoiceBlock, m_ReverbInput, m_Scratch;
    size_t m_OutputTaken;
};
} // namespace SoundKit
