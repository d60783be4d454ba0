#pragma once
#include "Platform/Sound/Basics.h"
#include <cstdint>

namespace SoundKit {
class Mixer;

/// How a game's sound shares the machine with that of other programs, where the machine has such a notion.
enum class SessionCategory { Ambient = 1, SoloAmbient = 2, PlayAndRecord = 4 };

/// The machine's default sound device, whose own thread runs the mixer. There are devices only for a program with a
/// window: off screen time passes as fast as frames are drawn, and a tool that packs a game has nothing to say.
class Output {
public:
    Output();
    ~Output();
    Output(const Output&) = delete;

    int CountDevices() const;
    bool Open(Mixer& mixer, SessionCategory category);
    void Close(); // the mixer is not called any more
    bool IsOpen() const { return m_Device; }
    bool IsLost() const; // it was open and has been unplugged

private:
    bool m_HasLibrary;
    uint32_t m_Device = 0;
};
} // namespace SoundKit
