// The window through which a scroll view shows its content: it opens, closes, moves and changes its size.
#include "Toolkit/Arranging/UITable.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Scrolling/SpringPanel.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

/// Whether the content can't be placed before the window opens, or grows from scale 0. A view that is switched off
/// wouldn't notice the opening.
bool UIScrollView::IsClosed() const {
    return !BrixTools::HasSpace(mTrans) || (enabled() && !gameObject()->activeInHierarchy());
}

/// Whether it is too early for what depends on the content's size. Open makes up for it.
bool UIScrollView::MustWait() {
    if (IsClosed() && !mRequests) mRequests.emplace();
    return bool(mRequests);
}

/// Does what had to wait, at the end of the window's first frame, when everything in it has started, or as soon as an
/// amount is asked for.
void UIScrollView::Open() {
    if (!mRequests || !FindPanel() || IsClosed()) return;
    // Sizes may still be those that were stored, and grids and tables may have to start, or have waited too.
    UIRect::FollowAnchors(gameObject());
    // A handler of onClipMove may have scrolled, and so done them already.
    const ScrollRequests requests = std::exchange(mRequests, std::nullopt).value_or(ScrollRequests());
    if (!mWindow) mWindow = mPanel->baseClipRegion();
    for (const Ref<ChildArranger>& layout : GetComponentsInChildren<ChildArranger>())
        if (layout && layout->enabled()) layout->Reposition();
    if (requests.amount) UITable::FollowNewSizes(gameObject());
    InvalidateBounds();

    if (requests.amount)
        Place(*requests.amount);
    else
        FollowWindow();
    MoveRelative(requests.move);
    if (requests.restriction) RestrictWithinBounds(true);
}

void UIScrollView::FollowWindow() {
    constexpr float kNoticeableSquared = 0.01f; // far down a long list, anchors are less exact
    if (MustWait()) {
        // The window opens in another size than it was stored in, and its bars may have told their values already.
        const bool hasBar = horizontalScrollBar || verticalScrollBar;
        if (!mWindow && hasBar && !mRequests->amount) mRequests->amount = ReadBars(GetStart());
        return;
    }
    const Vector4 before = *mWindow, window = mPanel->baseClipRegion(), change = window - before;
    if (change.sqrMagnitude() < kNoticeableSquared) return;
    mWindow = window;
    const Ref<SpringPanel> spring = GetComponent<SpringPanel>();
    const bool isSpringing = spring && spring->enabled(), isResized = change.z != 0 || change.w != 0;
    if (isResized && IsConfined() && !isSpringing && !centerOnChild)
        KeepAmount(before);
    else
        KeepDistance(change, isSpringing ? spring : nullptr);
}

/// What is at an end stays there, and the rest keeps its part of the way, also in a text that is wrapped anew. Content
/// that fits has a place of its own, at first its start, so that it finds back when the window has its old size again.
void UIScrollView::KeepAmount(const Vector4& before) {
    const auto getHiddenSize = [this](const Vector4& window) {
        InvalidateBounds();
        return Vector2(bounds().size()) + GetSoftness() * 2 - Vector2{window.z, window.w};
    };
    Vector2 fitting = mFittingAmount.value_or(GetStart()), scrolled = mAmount.value_or(GetStart());
    const Vector2 hiddenBefore = getHiddenSize(before);
    const Vector2 fromMiddle = mPanel->clipOffset() + Vector2{before.x, before.y} - Vector2(bounds().center);
    for (const int axis : {0, 1}) {
        if (Mathf::Abs(hiddenBefore[axis]) < 1) continue; // it just fits, and is in the same place at every amount
        Vector2& amount = hiddenBefore[axis] < 0 ? fitting : scrolled;
        amount[axis] = Mathf::Clamp01(0.5f + (axis == 0 ? fromMiddle.x : -fromMiddle.y) / hiddenBefore[axis]);
    }

    UIRect::FollowAnchors(gameObject());
    UITable::FollowNewSizes(gameObject());
    const Vector2 hidden = getHiddenSize(*mWindow);
    Place({hidden.x > 0 ? scrolled.x : fitting.x, hidden.y > 0 ? scrolled.y : fitting.y});
    mAmount = scrolled;
    mFittingAmount = fitting;
    UpdateScrollbars(false);
}

/// The content keeps its distance from the corner where it begins, or from the middle if that is where an item belongs.
/// So does the target of a spring, which may be an item.
void UIScrollView::KeepDistance(const Vector4& change, const Ref<SpringPanel>& spring) {
    const auto alongFreeAxes = [this](const Vector2& way) {
        return Vector3{canMoveHorizontally() ? way.x : 0, canMoveVertically() ? way.y : 0, 0};
    };
    const Vector2 pivot = BrixMath::GetPivotOffset(centerOnChild ? UIWidget::Pivot::Center : contentPivot);
    const Vector3 move =
        alongFreeAxes({change.x + (pivot.x - 0.5f) * change.z, change.y + (pivot.y - 0.5f) * change.w});
    MoveRelative(move);
    if (!spring) return;
    spring->target += move;
    if (centerOnChild || !IsConfined()) return;
    InvalidateBounds();
    const Vector3 way = spring->target - mTrans->localPosition();
    spring->target += alongFreeAxes(mPanel->CalculateConstrainOffset(bounds().min() + way, bounds().max() + way));
}

} // namespace UlmarEngine::Brix
