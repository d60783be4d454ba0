/*
 * Reads and writes the orthographic size of the object's camera, which is looked up on first use.
 */
#include "Toolkit/Tweens/TweenOrthoSize.h"
#include "ScriptApi/Graphics/Camera.h"

namespace UlmarEngine::Brix {

void TweenOrthoSize::Describe(Description<TweenOrthoSize>& type) { DescribeTween(type, "TweenOrthoSize", "orthoSize"); }

Ref<TweenOrthoSize> TweenOrthoSize::Begin(const Ref<GameObject>& go, float duration, float to) {
    return BeginTowards<TweenOrthoSize>(go, duration, to);
}

const Ref<Camera>& TweenOrthoSize::cachedCamera() {
    if (!mCam) mCam = camera();
    return mCam;
}

float TweenOrthoSize::value() { return cachedCamera() ? mCam->orthographicSize() : 0; }

void TweenOrthoSize::SetValue(float size) {
    // Without a camera the step is dropped, but the tween itself runs on to its end.
    if (cachedCamera()) mCam->SetOrthographicSize(size);
}

} // namespace UlmarEngine::Brix
