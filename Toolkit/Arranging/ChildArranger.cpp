/*
 * Gathers and sorts an object's children for a layout, and finishes the layout once they have been
 * placed. GetChildList gives the order, GetPivotShift and ShiftBlock move the placed block to its
 * pivot, and FinishLayout fits it into the panel or refreshes the scroll bars. Init finds the
 * panel that the last step uses, so it has to come first. The shift of the previous layout is kept
 * for children that the next one leaves out.
 */
#include "Toolkit/Arranging/ChildArranger.h"
#include "ScriptApi/Object/DueDestruction.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Tweens/SettledItems.h"
#include "Toolkit/Tweens/SpringPosition.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void ChildArranger::Describe(Description<ChildArranger>& type) {
    type.Class<UIWidgetContainer>("ChildArranger");
    type.Property("repositionNow", nullptr, &ChildArranger::SetRepositionNow);
    type.Method("Start", &ChildArranger::Start);
    type.Method("OnValidate", &ChildArranger::OnValidate);
    type.Method("Reposition", &ChildArranger::Reposition);
}

void ChildArranger::Init() {
    mInitDone = true;
    mPanel = BrixTools::FindInParents<UIPanel>(gameObject());
}

void ChildArranger::OnValidate() {
    // Only in the editor, where a changed setting is to show at once.
    if (!Application::isPlaying() && isActiveAndEnabled()) Reposition();
}

void ChildArranger::SetRepositionNow(bool now) {
    // False doesn't call off a layout that has already been asked for.
    if (!now) return;
    mReposition = true;
    SetEnabled(true);
}

// --- Order

static int CompareCoordinates(float a, float b) { return a < b ? -1 : int(a > b); }

int ChildArranger::SortByName(const Ref<Transform>& a, const Ref<Transform>& b) {
    return String::Compare(a->name(), b->name());
}

int ChildArranger::SortHorizontal(const Ref<Transform>& a, const Ref<Transform>& b) {
    return CompareCoordinates(a->localPosition().x, b->localPosition().x);
}

int ChildArranger::SortVertical(const Ref<Transform>& a, const Ref<Transform>& b) {
    // The arguments are swapped, so the higher child comes first: y = 0 before y = -50.
    return CompareCoordinates(b->localPosition().y, a->localPosition().y);
}

List<Ref<Transform>> ChildArranger::GetChildList() {
    List<Ref<Transform>> children;
    for (const Ref<Transform>& child : *transform()) {
        const Ref<GameObject> go = child->gameObject();
        // A destroyed child stays in the transform until the frame ends and would still take up a
        // place.
        if (!IsDueToBeDestroyed(*go) && (!hideInactive || BrixTools::GetActive(go))) children.Add(child);
    }

    switch (SortsChildren() ? sorting : Sorting::None) {
    case Sorting::None: break;
    case Sorting::Alphabetic: children.Sort(SortByName); break;
    case Sorting::Horizontal: children.Sort(SortHorizontal); break;
    case Sorting::Vertical: children.Sort(SortVertical); break;
    case Sorting::Custom:
        if (onCustomSort != nullptr)
            children.Sort(onCustomSort);
        else
            Sort(children);
        break;
    }
    return children;
}

// --- Finishing a layout

Vector3 ChildArranger::GetPivotShift(const Vector2& blockSize) const {
    // The block grows right and down from the origin. With 200 by 100 and the pivot in the middle,
    // the shift is (-100, 50).
    const Vector2 offset = BrixMath::GetPivotOffset(pivot);
    return {-blockSize.x * offset.x, blockSize.y * (1 - offset.y), 0};
}

void ChildArranger::ShiftChild(const Ref<Transform>& child, const Vector3& shift) {
    // A running spring would pull the child back to its old target, so the target is moved
    // instead.
    if (const Ref<SpringPosition> spring = child->GetComponent<SpringPosition>(); spring && spring->enabled())
        spring->target = spring->target + shift;
    else
        child->SetLocalPosition(child->localPosition() + shift);
}

void ChildArranger::ShiftBlock(const List<Ref<Transform>>& placed, const Vector3& shift) {
    // Placed children start without a shift and get all of it; the others still carry the last one
    // and get the difference. From -100 to -150, that is -150 and -50.
    const Vector3 change = shift - std::exchange(mPivotShift, shift);
    if (shift != Vector3::zero())
        for (const Ref<Transform>& child : placed) ShiftChild(child, shift);
    if (change == Vector3::zero() || placed.Count() == transform()->childCount()) return;
    for (const Ref<Transform>& child : *transform())
        if (!placed.Contains(child)) ShiftChild(child, change);
}

/// Children that glide count at the places that they will have, and the whole list then glides too.
void ChildArranger::ConstrainWithinPanel() {
    if (!mPanel) return;
    // Marks the layout again instead of fitting it now.
    if (!gameObject()->activeInHierarchy() || !BrixTools::HasSpace(transform())) // once its window is open
        return SetRepositionNow(true);

    {
        // The block ends the life of items before the scroll bars are updated.
        const SettledItems items(transform());
        mPanel->ConstrainTargetToBounds(transform(), !items.areGliding());
    }
    if (const Ref<UIScrollView> view = mPanel->GetComponent<UIScrollView>()) view->UpdateScrollbars(true);
}

void ChildArranger::FinishLayout() {
    if (keepWithinPanel) {
        ConstrainWithinPanel();
    } else if (const Ref<UIScrollView> view = mPanel ? mPanel->GetComponent<UIScrollView>() : nullptr) {
        view->InvalidateBounds();
        view->UpdateScrollbars(false);
    }
    // Comes last, so that listeners find the layout finished, unless it was put off.
    if (onReposition != nullptr) onReposition();
}

} // namespace UlmarEngine::Brix
