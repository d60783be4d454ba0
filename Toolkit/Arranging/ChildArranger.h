#pragma once
#include "Toolkit/Controls/UIWidgetContainer.h"
#include "Toolkit/Core/UIWidget.h"

namespace UlmarEngine::Brix {

class UIPanel;

/// The common base of UIGrid and UITable, which arrange the children of their game object. A layout runs at the start
/// and after each request; in between, the component is disabled. The derived classes describe these fields, in the
/// order that scenes store.
class ChildArranger : public UIWidgetContainer {
public:
    static void Describe(Description<ChildArranger>& type);

    enum class Sorting { None, Alphabetic, Horizontal, Vertical, Custom };
    using OnReposition = Delegate<void()>;
    using Comparison = Delegate<int(const Ref<Transform>& a, const Ref<Transform>& b)>;

    Sorting sorting = Sorting::None;
    UIWidget::Pivot pivot = UIWidget::Pivot::TopLeft; ///< the point of the arranged block that lies at the origin
    bool hideInactive;                                ///< leaves inactive children out of the layout
    bool keepWithinPanel = false; ///< after a layout, a list that got shorter leaves no gap in its scroll view
    OnReposition onReposition;    ///< called after each layout
    Comparison onCustomSort;

    void SetRepositionNow(bool now); ///< true requests a layout in this frame or the next
    virtual void Reposition() = 0;   ///< lays out at once
    List<Ref<Transform>> GetChildList();
    void ConstrainWithinPanel();

    static int SortByName(const Ref<Transform>& a, const Ref<Transform>& b);
    static int SortHorizontal(const Ref<Transform>& a, const Ref<Transform>& b); ///< orders from left to right
    static int SortVertical(const Ref<Transform>& a, const Ref<Transform>& b);   ///< orders from top to bottom

protected:
    explicit ChildArranger(bool hideInactive) : hideInactive(hideInactive) {}

    virtual void Init();
    virtual void Start() = 0;
    virtual bool SortsChildren() const { return true; }
    virtual void Sort(List<Ref<Transform>>& list) = 0; ///< used by Sorting::Custom if onCustomSort isn't set
    /// Returns the shift that brings the pivot of a block to the origin, from which it extends right and down.
    Vector3 GetPivotShift(const Vector2& blockSize) const;
    /// Shifts the children that have just been placed. Those left out of the layout keep their places relative to them.
    void ShiftBlock(const List<Ref<Transform>>& placed, const Vector3& shift);
    void FinishLayout();
    /// True while the layout's own object is hidden, and so seems to have no children to place.
    bool MustWait() const { return hideInactive && !gameObject()->activeInHierarchy(); }

    bool mReposition = false;
    Ref<UIPanel> mPanel;
    bool mInitDone = false;
    Vector3 mPivotShift; ///< the shift of the last layout

private:
    /// While a spring moves the child, its target is shifted instead.
    static void ShiftChild(const Ref<Transform>& child, const Vector3& shift);
    void OnValidate();
};

} // namespace UlmarEngine::Brix
