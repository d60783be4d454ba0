#pragma once
#include "Packer/StoredFields.h"
#include <span>

// A game's sounds, while it is packed:
//
//     AddComponent(bell, "AudioSource", {{"m_audioClip", PackSoundFile("Sounds/Bell.wav")}});
//
// A clip is 3D and decoded when it loads. Stored fields say otherwise: {"m_3D", false} for music, {"m_Stream", 1} to
// keep it compressed in memory. All three answer null, with a report, for what can't be decoded.

/// WAV, AIFF, Ogg Vorbis, MPEG, or a tracker's module.
PackedObject PackSoundFile(const std::string& path, const StoredFields& fields = {});
PackedObject PackSoundBytes(const char* name, std::string_view file, const StoredFields& fields = {});

/// Interleaved, from -1 to 1; stored with 16 bits.
struct SoundSamples {
    std::span<const float> samples;
    int frequency = 44100, channels = 1;
};
PackedObject PackSoundSamples(const char* name, const SoundSamples& sound, const StoredFields& fields = {});

std::string EncodeWAV(const SoundSamples& sound);
