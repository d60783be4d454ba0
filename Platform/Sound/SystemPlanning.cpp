// How an update turns channels, groups and zones into the mixer's plan.
#include "Platform/Sound/ChannelGroup.h"
#include "Platform/Sound/Mixing/Mixer.h"
#include "Platform/Sound/Mixing/Unit.h"
#include "Platform/Sound/Sound.h"
#include "Platform/Sound/System.h"
#include <algorithm>

namespace SoundKit {
void System::PublishPlan() {
    MixPlan& plan = m_Mixer->GetDraft();
    plan.buses.clear();
    plan.units.clear();
    EndIdleBuses();
    for (ChannelGroup* group : m_GroupsWithBus) group->m_BusIndex = -1;
    PlanReverb(plan);
    for (ChannelGroup* group : m_GroupsWithBus) PlanRoute(*group, plan); // an effect's tail outlasts its channels
    PlanEndingBuses(plan);

    size_t playing = 0;
    for (int index = 0; index < kMaxChannels; ++index) {
        ChannelState& state = m_Channels[index];
        if (state.serial && !FindChannel(index, state.serial)) FreeChannel(state); // the sound has ended
        if (state.serial) {
            PlanVoice(index, PlanRoute(state.group ? *state.group : *m_Master, plan), plan.reverbSend,
                      plan.voices[index]);
            ++playing;
        } else if (plan.voices[index].serial) {
            plan.voices[index] = {};
        }
    }
    m_MostChannels = std::max(m_MostChannels, playing);
    m_MostBuses = std::max(m_MostBuses, plan.buses.size());
    m_Mixer->Publish();
}

void System::EndIdleBuses() {
    for (size_t i = m_GroupsWithBus.size(); i > 0; --i) { // from the end, as EndBus removes the group
        ChannelGroup& group = *m_GroupsWithBus[i - 1];
        // A unit that was removed stays until it has faded out or joined another group.
        std::erase_if(group.m_Inserts, [](const auto& insert) {
            return !insert.dsp && (insert.unit->isInGroup || !insert.unit->WasOn());
        });
        if (&group != m_Master.get() && (group.m_IsEnding || group.m_Inserts.empty())) EndBus(group);
    }
}

/// Only the master group and groups with units become buses. The others fold their volume into what plays through them.
System::Route System::PlanRoute(ChannelGroup& group, MixPlan& plan) {
    ChannelGroup* parent = GetParentOf(group);
    const Route above = parent ? PlanRoute(*parent, plan) : Route{-1, 1, 1};
    const Route route = {above.bus, above.gainToBus * group.m_Volume, above.gainToOutput * group.m_Volume,
                         above.busSends};
    if (parent && group.m_Inserts.empty()) return route;

    const float gainToMaster = parent ? route.gainToOutput : 1;
    if (group.m_BusIndex < 0) {
        group.m_BusIndex = int(plan.buses.size());
        plan.buses.push_back({.bus = group.m_Bus,
                              .firstUnit = plan.units.size(),
                              .unitCount = group.m_Inserts.size(),
                              .gainToParent = route.gainToBus,
                              .gainToMaster = gainToMaster,
                              .reverbSend = group.m_SendsToReverb ? plan.reverbSend * gainToMaster : 0,
                              .parent = route.bus});
        for (const auto& insert : group.m_Inserts) plan.units.push_back(insert.unit);
    }
    return {group.m_BusIndex, 1, gainToMaster, group.m_SendsToReverb};
}

/// Gives ending buses a gain of 0, so that the mixer fades them out within a block. They stay for a second block, as
/// the one that is being mixed may still follow the last plan.
void System::PlanEndingBuses(MixPlan& plan) {
    const uint64_t clock = GetDSPClock();
    std::erase_if(m_EndingBuses, [&](const EndingBus& each) {
        return each.planClock && clock >= *each.planClock + 2 * uint64_t(m_BlockFrames);
    });
    for (EndingBus& ending : m_EndingBuses) {
        if (!ending.planClock) ending.planClock = clock;
        const auto parent = std::ranges::find(plan.buses, ending.parent, &MixPlan::BusPlan::bus);
        const int parentIndex = parent == plan.buses.end() ? 0 : int(parent - plan.buses.begin());
        plan.buses.push_back({.bus = ending.bus,
                              .firstUnit = plan.units.size(),
                              .unitCount = ending.units.size(),
                              .gainToParent = 0,
                              .gainToMaster = 0,
                              .reverbSend = 0,
                              .parent = parentIndex});
        plan.units.insert(plan.units.end(), ending.units.begin(), ending.units.end());
    }
}

/// Leaving a zone turns down what is sent, not what comes back: the room rings out. Its bus is planned before all but
/// the master's, so that the others, which may send to the room, are mixed first.
void System::PlanReverb(MixPlan& plan) {
    EffectValues room;
    plan.reverbSend = BlendReverbs(m_Reverbs, m_Listener.position, room);
    if (plan.reverbSend > 0) {
        if (!m_Reverberator) m_Reverberator = std::make_shared<Unit>(MakeRoomReverb());
        for (int index = 0; index < kMaxEffectParameters; ++index)
            m_Reverberator->SetParameter(index, room[size_t(index)]);
    }
    plan.reverb = m_Reverberator;
    plan.reverbBus = PlanRoute(m_ReverbGroup ? *m_ReverbGroup : *m_Master, plan).bus;
}

static int64_t GetStep(const ChannelState& state, float dopplerShift) {
    constexpr float kFastestSample = 256, kFastestStream = 8; // a ring holds the largest block at this speed
    constexpr double kFixedPointOne = 1ull << 32;
    if (state.dsp) return int64_t(kFixedPointOne);
    const double step = double(state.frequency) * dopplerShift / kMixRate;
    if (std::isnan(step)) return 0;
    const double limited = state.stream ? std::clamp<double>(step, 0, kFastestStream)
                                        : std::clamp<double>(step, -kFastestSample, kFastestSample);
    return int64_t(limited * kFixedPointOne);
}

/// How a channel sounds at its place, as the listener hears it.
System::Placement System::PlaceChannel(ChannelState& state, int channels) {
    const PanGains flat = Pan2D(channels, state.pan);
    if (!(state.mode & k3D)) return {.gains = flat};
    const Emitter& emitter = state.emitter;
    const float distance = GetDistance(emitter.position, m_Listener.position);
    const bool isCustom = (state.mode & kCustomRolloff) && m_RolloffCallback;
    const Channel channel(*this, int(&state - m_Channels), state.serial);
    const float rolloff = Limit(
        isCustom ? m_RolloffCallback(channel, distance) : GetInverseRolloff(emitter, distance, m_RolloffScale), 0, 1);
    const float level = Limit(emitter.panLevel, 0, 1);
    return {.gains = flat * (1 - level) + Pan3D(channels, emitter, m_Listener) * (rolloff * level),
            .loudness = std::lerp(1.0f, rolloff, level),
            .dopplerShift = GetDopplerShift(emitter, m_Listener, m_DopplerScale)};
}

void System::PlanVoice(int index, const Route& route, float reverbSend, VoicePlan& voice) {
    ChannelState& state = m_Channels[index];
    const int channels = state.sound ? state.sound->GetFormat().GetDecodedChannels() : kMixChannels;
    const Placement placement = PlaceChannel(state, channels);
    const float volume = state.isMuted ? 0 : state.volume;
    const bool loops = state.dsp || state.mode & kLoop;
    // A layer of the music that is turned down will be turned up again.
    state.audibility = (loops ? 1 : volume) * placement.loudness;
    state.isCuePlanned = true;

    voice.serial = state.serial;
    voice.cue = state.cue;
    voice.samples = state.sound ? state.sound->m_Samples : nullptr;
    voice.stream = state.stream;
    voice.unit = state.dsp ? state.dsp->m_Unit : nullptr;
    voice.channels = channels;
    voice.firstFrame = state.firstFrame;
    voice.startClock = state.startClock;
    voice.step = GetStep(state, placement.dopplerShift);
    voice.loops = state.mode & kLoop;
    voice.isPaused = state.isPaused;
    voice.gains = placement.gains * (volume * route.gainToBus);
    // The send bypasses the buses, so it has to include their volumes.
    const bool sends = !route.busSends && route.gainToBus > 0;
    voice.reverbSend = sends ? reverbSend * state.reverbGain * route.gainToOutput / route.gainToBus : 0;
    voice.bus = route.bus;
}
} // namespace SoundKit
