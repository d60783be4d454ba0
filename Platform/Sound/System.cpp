/*
 * Manages channels, groups and time on the system's thread, and passes changes to the mixer as
 * plans. Playing takes a slot in m_Channels, marks its serial as live in the mixer and cues it. A
 * group's bus moves to m_EndingBuses when the group gives it up, so that it can fade out. Update
 * checks the devices, mixes the elapsed time itself if none is open, and publishes the plan last.
 * Init has to come before anything is played.
 */
#include "Platform/Sound/System.h"
#include "Platform/App/Clock.h"
#include "Platform/Sound/ChannelGroup.h"
#include "Platform/Sound/Decoding/Stream.h"
#include "Platform/Sound/Decoding/Streamer.h"
#include "Platform/Sound/Mixing/Mixer.h"
#include "Platform/Sound/Mixing/Unit.h"
#include "Platform/Sound/Sound.h"
#include <algorithm>
#include <cassert>
#include <cstdio>
#include <tuple>

namespace SoundKit {
constexpr int kSmallestBlock = 16, kLargestBlock = 4096; // frames

System::System() : m_Streamer(new Streamer) {}
System::~System() { Close(); }

// ---- starting and ending

Result System::SetSpeakerMode(SpeakerMode mode) {
    if (IsRunning() || (mode != SpeakerMode::Mono && mode != SpeakerMode::Stereo)) return Result::InvalidParameter;
    m_SpeakerMode = mode;
    return Result::Ok;
}

Result System::SetDSPBufferSize(int frames) {
    if (IsRunning() || frames < kSmallestBlock || frames > kLargestBlock) return Result::InvalidParameter;
    // An odd length goes up by one, as from 4095 to 4096; both limits are even, so rounding can't
    // exceed the largest block.
    m_BlockFrames = frames + frames % 2;
    return Result::Ok;
}

Result System::Init(const Settings& settings) {
    Close();
    m_Settings = settings;
    m_RendersOnRequest = rendersOnRequest;
    // The mixer comes first because IsRunning depends on it, and OpenDefaultDriver refuses to work
    // without it. If the device then fails to open, the mixer stays and the system counts as
    // running.
    m_Mixer = std::make_unique<Mixer>(m_BlockFrames, m_SpeakerMode == SpeakerMode::Mono);
    m_Master = std::make_unique<ChannelGroup>(*this, "Master");
    GiveBus(*m_Master);
    m_DeviceCount = CountDrivers();
    return OpenDefaultDriver();
}

Result System::OpenDefaultDriver() {
    if (!IsRunning()) return Result::Uninitialized;
    if (m_RendersOnRequest) return Result::Ok;
    const bool isOpen = !m_IsNoSound && m_Output.Open(*m_Mixer, m_Settings.session);
    // The decoding thread is needed only beside a device. Otherwise Render fills the streams
    // itself before it mixes.
    if (isOpen) m_Streamer->StartThread();
    m_LastTime = App::GetTime();
    if (m_Settings.debugLevel > 0)
        printf("Sound: %s, %d Hz, blocks of %d frames\n", isOpen ? "default device" : "no device", kMixRate,
               m_BlockFrames);
    return isOpen || m_IsNoSound ? Result::Ok : Result::OutputFailed;
}

void System::Close() {
    if (!IsRunning()) return;
    // The output goes first, so that the device's thread no longer calls the mixer while the
    // channels are taken apart. The mixer goes last, because FreeChannel still writes to its
    // liveSerials.
    m_Output.Close();
    for (ChannelState& state : m_Channels) FreeChannel(state);
    m_Streamer->StopThread();
    m_Master.reset();
    m_EndingBuses.clear();
    m_Reverberator.reset();
    m_Mixer.reset();
    assert(m_Groups.empty() && m_Reverbs.empty());
    if (m_Settings.isProfiling) printf("Sound: at most %zu channels on %zu buses\n", m_MostChannels, m_MostBuses);
}

// ---- channels

ChannelState* System::FindChannel(int index, uint32_t serial) {
    // A slot gets a new serial each time it is taken, so a handle from an earlier playback finds
    // nothing instead of controlling its successor.
    return m_Mixer && m_Mixer->liveSerials[index] == serial ? &m_Channels[index] : nullptr;
}

/// Music, or a torch that loops, would be missed for good. So what goes on for long only gives way if it leaves the
/// rest too little room: shots must not end each other among a hundred torches.
int System::FindLeastImportantChannel() const {
    constexpr int kRoomForTheRest = 20; // channels
    constexpr int kLongSound = 10;      // seconds
    const auto isLong = [](const ChannelState& state) {
        if (state.dsp || state.mode & kLoop) return true;
        return state.sound && state.sound->GetFormat().length >= kLongSound * state.sound->GetFormat().frequency;
    };
    // With 100 channels, up to 80 long sounds are spared in favour of short ones of equal
    // priority. From 81 on they compete by audibility like the rest.
    const bool longOnesStay = std::ranges::count_if(m_Channels, isLong) <= kMaxChannels - kRoomForTheRest;
    const auto importance = [&](const ChannelState& state) {
        // The smallest tuple loses its channel. Priorities are negated because a larger number
        // means less important: 200 gives way before 100. Equals are ordered by audibility, and
        // then the oldest serial goes.
        return std::tuple(-state.priority, longOnesStay && isLong(state), state.audibility, state.serial);
    };
    return int(std::ranges::min_element(m_Channels, {}, importance) - m_Channels);
}

Result System::TakeChannel(bool paused, int priority, Channel& channel) {
    if (!IsRunning()) return Result::Uninitialized;
    int index =
        int(std::ranges::find_if(m_Mixer->liveSerials, [](uint32_t live) { return live == 0; }) - m_Mixer->liveSerials);
    if (index == kMaxChannels) {
        index = FindLeastImportantChannel();
        // An equal priority is enough to take over the channel; only a more important holder turns
        // the new sound away.
        if (m_Channels[index].priority < priority) return Result::NoFreeChannel;
    }

    ChannelState& state = m_Channels[index];
    FreeChannel(state);
    // Serial 0 marks a free slot, so it is skipped when the counter wraps around.
    if (++m_LastSerial == 0) ++m_LastSerial;
    state.serial = m_LastSerial;
    state.isPaused = paused;
    state.priority = priority;
    m_Mixer->liveSerials[index] = state.serial;
    channel = Channel(*this, index, state.serial);
    return Result::Ok;
}

void System::FreeChannel(ChannelState& state) {
    m_Mixer->liveSerials[&state - m_Channels] = 0;
    if (state.stream) m_Streamer->Remove(*state.stream);
    const uint32_t cue = state.cue; // keeps counting, so that the voice notices the next playback
    state = {};
    state.cue = cue;
}

void System::Cue(ChannelState& state, int64_t frame) {
    // The voice compares this number with the one it last played, and so notices a jump even
    // within the same sound.
    ++state.cue;
    state.firstFrame = frame;
    state.isCuePlanned = false;
    if (!state.sound || state.sound->m_Samples) return;

    // The old stream has to leave the streamer before a new one is made, since for a streamed
    // sound both would read from the same decoder.
    if (state.stream) m_Streamer->Remove(*state.stream);
    state.stream = nullptr;
    std::shared_ptr<Decoder> decoder = state.sound->GetDecoderForPlayback();
    if (!decoder) return FreeChannel(state);
    state.stream = std::make_shared<Stream>(std::move(decoder), frame);
    m_Streamer->Add(*state.stream);
}

Result System::PlaySound(Sound& sound, bool paused, int priority, Channel& channel) {
    // A streamed sound has one decoder, so its earlier playback ends first. That happens even if
    // no channel can be taken afterwards.
    if (sound.m_StreamDecoder) StopChannelsOf(sound);
    if (const Result result = TakeChannel(paused, priority, channel); result != Result::Ok) return result;
    sound.m_PlayedOn = this;
    ChannelState& state = m_Channels[channel.m_Index];
    state.sound = &sound;
    state.mode = sound.GetMode();
    state.frequency = float(sound.GetFormat().frequency);
    Cue(state, 0);
    // Cue frees the channel again if it gets no decoder, which shows here as a channel that isn't
    // playing.
    return channel.IsPlaying() ? Result::Ok : Result::FileBad;
}

Result System::PlayDSP(DSP& dsp, bool paused, int priority, Channel& channel) {
    StopChannelsOf(dsp);
    if (const Result result = TakeChannel(paused, priority, channel); result != Result::Ok) return result;
    dsp.m_PlayedOn = this;
    ChannelState& state = m_Channels[channel.m_Index];
    state.dsp = &dsp;
    state.mode = k2D | kCustomRolloff;
    Cue(state, 0);
    return Result::Ok;
}

void System::StopChannelsOf(const Sound& sound) {
    for (ChannelState& state : m_Channels)
        if (state.sound == &sound) FreeChannel(state);
}

void System::StopChannelsOf(const DSP& dsp) {
    for (ChannelState& state : m_Channels)
        if (state.dsp == &dsp) FreeChannel(state);
}

// ---- groups and space

ChannelGroup* System::GetParentOf(const ChannelGroup& group) const {
    // A null parent stands for the master, and the master alone has nothing above it, which ends
    // every walk up the tree.
    if (group.m_Parent) return group.m_Parent;
    return &group == m_Master.get() ? nullptr : m_Master.get();
}

// The group must be in the list, as the search result is used unchecked. Its children fall back to
// the master, since their parent becomes null.
void System::RemoveGroup(ChannelGroup& group) {
    *std::find(m_Groups.rbegin(), m_Groups.rend(), &group) = m_Groups.back(); // their order doesn't matter
    m_Groups.pop_back();
    if (group.m_ChildCount > 0)
        for (ChannelGroup* other : m_Groups)
            if (other->m_Parent == &group) other->m_Parent = nullptr;
    for (ChannelState& state : m_Channels)
        if (state.group == &group) state.group = nullptr;
    if (m_ReverbGroup == &group) m_ReverbGroup = nullptr;
}

void System::GiveBus(ChannelGroup& group, const Unit* unit) {
    const auto isOfUnit = [=](const auto& each) { return each.get() == unit; };
    const auto ending = std::ranges::find_if(m_EndingBuses, [&](const EndingBus& each) {
        // A bus that isn't planned yet, or was first planned at the present clock, hasn't been
        // mixed since. Once the clock has moved on, the group gets a new bus.
        return each.planClock.value_or(GetDSPClock()) == GetDSPClock() && std::ranges::any_of(each.units, isOfUnit);
    });
    if (ending == m_EndingBuses.end()) {
        group.m_Bus = std::make_shared<Bus>(m_BlockFrames);
    } else { // a sound that stopped and plays again before anything was mixed keeps its tail
        group.m_Bus = std::move(ending->bus);
        for (std::shared_ptr<Unit>& each : ending->units) group.m_Inserts.push_back({nullptr, std::move(each)});
        m_EndingBuses.erase(ending);
    }
    m_GroupsWithBus.push_back(&group);
}

void System::EndBus(ChannelGroup& group) {
    std::vector<std::shared_ptr<Unit>> units;
    for (const ChannelGroup::Insert& insert : group.m_Inserts)
        if (!insert.unit->isInGroup) units.push_back(insert.unit); // others have joined another group
    // Groups without a bus, or with a negative m_BusIndex, are passed over. The shared pointer
    // keeps the found bus alive even if its group goes first.
    const ChannelGroup* above = GetParentOf(group);
    while (above && !(above->m_Bus && above->m_BusIndex >= 0)) above = GetParentOf(*above);
    m_EndingBuses.push_back({std::move(group.m_Bus), above ? above->m_Bus : nullptr, std::move(units)});
    group.m_Inserts.clear();
    std::erase(m_GroupsWithBus, &group);
}

/// A unit may stand in the mix only once, so one that joins a group leaves the bus that is fading out.
void System::TakeFromEndingBuses(const std::shared_ptr<Unit>& unit) {
    for (EndingBus& ending : m_EndingBuses)
        if (std::erase(ending.units, unit)) unit->Forget();
}

void System::AddReverb(Reverb& reverb) { m_Reverbs.push_back(&reverb); }

void System::Set3DSettings(float dopplerScale, float rolloffScale) {
    m_DopplerScale = dopplerScale;
    m_RolloffScale = rolloffScale;
}

// ---- time

void System::Update() {
    if (!IsRunning()) return;
    if (!m_RendersOnRequest) {
        if (!m_IsNoSound) WatchDevices();
        if (!m_Output.IsOpen()) MixElapsedTime();
    }
    // Elapsed time has been mixed by now, so without a device this frame's changes are heard from
    // the next update on.
    PublishPlan();
}

void System::WatchDevices() {
    const bool isLost = m_Output.IsLost();
    if (isLost) {
        m_Output.Close();
        // The time the device played is already mixed; without this reset MixElapsedTime would
        // count it again. Opening another device is left to the callback.
        m_LastTime = App::GetTime();
    }
    const int count = CountDrivers();
    if (count == m_DeviceCount && !isLost) return;
    m_DeviceCount = count;
    if (m_DeviceListCallback) m_DeviceListCallback(*this);
}

void System::MixElapsedTime() {
    constexpr double kLongestCatchUp = 1; // seconds; the clock doesn't catch up with a longer stall
    const double now = App::GetTime();
    m_FramesOwed += std::clamp(now - m_LastTime, 0.0, kLongestCatchUp) * kMixRate;
    m_LastTime = now;
    float unheard[kLargestBlock * kMixChannels];
    // Only whole blocks are mixed and the rest is carried over: with 1300 frames owed and blocks
    // of 512, two are mixed and 276 remain.
    while (m_FramesOwed >= m_BlockFrames) {
        Render({unheard, size_t(m_BlockFrames * kMixChannels)});
        m_FramesOwed -= m_BlockFrames;
    }
}

void System::Render(std::span<float> samples) {
    // While a device is open, its thread runs the mixer, so a second caller gets silence.
    if (!IsRunning() || m_Output.IsOpen()) return std::fill(samples.begin(), samples.end(), 0.0f);
    while (!samples.empty()) {
        // A request is split at the block length, and streams are refilled before each piece: 1200
        // frames become 512, 512 and 176.
        const size_t count = std::min(samples.size(), size_t(m_BlockFrames * kMixChannels));
        m_Streamer->FillAll();
        m_Mixer->Render(samples.first(count));
        samples = samples.subspan(count);
    }
}

uint64_t System::GetDSPClock() const { return m_Mixer ? m_Mixer->GetClock() : 0; }
} // namespace SoundKit
