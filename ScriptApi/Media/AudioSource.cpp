/*
 * Passes each AudioSource call to an engine function found by its name, and describes the class so
 * that properties and methods can also be reached by name. The methods keep no copy of what they
 * set: a getter asks the engine afresh, and a setter hands its value on without checking or
 * clamping it.
 */
#include "ScriptApi/Media/AudioSource.h"

namespace UlmarEngine {
namespace {
Native<Ref<AudioClip>(const AudioSource*)> getAudioSourceClip{"UlmarEngine.AudioSource::get_clip"};
Native<void(AudioSource*, const Ref<AudioClip>&)> setClip{"UlmarEngine.AudioSource::set_clip"};
Native<float(const AudioSource*)> getVolume{"UlmarEngine.AudioSource::get_volume"};
Native<void(AudioSource*, float)> setVolume{"UlmarEngine.AudioSource::set_volume"};
Native<void(AudioSource*, float)> setPitch{"UlmarEngine.AudioSource::set_pitch"};
Native<void(AudioSource*, bool)> setLoop{"UlmarEngine.AudioSource::set_loop"};
Native<void(AudioSource*, int32_t)> setPriority{"UlmarEngine.AudioSource::set_priority"};
Native<void(AudioSource*, bool)> setMute{"UlmarEngine.AudioSource::set_mute"};
Native<bool(const AudioSource*)> isAudioSourcePlaying{"UlmarEngine.AudioSource::get_isPlaying"};
Native<void(AudioSource*, uint64_t delay)> playAudioSource{"UlmarEngine.AudioSource::Play"};
Native<void(AudioSource*)> stop{"UlmarEngine.AudioSource::Stop"};
Native<void(AudioSource*, const Ref<AudioClip>&, float volumeScale)> playOneShot{
    "UlmarEngine.AudioSource::PlayOneShot"};
} // namespace

void AudioSource::Describe(Description<AudioSource>& type) {
    type.Class<Behaviour>("UlmarEngine.AudioSource");
    // A property takes a getter and a setter. Where the getter is null, as for pitch below, the
    // value can be set by name but not read, because the class has no getter for it.
    type.Property("clip", &AudioSource::clip, &AudioSource::SetClip);
    type.Property("volume", &AudioSource::volume, &AudioSource::SetVolume);
    type.Property("pitch", nullptr, &AudioSource::SetPitch);
    type.Property("loop", nullptr, &AudioSource::SetLoop);
    type.Property("priority", nullptr, &AudioSource::SetPriority);
    type.Property("mute", nullptr, &AudioSource::SetMute);
    // Without a setter, this one can only be read by name. It changes through Play, Stop or the
    // end of the clip.
    type.Property("isPlaying", &AudioSource::isPlaying);
    // Both overloads share one name, so the signature in angle brackets picks which one is meant.
    // A bare &AudioSource::Play would be ambiguous.
    type.Method<void()>("Play", &AudioSource::Play);
    type.Method<void(uint64_t)>("Play", &AudioSource::Play);
    type.Method("Stop", &AudioSource::Stop);
    type.Method<void(const Ref<AudioClip>&)>("PlayOneShot", &AudioSource::PlayOneShot);
    type.Method<void(const Ref<AudioClip>&, float)>("PlayOneShot", &AudioSource::PlayOneShot);
}

Ref<AudioClip> AudioSource::clip() const { return getAudioSourceClip(this); }
void AudioSource::SetClip(const Ref<AudioClip>& clip) { setClip(this, clip); }
float AudioSource::volume() const { return getVolume(this); }
void AudioSource::SetVolume(float volume) { setVolume(this, volume); }
void AudioSource::SetPitch(float pitch) { setPitch(this, pitch); }
void AudioSource::SetLoop(bool loop) { setLoop(this, loop); }
void AudioSource::SetPriority(int32_t priority) { setPriority(this, priority); }
void AudioSource::SetMute(bool mute) { setMute(this, mute); }
bool AudioSource::isPlaying() const { return isAudioSourcePlaying(this); }
// The delay goes on in samples, not seconds: at 44100 a second, half a second is 22050. Play()
// arrives here with 0.
void AudioSource::Play(uint64_t delay) { playAudioSource(this, delay); }
void AudioSource::Stop() { stop(this); }
// The overload without a scale arrives here with 1. The source's own clip isn't replaced, so what
// clip() returns stays the same.
void AudioSource::PlayOneShot(const Ref<AudioClip>& clip, float volumeScale) { playOneShot(this, clip, volumeScale); }

} // namespace UlmarEngine
