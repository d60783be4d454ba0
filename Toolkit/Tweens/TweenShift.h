#pragma once
#include "Toolkit/Tweens/ValueTween.h"

namespace UlmarEngine::Brix {

class UIRect;

/// Shifts its transform away from where it belongs, in local space, and back. Layouts, anchors and scripts may put the
/// transform in another place meanwhile: anchors carry the shift along, and anything else ends it.
class TweenShift : public ValueTween<Vector3> {
public:
    static void Describe(Description<TweenShift>& type);
    static Ref<TweenShift> Begin(const Ref<GameObject>& go, float duration, const Vector3& shift, int group = 0);

    Vector3 value() override;
    void SetValue(Vector3 shift) override;

protected:
    void OnUpdate(float factor, bool) override;

private:
    void Awake();
    bool isAnchored() const;

    Ref<UIRect> mRect;
    Vector3 mShift;
    Vector3 mHome, mPlaced; ///< without anchors: where the transform belongs, and where this has put it
};

} // namespace UlmarEngine::Brix
