#pragma once
#include "Toolkit/Tweens/ValueTween.h"

namespace UlmarEngine::Brix {

/// The common base of UIButtonOffset, UIButtonRotation and UIButtonScale: changes the pose of a transform a little
/// while this game object is hovered or pressed, and takes the change back afterwards.
class UIButtonFeedback : public ScriptBehaviour {
public:
    static void Describe(Description<UIButtonFeedback>& type);

    Ref<Transform> tweenTarget; ///< by default the transform of this game object
    Vector3 hover, pressed;     ///< changes to the pose; their meaning depends on the derived class
    float duration = 0.2f;      ///< seconds of a transition

protected:
    /// `none` is the change that leaves the pose as it is.
    UIButtonFeedback(const Vector3& none, const Vector3& hover, const Vector3& pressed)
        : hover(hover),
          pressed(pressed),
          mNone(none) {}

    virtual Ref<ValueTween<Vector3>> BeginTween(const Vector3& change) = 0;
    virtual void OnPress(bool isPressed);
    void TweenTo(const Vector3& change);

    const Vector3 mNone;

private:
    void Start();
    void OnEnable();
    void OnDisable();
    void OnHover(bool isOver);
    void OnSelect(bool isSelected);

    bool mStarted = false;
    Ref<ValueTween<Vector3>> mTween;
};

} // namespace UlmarEngine::Brix
