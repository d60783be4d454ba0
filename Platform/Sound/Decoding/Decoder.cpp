#include "Platform/Sound/Decoding/Decoder.h"

namespace SoundKit {
Result OpenDecoder(std::unique_ptr<File> file, const SoundFormat& hint, std::unique_ptr<Decoder>& decoder) {
    if (hint.type == SoundType::XMA) return Result::UnsupportedFormat;
    if (IsTrackerType(hint.type) && OpenTrackerDecoder(file, decoder) == Result::Ok) return Result::Ok;
    const Result result = OpenSampledDecoder(file, hint, decoder);
    const bool mayBeTracker = result == Result::UnsupportedFormat && hint.type == SoundType::Unknown;
    return mayBeTracker ? OpenTrackerDecoder(file, decoder) : result;
}
} // namespace SoundKit
