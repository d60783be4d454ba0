#include "Platform/Media/Speaker.h"
#include <SDL.h>

namespace Media {
namespace {
class DeviceSpeaker final : public Speaker {
public:
    explicit DeviceSpeaker(SDL_AudioDeviceID device) : m_Device(device) { SDL_PauseAudioDevice(device, 0); }
    ~DeviceSpeaker() override {
        SDL_CloseAudioDevice(m_Device);
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    void Queue(std::span<const float> samples) override {
        SDL_QueueAudio(m_Device, samples.data(), Uint32(samples.size_bytes()));
    }
    void Clear() override { SDL_ClearQueuedAudio(m_Device); }

private:
    const SDL_AudioDeviceID m_Device;
};

constexpr Uint16 kBufferFrames = 1024; // 21 ms; with SDL's usual 85 ms, speech would trail the lips

std::unique_ptr<Speaker> OpenDeviceSpeaker() {
    // Off screen, time passes as fast as frames are drawn: sound could not keep up.
    if (!SDL_WasInit(SDL_INIT_VIDEO) || SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return nullptr;
    SDL_AudioSpec format = {};
    format.freq = Speaker::kSampleRate;
    format.channels = Speaker::kChannels;
    format.format = AUDIO_F32SYS;
    format.samples = kBufferFrames;
    if (const SDL_AudioDeviceID device = SDL_OpenAudioDevice(nullptr, 0, &format, nullptr, 0))
        return std::make_unique<DeviceSpeaker>(device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return nullptr;
}
} // namespace

std::unique_ptr<Speaker> (*openSpeaker)() = OpenDeviceSpeaker;
} // namespace Media
