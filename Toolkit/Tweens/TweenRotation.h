#pragma once
#include "Toolkit/Tweens/UITweener.h"

namespace UlmarEngine::Brix {

/// Turns its transform between two local rotations.
class TweenRotation : public UITweener {
public:
    static void Describe(Description<TweenRotation>& type);
    static Ref<TweenRotation> Begin(const Ref<GameObject>& go, float duration, const Quaternion& rot);

    Vector3 from, to;            ///< Euler angles
    bool quaternionLerp = false; ///< takes the shortest way; otherwise each angle is interpolated by itself

    const Ref<Transform>& cachedTransform();
    Quaternion value();
    void SetValue(Quaternion rotation);
    Quaternion rotation() { return value(); }
    void SetRotation(const Quaternion& rotation) { SetValue(rotation); }
    void SetStartToCurrentValue() override { from = value().eulerAngles(); }
    void SetEndToCurrentValue() override { to = value().eulerAngles(); }

protected:
    void OnUpdate(float factor, bool isFinished) override;

private:
    void SetCurrentValueToStart() { SetValue(Quaternion::Euler(from)); }
    void SetCurrentValueToEnd() { SetValue(Quaternion::Euler(to)); }

    Ref<Transform> mTrans;
};

} // namespace UlmarEngine::Brix
