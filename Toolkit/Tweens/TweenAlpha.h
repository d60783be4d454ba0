#pragma once
#include "Toolkit/Tweens/ValueTween.h"
namespace UlmarEngine {
class Material;
class SpriteRenderer;
} // namespace UlmarEngine

namespace UlmarEngine::Brix {

class UIRect;

/// Fades a widget or panel, a sprite renderer or a material; failing those, the first widget or panel below it.
class TweenAlpha : public ValueTween<float> {
public:
    static void Describe(Description<TweenAlpha>& type);
    TweenAlpha() : ValueTween(1) {}
    static Ref<TweenAlpha> Begin(const Ref<GameObject>& go, float duration, float alpha);

    float value() override; ///< returns 1 without a target
    void SetValue(float alpha) override;
    float alpha() { return value(); }
    void SetAlpha(float alpha) { SetValue(alpha); }

protected:
    void OnUpdate(float factor, bool) override { SetValue(Mathf::Lerp(from, to, factor)); }

private:
    void Cache();

    bool mCached = false;
    Ref<UIRect> mRect;
    Ref<Material> mMat;
    Ref<SpriteRenderer> mSr;
};

} // namespace UlmarEngine::Brix
