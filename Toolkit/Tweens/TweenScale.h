#pragma once
#include "Toolkit/Tweens/ValueTween.h"

namespace UlmarEngine::Brix {

class UITable;

/// Changes its transform's local scale.
class TweenScale : public ValueTween<Vector3> {
public:
    static void Describe(Description<TweenScale>& type);
    TweenScale() : ValueTween(Vector3::one()) {}
    static Ref<TweenScale> Begin(const Ref<GameObject>& go, float duration, const Vector3& scale);

    /// An object's local scale or, while a tween changes that, the largest on its way: a layout keeps room for it. If
    /// the tween has a table make room step by step, the object counts as it is.
    static Vector3 GetGrownScale(const Ref<Transform>& trans);

    bool updateTable = false; ///< has the table above it make room; becomes false if there is none

    const Ref<Transform>& cachedTransform();
    Vector3 value() override;
    void SetValue(Vector3 scale) override;
    Vector3 scale() { return value(); }
    void SetScale(const Vector3& scale) { SetValue(scale); }

protected:
    void OnUpdate(float factor, bool isFinished) override;

private:
    Ref<Transform> mTrans;
    Ref<UITable> mTable;
};

} // namespace UlmarEngine::Brix
