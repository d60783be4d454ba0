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

    bool worldSpace = false;

    const Ref<Transform>& cachedTransform();
    Vector3 value() override;
    void SetValue(Vector3 position) override;
    Vector3 position() { return value(); }
    void SetPosition(const Vector3& position) { SetValue(position); }

protected:
    void OnUpdate(float factor, bool) override { SetValue(Blend(factor)); }

private:
    void Awake();

    Ref<Transform> mTrans;
    Ref<UIRect> mRect;
};

} // namespace UlmarEngine::Brix
