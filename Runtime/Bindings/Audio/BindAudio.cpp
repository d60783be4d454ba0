#include "Runtime/Bindings/Audio/BindAudio.h"
#include "Runtime/Audio/AudioClip.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Audio/Filters/AudioCustomFilter.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Media/AudioListener.h"
#include "ScriptApi/Media/AudioSource.h"

namespace Api = UlmarEngine;

static void SetPitch(Api::AudioSource* self, float pitch) {
    AudioSource& source = Unwrap<AudioSource>(self);
    auto warn = [&](const char* text) {
        ReportFormatted(__FILE__, __LINE__, kReportWarning, source.GetInstanceID(), "%s", text);
    };
    if (std::isinf(pitch))
        warn("Attempt to set pitch to infinite value from script ignored!");
    else if (std::isnan(pitch))
        warn("Attempt to set pitch to NaN value from script ignored!");
    else
        source.SetPitch(pitch);
}

static void Play(Api::AudioSource* self, uint64_t delay) {
    constexpr double kDelaySamplesPerSecond = 44100; // independent of the mixer's rate
    AudioSource& source = Unwrap<AudioSource>(self);
    if (delay)
        ReportWarning("Delayed playback via the optional argument of Play is deprecated. Use PlayDelayed instead!");
    source.Play(-double(delay) / kDelaySamplesPerSecond);
}

static void PlayOneShot(Api::AudioSource* self, const Api::Ref<Api::AudioClip>& clip, float volumeScale) {
    AudioSource& source = Unwrap<AudioSource>(self);
    if (AudioClip* found = Unwrap<AudioClip>(clip)) source.PlayOneShot(*found, volumeScale);
}

static void BindAudioSourceNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.AudioSource::get_clip",
        +[](const Api::AudioSource* self) { return Wrap<Api::AudioClip>(Unwrap<AudioSource>(self).GetAudioClip()); });
    binder.Bind(
        "UlmarEngine.AudioSource::set_clip", +[](Api::AudioSource* self, const Api::Ref<Api::AudioClip>& clip) {
            Unwrap<AudioSource>(self).SetAudioClip(Unwrap<AudioClip>(clip));
        });
    binder.Bind(
        "UlmarEngine.AudioSource::get_volume",
        +[](const Api::AudioSource* self) { return Unwrap<AudioSource>(self).GetVolume(); });
    binder.Bind(
        "UlmarEngine.AudioSource::set_volume",
        +[](Api::AudioSource* self, float volume) { Unwrap<AudioSource>(self).SetVolume(volume); });
    binder.Bind("UlmarEngine.AudioSource::set_pitch", SetPitch);
    binder.Bind(
        "UlmarEngine.AudioSource::set_loop",
        +[](Api::AudioSource* self, bool loop) { Unwrap<AudioSource>(self).SetLoop(loop); });
    binder.Bind(
        "UlmarEngine.AudioSource::set_priority",
        +[](Api::AudioSource* self, int32_t priority) { Unwrap<AudioSource>(self).SetPriority(priority); });
    binder.Bind(
        "UlmarEngine.AudioSource::set_mute",
        +[](Api::AudioSource* self, bool mute) { Unwrap<AudioSource>(self).SetMute(mute); });
    binder.Bind(
        "UlmarEngine.AudioSource::get_isPlaying",
        +[](const Api::AudioSource* self) { return Unwrap<AudioSource>(self).IsPlaying(); });
    binder.Bind("UlmarEngine.AudioSource::Play", Play);
    binder.Bind(
        "UlmarEngine.AudioSource::Stop", +[](Api::AudioSource* self) { Unwrap<AudioSource>(self).Stop(true); });
    binder.Bind("UlmarEngine.AudioSource::PlayOneShot", PlayOneShot);
}

void BindAudio() {
    Script::RegisterTypes<Api::AudioSource, Api::AudioListener, Api::AudioClip>();
    BindNatives(BindAudioSourceNatives);
    AddScriptMethodCaller<AudioFilterCaller>(kOnAudioFilterRead);
}
