#pragma once
#include "Toolkit/Tweens/UITweener.h"

namespace UlmarEngine::Brix {

/// Takes its transform to the world position, world rotation and local scale of another one, which may move meanwhile.
class TweenTransform : public UITweener {
public:
    static void Describe(Description<TweenTransform>& type);
    static Ref<TweenTransform> Begin(const Ref<GameObject>& go, float duration, const Ref<Transform>& to);
    static Ref<TweenTransform> Begin(const Ref<GameObject>& go, float duration, const Ref<Transform>& from,
                                     const Ref<Transform>& to);

    Ref<Transform> from; ///< when null, every run starts from the pose that the very first one found
    Ref<Transform> to;
    bool parentWhenFinished = false;

protected:
    void OnUpdate(float factor, bool isFinished) override;

private:
    Ref<Transform> mTrans;
    Vector3 mPos, mScale;
    Quaternion mRot;
};

} // namespace UlmarEngine::Brix
