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
    MixPlan& GetDraft() { return *m_Draft; } // holds an older plan, which is to be overwritten
    void Publish();

    /// The serial of each channel's playback, or 0. The main thread sets and clears it; the mixer clears it when the
    /// sound has ended.
    std::atomic<uint32_t> liveSerials[kMaxChannels] = {};

    // The mixer's thread
    void Render(std::span<float> output); // any length: blocks are mixed whole, and the rest is kept for the next call

private:
    void MixBlock();
    struct VoiceSlot {
        Voice voice;
        float reverbSend = -1;
        const Bus* bus = nullptr; // where it last played; only compared, since it may be gone
        float busGain = 1;        // gain from that bus to the master's
    };
    const MixPlan::BusPlan* MoveToBus(VoiceSlot& slot, const MixPlan::BusPlan& to, const MixPlan& plan);
    void FadeOut(VoiceSlot& slot, const MixPlan& plan);
    void MixVoice(int index, const MixPlan& plan);
    void MixBuses(const MixPlan& plan);

    std::mutex m_SwapMutex;
    std::unique_ptr<MixPlan> m_Draft, m_Published, m_Current;
    bool m_HasNewPlan = false;

    const bool m_IsMono;
    std::atomic<uint64_t> m_Clock = 0;
    VoiceSlot m_Voices[kMaxChannels];
    Buffer<float> m_Output, m_VoiceBlock, m_ReverbBlock, m_Scratch;
    size_t m_OutputTaken;
};
} // namespace SoundKit
