#pragma once
#include "Toolkit/Arranging/ChildArranger.h"

namespace UlmarEngine::Brix {

/// Arranges children of different sizes: each column is as wide as its widest cell, each row as tall as its tallest. A
/// child is measured by the widgets on it and below it.
class UITable : public ChildArranger {
public:
    static void Describe(Description<UITable>& type);
    UITable() : ChildArranger(true) {}

    enum class Direction { Down, Up };

    int columns = 0; ///< 0 puts all children in one row
    Direction direction = Direction::Down;
    UIWidget::Pivot cellAlignment = UIWidget::Pivot::TopLeft;
    Vector2 padding; ///< the margin on each side of a cell

    void Reposition() override;
    /// Lays out again the tables from an object down, inner ones first, whose children have other sizes than in the
    /// last layout, such as texts that were wrapped anew.
    static void FollowNewSizes(const Ref<GameObject>& top);

protected:
    void Start() override;
    virtual void LateUpdate();
    void Sort(List<Ref<Transform>>& list) override { list.Sort(SortByName); }
    void RepositionVariableSize(const List<Ref<Transform>>& list);

private:
    void Awake();
    void OnDestroy();
    void ScreenSizeChanged();
    bool PlaceChildren(); ///< returns false, and waits, while the table is hidden or its window closed
    bool HasNewSizes();
    Bounds Measure(const Ref<Transform>& child) const;

    struct Cell {
        Ref<Transform> child;
        Bounds bounds;
    };
    List<Cell> mCells; ///< as in the last layout
};

} // namespace UlmarEngine::Brix
