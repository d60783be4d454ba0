#pragma once
#include "Toolkit/Buttons/UIButtonFeedback.h"

namespace UlmarEngine::Brix {

/// Shifts a transform while the control is hovered or pressed; `hover` and `pressed` are added to its local position.
/// It returns to where it was before that, so that layouts, anchors and scripts may move the control in between.
class UIButtonOffset : public UIButtonFeedback {
public:
    static void Describe(Description<UIButtonOffset>& type);
    UIButtonOffset() : UIButtonFeedback({}, {2, -2, 0}) {}

private:
    void CaptureRest() override;
    Ref<UITweener> BeginTween(const Vector3* change) override;
    void SnapToRest() override;
    void OnPress(bool isPressed) override;
    void OnDragOver();
    void OnDragOut();
    bool IsTweening() const;
    bool WasMoved() const;

    Vector3 mPos;    ///< the rest position, until the target WasMoved
    Vector3 mSentTo; ///< where the last transition led
    bool mPressed = false;
};

} // namespace UlmarEngine::Brix
