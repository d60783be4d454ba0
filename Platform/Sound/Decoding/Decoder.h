#pragma once
#include "Platform/Sound/File.h"
#include "Platform/Sound/SoundFormat.h"

namespace SoundKit {
/// Turns a file into interleaved floats of one or two channels. It owns the file.
class Decoder {
public:
    virtual ~Decoder() = default;
    /// Returns Ok with at least one frame, or none with EndOfFile or NotReady. The latter means that the file is still
    /// being downloaded: try again later.
    virtual Result Read(float* to, int frames, int& count) = 0;
    virtual void Seek(int64_t frame) = 0;

    SoundFormat format;
};

/// Detects the format by the file's content. Tracker modules are only looked for if the hint's type is one of theirs or
/// Unknown. Raw samples have no header, and take their whole format from the hint.
Result OpenDecoder(std::unique_ptr<File> file, const SoundFormat& hint, std::unique_ptr<Decoder>& decoder);

// Both take ownership of the file only if they succeed.
Result OpenSampledDecoder(std::unique_ptr<File>& file, const SoundFormat& hint, std::unique_ptr<Decoder>& decoder);
Result OpenTrackerDecoder(std::unique_ptr<File>& file, std::unique_ptr<Decoder>& decoder);
} // namespace SoundKit
