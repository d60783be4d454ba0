/*
 * Reads and writes the field of view of the object's camera.
 */
#include "Toolkit/Tweens/TweenFOV.h"
#include "ScriptApi/Graphics/Camera.h"

namespace UlmarEngine::Brix {

void TweenFOV::Describe(Description<TweenFOV>& type) { DescribeTween(type, "TweenFOV", "fov"); }

Ref<TweenFOV> TweenFOV::Begin(const Ref<GameObject>& go, float duration, float to) {
    return BeginTowards<TweenFOV>(go, duration, to);
}

const Ref<Camera>& TweenFOV::cachedCamera() {
    // The lookup is repeated until it finds a camera, so one added later is still picked up.
    if (!mCam) mCam = camera();
    return mCam;
}

float TweenFOV::value() { return cachedCamera() ? mCam->fieldOfView() : 0; }

void TweenFOV::SetValue(float degrees) {
    if (cachedCamera()) mCam->SetFieldOfView(degrees);
}

} // namespace UlmarEngine::Brix
