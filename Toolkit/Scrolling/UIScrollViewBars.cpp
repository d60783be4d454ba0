/*
 * Keeps a scroll view and its bars in step, in both directions. A bar's change arrives in
 * OnScrollBar, which reads both bars and places the content; when the content has moved or
 * changed, UpdateScrollbars measures it against the clip region and sets each bar's value and
 * size. Both ways hold mIgnoreCallbacks while they work, so that an answer from the other side
 * ends in OnScrollBar instead of going round in circles. Until the window has opened, a bar's
 * value waits in mRequests, and nothing is measured.
 */
#include "ScriptCore/ScopedFlag.h"
#include "Toolkit/Controls/UIScrollBar.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIScrollView::CheckScrollbars() {
    const auto connect = [this](const Ref<UIProgressBar>& bar, bool isNeeded) {
        EventDelegate::Add(bar->onChange, {this, &UIScrollView::OnScrollBar});
        // A button on a hidden bar would otherwise take its transparent colour for the default.
        bar->BroadcastMessage(FixedTexts::kCacheDefaultColorMessage, SendMessageOptions::DontRequireReceiver);
        // Sets the alpha at once, without a fade. With WhenDragging, a bar that is needed
        // therefore starts visible, and FadeScrollbars takes it from there.
        bar->SetAlpha(isNeeded ? 1 : 0);
    };
    const bool always = showScrollBars == ShowCondition::Always;
    if (horizontalScrollBar) connect(horizontalScrollBar, always || shouldMoveHorizontally());
    if (verticalScrollBar) connect(verticalScrollBar, always || shouldMoveVertically());
}

void UIScrollView::FadeScrollbars(float deltaTime) {
    constexpr float kFadeIn = 6, kFadeOut = 3; // alpha per second
    constexpr float kNoticeableMomentum = 0.01f;
    if (showScrollBars == ShowCondition::Always) return;
    const bool isWanted = showScrollBars != ShowCondition::WhenDragging || mDragID != kNoDrag ||
                          mMomentum.magnitude() > kNoticeableMomentum;
    const auto fade = [deltaTime](UIProgressBar& bar, bool shows) {
        const float alpha = Mathf::Clamp01(bar.alpha() + (shows ? kFadeIn : -kFadeOut) * deltaTime);
        // At 0 or 1 the clamped alpha no longer changes, so a bar at rest isn't set again.
        if (alpha != bar.alpha()) bar.SetAlpha(alpha);
    };
    if (verticalScrollBar) fade(*verticalScrollBar, isWanted && shouldMoveVertically());
    if (horizontalScrollBar) fade(*horizontalScrollBar, isWanted && shouldMoveHorizontally());
}

// --- From the bars to the view

Vector2 UIScrollView::ReadBars(const Vector2& otherwise) const {
    return {horizontalScrollBar ? horizontalScrollBar->value() : otherwise.x,
            verticalScrollBar ? verticalScrollBar->value() : otherwise.y};
}

void UIScrollView::ScrollToBars(const Vector2& otherwise) {
    const ScopedFlag ignoring(mIgnoreCallbacks);
    const Vector2 amount = ReadBars(otherwise);
    // mWindow is set once Open has run. Before that mRequests still holds a value, since Open
    // empties it just before it sets mWindow, so the access below is valid.
    if (mWindow) return SetDragAmount(amount.x, amount.y, false);
    mRequests->amount = amount;
    // If the window is still closed, Open returns early and the amount stays in mRequests for a
    // later call.
    Open();
}

void UIScrollView::OnScrollBar() {
    if (!mIgnoreCallbacks) ScrollToBars({});
}

void UIScrollView::UpdatePosition() {
    if (mIgnoreCallbacks || (!horizontalScrollBar && !verticalScrollBar)) return;
    InvalidateBounds();
    // The bars must be read before UpdateScrollbars writes to them, or the changed content would
    // replace the values to which the view should scroll.
    ScrollToBars(GetStart());
    UpdateScrollbars(true);
}

// --- From the view to the bars

/// A bar that starts later tells its value to the view, so it has to know what the view has been told.
void UIScrollView::TellBars(float x, float y) {
    // Without the flag, a change reported by the first bar would scroll the view while the second
    // still has its old value.
    const ScopedFlag ignoring(mIgnoreCallbacks);
    if (horizontalScrollBar) horizontalScrollBar->SetValue(x);
    if (verticalScrollBar) verticalScrollBar->SetValue(y);
}

void UIScrollView::UpdateScrollbars(bool recalculateBounds) {
    if (!mPanel) return;
    if (recalculateBounds) InvalidateBounds();
    if (!horizontalScrollBar && !verticalScrollBar) return;
    if (MustWait()) return;
    if (recalculateBounds) mShouldMove = shouldMove();
    UpdateScrollbar(horizontalScrollBar, 0);
    UpdateScrollbar(verticalScrollBar, 1);
}

void UIScrollView::UpdateScrollbar(const Ref<UIProgressBar>& bar, int axis) {
    if (!bar) return;
    const Bounds content = bounds();
    const float min = content.min()[axis], max = content.max()[axis];
    // Empty content has no size to divide by, so the bar keeps what it shows.
    if (!(max > min)) return;
    const Vector4 clip = mPanel->finalClipRegion();
    const float half = float(BrixMath::EvenBelow(Mathf::RoundToInt(clip[axis + 2]))) * 0.5f - GetSoftness()[axis];
    // With half = 140, a clip centre of 0 and content from -400 to 160, this passes 260 hidden
    // below, 20 hidden above, a content size of 560 and a view size of 280. The y axis is inverted
    // because it points up, while a bar's value runs from top to bottom.
    UpdateScrollbars(bar, clip[axis] - half - min, max - (clip[axis] + half), max - min, half * 2, axis == 1);
}

void UIScrollView::UpdateScrollbars(const Ref<UIProgressBar>& slider, float contentMin, float contentMax,
                                    float contentSize, float viewSize, bool inverted) {
    constexpr float kNoSlack = 0.001f;
    if (!slider) return;
    const ScopedFlag ignoring(mIgnoreCallbacks);
    const Ref<UIScrollBar> scrollBar = slider.As<UIScrollBar>();

    // The hidden length at each end or, if the content fits, the empty length there, as fractions of the content.
    const bool fits = !(viewSize < contentSize);
    // If larger content is pulled past an edge, the length there is negative and becomes 0 while
    // the other one grows, so the bar shrinks.
    float before = Mathf::Clamp01((fits ? -contentMin : contentMin) / contentSize);
    float after = Mathf::Clamp01((fits ? -contentMax : contentMax) / contentSize);
    // For the lengths 260 and 20 this is 260 / 280 = 0.93, or 0.07 when inverted, which is near
    // the top; the bar's size becomes 1 - 280 / 560 = 0.5. Without slack, the 1 puts an inverted
    // bar at 0.
    const float position = before + after > kNoSlack ? before / (before + after) : 1;
    slider->SetValue(inverted ? 1 - position : position);

    if (fits && contentSize > 0) { // a second division, which makes the bar almost full
        // Content of 100 in the middle of a view of 200 has 0.5 at each end, then 0.005, so the
        // bar's size is 0.99. The position was computed before and stays 0.5.
        before = Mathf::Clamp01(before / contentSize);
        after = Mathf::Clamp01(after / contentSize);
    }
    if (scrollBar) scrollBar->SetBarSize(1 - (before + after));
}

} // namespace UlmarEngine::Brix
