/*
 * Fades an audio source and switches it on and off with its loudness. Begin starts the source for
 * a fade to an audible volume, and OnUpdate then decides on each step whether it stays on.
 */
#include "Toolkit/Tweens/TweenVolume.h"
#include "ScriptApi/Media/AudioSource.h"
#include "ScriptApi/Services/Debug.h"

namespace UlmarEngine::Brix {

void TweenVolume::Describe(Description<TweenVolume>& type) { DescribeTween(type, "TweenVolume", "volume"); }

Ref<TweenVolume> TweenVolume::Begin(const Ref<GameObject>& go, float duration, float targetVolume) {
    const Ref<TweenVolume> tween = UITweener::Begin<TweenVolume>(go, duration);
    if (!tween) return nullptr;
    // This call also fills mSource, which the test below relies on.
    tween->from = tween->value();
    tween->to = targetVolume;
    tween->mIsFadingIn = targetVolume > 0;
    if (targetVolume > 0 && tween->mSource) {
        tween->mSource->SetEnabled(true);
        if (!tween->mSource->isPlaying()) tween->mSource->Play();
    }
    return tween;
}

const Ref<AudioSource>& TweenVolume::audioSource() {
    if (!mSource) mSource = audio();
    if (!mSource) {
        Debug::LogError("TweenVolume needs an AudioSource on its game object", this);
        SetEnabled(false);
    }
    return mSource;
}

float TweenVolume::value() { return audioSource() ? mSource->volume() : 0; }

void TweenVolume::SetValue(float volume) {
    if (audioSource()) mSource->SetVolume(volume);
}

void TweenVolume::OnUpdate(float factor, bool isFinished) {
    constexpr float kSilent = 0.01f;
    SetValue(Blend(factor));
    if (!mSource) return;
    const bool isHeard = mSource->volume() > kSilent;
    // In a fade from 0 to 1, a volume of 0.005 leaves the source on only through the flag. At 0.02
    // the flag is cleared, and from then on the volume alone decides. The end clears it too, so a
    // run that ends silent switches the source off.
    if (isHeard || isFinished) mIsFadingIn = false;
    mSource->SetEnabled(isHeard || mIsFadingIn);
}

} // namespace UlmarEngine::Brix
