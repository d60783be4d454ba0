#pragma once
#include "Toolkit/Dragging/CarriedAnchors.h"
#include "Toolkit/Events/UICamera.h"

namespace UlmarEngine::Brix {

class UIButton;
class UIDragDropContainer;
class UIDragScrollView;
class UIGrid;
class UIRoot;
class UITable;

/// An item that the user can drag out of its grid, table or scroll view. Dropped, it moves to the UIDragDropContainer
/// under the touch, or back to its old parent. Derived classes extend the four OnDragDrop phases.
class UIDragDropItem : public ScriptBehaviour {
public:
    static void Describe(Description<UIDragDropItem>& type);

    /// How a drag begins. Horizontal and Vertical leave drags along the other axis to a scroll view.
    enum class Restriction { None, Horizontal, Vertical, PressAndHold };

    static inline List<Ref<UIDragDropItem>> draggedItems; ///< the items that are being dragged

    Restriction restriction = Restriction::None;
    bool cloneOnDrag = false;    ///< drags a copy, which is destroyed when dropped
    float pressAndHoldDelay = 1; ///< the duration of PressAndHold, in seconds of real time
    bool interactable = true;

    virtual void StartDragging();
    void StopDragging(const Ref<GameObject>& go); ///< drops the item on `go`

protected:
    virtual void Awake();
    virtual void OnEnable() {}
    virtual void OnDisable();
    virtual void Start();
    virtual void OnPress(bool isPressed);
    virtual void Update();
    virtual void OnDragStart();
    virtual void OnClone(const Ref<GameObject>& /*original*/) {} ///< called on the copy
    virtual void OnDrag(Vector2 delta);
    virtual void OnDragEnd();

    virtual void OnDragDropStart();
    virtual void OnDragDropMove(Vector2 delta); ///< the movement is in the parent's units
    virtual void OnDragDropRelease(const Ref<GameObject>& surface);
    virtual void OnDragDropEnd();
    Coroutine EnableDragScrollView();

    Ref<Transform> mTrans, mParent;
    float mCarriedScale = 1; ///< its local scale while it is carried, relative to that in mParent
    Quaternion mCarriedRotation = Quaternion::identity(); ///< as mCarriedScale
    Ref<Collider> mCollider;
    Ref<Collider2D> mCollider2D;
    Ref<UIButton> mButton;
    Ref<UIRoot> mRoot;
    Ref<UIGrid> mGrid;
    Ref<UITable> mTable;
    float mDragStartTime = 0; ///< when PressAndHold begins the drag, in real time
    Ref<UIDragScrollView> mDragScrollView;
    bool mPressed = false;
    bool mDragging = false;
    Ref<UICamera::MouseOrTouch> mTouch;

private:
    bool IsOwnTouch() const { return interactable && enabled() && mTouch == UICamera::currentTouch; }
    void TakeTouchFromPart();
    void HandOverToClone();
    void SetTouchable(bool touchable);
    Vector2 GetMove(const Vector2& pixels) const;
    void ChangeParent(const Ref<Transform>& parent);
    void MoveInto(const Ref<UIDragDropContainer>& container);
    void ReturnToPlace();
    void FindLayouts();
    void AnnounceMove();
    void RestoreScrolling();

    Ref<GameObject> mHeldPart;            ///< where the finger lifted the item, unless that was the item itself
    List<Ref<Transform>> mTouchableParts; ///< their colliders are off during the drag
    List<Ref<Transform>> mItemsBefore;    ///< the siblings that came first when it was lifted
    CarriedAnchors mAnchors;
    bool mNeedsReturn = false;    ///< its screen was hidden during the drag; it returns to its parent when active
    bool mNeedsScrolling = false; ///< mDragScrollView has yet to be enabled after the drop
};

} // namespace UlmarEngine::Brix
