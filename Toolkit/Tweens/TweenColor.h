#pragma once
#include "ScriptApi/Math/Color.h"
#include "Toolkit/Tweens/ValueTween.h"
namespace UlmarEngine {
class Material;
class SpriteRenderer;
} // namespace UlmarEngine

namespace UlmarEngine::Brix {

class UIWidget;

/// Tints a widget, a sprite renderer, a material or a light; failing those, the first widget below it. A light that has
/// gone black is switched off.
class TweenColor : public ValueTween<Color> {
public:
    static void Describe(Description<TweenColor>& type);
    TweenColor() : ValueTween(Color::white()) {}
    static Ref<TweenColor> Begin(const Ref<GameObject>& go, float duration, const Color& color, int group = 0);

    Color value() override; ///< returns black without a target
    void SetValue(Color color) override;
    Color color() { return value(); }
    void SetColor(const Color& color) { SetValue(color); }

protected:
    void OnUpdate(float factor, bool) override { SetValue(Color::Lerp(from, to, factor)); }

private:
    void Cache();

    bool mCached = false;
    Ref<UIWidget> mWidget;
    Ref<Material> mMat;
    Ref<Light> mLight;
    Ref<SpriteRenderer> mSr;
};

} // namespace UlmarEngine::Brix
