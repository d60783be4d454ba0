#pragma once
#include <cstdint>

namespace SoundKit {
// Stored clips hold the numbers of these two enumerations.
enum class SoundType : int32_t {
    Unknown = 0,
    AIFF = 2,
    IT = 10,
    MOD = 12,
    MPEG = 13,
    OggVorbis = 14,
    Raw = 16,
    S3M = 17,
    WAV = 20,
    XM = 21,
    XMA = 22
};
enum class SampleFormat : int32_t { None = 0, PCM8 = 1, PCM16 = 2, PCM24 = 3, PCM32 = 4, Float = 5 };

constexpr bool IsTrackerType(SoundType type) {
    return type == SoundType::IT || type == SoundType::MOD || type == SoundType::S3M || type == SoundType::XM;
}

/// What a sound's file holds.
struct SoundFormat {
    SoundType type = SoundType::Unknown;
    SampleFormat sampleFormat = SampleFormat::None;
    int channels = 0, bits = 0;
    int frequency = 0;  // frames a second
    int64_t length = 0; // in frames

    int GetDecodedChannels() const { return channels > 1 ? 2 : 1; } // surround sound is folded down
};
} // namespace SoundKit
