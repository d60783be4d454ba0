#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Tweens/UITweener.h"

namespace UlmarEngine::Brix {

/// The common base of UIButtonOffset, UIButtonRotation and UIButtonScale: tweens a transform away from its rest pose
/// while this game object is hovered or pressed. The rest pose is the one that it leaves, so that layouts, scripts and
/// the tweens by which a button appears may change it in between.
class UIButtonFeedback : public ScriptBehaviour {
public:
    static void Describe(Description<UIButtonFeedback>& type);

    Ref<Transform> tweenTarget; ///< by default the transform of this game object
    Vector3 hover, pressed;     ///< changes to the rest pose; their meaning depends on the derived class
    float duration = 0.2f;      ///< seconds of a transition

protected:
    UIButtonFeedback(const Vector3& hover, const Vector3& pressed) : hover(hover), pressed(pressed) {}

    virtual void CaptureRest() {}
    virtual Ref<UITweener> BeginTween(const Vector3* change) = 0; ///< null leads back to the rest pose
    virtual void SnapToRest() = 0;
    virtual void OnPress(bool isPressed);
    void TweenTo(const Vector3* change);
    bool IsAtRest() const;
    /// Returns where the target's tween of that type leads, if one is under way. A looping one returns to its start.
    template <class Tween, class V> V GetEnd(const V& current) const {
        for (const Ref<Tween>& tween : tweenTarget->gameObject()->GetComponents<Tween>()) {
            const bool isUnderWay = tween->enabled() && (tween->tweenFactor() > 0 || tween == mTween);
            if (isUnderWay) return tween->style == UITweener::Style::Once ? tween->to : tween->from;
        }
        return current;
    }
    /// Ends the last transition.
    template <class Tween, class V> void StopTweenAt(const V& value) {
        if (const Ref<Tween> tween = mTween.As<Tween>()) {
            tween->SetValue(value);
            tween->SetEnabled(false);
        }
    }

    Ref<UITweener> mTween; ///< the last transition

private:
    void Start();
    void OnEnable();
    void OnDisable();
    void OnHover(bool isOver);
    void OnSelect(bool isSelected);

    bool mStarted = false;
    bool mIsAway = false; ///< the last transition led away from the rest pose
};

} // namespace UlmarEngine::Brix
