/*
 * Tweens a camera's field of view, its orthographic size and the volume of an audio source. Each
 * class supplies value and SetValue, which fetch the component on first use and keep it. The
 * volume tween also switches its source on and off, so that a silent source is not left enabled.
 */
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Media/AudioSource.h"
#include "ScriptApi/Services/Debug.h"
#include "Toolkit/Tweens/TweenFOV.h"
#include "Toolkit/Tweens/TweenOrthoSize.h"
#include "Toolkit/Tweens/TweenVolume.h"

namespace UlmarEngine::Brix {

// --- TweenFOV

void TweenFOV::Describe(Description<TweenFOV>& type) { DescribeTween(type, "TweenFOV", "fov"); }

Ref<TweenFOV> TweenFOV::Begin(const Ref<GameObject>& go, float duration, float to) {
    return BeginTowards<TweenFOV>(go, duration, to);
}

// Reads as mCam ? mCam : (mCam = camera()). While there is no camera, each call looks again, value
// gives 0 and SetValue does nothing.
const Ref<Camera>& TweenFOV::cachedCamera() { return mCam ? mCam : mCam = camera(); }
float TweenFOV::value() { return cachedCamera() ? mCam->fieldOfView() : 0; }

void TweenFOV::SetValue(float degrees) {
    if (cachedCamera()) mCam->SetFieldOfView(degrees);
}

// --- TweenOrthoSize

void TweenOrthoSize::Describe(Description<TweenOrthoSize>& type) { DescribeTween(type, "TweenOrthoSize", "orthoSize"); }

Ref<TweenOrthoSize> TweenOrthoSize::Begin(const Ref<GameObject>& go, float duration, float to) {
    return BeginTowards<TweenOrthoSize>(go, duration, to);
}

const Ref<Camera>& TweenOrthoSize::cachedCamera() { return mCam ? mCam : mCam = camera(); }
float TweenOrthoSize::value() { return cachedCamera() ? mCam->orthographicSize() : 0; }

void TweenOrthoSize::SetValue(float size) {
    if (cachedCamera()) mCam->SetOrthographicSize(size);
}

// --- TweenVolume

void TweenVolume::Describe(Description<TweenVolume>& type) { DescribeTween(type, "TweenVolume", "volume"); }

Ref<TweenVolume> TweenVolume::Begin(const Ref<GameObject>& go, float duration, float targetVolume) {
    const Ref<TweenVolume> tween = UITweener::Begin<TweenVolume>(go, duration);
    if (!tween) return nullptr;
    // Must come before the test of mSource below, since value is what fetches the source.
    tween->from = tween->value();
    tween->to = targetVolume;
    // A fade to an audible volume needs a running source, which an earlier fade to silence may
    // have disabled. A fade to 0 starts nothing.
    if (targetVolume > 0 && tween->mSource) {
        tween->mSource->SetEnabled(true);
        tween->mSource->Play();
    }
    return tween;
}

const Ref<AudioSource>& TweenVolume::audioSource() {
    if (!mSource) mSource = audio();
    // Without a source the tween reports the error and disables itself; callers still get the null
    // reference and have to test it.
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

void TweenVolume::OnUpdate(float factor, bool) {
    constexpr float kSilent = 0.01f;
    SetValue(Blend(factor));
    // The source is enabled only above the threshold: a volume of 0.005 disables it, 0.02 enables
    // it. SetValue has just fetched mSource if there is one.
    if (mSource) mSource->SetEnabled(mSource->volume() > kSilent);
}

} // namespace UlmarEngine::Brix
