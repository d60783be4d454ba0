#pragma once
#include "Toolkit/Tweens/ValueTween.h"

namespace UlmarEngine::Brix {

/// Changes a camera's field of view, in degrees.
class TweenFOV : public ValueTween<float> {
public:
    static void Describe(Description<TweenFOV>& type);
    TweenFOV() : ValueTween(45) {}
    static Ref<TweenFOV> Begin(const Ref<GameObject>& go, float duration, float to);

    const Ref<Camera>& cachedCamera();
    float value() override; ///< returns 0 without a camera
    void SetValue(float degrees) override;
    float fov() { return value(); }
    void SetFov(float degrees) { SetValue(degrees); }

protected:
    void OnUpdate(float factor, bool) override { SetValue(Blend(factor)); }

private:
    Ref<Camera> mCam;
};

} // namespace UlmarEngine::Brix
