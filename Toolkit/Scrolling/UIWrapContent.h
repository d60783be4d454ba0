#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIPanel;
class UIScrollView;

/// Shows a list of any length with a few recycled children: one that scrolls out at one end is moved to the other, and
/// onInitializeItem fills it for its new place. Belongs below the panel of a horizontal or vertical scroll view. An
/// item's index is its position divided by itemSize: 0, 1, 2 to the right, but 0, -1, -2 downwards.
class UIWrapContent : public ScriptBehaviour {
public:
    static void Describe(Description<UIWrapContent>& type);
    /// wrapIndex is the index of the child, realIndex that of the item to show. A child that is out of view may be
    /// inactive, and GetComponentInChildren then finds nothing: ask for GetComponentsInChildren<T>(true).
    using OnInitializeItem = Delegate<void(const Ref<GameObject>& go, int wrapIndex, int realIndex)>;

    int itemSize = 100;
    bool cullContent = true;        ///< deactivates children that are more than one item out of view
    int minIndex = 0, maxIndex = 0; ///< if equal, the list is endless
    OnInitializeItem onInitializeItem;

    // These collect the children again, and line them up from index 0. The view's ResetPosition then scrolls there.
    virtual void SortBasedOnScrollMovement();
    virtual void SortAlphabetically();

    virtual void WrapContent(); ///< moves children that have scrolled out to the other end

protected:
    virtual void Start();
    virtual void OnMove(const Ref<UIPanel>&) { WrapContent(); }
    virtual void ResetChildPositions();
    virtual void UpdateItem(const Ref<Transform>& item, int index);
    bool CacheScrollView();

    Ref<Transform> mTrans;
    Ref<UIPanel> mPanel;
    Ref<UIScrollView> mScroll;
    bool mHorizontal = false;
    bool mFirstTime = true;
    List<Ref<Transform>> mChildren;

private:
    void LateUpdate();
    void OnValidate() { maxIndex = Mathf::Max(minIndex, maxIndex); }
    int GetAxis() const { return mHorizontal ? 0 : 1; }
    int GetItemIndex(float position) const { return Mathf::RoundToInt(position / float(itemSize)); }
    void LineUp(int (*compare)(const Ref<Transform>&, const Ref<Transform>&));

    bool mWaitsForSpace = false; ///< WrapContent has to wait for a window at scale 0 to grow
};

} // namespace UlmarEngine::Brix
