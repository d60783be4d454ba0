#pragma once
#include "ScriptApi/UI/Layout/LayoutGroup.h"

namespace UlmarEngine::UI {

/// Arranges its children in cells of one size, regardless of their layout properties.
class GridLayoutGroup : public LayoutGroup {
public:
    static void Describe(Description<GridLayoutGroup>& type);
    enum class Corner { UpperLeft, UpperRight, LowerLeft, LowerRight };
    enum class Axis { Horizontal, Vertical };
    enum class Constraint { Flexible, FixedColumnCount, FixedRowCount };

    Corner startCorner() const { return m_StartCorner; }
    void SetStartCorner(Corner corner) { SetProperty(m_StartCorner, corner); }
    Axis startAxis() const { return m_StartAxis; } ///< Horizontal fills row by row
    void SetStartAxis(Axis axis) { SetProperty(m_StartAxis, axis); }
    Vector2 cellSize() const { return m_CellSize; }
    void SetCellSize(const Vector2& size) { SetProperty(m_CellSize, size); }
    Vector2 spacing() const { return m_Spacing; }
    void SetSpacing(const Vector2& spacing) { SetProperty(m_Spacing, spacing); }
    Constraint constraint() const { return m_Constraint; }
    void SetConstraint(Constraint constraint) { SetProperty(m_Constraint, constraint); }
    int32_t constraintCount() const { return m_ConstraintCount; } ///< number of columns or rows if that is fixed
    void SetConstraintCount(int32_t count) { SetProperty(m_ConstraintCount, Mathf::Max(1, count)); }

    void CalculateLayoutInputHorizontal() override;
    void CalculateLayoutInputVertical() override;
    void SetLayoutHorizontal() override; ///< sets the children's sizes on both axes
    void SetLayoutVertical() override;   ///< sets the children's positions on both axes

private:
    bool IsConstrained() const;
    int32_t CountCells(int axis) const;
    float GetLengthOfCells(int32_t count, int axis) const;

    Corner m_StartCorner = Corner::UpperLeft;
    Axis m_StartAxis = Axis::Horizontal;
    Vector2 m_CellSize{100, 100}, m_Spacing;
    Constraint m_Constraint = Constraint::Flexible;
    int32_t m_ConstraintCount = 2;
};

} // namespace UlmarEngine::UI
