// WAV, AIFF, Ogg Vorbis, MPEG and raw samples.
#include "Platform/Sound/Basics.h"
#include "Platform/Sound/Decoding/Decoder.h"
#include <algorithm>
#include <mutex>
#include <optional>
#include <sndfile.h>

namespace SoundKit {
namespace {
constexpr int kMostChannels = 16, kHighestFrequency = 768000;

struct Encoding {
    SampleFormat format;
    int code, bits;
};
constexpr Encoding kEncodings[] = {
    {SampleFormat::PCM16, SF_FORMAT_PCM_16, 16}, // also stands for compressed data
    {SampleFormat::PCM8, SF_FORMAT_PCM_S8, 8},   {SampleFormat::PCM8, SF_FORMAT_PCM_U8, 8},
    {SampleFormat::PCM24, SF_FORMAT_PCM_24, 24}, {SampleFormat::PCM32, SF_FORMAT_PCM_32, 32},
    {SampleFormat::Float, SF_FORMAT_FLOAT, 32}};

template <class Field> const Encoding& FindEncoding(Field Encoding::*field, Field value) {
    const Encoding* found = std::ranges::find(kEncodings, value, field);
    return found == std::end(kEncodings) ? kEncodings[0] : *found;
}

SoundType GetSoundType(int code) {
    switch (code & SF_FORMAT_TYPEMASK) {
    case SF_FORMAT_WAV:
    case SF_FORMAT_WAVEX: return SoundType::WAV;
    case SF_FORMAT_AIFF: return SoundType::AIFF;
    case SF_FORMAT_OGG: return SoundType::OggVorbis;
    case SF_FORMAT_MPEG: return SoundType::MPEG;
    case SF_FORMAT_RAW: return SoundType::Raw;
    default: return SoundType::Unknown;
    }
}

constexpr int64_t kAllFrames = INT64_MAX;

template <class T> bool ReadChunk(SNDFILE* file, const char (&name)[5], T& beginning) {
    SF_CHUNK_INFO chunk = {{}, 4, sizeof beginning, &beginning};
    std::copy_n(name, 4, chunk.id);
    const SF_CHUNK_ITERATOR* found = sf_get_chunk_iterator(file, &chunk);
    return found && sf_get_chunk_data(found, &chunk) == SF_ERR_NO_ERROR;
}

/// Blocks of ADPCM have a fixed length, so the last one is padded, which would be heard in a loop. The library counts
/// the padding as sound, but the file states the sound's own length.
int64_t FindStartOfPadding(SNDFILE* file, const SF_INFO& info) {
    const int encoding = info.format & SF_FORMAT_SUBMASK;
    if (encoding != SF_FORMAT_IMA_ADPCM && encoding != SF_FORMAT_MS_ADPCM) return kAllFrames;
    uint32_t length = 0;
    uint16_t format[10] = {};
    if (!ReadChunk(file, "fact", length) || !ReadChunk(file, "fmt ", format)) return kAllFrames;
    const int framesPerBlock = format[9]; // a length that is further off is an encoder's mistake
    return length < info.frames && length > info.frames - framesPerBlock ? length : kAllFrames;
}

/// The library takes every short read for the end of the file. So when a read overtakes a download, what it decoded is
/// dropped, and once the missing byte is there the file is opened again and decoding goes on from the same frame.
class SampledDecoder final : public Decoder {
public:
    SampledDecoder(File& file, const SoundFormat& hint) : m_File(file), m_Hint(hint) {}
    ~SampledDecoder() override { Close(); }
    void Own(std::unique_ptr<File> file) { m_OwnedFile = std::move(file); }

    Result Open() {
        if (!OpenHandle()) return m_MissingByte ? Result::NotReady : Result::UnsupportedFormat;
        if (m_Info.channels > kMostChannels || m_Info.samplerate > kHighestFrequency) return Result::UnsupportedFormat;
        const Encoding& encoding = FindEncoding(&Encoding::code, m_Info.format & SF_FORMAT_SUBMASK);
        format = {.type = GetSoundType(m_Info.format),
                  .sampleFormat = encoding.format,
                  .channels = m_Info.channels,
                  .bits = encoding.bits,
                  .frequency = m_Info.samplerate,
                  .length = std::min<int64_t>(m_Info.frames, m_End)};
        return Result::Ok;
    }

    Result Read(float* to, int frames, int& count) override {
        count = 0;
        if (!m_Handle)
            if (const Result result = Reopen(); result != Result::Ok) return result;

        float decoded[4096];
        frames = std::min(frames, int(std::size(decoded)) / format.channels);
        frames = int(std::clamp<int64_t>(m_End - m_Frame, 0, frames));
        m_MissingByte.reset();
        const int read = int(std::max<sf_count_t>(0, sf_readf_float(m_Handle, decoded, frames)));
        if (m_MissingByte || (read < frames && m_File.GetSize() != m_Size)) {
            Close();
            return Result::NotReady;
        }
        count = read;
        m_Frame += read;
        FoldDown(decoded, read, to);
        return read ? Result::Ok : Result::EndOfFile;
    }

