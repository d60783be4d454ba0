#pragma once
#include "Platform/Sound/EffectParameters.h"
#include <memory>

namespace SoundKit {
class ChannelGroup;
class System;
class Unit;

/// A unit that processes samples: those of a group that it is added to, or silence when it is played as a channel.
/// Parameters and switches take effect with the next block. The destructor waits for a callback that is running.
class DSP {
public:
    /// Called on the mixer's thread with interleaved samples. The output begins as a copy of the input.
    using ReadCallback = void (*)(void* userData, const float* input, float* output, int frames, int channels);

    static std::unique_ptr<DSP> Create(DSPType type); // null for DSPType::None
    static std::unique_ptr<DSP> Create(ReadCallback callback, void* userData);
    ~DSP();

    void Remove(); // takes it out of its group
    // An inactive or bypassed unit passes its input through unchanged.
    void SetActive(bool active);
    void SetBypass(bool bypass); // waits for a callback that is running
    void SetParameter(int index, float value);
    void* GetUserData() const { return m_UserData; } // null for a built-in effect

private:
    friend class ChannelGroup;
    friend class System;
    DSP(std::shared_ptr<Unit> unit, void* userData) : m_Unit(std::move(unit)), m_UserData(userData) {}

    const std::shared_ptr<Unit> m_Unit;
    void* const m_UserData;
    ChannelGroup* m_Group = nullptr;
    System* m_PlayedOn = nullptr;
};
} // namespace SoundKit
