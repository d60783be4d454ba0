#pragma once
#include "Toolkit/Buttons/UIButtonFeedback.h"

namespace UlmarEngine::Brix {

/// Shifts a transform while the control is hovered or pressed; `hover` and `pressed` are added to its local position.
class UIButtonOffset : public UIButtonFeedback {
public:
    static void Describe(Description<UIButtonOffset>& type);
    UIButtonOffset() : UIButtonFeedback({}, {}, {2, -2, 0}) {}

private:
    Ref<ValueTween<Vector3>> BeginTween(const Vector3& change) override;
    void OnPress(bool isPressed) override;
    void OnDragOver();
    void OnDragOut();

    bool mPressed = false;
};

} // namespace UlmarEngine::Brix
