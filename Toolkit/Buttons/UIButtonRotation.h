#pragma once
#include "Toolkit/Buttons/UIButtonFeedback.h"

namespace UlmarEngine::Brix {

/// Rotates a transform while the control is hovered or pressed, by the Euler angles `hover` and `pressed`.
class UIButtonRotation : public UIButtonFeedback {
public:
    static void Describe(Description<UIButtonRotation>& type);
    UIButtonRotation() : UIButtonFeedback({}, {}) {}

private:
    void CaptureRest() override;
    Ref<UITweener> BeginTween(const Vector3* change) override;
    void SnapToRest() override;

    Quaternion mRot;
};

} // namespace UlmarEngine::Brix
