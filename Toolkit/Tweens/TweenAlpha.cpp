/*
 * Fades one target, which Cache picks once: a widget, panel or sprite renderer on the object, else
 * its material, else a widget or panel below. Reading and writing both go through Cache first, so
 * either may come first.
 */
#include "Toolkit/Tweens/TweenAlpha.h"
#include "ScriptApi/Graphics/SpriteRenderer.h"
#include "Toolkit/Core/UIRect.h"

namespace UlmarEngine::Brix {

void TweenAlpha::Describe(Description<TweenAlpha>& type) { DescribeTween(type, "TweenAlpha", "alpha"); }

Ref<TweenAlpha> TweenAlpha::Begin(const Ref<GameObject>& go, float duration, float alpha) {
    return BeginTowards<TweenAlpha>(go, duration, alpha);
}

void TweenAlpha::Cache() {
    // The flag is set before the search, so an object without a target isn't searched on each
    // step. A target added later goes unnoticed.
    if (std::exchange(mCached, true)) return;
    mRect = GetComponent<UIRect>();
    mSr = GetComponent<SpriteRenderer>();
    if (mRect || mSr) return;
    if (const Ref<Renderer> ownRenderer = renderer()) mMat = ownRenderer->material();
    if (!mMat) mRect = GetComponentInChildren<UIRect>();
}

float TweenAlpha::value() {
    Cache();
    if (mRect) return mRect->alpha();
    if (mSr) return mSr->color().a;
    return mMat ? mMat->color().a : 1;
}

void TweenAlpha::SetValue(float alpha) {
    const auto faded = [alpha](const Color& color) { return Color(color.r, color.g, color.b, alpha); };
    Cache();
    if (mRect)
        mRect->SetAlpha(alpha);
    else if (mSr)
        mSr->SetColor(faded(mSr->color()));
    else if (mMat)
        mMat->SetColor(faded(mMat->color()));
}

} // namespace UlmarEngine::Brix
