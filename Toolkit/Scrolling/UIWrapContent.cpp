/*
 * Shows a long list with a few children by moving them along one axis. LineUp collects, sorts and
 * places the children from index 0; after that, each move of the panel's clip region calls
 * WrapContent, which shifts a child that is too far from the middle of the view by whole spans, a
 * span being itemSize times the number of children. A child's position alone decides which item it
 * shows, so it is set before UpdateItem tells the handler. WrapContent also decides whether the
 * view restricts its content, depending on whether an end of the list is reached.
 */
#include "Toolkit/Scrolling/UIWrapContent.h"
#include "Toolkit/Arranging/StretchedItem.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIWrapContent::Describe(Description<UIWrapContent>& type) {
    type.Class<ScriptBehaviour>("UIWrapContent");
    type.Field("itemSize", &UIWrapContent::itemSize);
    type.Field("cullContent", &UIWrapContent::cullContent);
    type.Field("minIndex", &UIWrapContent::minIndex);
    type.Field("maxIndex", &UIWrapContent::maxIndex);
    type.Method("Start", &UIWrapContent::Start);
    type.Method("LateUpdate", &UIWrapContent::LateUpdate);
    type.Method("OnValidate", &UIWrapContent::OnValidate);
    type.Method("SortBasedOnScrollMovement", &UIWrapContent::SortBasedOnScrollMovement);
    type.Method("SortAlphabetically", &UIWrapContent::SortAlphabetically);
    type.Method("WrapContent", &UIWrapContent::WrapContent);
}

void UIWrapContent::Start() {
    SortBasedOnScrollMovement();
    WrapContent();
    if (mScroll) mPanel->onClipMove = {this, &UIWrapContent::OnMove};
    // Cleared last, so that the WrapContent above also fills children that needn't move. As lining
    // up has filled them already, onInitializeItem can be called twice for the same child.
    mFirstTime = false;
}

bool UIWrapContent::CacheScrollView() {
    mTrans = transform();
    mPanel = BrixTools::FindInParents<UIPanel>(gameObject());
    mScroll = mPanel ? mPanel->GetComponent<UIScrollView>() : nullptr;
    if (!mScroll) return false;
    mHorizontal = mScroll->movement == UIScrollView::Movement::Horizontal;
    // Other movements have no single axis to wrap along. The callers then line nothing up, and
    // mChildren stays as it was.
    return mHorizontal || mScroll->movement == UIScrollView::Movement::Vertical;
}

void UIWrapContent::SortBasedOnScrollMovement() {
    if (CacheScrollView()) LineUp(mHorizontal ? UIGrid::SortHorizontal : UIGrid::SortVertical);
}

void UIWrapContent::SortAlphabetically() {
    if (CacheScrollView()) LineUp(UIGrid::SortByName);
}

void UIWrapContent::LineUp(int (*compare)(const Ref<Transform>&, const Ref<Transform>&)) {
    mChildren.Clear();
    for (const Ref<Transform>& child : *mTrans) mChildren.Add(child);
    mChildren.Sort(compare);
    ResetChildPositions();
}

/// A child that is pressed stays as it is, unless its item is gone.
void UIWrapContent::Cull(const Ref<GameObject>& go, bool isItem, bool isInView) {
    const bool isShown = isItem && isInView;
    if (go->activeSelf() != isShown && (!isItem || !UICamera::IsPressed(go))) BrixTools::SetActive(go, isShown, false);
}

void UIWrapContent::ResetChildPositions() {
    for (int i = 0; i < mChildren.Count(); ++i) {
        const Ref<Transform> child = mChildren[i];
        if (!child) continue;
        const float distance = float(i) * float(itemSize);
        // With an itemSize of 100, the third child of a vertical list is placed at y = -200 and so
        // shows item -2.
        child->SetLocalPosition(mHorizontal ? Vector3{distance, 0, 0} : Vector3{0, -distance, 0});
        StretchAcross(child, GetAxis());
        UpdateItem(child, i);
        // The view begins at an active row.
        if (cullContent && child) Cull(child->gameObject(), IsInRange(GetItemIndex(child)), true);
    }
}

void UIWrapContent::UpdateItem(const Ref<Transform>& item, int index) {
    const int realIndex = GetItemIndex(item);
    // Without cullContent, lining up also reports children beyond the last item, so the handler
    // has to cope with an index outside the range.
    if (cullContent && !IsInRange(realIndex)) return;
    if (onInitializeItem != nullptr) onInitializeItem(item->gameObject(), index, realIndex);
}

void UIWrapContent::LateUpdate() {
    if (!mWaitsForSpace) return;
    WrapContent();
    // The bars are updated only now, because WrapContent has just moved children and made the view
    // measure its content again.
    if (!mWaitsForSpace) mScroll->UpdateScrollbars();
}

void UIWrapContent::WrapContent() {
    if (!mTrans || !mPanel || !mScroll) return;
    mWaitsForSpace = !BrixTools::HasSpace(mTrans);
    // At scale 0, the corners can't be converted to local space; LateUpdate tries again each
    // frame.
    if (mWaitsForSpace) return;
    const int axis = GetAxis();
    const float size = float(itemSize);
    const float span = size * float(mChildren.Count());
    // Two opposite corners of the panel, converted to the space of the children, so that they
    // compare directly with local positions.
    const Corners corners = mPanel->worldCorners();
    const float low = mTrans->InverseTransformPoint(corners[0])[axis],
                high = mTrans->InverseTransformPoint(corners[2])[axis];
    const float middle = (low + high) * 0.5f;

    bool isAtEnd = false;
    for (int i = 0; i < mChildren.Count(); ++i) {
        const Ref<Transform> child = mChildren[i];
        if (!child) continue;
        Vector3 position = child->localPosition();
        if (const float distance = position[axis] - middle; Mathf::Abs(distance) > span * 0.5f) {
            // With 6 children of size 100, the span is 600. If the middle jumps to -1000, a child
            // at 0 is 1000 away; 1000 / 600 rounds to 2, so it goes to -1200, within half a span.
            // Whole spans keep the children from landing on each other.
            position[axis] -= Mathf::Round(distance / span) * span; // more than one span after a jump
            if (IsInRange(GetItemIndex(position[axis]))) {
                child->SetLocalPosition(position);
                UpdateItem(child, i);
            } else {
                // There is no item for the new place, so the child stays where it is.
                isAtEnd = true;
            }
        } else if (mFirstTime) {
            UpdateItem(child, i);
        }
        if (!child) continue;
        const bool isItem = IsInRange(GetItemIndex(child)); // or else the list has fewer items than children
        isAtEnd |= !isItem;
        const float place = position[axis];
        if (cullContent) Cull(child->gameObject(), isItem, place > low - size && place < high + size);
    }
    if (!mScroll) return;
    // Away from the ends, the children's bounds aren't those of the list, and restricting the view
    // to them would stop the user halfway. An endless list has every index in range, so it is
    // never restricted.
    mScroll->restrictWithinPanel = isAtEnd;
    mScroll->InvalidateBounds();
}

} // namespace UlmarEngine::Brix
