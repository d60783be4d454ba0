#pragma once
#include "Toolkit/Tweens/ValueTween.h"

namespace UlmarEngine::Brix {

/// Fades the audio source on its game object, which is disabled while it is silent.
class TweenVolume : public ValueTween<float> {
public:
    static void Describe(Description<TweenVolume>& type);
    TweenVolume() : ValueTween(1) {}
    /// Starts the source if the target volume is above 0 and it doesn't play yet. A duration of 0 ends with the first
    /// update.
    static Ref<TweenVolume> Begin(const Ref<GameObject>& go, float duration, float targetVolume);

    const Ref<AudioSource>& audioSource(); ///< without a source, logs an error and disables the tween
    float value() override;
    void SetValue(float volume) override;
    float volume() { return value(); }
    void SetVolume(float volume) { SetValue(volume); }

protected:
    void OnUpdate(float factor, bool isFinished) override;

private:
    Ref<AudioSource> mSource;
    bool mIsFadingIn = false; ///< Begin has started the source, which stays on although it is still silent
};

} // namespace UlmarEngine::Brix
