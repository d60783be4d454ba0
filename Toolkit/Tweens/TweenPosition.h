#pragma once
#include "Toolkit/Tweens/ValueTween.h"

namespace UlmarEngine::Brix {

class UIRect;

/// Moves its transform. In local space, an anchored widget or panel moves by whole units and takes its anchors along.
class TweenPosition : public ValueTween<Vector3> {
public:
    static void Describe(Description<TweenPosition>& type);
    static Ref<TweenPosition> Begin(const Ref<GameObject>& go, float duration, const Vector3& pos);
    static Ref<TweenPosition> Begin(const Ref<GameObject>& go, float duration, const Vector3& pos, bool worldSpace);

    /// Begins a slight shift in local space, which ends as soon as a layout, an anchor or a script moves the target.
    static Ref<TweenPosition> BeginShift(const Ref<GameObject>& go, float duration, const Vector3& pos);
    bool EndShiftIfMoved(); ///< each update does this too

    bool worldSpace = false;

    const Ref<Transform>& cachedTransform();
    Vector3 value() override;
    void SetValue(Vector3 position) override;
    Vector3 position() { return value(); }
    void SetPosition(const Vector3& position) { SetValue(position); }

protected:
    void OnUpdate(float factor, bool isFinished) override;

private:
    void Awake();

    Ref<Transform> mTrans;
    Ref<UIRect> mRect;
    bool mIsShift = false; ///< until it ends
    Vector3 mPlaced;       ///< where the tween has last put the target
};

} // namespace UlmarEngine::Brix
