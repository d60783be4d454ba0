#pragma once
#include "ScriptApi/Media/AudioClip.h"
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

/// Plays sounds from its game object's position: one clip of its own, and any number of others beside it.
class AudioSource : public Behaviour {
public:
    static void Describe(Description<AudioSource>& type);

    Ref<AudioClip> clip() const;
    void SetClip(const Ref<AudioClip>& clip);
    float volume() const; ///< from 0 to 1
    void SetVolume(float volume);
    void SetPitch(float pitch); ///< 1 is the recorded pitch; NaN is refused
    void SetLoop(bool loop);
    /// From 0 to 255; with too many sounds at once, the highest numbers are silenced first.
    void SetPriority(int32_t priority);
    void SetMute(bool mute);

    bool isPlaying() const; ///< whether its own clip plays: sounds of PlayOneShot don't count
    void Play() { Play(0); }
    void Play(uint64_t delay); ///< the delay is in samples, 44100 a second
    void Stop();
    void PlayOneShot(const Ref<AudioClip>& clip) { PlayOneShot(clip, 1); }
    void PlayOneShot(const Ref<AudioClip>& clip, float volumeScale); ///< a null clip plays nothing
};

} // namespace UlmarEngine
