#include "Packer/PackSound.h"
#include "Platform/Sound/Basics.h"
#include "Runtime/Audio/AudioClip.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Report.h"
#include <fstream>
#include <sstream>

std::string EncodeWAV(const SoundSamples& sound) {
    constexpr size_t kBytesPerSample = 2, kHeaderAfterSize = 36, kFormatChunkSize = 16, kIntegerSamples = 1;
    const size_t dataSize = sound.samples.size() * kBytesPerSample;
    const size_t frameSize = size_t(sound.channels) * kBytesPerSample;
    std::string file = "RIFF";
    const auto append = [&](size_t value, int bytes) {
        for (int i = 0; i < bytes; ++i) file += char(value >> 8 * i);
    };
    append(kHeaderAfterSize + dataSize, 4);
    file += "WAVEfmt ";
    append(kFormatChunkSize, 4);
    append(kIntegerSamples, 2);
    append(size_t(sound.channels), 2);
    append(size_t(sound.frequency), 4);
    append(size_t(sound.frequency) * frameSize, 4); // bytes a second
    append(frameSize, 2);
    append(8 * kBytesPerSample, 2); // bits a sample
    file += "data";
    append(dataSize, 4);
    for (const float sample : sound.samples) append(size_t(std::lround(SoundKit::Limit(sample, -1, 1) * INT16_MAX)), 2);
    return file;
}

PackedObject PackSoundBytes(const char* name, std::string_view file, const StoredFields& fields) {
    std::unique_ptr<SoundKit::Sound> sound;
    auto bytes = SoundKit::OpenMemoryFile({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
    const SoundKit::Result result = SoundKit::Sound::Create(std::move(bytes), SoundKit::kCreateStream, {}, sound);
    if (result != SoundKit::Result::Ok) {
        ReportError("The sound \"%s\" can't be packed. %s", name, GetErrorText(result));
        return {};
    }
    auto* clip = CreateObjectAsleep<AudioClip>(); // never woken: loading the sound gives up its bytes
    clip->SetName(name);
    SetFields(clip, {{"m_Type", sound->GetFormat().type},
                     {"m_Format", sound->GetFormat().sampleFormat},
                     {"m_AudioData", std::string(file)}});
    SetFields(clip, fields);
    return clip;
}

PackedObject PackSoundFile(const std::string& path, const StoredFields& fields) {
    const std::ifstream file(path, std::ios::binary);
    if (!file) {
        ReportError("The sound file \"%s\" can't be read.", path.c_str());
        return {};
    }
    const std::string name = DeletePathNameExtension(GetLastPathNameComponent(path));
    return PackSoundBytes(name.c_str(), (std::ostringstream() << file.rdbuf()).str(), fields);
}

PackedObject PackSoundSamples(const char* name, const SoundSamples& sound, const StoredFields& fields) {
    return PackSoundBytes(name, EncodeWAV(sound), fields);
}
