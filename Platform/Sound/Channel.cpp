/*
 * Carries out calls on a playback's handle by looking up its ChannelState in the system and
 * reading or changing that. Most methods pass a small function to With, which runs it on the state
 * or answers InvalidHandle. The lookup is repeated on each call, because the playback may have
 * ended in between. Setters mostly just store values for the system to use later, while Stop and
 * SetPosition call into it.
 */
#include "Platform/Sound/Channel.h"
#include "Platform/Sound/Sound.h"
#include "Platform/Sound/System.h"

namespace SoundKit {
// A default-constructed handle has no system and ends up like one whose playback is over: nothing
// is found.
ChannelState* Channel::Find() const { return m_System ? m_System->FindChannel(m_Index, m_Serial) : nullptr; }

// The function doesn't run for an invalid handle, so getters built on this leave their output
// argument untouched. Callers have to check the result or initialize the variable.
template <class Function> Result Channel::With(Function function) const {
    ChannelState* state = Find();
    if (!state) return Result::InvalidHandle;
    function(*state);
    return Result::Ok;
}

bool Channel::IsPlaying() const { return Find(); }

void* Channel::GetUserData() const {
    const ChannelState* state = Find();
    return state ? state->userData : nullptr;
}

const Sound* Channel::GetCurrentSound() const {
    const ChannelState* state = Find();
    return state ? state->sound : nullptr;
}

Result Channel::Stop() const {
    // m_System can't be null here, since a state was found through it. The state isn't used again
    // after it is freed.
    return With([&](ChannelState& state) { m_System->FreeChannel(state); });
}

Result Channel::GetPaused(bool& paused) const {
    return With([&](ChannelState& state) { paused = state.isPaused; });
}

Result Channel::SetPaused(bool paused) const {
    return With([&](ChannelState& state) { state.isPaused = paused; });
}

Result Channel::GetDelay(uint64_t& startClock) const {
    return With([&](ChannelState& state) { startClock = state.startClock; });
}

Result Channel::SetDelay(uint64_t startClock) const {
    // The clock is an absolute time, not a duration from now.
    return With([&](ChannelState& state) { state.startClock = startClock; });
}

Result Channel::SetPosition(uint32_t frame) const {
    return With([&](ChannelState& state) {
        // Nothing is cued when the playback already begins at this frame and no cue is planned.
        // With a planned cue, even the same frame is cued again.
        if (state.isCuePlanned || state.firstFrame != frame) m_System->Cue(state, frame);
    });
}

Result Channel::SetMode(uint32_t change) const {
    return With([&](ChannelState& state) { state.mode = ChangeMode(state.mode, change); });
}

Result Channel::SetPriority(int priority) const {
    return With([&](ChannelState& state) { state.priority = priority; });
}

Result Channel::SetChannelGroup(ChannelGroup& group) const {
    // The state keeps the group's address, so the group has to outlive this use.
    return With([&](ChannelState& state) { state.group = &group; });
}

Result Channel::SetVolume(float volume) const {
    // NaN becomes 0, and 1.5 becomes 1.
    return With([&](ChannelState& state) { state.volume = Limit(volume, 0, 1); });
}

Result Channel::SetMute(bool mute) const {
    // Kept apart from the volume, which is therefore unchanged when the mute is lifted.
    return With([&](ChannelState& state) { state.isMuted = mute; });
}

Result Channel::SetPan(float pan) const {
    return With([&](ChannelState& state) { state.pan = pan; });
}

Result Channel::SetFrequency(float frequency) const {
    return With([&](ChannelState& state) { state.frequency = frequency; });
}

Result Channel::SetReverbLevel(int millibels) const {
    // -2000 millibels give a gain of 0.1, and -10000 or less give 0. Levels above 0 would amplify
    // and are limited to 1.
    return With([&](ChannelState& state) { state.reverbGain = Limit(MillibelsToGain(float(millibels)), 0, 1); });
}

Result Channel::Set3DAttributes(const Vector& position, const Vector& velocity) const {
    // Both are replaced together, so a caller that only moves the sound has to pass its velocity
    // again.
    return With([&](ChannelState& state) {
        state.emitter.position = position;
        state.emitter.velocity = velocity;
    });
}

Result Channel::Set3DMinMaxDistance(float minimum, float maximum) const {
    return With([&](ChannelState& state) {
        state.emitter.minDistance = minimum;
        state.emitter.maxDistance = maximum;
    });
}

Result Channel::Set3DConeSettings(float insideAngle, float outsideAngle, float outsideVolume) const {
    return With([&](ChannelState& state) {
        state.emitter.coneInsideAngle = insideAngle;
        state.emitter.coneOutsideAngle = outsideAngle;
        state.emitter.coneOutsideVolume = outsideVolume;
    });
}

Result Channel::Set3DConeOrientation(const Vector& direction) const {
    return With([&](ChannelState& state) { state.emitter.coneOrientation = direction; });
}

Result Channel::Set3DSpread(float degrees) const {
    return With([&](ChannelState& state) { state.emitter.spread = degrees; });
}

Result Channel::Set3DPanLevel(float level) const {
    return With([&](ChannelState& state) { state.emitter.panLevel = level; });
}

Result Channel::Set3DDopplerLevel(float level) const {
    return With([&](ChannelState& state) { state.emitter.dopplerLevel = level; });
}

Result Channel::SetUserData(void* userData) const {
    // Just the pointer is stored; what it points to stays in the caller's hands.
    return With([&](ChannelState& state) { state.userData = userData; });
}
} // namespace SoundKit
