#pragma once
#include "Toolkit/Buttons/UIButtonFeedback.h"

namespace UlmarEngine::Brix {

/// Rotates a transform while the control is hovered or pressed, by the Euler angles `hover` and `pressed`.
class UIButtonRotation : public UIButtonFeedback {
public:
    static void Describe(Description<UIButtonRotation>& type);
    UIButtonRotation() : UIButtonFeedback({}, {}, {}) {}

private:
    Ref<ValueTween<Vector3>> BeginTween(const Vector3& change) override;
};

} // namespace UlmarEngine::Brix
