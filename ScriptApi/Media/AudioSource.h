#pragma once
#include "ScriptApi/Media/AudioClip.h"
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

/// Plays sounds from its game object's place: one clip of its own, and any number of others beside it.
class AudioSource : public Behaviour {
public:
    static void Describe(Description<AudioSource>& type);

    Ref<AudioClip> clip() const;
    void SetClip(const Ref<AudioClip>& clip);
    float volume() const; ///< from 0 to 1
    void SetVolume(float volume);
    void SetPitch(float pitch); ///< 1 is as recorded; what is no number is refused
    void SetLoop(bool loop);
    void SetPriority(int32_t priority); ///< 0 is the last to fall silent when there is too much to hear, 255 the first
    void SetMute(bool mute);

    void Play() { Play(0); }
    void Play(uint64_t delay); ///< in samples, 44100 a second
    void Stop();
    void PlayOneShot(const Ref<AudioClip>& clip) { PlayOneShot(clip, 1); }
    void PlayOneShot(const Ref<AudioClip>& clip, float volumeScale); ///< null is silent
};

} // namespace UlmarEngine