    void Seek(int64_t frame) override {
        if (frame == m_Frame) return;
        m_Frame = frame;
        m_MissingByte.reset();
        if (m_Handle && sf_seek(m_Handle, frame, SEEK_SET) != frame) Close(); // the next read opens the file again
    }

private:
    bool OpenHandle() {
        m_Size = m_File.GetSize();
        m_Position = 0;
        m_MissingByte.reset();
        m_Info = {};
        if (m_Hint.type == SoundType::Raw) {
            m_Info.format = SF_FORMAT_RAW | FindEncoding(&Encoding::format, m_Hint.sampleFormat).code;
            m_Info.channels = m_Hint.channels;
            m_Info.samplerate = m_Hint.frequency;
        }
        SF_VIRTUAL_IO io = {GetLength, SeekBytes, ReadBytes, nullptr, Tell};
        static std::mutex s_Opening; // the library keeps its last error in globals
        const std::lock_guard lock(s_Opening);
        m_Handle = sf_open_virtual(&io, SFM_READ, &m_Info, this);
        if (!m_Handle || m_Info.channels <= 0 || m_Info.samplerate <= 0) return false;
        m_End = FindStartOfPadding(m_Handle, m_Info);
        return true;
    }

    Result Reopen() {
        uint8_t byte;
        size_t count;
        if (m_MissingByte && ReadAt(*m_MissingByte, {&byte, 1}, count) == Result::NotReady) return Result::NotReady;
        if (OpenHandle() && m_Info.channels == format.channels) {
            m_MissingByte.reset(); // only a tag at the file's end may have been missing
            if (ReturnToFrame()) return Result::Ok;
        }
        Close();
        return m_MissingByte ? Result::NotReady : Result::EndOfFile;
    }

    /// Decodes and drops a run-up, since an MPEG frame borrows bits from those before it.
    bool ReturnToFrame() {
        constexpr int64_t kRunUpFrames = 32768;
        int64_t frame = std::max<int64_t>(0, m_Frame - kRunUpFrames);
        if (frame > 0 && sf_seek(m_Handle, frame, SEEK_SET) != frame) return false;
        float dropped[4096];
        while (frame < m_Frame) {
            const int64_t frames = std::min<int64_t>(m_Frame - frame, std::ssize(dropped) / format.channels);
            if (sf_readf_float(m_Handle, dropped, frames) != frames) return false;
            frame += frames;
        }
        return !m_MissingByte;
    }

    void Close() {
        if (m_Handle) sf_close(m_Handle);
        m_Handle = nullptr;
    }

    /// Turns surround sound into stereo: channels beyond the first two go to both sides.
    void FoldDown(const float* from, int frames, float* to) const {
        constexpr float kSurroundGain = 0.5f;
        const int sides = format.GetDecodedChannels();
        for (int frame = 0; frame < frames; ++frame, from += format.channels) {
            float surround = 0;
            for (int channel = sides; channel < format.channels; ++channel) surround += from[channel];
            for (int side = 0; side < sides; ++side) *to++ = TameSample(from[side] + surround * kSurroundGain);
        }
    }

    Result ReadAt(uint64_t position, std::span<uint8_t> to, size_t& count) {
        count = 0;
        if (position >= m_File.GetSize()) return Result::EndOfFile;
        return m_File.Seek(position) == Result::Ok ? m_File.Read(to, count) : Result::NotReady;
    }

    static SampledDecoder& Of(void* self) { return *static_cast<SampledDecoder*>(self); }
    static sf_count_t GetLength(void* self) { return sf_count_t(Of(self).m_Size); }
    static sf_count_t Tell(void* self) { return sf_count_t(Of(self).m_Position); }
    static sf_count_t SeekBytes(sf_count_t offset, int whence, void* self) {
        const sf_count_t origin = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? Tell(self) : GetLength(self);
        sf_count_t position;
        if (__builtin_add_overflow(origin, offset, &position) || position < 0) return -1;
        Of(self).m_Position = uint64_t(position);
        return position;
    }
    static sf_count_t ReadBytes(void* to, sf_count_t size, void* self) {
        if (size <= 0) return 0;
        SampledDecoder& decoder = Of(self);
        size_t count;
        const Result result = decoder.ReadAt(decoder.m_Position, {static_cast<uint8_t*>(to), size_t(size)}, count);
        // To open an MPEG file, the library reads the ID3v1 tag at its very end. A download doesn't have that yet, so
        // zeros stand in for it.
        constexpr sf_count_t kTagSize = 128;
        const bool looksForTag = !decoder.m_Handle && size == kTagSize && Tell(self) == GetLength(self) - size;
        if (looksForTag && count == 0) {
            std::fill_n(static_cast<uint8_t*>(to), size, 0);
            decoder.m_Position += kTagSize;
            return size;
        }
        decoder.m_Position += count;
        if (result == Result::NotReady) decoder.m_MissingByte = decoder.m_Position;
        return sf_count_t(count);
    }

    File& m_File;
    std::unique_ptr<File> m_OwnedFile;
    const SoundFormat m_Hint;
    SNDFILE* m_Handle = nullptr;
    SF_INFO m_Info = {};
    uint64_t m_Size = 0, m_Position = 0; // file size and read position, as the library is told
    std::optional<uint64_t> m_MissingByte;
    int64_t m_Frame = 0; // the next one that Read returns
    int64_t m_End = kAllFrames;
};
} // namespace

Result OpenSampledDecoder(std::unique_ptr<File>& file, const SoundFormat& hint, std::unique_ptr<Decoder>& decoder) {
    auto opened = std::make_unique<SampledDecoder>(*file, hint);
    if (const Result result = opened->Open(); result != Result::Ok) return result;
    opened->Own(std::move(file));
    decoder = std::move(opened);
    return Result::Ok;
}
} // namespace SoundKit
