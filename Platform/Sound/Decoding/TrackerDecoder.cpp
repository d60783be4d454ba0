#include "Platform/Sound/Basics.h"
#include "Platform/Sound/Decoding/Decoder.h"
#include "Platform/Sound/Memory.h"
#include <algorithm>
#include <cmath>
#include <libopenmpt/libopenmpt.h>

namespace SoundKit {
namespace {
class TrackerDecoder final : public Decoder {
public:
    explicit TrackerDecoder(openmpt_module* module) : m_Module(module) {
        openmpt_module_ctl_set_text(module, "play.at_end", "stop"); // by default, a fade-out delays each repetition
        constexpr float kMostSeconds = 24 * 3600;
        const float seconds = Limit(float(openmpt_module_get_duration_seconds(module)), 0, kMostSeconds);
        format = {.type = FindType(),
                  .sampleFormat = SampleFormat::Float,
                  .channels = 2,
                  .bits = 32,
                  .frequency = kMixRate,
                  .length = int64_t(double(seconds) * kMixRate)};
    }
    ~TrackerDecoder() override { openmpt_module_destroy(m_Module); }

    Result Read(float* to, int frames, int& count) override {
        count = int(openmpt_module_read_interleaved_float_stereo(m_Module, kMixRate, size_t(frames), to));
        if (count)
            std::copy_n(to + (count - 1) * kMixChannels, kMixChannels, m_LastFrame);
        else
            count = ReadEnd(to, frames);
        return count ? Result::Ok : Result::EndOfFile;
    }
    void Seek(int64_t frame) override {
        openmpt_module_set_position_seconds(m_Module, double(frame) / kMixRate);
        std::ranges::fill(m_LastFrame, 0.0f);
    }

private:
    /// Notes that still ring when the tune is over would click. Their last level fades out within some 3 milliseconds.
    int ReadEnd(float* to, int frames) {
        constexpr float kFade = 0.95f, kSilence = 1e-4f;
        int count = 0;
        for (; count < frames && std::abs(m_LastFrame[0]) + std::abs(m_LastFrame[1]) > kSilence; ++count)
            for (float& sample : m_LastFrame) *to++ = sample *= kFade;
        return count;
    }

    SoundType FindType() const {
        const char* text = openmpt_module_get_metadata(m_Module, "type");
        const std::string name = text ? text : "";
        openmpt_free_string(text);
        if (name == "it") return SoundType::IT;
        if (name == "xm") return SoundType::XM;
        return name == "s3m" ? SoundType::S3M : SoundType::MOD;
    }
    openmpt_module* const m_Module;
    float m_LastFrame[kMixChannels] = {};
};
} // namespace

Result OpenTrackerDecoder(std::unique_ptr<File>& file, std::unique_ptr<Decoder>& decoder) {
    constexpr uint64_t kLargestModule = 256 << 20;
    const uint64_t size = file->GetSize();
    if (size == 0 || size > kLargestModule) return Result::UnsupportedFormat;
    Buffer<uint8_t> bytes(MemoryType::StreamFile);
    if (!bytes.Resize(size)) return Result::OutOfMemory;
    size_t count;
    file->Seek(0);
    if (const Result result = file->Read(bytes, count); result != Result::Ok) return result;

    openmpt_module* module =
        openmpt_module_create_from_memory2(bytes.data(), size, openmpt_log_func_silent, nullptr,
                                           openmpt_error_func_ignore, nullptr, nullptr, nullptr, nullptr);
    if (!module) return Result::UnsupportedFormat;
    decoder = std::make_unique<TrackerDecoder>(module);
    file.reset(); // the module has its own copy
    return Result::Ok;
}
} // namespace SoundKit
