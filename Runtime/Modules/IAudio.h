#pragma once
#include <cstdint>
#include <span>
#include <string_view>

class AudioClip;
class AudioCustomFilter;
class AudioDownload;
class ScriptBehaviour;
enum AwakeMode : int;
namespace SoundKit {
class DSP;
enum class SoundType : int32_t;
} // namespace SoundKit

/// Sound and video, for the player, web requests and script behaviours.
class IAudio {
public:
    virtual ~IAudio() = default;
    virtual void SetPaused(bool paused) = 0;
    virtual void FixedUpdate() = 0;
    virtual void Update() = 0;
    virtual void StopVideoTextures() = 0;
    virtual void UpdateVideoTextures() = 0;
    virtual void PauseVideoTextures() = 0;

    // Both return null, with a report, if no clip can be made. An unknown type is guessed from the URL.
    virtual AudioClip* CreateAudioClipFromWWW(AudioDownload& download, bool is3D, bool stream, bool compressed,
                                              SoundKit::SoundType type) = 0;
    virtual AudioClip* CreateAudioClipFromMemory(std::string_view path, std::span<const uint8_t> oggVorbis) = 0;
    virtual bool IsFormatStreamable(std::string_view extension) = 0;

    virtual SoundKit::DSP* GetOrCreateCustomFilterDSP(AudioCustomFilter& filter) = 0;
    virtual AudioCustomFilter* CreateAudioCustomFilter(ScriptBehaviour& behaviour) = 0; // the caller owns it
    virtual SoundKit::DSP* GetCustomFilterDSP(AudioCustomFilter& filter) = 0;
    virtual void SetCustomFilterBypass(SoundKit::DSP& unit, bool bypass) = 0;

    virtual void ApplyAudioSettings(AwakeMode mode) = 0;
};
