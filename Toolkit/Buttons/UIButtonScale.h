#pragma once
#include "Toolkit/Buttons/UIButtonFeedback.h"

namespace UlmarEngine::Brix {

/// Scales a transform while the control is hovered or pressed, by the factors `hover` and `pressed`.
class UIButtonScale : public UIButtonFeedback {
public:
    static void Describe(Description<UIButtonScale>& type);
    UIButtonScale() : UIButtonFeedback(Vector3::one() * 1.1f, Vector3::one() * 1.05f) {}

    static Vector3 GetRestScale(const Ref<Transform>& trans); ///< its local scale, as if no hand were on it

private:
    void CaptureRest() override;
    Ref<UITweener> BeginTween(const Vector3* change) override;
    void SnapToRest() override;

    Vector3 mScale;
};

} // namespace UlmarEngine::Brix
