#pragma once
#include "Platform/Sound/File.h"
#include "Platform/Sound/Memory.h"
#include "Platform/Sound/SoundFormat.h"
#include <vector>

namespace SoundKit {
class Decoder;
class System;

/// Bits of a sound's or a channel's mode.
enum Mode : uint32_t {
    kLoopOff = 0x1,
    kLoop = 0x2,
    k2D = 0x8,
    k3D = 0x10,
    kCreateStream = 0x80,      // decoded from the file while it plays, on one channel at a time
    kCreateCompressed = 0x200, // a copy of the file is kept, which each channel decodes while it plays
    kCustomRolloff = 0x4000000 // the system's callback says how it fades with distance
};
uint32_t ChangeMode(uint32_t mode, uint32_t change); // replaces the loop bits, the 2D and 3D bits, or both

/// Something to play. Unless its mode says otherwise, it is decoded whole when it is created. Any thread may create
/// one. Once it has played, it belongs to the system's thread and must be destroyed before the system; that stops its
/// channels.
class Sound {
public:
    static Result Create(std::unique_ptr<File> file, uint32_t mode, const SoundFormat& hint,
                         std::unique_ptr<Sound>& sound);
    ~Sound();

    const SoundFormat& GetFormat() const { return m_Format; }
    uint32_t GetMode() const { return m_Mode; }
    void SetMode(uint32_t change) { m_Mode = ChangeMode(m_Mode, change); } // affects only channels that start later
    size_t GetMemoryUsed() const;
    /// Returns the bytes of a file with the same sound: a WAV file of floats for a decoded sound, the original file for
    /// a compressed one, none for a stream.
    std::vector<uint8_t> MakeFile() const;

private:
    friend class System;
    explicit Sound(uint32_t mode) : m_Mode(mode) {}
    Result KeepCopy(File& file);
    Result DecodeWhole(Decoder& decoder);
    std::shared_ptr<Decoder> GetDecoderForPlayback() const; // null for a sound that was decoded whole

    SoundFormat m_Format;
    uint32_t m_Mode;
    System* m_PlayedOn = nullptr;
    // Exactly one of these three holds the sound's data.
    std::shared_ptr<Buffer<float>> m_Samples;
    Buffer<uint8_t> m_Compressed{MemoryType::SampleData};
    std::shared_ptr<Decoder> m_StreamDecoder;
};
} // namespace SoundKit
