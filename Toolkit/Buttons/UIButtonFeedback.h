#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::Brix {

class UITweener;

/// The common base of UIButtonOffset, UIButtonRotation and UIButtonScale: tweens a transform away from its rest pose
/// while this game object is hovered or pressed. The rest pose is read at the start.
class UIButtonFeedback : public ScriptBehaviour {
public:
    static void Describe(Description<UIButtonFeedback>& type);

    Ref<Transform> tweenTarget; ///< by default the transform of this game object
    Vector3 hover, pressed;     ///< changes to the rest pose; their meaning depends on the derived class
    float duration = 0.2f;      ///< seconds of a transition

protected:
    UIButtonFeedback(const Vector3& hover, const Vector3& pressed) : hover(hover), pressed(pressed) {}

    virtual void CaptureRest() = 0;
    virtual Ref<UITweener> BeginTween(const Vector3* change) = 0; ///< null leads to the rest pose
    virtual void SnapToRest() = 0;
    virtual void OnPress(bool isPressed);
    void TweenTo(const Vector3* change);
    /// Ends the target's tween of that type, if it has one.
    template <class Tween, class V> void StopTweenAt(const V& value) {
        if (const Ref<Tween> tween = tweenTarget->GetComponent<Tween>()) {
            tween->SetValue(value);
            tween->SetEnabled(false);
        }
    }

private:
    void Start();
    void OnEnable();
    void OnDisable();
    void OnHover(bool isOver);
    void OnSelect(bool isSelected);

    bool mStarted = false;
};

} // namespace UlmarEngine::Brix
