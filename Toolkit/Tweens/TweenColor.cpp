/*
 * Tints one target, which Cache picks once and which value and SetValue then share. Cache stops at
 * its first hit, so at most one of the four references is set and the order of the later tests
 * doesn't matter.
 */
#include "Toolkit/Tweens/TweenColor.h"
#include "ScriptApi/Graphics/Light.h"
#include "ScriptApi/Graphics/SpriteRenderer.h"
#include "Toolkit/Core/UIWidget.h"

namespace UlmarEngine::Brix {

void TweenColor::Describe(Description<TweenColor>& type) { DescribeTween(type, "TweenColor", "color"); }

Ref<TweenColor> TweenColor::Begin(const Ref<GameObject>& go, float duration, const Color& color, int group) {
    return BeginTowards<TweenColor>(go, duration, color, group);
}

void TweenColor::Cache() {
    if (std::exchange(mCached, true)) return;
    mWidget = GetComponent<UIWidget>();
    if (mWidget) return;
    mSr = GetComponent<SpriteRenderer>();
    if (mSr) return;
    // A renderer ends the search even if it yields no material, so a light beside it is left
    // alone.
    if (const Ref<Renderer> ownRenderer = renderer()) {
        mMat = ownRenderer->material();
        return;
    }
    mLight = light();
    if (!mLight) mWidget = GetComponentInChildren<UIWidget>();
}

Color TweenColor::value() {
    Cache();
    if (mWidget) return mWidget->color();
    if (mMat) return mMat->color();
    if (mSr) return mSr->color();
    return mLight ? mLight->color() : Color::black();
}

void TweenColor::SetValue(Color color) {
    constexpr float kDark = 0.01f; // the sum of the channels
    Cache();
    if (mWidget) {
        mWidget->SetColor(color);
    } else if (mMat) {
        mMat->SetColor(color);
    } else if (mSr) {
        mSr->SetColor(color);
    } else if (mLight) {
        mLight->SetColor(color);
        // Channels of 0.003 each sum to 0.009 and switch the light off; at 0.004 the sum is 0.012
        // and it is on again.
        mLight->SetEnabled(color.r + color.g + color.b > kDark);
    }
}

} // namespace UlmarEngine::Brix
