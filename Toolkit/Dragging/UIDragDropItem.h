#pragma once
#include "Toolkit/Events/UICamera.h"

namespace UlmarEngine::Brix {

class UIButton;
class UIDragDropContainer;
class UIDragScrollView;
class UIGrid;
class UIRoot;
class UITable;

/// Something that the user picks up, carries and drops. It leaves its grid, table or scroll view, and ends in the
/// UIDragDropContainer under the touch or back in its old parent. Derived classes extend the four OnDragDrop phases.
class UIDragDropItem : public ScriptBehaviour {
public:
    static void Describe(Description<UIDragDropItem>& type);

    /// When it lifts. Horizontal and Vertical leave drags along the other axis to a scroll view.
    enum class Restriction { None, Horizontal, Vertical, PressAndHold };

    static inline List<Ref<UIDragDropItem>> draggedItems; ///< those that are being carried

    Restriction restriction = Restriction::None;
    bool cloneOnDrag = false;    ///< a copy takes over the touch, and is destroyed when dropped
    float pressAndHoldDelay = 1; ///< in real seconds
    bool interactable = true;

    virtual void StartDragging();
    void StopDragging(const Ref<GameObject>& go); ///< drops it on that

protected:
    virtual void Awake();
    virtual void OnEnable() {}
    virtual void OnDisable();
    virtual void Start();
    virtual void OnPress(bool isPressed);
    virtual void Update();
    virtual void OnDragStart();
    virtual void OnClone(const Ref<GameObject>& /*original*/) {} ///< on the copy
    virtual void OnDrag(Vector2 delta);
    virtual void OnDragEnd();

    virtual void OnDragDropStart();
    virtual void OnDragDropMove(Vector2 delta); ///< in its parent's units
    virtual void OnDragDropRelease(const Ref<GameObject>& surface);
    virtual void OnDragDropEnd();
    Coroutine EnableDragScrollView();

    Ref<Transform> mTrans, mParent;
    Ref<Collider> mCollider;
    Ref<Collider2D> mCollider2D;
    Ref<UIButton> mButton;
    Ref<UIRoot> mRoot;
    Ref<UIGrid> mGrid;
    Ref<UITable> mTable;
    float mDragStartTime = 0; ///< the real time at which a held item lifts
    Ref<UIDragScrollView> mDragScrollView;
    bool mPressed = false;
    bool mDragging = false;
    Ref<UICamera::MouseOrTouch> mTouch;

private:
    bool IsOwnTouch() const { return interactable && enabled() && mTouch == UICamera::currentTouch; }
    void HandOverToClone();
    void SetTouchable(bool touchable);
    Vector2 GetMove(const Vector2& pixels) const;
    void ChangeParent(const Ref<Transform>& parent);
    void MoveInto(const Ref<UIDragDropContainer>& container);
    void FindLayouts();
    void AnnounceMove();
    void RestoreScrolling();

    bool mOwesReturn = false;    ///< its screen was hidden while it was carried; it goes back once that shows again
    bool mOwesScrolling = false; ///< it has been dropped, and its forwarder is still disabled
};

} // namespace UlmarEngine::Brix
