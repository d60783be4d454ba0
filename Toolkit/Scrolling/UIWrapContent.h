#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::Brix {

class UIPanel;
class UIScrollView;

/// Shows a list of any length with a few recycled children: one that scrolls out at one end is moved to the other, and
/// onInitializeItem fills it for its new place. Belongs below the panel of a horizontal or vertical scroll view. An
/// item's index is its position divided by itemSize: 0, 1, 2 to the right, but 0, -1, -2 downwards. The view's own
/// scroll bars measure only the children; the LongListBar of the sample Market shows how to scroll the whole list.
class UIWrapContent : public ScriptBehaviour {
public:
    static void Describe(Description<UIWrapContent>& type);
    /// wrapIndex is the index of the child, realIndex that of the item to show. A child that is out of view may be
    /// inactive, and GetComponentInChildren then finds nothing: ask for GetComponentsInChildren<T>(true).
    using OnInitializeItem = Delegate<void(const Ref<GameObject>& go, int wrapIndex, int realIndex)>;

    int itemSize = 100;
    bool cullContent = true; ///< deactivates children that are more than one item out of view, or that have no item
    /// The first and last item. If equal, the list is endless. For a single item, leave room for two, and let
    /// onInitializeItem set the second child's alpha to 0.
    int minIndex = 0, maxIndex = 0;
    OnInitializeItem onInitializeItem; ///< to be set in Awake, since Start fills the children

    // These collect the children again, line them up from index 0 and fill them. Call one when the items have changed,
    // and then the view's ResetPosition to begin at the first item, or WrapContent to stay in place.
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
    int GetItemIndex(const Ref<Transform>& child) const { return GetItemIndex(child->localPosition()[GetAxis()]); }
    bool IsInRange(int index) const { return minIndex == maxIndex || (index >= minIndex && index <= maxIndex); }
    void Cull(const Ref<GameObject>& go, bool isItem, bool isInView);
    void LineUp(int (*compare)(const Ref<Transform>&, const Ref<Transform>&));

    bool mWaitsForSpace = false; ///< WrapContent has to wait for a window at scale 0 to grow
};

} // namespace UlmarEngine::Brix
