/*
 * Places the children of a grid in cells of equal size. ResetPosition does the work: it turns each
 * child's index in the list into a cell, moves the child there at once or by a spring, and then
 * shifts the whole block by its pivot. Reposition wraps this with the waiting, the late Init and
 * FinishLayout, whereas AddChild and RemoveChild call ResetPosition directly. Requests wait in
 * mReposition until Update or LateUpdate runs them.
 */
#include "Toolkit/Arranging/UIGrid.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Arranging/StretchedItem.h"
#include "Toolkit/Tweens/SpringPosition.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIGrid::Describe(Description<UIGrid>& type) {
    type.Class<ChildArranger>("UIGrid");
    type.Field("arrangement", &UIGrid::arrangement);
    type.Field<Sorting>("sorting", &UIGrid::sorting);
    type.Field<UIWidget::Pivot>("pivot", &UIGrid::pivot);
    type.Field("maxPerLine", &UIGrid::maxPerLine);
    type.Field("cellWidth", &UIGrid::cellWidth);
    type.Field("cellHeight", &UIGrid::cellHeight);
    type.Field("animateSmoothly", &UIGrid::animateSmoothly);
    type.Field<bool>("hideInactive", &UIGrid::hideInactive);
    type.Field<bool>("keepWithinPanel", &UIGrid::keepWithinPanel);
    type.Field("sorted", &UIGrid::sorted, SerializeField());
    type.Method("Update", &UIGrid::Update);
    type.Method("LateUpdate", &UIGrid::LateUpdate);
}

// Start and Update disable the component before the layout, so that onReposition can request another one.
void UIGrid::Start() {
    if (!mInitDone) Init();
    SetEnabled(false);
    const bool wasSmooth = std::exchange(animateSmoothly, false);
    Reposition();
    animateSmoothly = wasSmooth;
}

void UIGrid::Update() {
    // Returning before SetEnabled(false) keeps the component enabled, so the test is repeated in
    // the next frame.
    if (keepWithinPanel && !BrixTools::HasSpace(transform())) return; // waits until its window has grown from nothing
    SetEnabled(false);
    Reposition();
}

/// A click or another script's Update may have asked since: new children would lie in a heap for a frame.
void UIGrid::LateUpdate() {
    if (mReposition) Update();
}

Ref<Transform> UIGrid::GetChild(int index) {
    const List<Ref<Transform>> children = GetChildList();
    return index >= 0 && index < children.Count() ? children[index] : nullptr;
}

void UIGrid::AddChild(const Ref<Transform>& trans, bool) {
    if (!trans) return;
    trans->SetParent(transform());
    BrixTools::MarkParentAsChanged(trans->gameObject()); // or the clip region of its last list would still hide it
    ResetPosition(GetChildList());
}

// Only the local list loses the child. A later Reposition gives it a cell again unless the caller
// has moved it to another parent by then.
bool UIGrid::RemoveChild(const Ref<Transform>& t) {
    List<Ref<Transform>> children = GetChildList();
    if (!children.Remove(t)) return false;
    ResetPosition(children);
    return true;
}

void UIGrid::Reposition() {
    if (MustWait()) return SetRepositionNow(true);
    if (Application::isPlaying() && !mInitDone && gameObject()->activeInHierarchy()) Init();
    // A sorting that is already set wins over the old flag. The flag is cleared so that a later
    // change back to None lasts.
    if (std::exchange(sorted, false)) {
        if (sorting == Sorting::None) sorting = Sorting::Alphabetic;
        BrixTools::SetDirty(this);
    }
    ResetPosition(GetChildList());
    FinishLayout();
}

Vector3 UIGrid::GetCell(const Vector3& position, int indexInLine, int line) const {
    if (arrangement == Arrangement::CellSnap) {
        const auto snap = [](float x, float cell) { return cell > 0 ? Mathf::Round(x / cell) * cell : x; };
        // The last shift is taken off before rounding, or children would creep with each layout.
        // With a width of 200 and a shift of -100, a child at 130 counts as 230 and snaps to 200,
        // which the same shift then brings to 100.
        return {snap(position.x - mPivotShift.x, cellWidth), snap(position.y - mPivotShift.y, cellHeight), position.z};
    }
    const bool inRows = arrangement == Arrangement::Horizontal;
    return {cellWidth * float(inRows ? indexInLine : line), -cellHeight * float(inRows ? line : indexInLine),
            position.z};
}

void UIGrid::MoveToCell(const Ref<Transform>& child, const Vector3& cell) const {
    constexpr float kArrivedSquared = 0.0001f, kSpringStrength = 15;
    if (!animateSmoothly || !Application::isPlaying() ||
        (cell - child->localPosition()).sqrMagnitude() < kArrivedSquared) {
        child->SetLocalPosition(cell);
        SpringPosition::Stop(child); // a running spring aims at the cell of an earlier layout
        return;
    }
    // The target still lacks the pivot shift; ShiftBlock adds it once all children have been
    // handled.
    const Ref<SpringPosition> spring = SpringPosition::Begin(child->gameObject(), cell, kSpringStrength);
    spring->ignoreTimeScale = true;
    spring->updateScrollView = true;
}

void UIGrid::ResetPosition(const List<Ref<Transform>>& list) {
    mReposition = false;
    // Without a limit, i % perLine is i and i / perLine is 0, which gives a single line.
    const int perLine = maxPerLine > 0 ? maxPerLine : INT32_MAX;
    const bool inRows = arrangement == Arrangement::Horizontal;
    const bool isColumn = inRows ? perLine == 1 : list.Count() <= perLine;
    for (int i = 0; i < list.Count(); ++i) {
        Vector3 cell = GetCell(list[i]->localPosition(), i % perLine, i / perLine);
        if (isColumn && StretchAcross(list[i], 1)) cell.x = list[i]->localPosition().x;
        MoveToCell(list[i], cell);
    }

    // The block reaches from the first cell's position to the last one's.
    const int last = Mathf::Max(list.Count() - 1, 0);
    // Seven children in rows of 3 give along 2 and across 2, so cells of 200 x 100 make a block of
    // 400 x 200. An empty list gives 0 x 0.
    const float along = float(Mathf::Min(last, perLine - 1)), across = float(last / perLine);
    ShiftBlock(list, GetPivotShift({cellWidth * (inRows ? along : across), cellHeight * (inRows ? across : along)}));
}

} // namespace UlmarEngine::Brix
