#pragma once
#include "Toolkit/Buttons/UIButtonFeedback.h"

namespace UlmarEngine::Brix {

/// Scales a transform while the control is hovered or pressed, by the factors `hover` and `pressed`.
class UIButtonScale : public UIButtonFeedback {
public:
    static void Describe(Description<UIButtonScale>& type);
    UIButtonScale() : UIButtonFeedback(Vector3::one(), Vector3::one() * 1.1f, Vector3::one() * 1.05f) {}

private:
    Ref<ValueTween<Vector3>> BeginTween(const Vector3& change) override;
};

} // namespace UlmarEngine::Brix
