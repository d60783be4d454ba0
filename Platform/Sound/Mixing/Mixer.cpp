#include "Platform/Sound/Mixing/Mixer.h"
#include "Platform/Sound/Mixing/Unit.h"
#include <algorithm>
#include <cassert>
#include <ranges>
#include <utility>
#ifdef __SSE__
#include <xmmintrin.h>
#endif

namespace SoundKit {
namespace {
/// The tails of filters decay into denormal numbers, on which x86 processors are a hundred times slower.
struct FlushDenormals {
#ifdef __SSE__
    FlushDenormals() { _MM_SET_FLUSH_ZERO_MODE(_MM_FLUSH_ZERO_ON); }
    ~FlushDenormals() { _MM_SET_FLUSH_ZERO_MODE(before); }
    const unsigned before = _MM_GET_FLUSH_ZERO_MODE();
#endif
};

void Clear(std::span<float> samples) { memset(samples.data(), 0, samples.size_bytes()); }

void MixDown(std::span<float> samples) {
    for (size_t i = 0; i < samples.size(); i += kMixChannels) {
        const float middle = (samples[i] + samples[i + 1]) / 2;
        samples[i] = middle;
        samples[i + 1] = middle;
    }
}

bool EndsWithSound(std::span<const float> samples) {
    return std::ranges::any_of(samples.last(kMixChannels), [](float sample) { return sample != 0; });
}

const MixPlan::BusPlan* FindBus(const MixPlan& plan, const Bus* wanted) {
    const auto found = std::ranges::find_if(plan.buses, [=](const auto& each) { return each.bus.get() == wanted; });
    return found == plan.buses.end() ? nullptr : &*found;
}

/// Ramps the gain to its target across the block. A gain below 0 means none yet: it starts at the target.
void AddRamped(std::span<const float> from, float& gain, float target, float* to) {
    using Quad = float __attribute__((vector_size(4 * sizeof(float)))); // two frames
    const float start = gain < 0 ? target : gain;
    const float ramp = (target - start) / float(from.size() / kMixChannels);
    gain = target;
    Quad gains = {start, start, start + ramp, start + ramp};
    for (size_t i = 0; i < from.size(); i += 4, gains += 2 * ramp) {
        Quad samples, sum;
        memcpy(&samples, &from[i], sizeof samples);
        memcpy(&sum, to + i, sizeof sum);
        sum += samples * gains;
        memcpy(to + i, &sum, sizeof sum);
    }
}
} // namespace

Mixer::Mixer(int blockFrames, bool isMono)
    : m_Draft(new MixPlan),
      m_Published(new MixPlan),
      m_Current(new MixPlan),
      m_IsMono(isMono),
      m_Output(MemoryType::Normal, size_t(blockFrames * kMixChannels)),
      m_VoiceBlock(MemoryType::Normal, m_Output.size()),
      m_ReverbBlock(MemoryType::Normal, m_Output.size()),
      m_Scratch(MemoryType::Normal, 2 * m_Output.size()),
      m_OutputTaken(m_Output.size()) {
    assert(blockFrames > 0 && blockFrames % 2 == 0); // AddRamped takes two frames at a time
}

void Mixer::Publish() {
    const std::lock_guard lock(m_SwapMutex);
    std::swap(m_Draft, m_Published);
    m_HasNewPlan = true;
}

void Mixer::Render(std::span<float> output) {
    [[maybe_unused]] const FlushDenormals flush;
    while (!output.empty()) {
        if (m_OutputTaken == m_Output.size()) {
            MixBlock();
            m_OutputTaken = 0;
        }
        const size_t count = std::min(output.size(), m_Output.size() - m_OutputTaken);
        std::copy_n(&m_Output[m_OutputTaken], count, output.data());
        m_OutputTaken += count;
        output = output.subspan(count);
    }
}

void Mixer::MixBlock() {
    {
        const std::lock_guard lock(m_SwapMutex);
        if (std::exchange(m_HasNewPlan, false)) std::swap(m_Current, m_Published);
    }
    const MixPlan& plan = *m_Current;
    Clear(m_Output);
    if (!plan.buses.empty()) {
        for (const MixPlan::BusPlan& bus : plan.buses) {
            bus.bus->isWithinSound = EndsWithSound(bus.bus->samples);
            Clear(bus.bus->samples);
        }
        if (plan.reverb) {
            plan.buses[size_t(plan.reverbBus)].bus->isWithinSound |= EndsWithSound(m_ReverbBlock);
            Clear(m_ReverbBlock);
        }
        for (int index = 0; index < kMaxChannels; ++index) MixVoice(index, plan);
        MixBuses(plan);
    }
    if (m_IsMono) MixDown(m_Output);
    for (float& sample : m_Output) sample = Limit(sample, -1, 1);
    m_Clock += uint64_t(GetBlockFrames());
}

/// Keeps a voice as loud as it was when it moves to another bus. Returns the old bus, from which it must cross-fade;
/// null if it hasn't moved, or if the old bus is fading out anyway.
const MixPlan::BusPlan* Mixer::MoveToBus(VoiceSlot& slot, const MixPlan::BusPlan& to, const MixPlan& plan) {
    const Bus* const lastBus = std::exchange(slot.bus, to.bus.get());
    const float lastGain = std::exchange(slot.busGain, to.gainToMaster);
    if (lastBus == slot.bus) return nullptr;
    if (to.gainToMaster > 0) {
        const float factor = lastGain / to.gainToMaster;
        slot.voice.ScaleGains(factor);
        if (factor > 0) slot.reverbSend /= factor;
    }
    const MixPlan::BusPlan* last = slot.voice.IsSounding() ? FindBus(plan, lastBus) : nullptr;
    if (last && last->gainToMaster > 0) return last;
    if (last && last->bus->reverbSend > 0) slot.reverbSend = -1; // the voice takes over the old bus's send at once
    return nullptr;
}

/// Fades out where the voice last played: the channel's next sound may use another bus.
void Mixer::FadeOut(VoiceSlot& slot, const MixPlan& plan) {
    Clear(m_VoiceBlock);
    slot.voice.FadeOut(m_VoiceBlock);
    float unity = 1;
    if (const MixPlan::BusPlan* last = FindBus(plan, slot.bus))
        AddRamped(m_VoiceBlock, unity, 1, last->bus->samples.data());
    if (plan.reverb && slot.reverbSend > 0) // a hard end would click in the room's echoes
        AddRamped(m_VoiceBlock, slot.reverbSend, slot.reverbSend, m_ReverbBlock.data());
}

void Mixer::MixVoice(int index, const MixPlan& plan) {
    const VoicePlan& voicePlan = plan.voices[index];
    VoiceSlot& slot = m_Voices[index];
    uint32_t serial = voicePlan.serial;
    const bool isOver = serial == 0 || serial != liveSerials[index];
    if (slot.voice.IsSounding() && (isOver || !slot.voice.IsAt(voicePlan.cue))) FadeOut(slot, plan);
    if (isOver) {
        slot.reverbSend = -1;
        return;
    }

    const MixPlan::BusPlan& busPlan = plan.buses[size_t(voicePlan.bus)];
    const MixPlan::BusPlan* last = MoveToBus(slot, busPlan, plan);
    Bus& bus = *busPlan.bus;
    bus.isWithinSound |= slot.voice.IsSounding();

    const bool hasSend = plan.reverb && (voicePlan.reverbSend > 0 || slot.reverbSend > 0);
    const bool isApart = hasSend || last;
    if (isApart) Clear(m_VoiceBlock);
    const bool goesOn = slot.voice.Mix(voicePlan, m_Clock, isApart ? m_VoiceBlock : bus.samples, m_Scratch.data());
    if (isApart) {
        float share = last ? 0 : 1;
        AddRamped(m_VoiceBlock, share, 1, bus.samples.data());
    }
    if (last) {
        float rest = busPlan.gainToMaster / last->gainToMaster;
        AddRamped(m_VoiceBlock, rest, 0, last->bus->samples.data());
    }
    if (hasSend)
        AddRamped(m_VoiceBlock, slot.reverbSend, voicePlan.reverbSend, m_ReverbBlock.data());
    else
        slot.reverbSend = 0;
    if (!goesOn) liveSerials[index].compare_exchange_strong(serial, 0); // unless another sound has taken the channel
}

void Mixer::MixBuses(const MixPlan& plan) {
    for (const MixPlan::BusPlan& busPlan : std::views::reverse(plan.buses)) { // children before parents
        Bus& bus = *busPlan.bus;
        if (plan.reverb && &busPlan == &plan.buses[size_t(plan.reverbBus)]) {
            plan.reverb->Process(m_ReverbBlock, m_Clock, m_Scratch.data());
            float unity = 1;
            AddRamped(m_ReverbBlock, unity, 1, bus.samples.data());
        }
        for (const auto& unit : std::span(plan.units).subspan(busPlan.firstUnit, busPlan.unitCount))
            unit->Process(bus.samples, m_Clock, m_Scratch.data(), bus.isWithinSound);
        if (plan.reverb && (busPlan.reverbSend > 0 || bus.reverbSend > 0)) {
            // A unit that joins a sound fades in, and takes over the send from the voices.
            if (bus.reverbSend < 0 && bus.isWithinSound) bus.reverbSend = 0;
            AddRamped(bus.samples, bus.reverbSend, busPlan.reverbSend, m_ReverbBlock.data());
        }
        assert(busPlan.parent < &busPlan - plan.buses.data());
        Bus* const parent = busPlan.parent < 0 ? nullptr : plan.buses[size_t(busPlan.parent)].bus.get();
        if (parent) parent->isWithinSound |= bus.isWithinSound;
        AddRamped(bus.samples, bus.gain, busPlan.gainToParent, (parent ? parent->samples : m_Output).data());
    }
}
} // namespace SoundKit
