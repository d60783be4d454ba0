#pragma once
#include "Platform/Sound/Basics.h"
#include <cstdint>

namespace SoundKit {
class Mixer;

/// How a game's sound mixes with that of other programs, on systems that offer such a choice.
enum class SessionCategory { Ambient = 1, SoloAmbient = 2, PlayAndRecord = 4 };

/// The machine's default sound device, whose own thread runs the mixer. A program without a window has no devices: runs
/// off screen don't keep to real time, and packing tools are silent.
class Output {
public:
    Output();
    ~Output();
    Output(const Output&) = delete;

    int CountDevices() const;
    bool Open(Mixer& mixer, SessionCategory category);
    void Close(); // afterwards the mixer isn't called any more
    bool IsOpen() const { return m_Device; }
    bool IsLost() const; // true if the open device has been unplugged

private:
    bool m_HasLibrary;
    uint32_t m_Device = 0;
};
} // namespace SoundKit
