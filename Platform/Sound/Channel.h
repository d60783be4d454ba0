#pragma once
#include "Platform/Sound/Basics.h"
#include "Platform/Sound/Result.h"
#include <cstdint>

namespace SoundKit {
class ChannelGroup;
class Sound;
class System;
struct ChannelState;

/// A handle of one playback, which must not be used after its system is gone. Once the sound has ended, was stopped or
/// lost its channel to a more important one, every call answers InvalidHandle and does nothing.
/// Stop takes effect at once, everything else at the system's next update, so that sounds which are started in one
/// frame begin on the same sample.
class Channel {
public:
    Channel() = default;
    explicit operator bool() const { return m_System; } // true once it was given to a playback, even if that has ended
    bool operator==(const Channel&) const = default;

    Result Stop() const;
    bool IsPlaying() const; // true for a paused sound too
    Result GetPaused(bool& paused) const;
    Result SetPaused(bool paused) const;
    Result GetDelay(uint64_t& startClock) const;
    Result SetDelay(uint64_t startClock) const; // starts when System::GetDSPClock reaches it
    Result SetPosition(uint32_t frame) const;
    Result SetMode(uint32_t change) const;  // see ChangeMode
    Result SetPriority(int priority) const; // 0 is the most important
    Result SetChannelGroup(ChannelGroup& group) const;

    Result SetVolume(float volume) const; // 0 to 1
    Result SetMute(bool mute) const;
    Result SetPan(float pan) const;             // -1 is left, 1 is right; 3D panning ignores it
    Result SetFrequency(float frequency) const; // in Hz; below 0, a decoded sound plays backwards
    Result SetReverbLevel(int millibels) const; // level of its send to the reverb zones, up to 0

    // See Emitter in Mixing/Space.h.
    Result Set3DAttributes(const Vector& position, const Vector& velocity) const;
    Result Set3DMinMaxDistance(float minimum, float maximum) const;
    Result Set3DConeSettings(float insideAngle, float outsideAngle, float outsideVolume) const;
    Result Set3DConeOrientation(const Vector& direction) const;
    Result Set3DSpread(float degrees) const;
    Result Set3DPanLevel(float level) const;
    Result Set3DDopplerLevel(float level) const;

    Result SetUserData(void* userData) const;
    void* GetUserData() const;            // null when the handle is invalid
    const Sound* GetCurrentSound() const; // null when the handle is invalid or plays a DSP

private:
    friend class System;
    Channel(System& system, int index, uint32_t serial) : m_System(&system), m_Index(index), m_Serial(serial) {}
    ChannelState* Find() const;
    template <class Function> Result With(Function function) const;

    System* m_System = nullptr;
    int m_Index = 0;
    uint32_t m_Serial = 0;
};
} // namespace SoundKit
