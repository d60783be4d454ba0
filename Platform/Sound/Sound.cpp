/*
 * Turns a file into one of three playable forms: samples decoded to floats, a kept copy of the
 * file, or an open decoder that reads during playback. Create hands the sound over only once every
 * step has succeeded, so a failure leaves the caller's pointer as it was. System::Cue later asks
 * for a decoder unless the samples are there already.
 */
#include "Platform/Sound/Sound.h"
#include "Platform/Sound/Decoding/Decoder.h"
#include "Platform/Sound/System.h"
#include <algorithm>
#include <cstring>

namespace SoundKit {
// Bits of a pair that the change doesn't mention stay. Mode 0x9 (loop off, 2D) changed by 0x2
// (loop) becomes 0xA: the loop pair is replaced and 2D is kept.
uint32_t ChangeMode(uint32_t mode, uint32_t change) {
    for (const uint32_t choice : {kLoopOff | kLoop, k2D | k3D})
        if (change & choice) mode = (mode & ~choice) | (change & choice);
    return mode;
}

Result Sound::Create(std::unique_ptr<File> file, uint32_t mode, const SoundFormat& hint,
                     std::unique_ptr<Sound>& sound) {
    std::unique_ptr<Sound> made(new Sound(mode));
    // If both bits are set, streaming wins and no copy is kept.
    const bool isStream = mode & kCreateStream, isCompressed = !isStream && (mode & kCreateCompressed);
    if (isCompressed) {
        if (const Result result = made->KeepCopy(*file); result != Result::Ok) return result;
        file = OpenMemoryFile(made->m_Compressed);
    }
    std::unique_ptr<Decoder> decoder;
    if (const Result result = OpenDecoder(std::move(file), hint, decoder); result != Result::Ok) return result;
    made->m_Format = decoder->format;
    if (isStream) {
        made->m_StreamDecoder = std::move(decoder);
    } else if (!isCompressed) {
        if (const Result result = made->DecodeWhole(*decoder); result != Result::Ok) return result;
    }
    sound = std::move(made);
    return Result::Ok;
}

Sound::~Sound() {
    // Channels hold a bare pointer to the sound. One that was never played has no system to tell.
    if (m_PlayedOn) m_PlayedOn->StopChannelsOf(*this);
}

size_t Sound::GetMemoryUsed() const { return m_Samples ? m_Samples->size() * sizeof(float) : m_Compressed.size(); }

std::vector<uint8_t> Sound::MakeFile() const {
    if (!m_Samples) return {m_Compressed.begin(), m_Compressed.end()};
    constexpr uint32_t kHeaderAfterSize = 36, kFormatChunkSize = 16, kFloatSamples = 3, kBitsPerSample = 32;
    const uint32_t channels = uint32_t(m_Format.GetDecodedChannels()), frameSize = channels * sizeof(float);
    const uint32_t frequency = uint32_t(m_Format.frequency), dataSize = uint32_t(m_Samples->size() * sizeof(float));
    const auto tag = [](const char(&text)[5]) {
        uint32_t word;
        memcpy(&word, text, sizeof word);
        return word;
    };
    // These are 44 bytes in little-endian order, with two 16-bit fields packed into some words.
    // For 1000 stereo frames the data takes 8000 bytes, the RIFF size is 8036 and the file has
    // 8044.
    const uint32_t header[] = {tag("RIFF"),
                               kHeaderAfterSize + dataSize,
                               tag("WAVE"),
                               tag("fmt "),
                               kFormatChunkSize,
                               kFloatSamples | channels << 16,
                               frequency,
                               frequency * frameSize,
                               frameSize | kBitsPerSample << 16,
                               tag("data"),
                               dataSize};
    std::vector<uint8_t> file(sizeof header + dataSize);
    memcpy(file.data(), header, sizeof header);
    memcpy(file.data() + sizeof header, m_Samples->data(), dataSize);
    return file;
}

Result Sound::KeepCopy(File& file) {
    if (!m_Compressed.Resize(file.GetSize())) return Result::OutOfMemory;
    size_t count;
    return file.Read(m_Compressed, count);
}

/// The length that a file states is only a hint: memory grows with what really comes out.
Result Sound::DecodeWhole(Decoder& decoder) {
    constexpr int kFramesAtOnce = 4096;
    constexpr int64_t kMostTrustedFrames = 1 << 20;
    constexpr size_t kMostSamples = 1 << 27; // 23 minutes of stereo
    const size_t channels = size_t(m_Format.GetDecodedChannels()), room = kFramesAtOnce * channels;
    const size_t expected = size_t(std::clamp<int64_t>(m_Format.length, 0, kMostTrustedFrames)) * channels;

    m_Samples = std::make_shared<Buffer<float>>(MemoryType::SampleData);
    Buffer<float>& samples = *m_Samples;
    size_t size = 0;
    Result result = Result::Ok;
    while (result == Result::Ok) {
        if (size > kMostSamples) return Result::OutOfMemory;
        // One spare read's room follows the expected size, so a correct length needs no second
        // allocation. Without a length, stereo starts at 8192 floats and grows to 20480 after the
        // first full read.
        if (size + room > samples.size() && !samples.Resize(std::max(expected, size + size / 2) + room))
            return Result::OutOfMemory;
        int count;
        result = decoder.Read(&samples[size], kFramesAtOnce, count);
        size += size_t(count) * channels;
    }
    if (result != Result::EndOfFile) return result;
    if (size == 0) return Result::FileBad;
    m_Format.length = int64_t(size / channels);
    return samples.Resize(size) ? Result::Ok : Result::OutOfMemory;
}

std::shared_ptr<Decoder> Sound::GetDecoderForPlayback() const {
    // Each call for a compressed sound opens a new decoder, so its channels play independently. A
    // stream hands out its single decoder again.
    if (m_Compressed.size() == 0) return m_StreamDecoder;
    std::unique_ptr<Decoder> decoder;
    OpenDecoder(OpenMemoryFile(m_Compressed), m_Format, decoder);
    return decoder;
}
} // namespace SoundKit
