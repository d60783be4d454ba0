/*
 * Opens the default audio device through SDL and lets SDL's own thread pull samples straight from
 * the mixer. Open drops any earlier device and starts the new one at once. SDL holds a bare
 * pointer to the mixer, so Close must run before that mixer is destroyed.
 */
#include "Platform/Sound/Output.h"
#include "Platform/Sound/Mixing/Mixer.h"
#include <SDL.h>

namespace SoundKit {
Output::Output() : m_HasLibrary(SDL_WasInit(SDL_INIT_VIDEO) && SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {}

Output::~Output() {
    Close();
    if (m_HasLibrary) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

int Output::CountDevices() const {
    if (!m_HasLibrary) return 0;
    const int count = SDL_GetNumAudioDevices(false);
    return count < 0 ? 1 : count; // a sound server that lists none still has a default
}

bool Output::Open(Mixer& mixer, SessionCategory category) {
    Close();
    if (!m_HasLibrary) return false;
    SDL_SetHint(SDL_HINT_AUDIO_CATEGORY, category == SessionCategory::Ambient ? "ambient" : "playback");
    SDL_AudioSpec format = {};
    format.freq = kMixRate;
    format.channels = kMixChannels;
    format.format = AUDIO_F32SYS;
    format.samples = Uint16(mixer.GetBlockFrames());
    format.userdata = &mixer;
    format.callback = [](void* mixer, Uint8* bytes, int size) {
        // SDL counts in bytes: a stereo block of 512 frames comes as 4096 bytes and goes on as
        // 1024 floats.
        static_cast<Mixer*>(mixer)->Render({reinterpret_cast<float*>(bytes), size_t(size) / sizeof(float)});
    };
    m_Device = SDL_OpenAudioDevice(nullptr, false, &format, nullptr, 0);
    // SDL opens devices paused, so without this call no callback would come.
    if (m_Device) SDL_PauseAudioDevice(m_Device, false);
    return m_Device;
}

void Output::Close() {
    if (m_Device) SDL_CloseAudioDevice(m_Device);
    m_Device = 0;
}

bool Output::IsLost() const { return m_Device && SDL_GetAudioDeviceStatus(m_Device) == SDL_AUDIO_STOPPED; }
} // namespace SoundKit
