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

    /// A window that opens or closes by a tween keeps the layout of its full size. To what it holds, things outside it
    /// are as far away as they are then: this corrects such a point, which is given in `space`. A point in the window
    /// grows along with its `holder`; one on the screen has none.
    static Vector3 MeasureAtFullSize(Vector3 point, const Ref<Transform>& space,
                                     const Ref<Transform>& holder = nullptr);

    bool updateTable = false; ///< has the table above it make room; becomes false if there is none

    const Ref<Transform>& cachedTransform();
    Vector3 value() override;
    void SetValue(Vector3 scale) override;
    Vector3 scale() { return value(); }
    void SetScale(const Vector3& scale) { SetValue(scale); }

protected:
    void OnUpdate(float factor, bool isFinished) override;
    void OnDisable() override;

private:
    void OnEnable() { ++mEnabledCount; }

    static inline int mEnabledCount = 0;
    Ref<Transform> mTrans;
    Ref<UITable> mTable;
};

} // namespace UlmarEngine::Brix
