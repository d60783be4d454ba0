/*
 * Computes how many equal cells go on a line, reports the space they need and places the children
 * in them. CountCells and GetLengthOfCells serve both the reported sizes and the final placement,
 * so the two agree. Without a constraint the column count depends on the rectangle's current
 * width, so the width must be settled before the vertical input is calculated. Positions on both
 * axes wait for SetLayoutVertical, when both sides are known.
 */
#include "ScriptApi/UI/Layout/GridLayoutGroup.h"

namespace UlmarEngine::UI {

static constexpr float kRoundingSlack = 0.001f; // in units, so that rounding can't drop a cell that fits exactly

void GridLayoutGroup::Describe(Description<GridLayoutGroup>& type) {
    using Self = GridLayoutGroup;
    type.Class<LayoutGroup>("UlmarEngine.UI.GridLayoutGroup");
    type.Field("m_StartCorner", &Self::m_StartCorner, SerializeField());
    type.Field("m_StartAxis", &Self::m_StartAxis, SerializeField());
    type.Field("m_CellSize", &Self::m_CellSize, SerializeField());
    type.Field("m_Spacing", &Self::m_Spacing, SerializeField());
    type.Field("m_Constraint", &Self::m_Constraint, SerializeField());
    type.Field("m_ConstraintCount", &Self::m_ConstraintCount, SerializeField());
    type.Property("startCorner", &Self::startCorner, &Self::SetStartCorner);
    type.Property("startAxis", &Self::startAxis, &Self::SetStartAxis);
    type.Property("cellSize", &Self::cellSize, &Self::SetCellSize);
    type.Property("spacing", &Self::spacing, &Self::SetSpacing);
    type.Property("constraint", &Self::constraint, &Self::SetConstraint);
    type.Property("constraintCount", &Self::constraintCount, &Self::SetConstraintCount);
}

static int32_t CountLines(int32_t cells, int32_t cellsPerLine) {
    // Division rounded up: 7 cells at 3 per line give 2 + 1 = 3 lines. Adding cellsPerLine - 1
    // first would overflow when CountCells returns INT32_MAX. The divisor must not be 0.
    return cells / cellsPerLine + (cells % cellsPerLine != 0);
}

bool GridLayoutGroup::IsConstrained() const {
    return m_Constraint == Constraint::FixedColumnCount || m_Constraint == Constraint::FixedRowCount;
}

/// Returns the number of columns or rows: those that the constraint gives, or else those that fit. It is 0 only without
/// children.
int32_t GridLayoutGroup::CountCells(int axis) const {
    if (IsConstrained()) {
        // Clamped here as well as in the setter, because the serialized field can be filled
        // without it.
        const int32_t fixedCount = Mathf::Max(1, m_ConstraintCount);
        const int fixedAxis = m_Constraint == Constraint::FixedColumnCount ? 0 : 1;
        return axis == fixedAxis ? fixedCount : CountLines(rectChildren().Count(), fixedCount);
    }
    const float pitch = m_CellSize[axis] + m_Spacing[axis];
    // Cells that don't advance all fit, so the line is unlimited. This also keeps the division
    // below from a zero or negative pitch.
    if (pitch <= 0) return INT32_MAX;
    // n cells have n - 1 gaps, so one more spacing is added to make whole pitches. A width of 430
    // without padding, with cells of 100 and spacing 10, gives 440 / 110 = 4.
    const float room = rectTransform()->rect().size()[axis] - GetCombinedPadding(axis) + m_Spacing[axis];
    return Mathf::Max(1, Mathf::FloorToInt((room + kRoundingSlack) / pitch));
}

float GridLayoutGroup::GetLengthOfCells(int32_t count, int axis) const {
    return (m_CellSize[axis] + m_Spacing[axis]) * float(count) - m_Spacing[axis];
}

void GridLayoutGroup::CalculateLayoutInputHorizontal() {
    LayoutGroup::CalculateLayoutInputHorizontal();
    // Prefers a roughly square grid: 10 children give a root of 3.16, hence 4 columns.
    const int32_t squareColumns = Mathf::CeilToInt(Mathf::Sqrt(float(rectChildren().Count())));
    const int32_t minColumns = IsConstrained() ? CountCells(0) : 1;
    const int32_t preferredColumns = IsConstrained() ? minColumns : squareColumns;
    SetLayoutInputForAxis(GetCombinedPadding(0) + GetLengthOfCells(minColumns, 0),
                          GetCombinedPadding(0) + GetLengthOfCells(preferredColumns, 0), kNoLayoutValue, 0);
}

void GridLayoutGroup::CalculateLayoutInputVertical() {
    const int32_t rows = IsConstrained() ? CountCells(1) : CountLines(rectChildren().Count(), CountCells(0));
    // Minimum and preferred height are equal, since the number of rows is already fixed by the
    // columns.
    const float height = GetCombinedPadding(1) + GetLengthOfCells(rows, 1);
    SetLayoutInputForAxis(height, height, kNoLayoutValue, 1);
}

void GridLayoutGroup::SetLayoutHorizontal() {
    for (const Ref<RectTransform>& child : rectChildren()) {
        if (!child) continue;
        m_Tracker.Add(this, child, kDrivenOfChildren);
        // With both anchors on the upper left corner the anchor span is zero, so sizeDelta is the
        // cell's actual size.
        child->SetAnchorMin(Vector2::up());
        child->SetAnchorMax(Vector2::up());
        child->SetSizeDelta(m_CellSize);
    }
}

void GridLayoutGroup::SetLayoutVertical() {
    const int32_t childCount = rectChildren().Count();
    if (childCount == 0) return;
    const int mainAxis = m_StartAxis == Axis::Horizontal ? 0 : 1, crossAxis = 1 - mainAxis;
    const int32_t cellsPerMainAxis = CountCells(mainAxis);

    int32_t used[2]; // columns and rows of the block of cells, which is aligned as a whole
    // Five children at 3 per row use 3 columns and 2 rows. The minimum matters when the children
    // don't fill one line, for example with INT32_MAX cells per line.
    used[mainAxis] = Mathf::Min(cellsPerMainAxis, childCount);
    used[crossAxis] = Mathf::Min(CountCells(crossAxis), CountLines(childCount, cellsPerMainAxis));
    // Depends on the order of Corner: odd values are on the right, and values from 2 up are at the
    // bottom.
    const bool isMirrored[2] = {int(m_StartCorner) % 2 == 1, int(m_StartCorner) / 2 == 1};
    const Vector2 start{GetStartOffset(0, GetLengthOfCells(used[0], 0)),
                        GetStartOffset(1, GetLengthOfCells(used[1], 1))};

    for (int32_t i = 0; i < childCount; ++i)
        for (int axis : {0, 1}) {
            // With 3 per row, child 3 gets column 3 % 3 = 0 and row 3 / 3 = 1. Starting from the
            // right, the column becomes 3 - 1 - 0 = 2.
            int32_t cell = axis == mainAxis ? i % cellsPerMainAxis : i / cellsPerMainAxis;
            if (isMirrored[axis]) cell = used[axis] - 1 - cell;
            const float pos = start[axis] + (m_CellSize[axis] + m_Spacing[axis]) * float(cell);
            SetChildAlongAxis(rectChildren()[i], axis, pos, m_CellSize[axis]);
        }
}

} // namespace UlmarEngine::UI
