#include "Runtime/Audio/AudioModule.h"
#include "Runtime/Audio/AudioClip.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/Filters/AudioCustomFilter.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Textures/Video/BaseVideoTexture.h"

namespace {
class AudioModule final : public IAudio {
    void SetPaused(bool paused) override {
        if (AudioManager* manager = GetAudioManagerIfExists()) manager->PauseWithPlayer(paused);
    }
    void FixedUpdate() override {
        if (AudioManager* manager = GetAudioManagerIfExists()) manager->FixedUpdate();
    }
    void Update() override {
        if (AudioManager* manager = GetAudioManagerIfExists()) manager->Update();
    }
    void ApplyAudioSettings(AwakeMode mode) override {
        if (AudioManager* manager = GetAudioManagerIfExists()) manager->AwakeAfterLoad(mode);
    }

    void StopVideoTextures() override { VideoTextures::StopAll(); }
    void UpdateVideoTextures() override { VideoTextures::UpdateAll(); }
    void PauseVideoTextures() override { VideoTextures::PauseAll(); }

    AudioClip* CreateAudioClipFromWWW(AudioDownload& download, bool is3D, bool stream, bool compressed,
                                      SoundKit::SoundType type) override {
        AudioClip* clip = CreateObject<AudioClip>();
        clip->SetThreeD(is3D);
        if (clip->InitFromWWW(download, stream, compressed, type)) return clip;
        DeleteSingleObject(clip);
        return nullptr;
    }
    AudioClip* CreateAudioClipFromMemory(std::string_view path, std::span<const uint8_t> oggVorbis) override {
        AudioClip* clip = CreateObject<AudioClip>();
        clip->SetName(GetLastPathNameComponent(path).c_str());
        if (clip->InitFromMemory(oggVorbis)) return clip;
        DeleteSingleObject(clip);
        return nullptr;
    }
    bool IsFormatStreamable(std::string_view extension) override { return IsStreamableAudioExtension(extension); }

    AudioCustomFilter* CreateAudioCustomFilter(ScriptBehaviour& behaviour) override {
        return new AudioCustomFilter(behaviour);
    }
    SoundKit::DSP* GetOrCreateCustomFilterDSP(AudioCustomFilter& filter) override { return filter.GetOrCreateDSP(); }
    SoundKit::DSP* GetCustomFilterDSP(AudioCustomFilter& filter) override { return filter.GetDSP(); }
    void SetCustomFilterBypass(SoundKit::DSP& unit, bool bypass) override { unit.SetBypass(bypass); }
};
} // namespace

IAudio& GetAudioModule() {
    static AudioModule s_Module;
    return s_Module;
}
