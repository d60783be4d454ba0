/*
 * Declares a tween that blends a float on each update and passes it through SetValue to a camera.
 */
#pragma once
#include "Toolkit/Tweens/ValueTween.h"

namespace UlmarEngine::Brix {

/// Zooms an orthographic camera.
class TweenOrthoSize : public ValueTween<float> {
public:
    static void Describe(Description<TweenOrthoSize>& type);
    TweenOrthoSize() : ValueTween(1) {}
    static Ref<TweenOrthoSize> Begin(const Ref<GameObject>& go, float duration, float to);

    // Refers to the tween's own member, so it may be null and must not be kept longer than the
    // tween.
    const Ref<Camera>& cachedCamera();
    float value() override; ///< returns 0 without a camera
    void SetValue(float size) override;
    float orthoSize() { return value(); }
    void SetOrthoSize(float size) { SetValue(size); }

protected:
    void OnUpdate(float factor, bool) override { SetValue(Blend(factor)); }

private:
    Ref<Camera> mCam;
};

} // namespace UlmarEngine::Brix
