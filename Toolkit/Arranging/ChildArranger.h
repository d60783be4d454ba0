#pragma once
#include "Toolkit/Controls/UIWidgetContainer.h"
#include "Toolkit/Core/UIWidget.h"

namespace UlmarEngine::Brix {

class UIPanel;

/// What UIGrid and UITable share. They place the children of their game object once at the start and once after each
/// request, and are disabled in between. Each describes these fields among its own, in the order that scenes store.
class ChildArranger : public UIWidgetContainer {
public:
    static void Describe(Description<ChildArranger>& type);

    enum class Sorting { None, Alphabetic, Horizontal, Vertical, Custom };
    using OnReposition = Delegate<void()>;
    using Comparison = Delegate<int(const Ref<Transform>& a, const Ref<Transform>& b)>;

    Sorting sorting = Sorting::None;
    UIWidget::Pivot pivot = UIWidget::Pivot::TopLeft; ///< the point of the whole block that lies at the origin
    bool hideInactive;                                ///< inactive children take no place
    bool keepWithinPanel = false;
    OnReposition onReposition; ///< after each layout
    Comparison onCustomSort;

    void SetRepositionNow(bool now); ///< asks for a layout in this frame or the next
    virtual void Reposition() = 0;   ///< lays out at once
    List<Ref<Transform>> GetChildList();
    void ConstrainWithinPanel();

    static int SortByName(const Ref<Transform>& a, const Ref<Transform>& b);
    static int SortHorizontal(const Ref<Transform>& a, const Ref<Transform>& b); ///< from left to right
    static int SortVertical(const Ref<Transform>& a, const Ref<Transform>& b);   ///< from top to bottom

protected:
    explicit ChildArranger(bool hideInactive) : hideInactive(hideInactive) {}

    virtual void Init();
    virtual void Start() = 0;
    virtual bool SortsChildren() const { return true; }
    virtual void Sort(List<Ref<Transform>>& list) = 0;     ///< for Custom without onCustomSort
    Vector3 GetPivotShift(const Vector2& blockSize) const; ///< of a block that runs right and down from the origin
    /// Moves the block that `placed` now forms. Children that were left out keep their places in it.
    void ShiftBlock(const List<Ref<Transform>>& placed, const Vector3& shift);
    void FinishLayout();

    bool mReposition = false;
    Ref<UIPanel> mPanel;
    bool mInitDone = false;
    Vector3 mPivotShift; ///< of the last layout

private:
    static void ShiftChild(const Ref<Transform>& child, const Vector3& shift); ///< or the target of its running spring
    void OnValidate();
};

} // namespace UlmarEngine::Brix
