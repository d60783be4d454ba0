#pragma once
#include "Platform/Sound/File.h"
#include "Platform/Sound/SoundFormat.h"

namespace SoundKit {
/// Turns a file into interleaved floats of one or two channels. It owns the file.
class Decoder {
public:
    virtual ~Decoder() = default;
    /// Ok with some frames, EndOfFile with none, or NotReady with none: try again later.
    virtual Result Read(float* to, int frames, int& count) = 0;
    virtual void Seek(int64_t frame) = 0;

    SoundFormat format;
};

/// The file's content decides, and of the hint only the type counts; raw samples take all from the hint.
Result OpenDecoder(std::unique_ptr<File> file, const SoundFormat& hint, std::unique_ptr<Decoder>& decoder);

// These two take the file only when they succeed.
Result OpenSampledDecoder(std::unique_ptr<File>& file, const SoundFormat& hint, std::unique_ptr<Decoder>& decoder);
Result OpenTrackerDecoder(std::unique_ptr<File>& file, std::unique_ptr<Decoder>& decoder);
} // namespace SoundKit
