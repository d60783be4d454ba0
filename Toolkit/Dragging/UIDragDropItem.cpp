#include "Toolkit/Dragging/UIDragDropItem.h"
#include "ScriptApi/Physics/Collider.h"
#include "ScriptApi/Physics/Collider2D.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Arranging/UITable.h"
#include "Toolkit/Buttons/ButtonTweens.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Controls/ControlCollider.h"
#include "Toolkit/Dragging/UIDragDropContainer.h"
#include "Toolkit/Dragging/UIDragDropRoot.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Scrolling/DragMath.h"
#include "Toolkit/Scrolling/UIDragScrollView.h"
#include "Toolkit/Tweens/SpringPosition.h"
#include "Toolkit/Tweens/TweenPosition.h"
#include "Toolkit/Utilities/BrixTools.h"
#include "Toolkit/Utilities/RealTime.h"
#include <ranges>

namespace UlmarEngine::Brix {

void UIDragDropItem::Describe(Description<UIDragDropItem>& type) {
    type.Class<ScriptBehaviour>("UIDragDropItem");
    type.Field("restriction", &UIDragDropItem::restriction);
    type.Field("cloneOnDrag", &UIDragDropItem::cloneOnDrag);
    type.Field("pressAndHoldDelay", &UIDragDropItem::pressAndHoldDelay);
    type.Field("interactable", &UIDragDropItem::interactable);
    type.Method("Awake", &UIDragDropItem::Awake);
    type.Method("OnEnable", &UIDragDropItem::OnEnable);
    type.Method("OnDisable", &UIDragDropItem::OnDisable);
    type.Method("Start", &UIDragDropItem::Start);
    type.Method("Update", &UIDragDropItem::Update);
    type.Method("OnPress", &UIDragDropItem::OnPress);
    type.Method("OnDragStart", &UIDragDropItem::OnDragStart);
    type.Method("OnDrag", &UIDragDropItem::OnDrag);
    type.Method("OnDragEnd", &UIDragDropItem::OnDragEnd);
    type.Method("StartDragging", &UIDragDropItem::StartDragging);
    type.ResetStatics([] { draggedItems = {}; });
}

void UIDragDropItem::Awake() {
    mTrans = transform();
    mCollider = collider();
    mCollider2D = collider2D();
}

void UIDragDropItem::Start() {
    mButton = GetComponent<UIButton>();
    mDragScrollView = GetComponent<UIDragScrollView>();
}

void UIDragDropItem::OnDisable() {
    StopDragging(UICamera::hoveredObject());
    if (gameObject()->activeInHierarchy()) return;
    // An inactive object receives no release, and its coroutines have ended.
    mPressed = false;
    RestoreScrolling();
}

// --- The gesture

void UIDragDropItem::OnPress(bool isPressed) {
    if (CurrentPointer::IsSecondaryButton()) return;
    if (isPressed && !mPressed && interactable) {
        mTouch = UICamera::currentTouch;
        mDragStartTime = RealTime::time() + pressAndHoldDelay;
        mPressed = true;
    } else if (!isPressed && mPressed && mTouch == UICamera::currentTouch) {
        // An item that was held but never moved got no OnDragEnd. One that may no longer be dragged returns.
        if (mTouch) StopDragging(interactable ? Ref(mTouch->current) : nullptr);
        mPressed = false;
        mTouch = nullptr;
    }
}

void UIDragDropItem::Update() {
    if (std::exchange(mNeedsReturn, false)) {
        MoveInto(nullptr);
        RestoreScrolling();
    }
    const bool isScrolling = mDragScrollView && mTouch && mTouch->dragStarted;
    if (restriction == Restriction::PressAndHold && mPressed && !mDragging && !isScrolling &&
        mDragStartTime < RealTime::time())
        StartDragging();
}

void UIDragDropItem::OnDragStart() {
    if (!IsOwnTouch() || restriction == Restriction::PressAndHold) return;
    const Vector2 moved = mTouch ? mTouch->totalDelta : Vector2::zero();
    if (restriction == Restriction::Horizontal && Mathf::Abs(moved.x) < Mathf::Abs(moved.y)) return;
    if (restriction == Restriction::Vertical && Mathf::Abs(moved.x) > Mathf::Abs(moved.y)) return;
    StartDragging();
}

void UIDragDropItem::OnDrag(Vector2 delta) {
    if (mDragging && IsOwnTouch()) OnDragDropMove(GetMove(delta));
}

/// Converts a movement on the screen to the parent's units, also if the UI is rotated or seen in perspective.
Vector2 UIDragDropItem::GetMove(const Vector2& pixels) const {
    const Ref<Camera> eye = BrixTools::FindCameraForLayer(gameObject()->layer());
    const Ref<Transform> space = mTrans->parent();
    if (eye && space) {
        const Vector3 place = mTrans->position();
        const Plane screen(space->rotation() * Vector3::back(), place);
        const Ray sight = eye->ScreenPointToRay(eye->WorldToScreenPoint(place) + Vector3(pixels));
        if (const std::optional<Vector3> next = DragMath::Intersect(screen, sight))
            return space->InverseTransformPoint(*next) - mTrans->localPosition();
    }
    return mRoot ? pixels * mRoot->pixelSizeAdjustment() : pixels;
}

void UIDragDropItem::OnDragEnd() {
    if (IsOwnTouch()) StopDragging(UICamera::hoveredObject());
}

void UIDragDropItem::StartDragging() {
    if (!interactable || mDragging) return;
    TakeTouchFromPart();
    if (cloneOnDrag) {
        HandOverToClone();
        return;
    }
    mDragging = true;
    OnDragDropStart();
}

void UIDragDropItem::StopDragging(const Ref<GameObject>& go) {
    if (!std::exchange(mDragging, false)) return;
    const Ref<GameObject> part = std::exchange(mHeldPart, nullptr);
    OnDragDropRelease(go);
    if (!part) return;
    UICamera::Notify(part, "OnDragEnd");
    UICamera::Notify(part, "OnPress", false);
}

/// If the finger holds a part of the item, such as its picture, the rest of the gesture goes to the item itself. The
/// part hears only how it ends.
void UIDragDropItem::TakeTouchFromPart() {
    const Ref<UICamera::MouseOrTouch> touch = mTouch ? mTouch : UICamera::currentTouch;
    const Ref<GameObject> part = touch && touch->pressStarted ? touch->pressed : nullptr; // not during a click
    if (!part || part == gameObject() || !BrixTools::IsChild(mTrans, part->transform())) return;
    if (!UICamera::currentTouch) UICamera::currentTouch = touch;
    touch->current = touch->pressed = touch->dragged = touch->last = gameObject();
    if (const Ref<UIDragScrollView> scrolling = part->GetComponent<UIDragScrollView>()) scrolling->OnPress(false);
    mHeldPart = part;
    mPressed = true;
    mTouch = touch;
}

void UIDragDropItem::HandOverToClone() {
    mPressed = false;
    const Ref<GameObject> original = gameObject();
    const Ref<GameObject> clone =
        BrixTools::AddChild(mTrans->parent() ? mTrans->parent()->gameObject() : nullptr, original);
    clone->transform()->SetLocalPosition(mTrans->localPosition());
    clone->transform()->SetLocalRotation(mTrans->localRotation());
    clone->transform()->SetLocalScale(mTrans->localScale());
    // The clone would take the pressed colour for its default.
    if (const Ref<UIButtonColor> tint = clone->GetComponent<UIButtonColor>())
        tint->SetDefaultColor(GetComponent<UIButtonColor>()->defaultColor());

    if (mTouch && mTouch->pressed == original)
        mTouch->current = mTouch->pressed = mTouch->dragged = mTouch->last = clone;
    const Ref<UIDragDropItem> carried = clone->GetComponent<UIDragDropItem>();
    carried->mTouch = mTouch;
    carried->mHeldPart = std::exchange(mHeldPart, nullptr);
    carried->mPressed = carried->mDragging = true;
    carried->Start();
    carried->OnClone(original);
    carried->OnDragDropStart();

    if (!UICamera::currentTouch) UICamera::currentTouch = mTouch;
    mTouch = nullptr;
    UICamera::Notify(original, "OnPress", false);
    UICamera::Notify(original, "OnHover", false);
}

// --- The phases

static void FlattenLocalZ(const Ref<Transform>& item) { item->SetLocalPosition(Vector2(item->localPosition())); }

void UIDragDropItem::OnDragDropStart() {
    if (!draggedItems.Contains(this)) draggedItems.Add(this);
    if (mDragScrollView) {
        // Otherwise the view would stay pressed, and ignore the wheel. With cloneOnDrag, the original gets a release.
        if (mPressed && !cloneOnDrag) mDragScrollView->OnPress(false);
        mDragScrollView->SetEnabled(false);
    }
    mNeedsScrolling = false;
    SetTouchable(false); // lets raycasts hit what lies under the item

    FindLayouts();
    mItemsBefore.Clear();
    for (int i = 0; mParent && mParent->GetChild(i) != mTrans; ++i) mItemsBefore.Add(mParent->GetChild(i));
    mAnchors.Release(mTrans);
    // A pressed button has grown. Under a parent of another scale, its tween can't undo that any more.
    const float homeScale = TweenGrowth::GetRestScale(mTrans).x;
    const Quaternion homeRotation = mTrans->localRotation();
    if (UIDragDropRoot::root) ChangeParent(UIDragDropRoot::root);
    mCarriedScale = TweenGrowth::GetRestScale(mTrans).x / homeScale;
    mCarriedRotation = mTrans->localRotation() * Quaternion::Inverse(homeRotation);
    FlattenLocalZ(mTrans);
    mRoot = BrixTools::FindInParents<UIRoot>(mParent);
    if (const Ref<TweenPosition> tween = GetComponent<TweenPosition>()) tween->SetEnabled(false);
    SpringPosition::Stop(mTrans);
    if (mTrans->parent() != mParent) AnnounceMove(); // a layout that still has the item would take it from the finger
}

void UIDragDropItem::OnDragDropMove(Vector2 delta) {
    mTrans->SetLocalPosition(mTrans->localPosition() + Vector3(delta));
}

void UIDragDropItem::OnDragDropRelease(const Ref<GameObject>& surface) {
    if (cloneOnDrag) {
        BrixTools::Destroy(gameObject());
        OnDragDropEnd();
        return;
    }
    SetTouchable(true);
    // The engine refuses to move objects to another parent while theirs is being deactivated.
    mNeedsReturn = gameObject()->activeSelf() && !gameObject()->activeInHierarchy();
    mNeedsScrolling = bool(mDragScrollView);
    if (mNeedsScrolling && gameObject()->activeInHierarchy())
        StartCoroutine(EnableDragScrollView());
    else
        RestoreScrolling();

    if (!mNeedsReturn) MoveInto(BrixTools::FindInParents<UIDragDropContainer>(surface));
    OnDragDropEnd();
}

/// Keeps the item's position on the screen, even if another camera draws the new parent.
void UIDragDropItem::ChangeParent(const Ref<Transform>& parent) {
    const Vector3 place = mTrans->position();
    const int layer = parent ? parent->gameObject()->layer() : gameObject()->layer();
    const Ref<Camera> before = BrixTools::FindCameraForLayer(gameObject()->layer()),
                      after = BrixTools::FindCameraForLayer(layer);
    mTrans->SetParent(parent);
    if (before == after || !before || !after) return;
    BrixTools::SetLayer(gameObject(), layer);
    const Plane screen(parent->rotation() * Vector3::back(), parent->position());
    const Ray sight = after->ScreenPointToRay(before->WorldToScreenPoint(place));
    if (const std::optional<Vector3> seen = DragMath::Intersect(screen, sight)) mTrans->SetPosition(*seen);
}

/// Returns the item to its old parent if there is no container. Its local scale and rotation stay as they were before
/// the drag, but for what scripts have changed since: the old and the new window may be tilted, zoomed or just opening.
void UIDragDropItem::MoveInto(const Ref<UIDragDropContainer>& container) {
    const bool hasLostItsList = mParent.Record() && !mParent;
    if (!container && hasLostItsList) return BrixTools::Destroy(gameObject());
    const Vector3 scale = mTrans->localScale() / mCarriedScale;
    const Quaternion rotation = Quaternion::Inverse(mCarriedRotation) * mTrans->localRotation();
    if (container) {
        ChangeParent(container->reparentTarget ? container->reparentTarget : container->transform());
        FlattenLocalZ(mTrans);
    } else {
        ReturnToPlace();
    }
    mTrans->SetLocalScale(scale);
    mTrans->SetLocalRotation(rotation);
    AnnounceMove(); // closes the gap in the old layout
    const Ref<Transform> lastParent = mParent;
    FindLayouts();
    mAnchors.Restore(lastParent, mParent);
    AnnounceMove();
    for (const Ref<UIDragScrollView>& part : GetComponentsInChildren<UIDragScrollView>()) part->FindScrollView();
}

/// A new child is the last one, but a list has the item back among its old neighbours.
void UIDragDropItem::ReturnToPlace() {
    ChangeParent(mParent);
    if (!mParent) return;
    mTrans->SetAsFirstSibling();
    for (const Ref<Transform>& item : std::views::reverse(mItemsBefore))
        if (item && item->parent() == mParent) item->SetAsFirstSibling();
}

void UIDragDropItem::OnDragDropEnd() { draggedItems.Remove(this); }

/// Waits until the frame ends, so that the rest of this gesture doesn't reach the scroll view.
Coroutine UIDragDropItem::EnableDragScrollView() {
    co_yield WaitForEndOfFrame();
    RestoreScrolling();
}

void UIDragDropItem::RestoreScrolling() {
    if (mNeedsReturn) return; // once enabled, the component looks for the view above the item
    if (std::exchange(mNeedsScrolling, false) && mDragScrollView) mDragScrollView->SetEnabled(true);
}

void UIDragDropItem::SetTouchable(bool touchable) {
    if (mButton)
        mButton->SetIsEnabled(touchable);
    else if (mCollider)
        mCollider->SetEnabled(touchable);
    else if (mCollider2D)
        mCollider2D->SetEnabled(touchable);
    if (!touchable)
        for (const Ref<Transform>& part : GetComponentsInChildren<Transform>())
            if (UICamera::HasCollider(part->gameObject())) mTouchableParts.Add(part);
    for (const Ref<Transform>& part : mTouchableParts)
        if (part) ControlCollider::SetEnabled(*part, touchable);
    if (touchable) mTouchableParts.Clear();
}

void UIDragDropItem::FindLayouts() {
    mParent = mTrans->parent();
    mGrid = BrixTools::FindInParents<UIGrid>(mParent);
    mTable = BrixTools::FindInParents<UITable>(mParent);
}

void UIDragDropItem::AnnounceMove() {
    BrixTools::MarkParentAsChanged(gameObject());
    if (mTable) mTable->SetRepositionNow(true);
    if (mGrid) mGrid->SetRepositionNow(true);
}

} // namespace UlmarEngine::Brix
