/*
 * Lays out children of different sizes as a table, and does so again when their sizes change.
 * PlaceChildren waits until the table is shown and has space; RepositionVariableSize then measures
 * the children into mCells and places them by the largest cell of each column and row. If
 * LateUpdate runs without a request, FollowNewSizes compares the children with mCells and repeats
 * the layout only for tables that differ.
 */
#include "Toolkit/Arranging/UITable.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Arranging/StretchedItem.h"
#include "Toolkit/Buttons/ButtonTweens.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Tweens/SettledItems.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"
#include <algorithm>
#include <cassert>
#include <ranges>

namespace UlmarEngine::Brix {

void UITable::Describe(Description<UITable>& type) {
    type.Class<ChildArranger>("UITable");
    type.Field("columns", &UITable::columns);
    type.Field("direction", &UITable::direction);
    type.Field<Sorting>("sorting", &UITable::sorting);
    type.Field<UIWidget::Pivot>("pivot", &UITable::pivot);
    type.Field("cellAlignment", &UITable::cellAlignment);
    type.Field<bool>("hideInactive", &UITable::hideInactive);
    type.Field<bool>("keepWithinPanel", &UITable::keepWithinPanel);
    type.Field("padding", &UITable::padding);
    type.Method("Awake", &UITable::Awake);
    type.Method("OnDestroy", &UITable::OnDestroy);
    type.Method("LateUpdate", &UITable::LateUpdate);
}

void UITable::Awake() { UIRoot::AddScreenHandler({this, &UITable::ScreenSizeChanged}); }

// The delegate must name the same object and method as in Awake, or UIRoot would keep calling a
// destroyed table.
void UITable::OnDestroy() { UIRoot::RemoveScreenHandler({this, &UITable::ScreenSizeChanged}); }

/// The next LateUpdate follows. On a hidden page, that is when it is shown.
void UITable::ScreenSizeChanged() {
    // Empty mCells mean that no layout has placed a child yet. Since mReposition isn't set here,
    // LateUpdate only compares sizes.
    if (!mCells.empty()) SetEnabled(true);
}

void UITable::Start() {
    Init();
    // This first layout skips FinishLayout; the one requested next goes through Reposition and
    // runs it.
    PlaceChildren();
    SetRepositionNow(true); // localised texts may start after this, and grow
}

void UITable::LateUpdate() {
    SetEnabled(false); // before the layout, so that onReposition can request another one
    if (mReposition) return Reposition();
    UIRect::FollowAnchors(gameObject());
    FollowNewSizes(gameObject());
}

void UITable::Reposition() {
    if (PlaceChildren()) FinishLayout();
}

bool UITable::PlaceChildren() {
    if (MustWait() || !BrixTools::HasSpace(transform())) {
        SetRepositionNow(true);
        return false;
    }
    UIRect::FollowAnchors(gameObject());
    if (Application::isPlaying() && !mInitDone && isActiveAndEnabled()) Init();
    mReposition = false;
    // RepositionVariableSize needs at least one child. An empty table still counts as laid out, so
    // FinishLayout follows.
    if (const List<Ref<Transform>> children = GetChildList(); !children.empty()) RepositionVariableSize(children);
    return true;
}

// A table inside another changes the size of the outer one's cell, so it has to be settled before
// the outer one is measured. Reposition can run game code through onReposition, so a table may be
// gone when its turn comes.
void UITable::FollowNewSizes(const Ref<GameObject>& top) {
    const auto tables = top->GetComponentsInChildren<UITable>();
    for (const Ref<UITable>& table : std::views::reverse(tables)) // inner ones first
        if (table && table->HasNewSizes()) table->Reposition();
}

/// Children that have come or gone since the last layout don't count: the game asks for another one if it wants that.
bool UITable::HasNewSizes() {
    // The limit is squared: a size that differs by 0.05 is ignored, one that differs by 0.2 brings
    // a new layout.
    constexpr float kNoticeableSquared = 0.01f;
    if (mCells.empty()) return false;
    const List<Ref<Transform>> children = GetChildList();
    return std::ranges::any_of(mCells, [&](const Cell& cell) {
        return cell.child && (Measure(cell.child).size() - cell.bounds.size()).sqrMagnitude() > kNoticeableSquared &&
               children.Contains(cell.child);
    });
}

Bounds UITable::Measure(const Ref<Transform>& child) const {
    const SettledItems items(child);
    Bounds cell = BrixMath::CalculateRelativeWidgetBounds(child, !hideInactive);
    const Vector3 scale = TweenGrowth::GetRestScale(child);
    // The bounds are in the child's own space, and the scale turns them into the table's units:
    // -50 to 50 at scale 2 becomes 200 wide.
    cell.SetMinMax(Vector3::Scale(cell.min(), scale), Vector3::Scale(cell.max(), scale));
    return cell;
}

void UITable::RepositionVariableSize(const List<Ref<Transform>>& list) {
    const int count = list.Count();
    assert(count > 0);
    const int perRow = columns > 0 ? Mathf::Min(columns, count) : count;
    // There may be a spare row: 6 children in 3 columns get 3 heights and use 2, while 7 children
    // use all 3.
    List<float> widths(perRow), heights(count / perRow + 1); // of the columns and rows
    mCells.Clear();
    // All children are measured before the first is placed, since the last row can still widen the
    // first column.
    for (int i = 0; i < count; ++i) {
        const Bounds bounds = Measure(list[i]);
        mCells.Add({list[i], bounds});
        widths[i % perRow] = Mathf::Max(widths[i % perRow], bounds.size().x);
        heights[i / perRow] = Mathf::Max(heights[i / perRow], bounds.size().y);
    }

    const Vector2 alignment = BrixMath::GetPivotOffset(cellAlignment);
    Vector2 used; // the width of the earlier cells in the row, and the height of the earlier rows
    for (int i = 0; i < count; ++i) {
        const Bounds& cell = mCells[i].bounds;
        const Vector2 room{widths[i % perRow], heights[i / perRow]};
        const Vector2 spare = room - Vector2(cell.size());
        Vector3 position = list[i]->localPosition();
        // Subtracting the minimum aligns the widgets' left edge rather than the child's origin.
        // With padding 5, a column of 100, a cell from -30 to 30 and alignment 0.5, x is 5 + 20 +
        // 30 = 55, so the widgets reach from 25 to 85.
        position.x = used.x + padding.x + spare.x * alignment.x - cell.min().x;
        // Going down, a cell hangs from its upper edge; going up, it stands on its lower one. The
        // alignment counts from the bottom, hence 1 - alignment.y here.
        if (direction == Direction::Down)
            position.y = -used.y - padding.y - spare.y * (1 - alignment.y) - cell.max().y;
        else
            position.y = used.y + padding.y + spare.y * alignment.y - cell.min().y;
        list[i]->SetLocalPosition(position);

        used.x += room.x + padding.x * 2;
        if ((i + 1) % perRow == 0) used = {0, used.y + room.y + padding.y * 2};
    }

    Vector2 blockSize;
    if (pivot != UIWidget::Pivot::TopLeft) {
        const SettledItems items(transform());
        // This measures the children where they now lie, so it has to follow the loop that places
        // them.
        blockSize = BrixMath::CalculateRelativeWidgetBounds(transform()).size();
    }
    ShiftBlock(list, GetPivotShift(blockSize));
    // This comes last because the anchors decide x, and ShiftBlock would move the child away from
    // them again.
    for (const Ref<Transform>& child : list) StretchAcross(child, 1);
}

} // namespace UlmarEngine::Brix
