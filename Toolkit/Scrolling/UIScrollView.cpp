#include "Toolkit/Scrolling/UIScrollView.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Controls/UIProgressBar.h"
#include "Toolkit/Core/WholeUnits.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Scrolling/DragMath.h"
#include "Toolkit/Scrolling/SpringPanel.h"
#include "Toolkit/Scrolling/UICenterOnChild.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"
#include "Toolkit/Utilities/RealTime.h"
#include <cassert>
#include <cmath>

namespace UlmarEngine::Brix {

void UIScrollView::Describe(Description<UIScrollView>& type) {
    type.Class<ScriptBehaviour>("UIScrollView");
    type.Field("movement", &UIScrollView::movement);
    type.Field("dragEffect", &UIScrollView::dragEffect);
    type.Field("restrictWithinPanel", &UIScrollView::restrictWithinPanel);
    type.Field("disableDragIfFits", &UIScrollView::disableDragIfFits);
    type.Field("smoothDragStart", &UIScrollView::smoothDragStart);
    type.Field("iOSDragEmulation", &UIScrollView::iOSDragEmulation);
    type.Field("scrollWheelFactor", &UIScrollView::scrollWheelFactor);
    type.Field("momentumAmount", &UIScrollView::momentumAmount);
    type.Field("dampenStrength", &UIScrollView::dampenStrength);
    type.Field("horizontalScrollBar", &UIScrollView::horizontalScrollBar);
    type.Field("verticalScrollBar", &UIScrollView::verticalScrollBar);
    type.Field("showScrollBars", &UIScrollView::showScrollBars);
    type.Field("customMovement", &UIScrollView::customMovement);
    type.Field("contentPivot", &UIScrollView::contentPivot);
    type.Field("scale", &UIScrollView::scale);
    type.Field("relativePositionOnReset", &UIScrollView::relativePositionOnReset);
    type.Method("Awake", &UIScrollView::Awake);
    type.Method("OnEnable", &UIScrollView::OnEnable);
    type.Method("Start", &UIScrollView::Start);
    type.Method("OnDisable", &UIScrollView::OnDisable);
    type.Method("LateUpdate", &UIScrollView::LateUpdate);
    type.Method("OnPan", &UIScrollView::OnPan);
    type.Method("OnScrollBar", &UIScrollView::OnScrollBar);
    type.Method("Scroll", &UIScrollView::Scroll);
    type.Method("ResetPosition", &UIScrollView::ResetPosition);
    type.Method("UpdatePosition", &UIScrollView::UpdatePosition);
    type.Method("InvalidateBounds", &UIScrollView::InvalidateBounds);
    type.Method("DisableSpring", &UIScrollView::DisableSpring);
    type.Method<void()>("UpdateScrollbars", &UIScrollView::UpdateScrollbars);
    type.ResetStatics([] { list = {}; });
}

// --- Life

void UIScrollView::Awake() {
    // Without clipping, the panel still needs a region to keep the content in.
    if (FindPanel() && mPanel->clipping() == UIPanel::Clipping::None)
        mPanel->SetClipping(UIPanel::Clipping::ConstrainButDontClip);
    UpgradeSettings();
}

void UIScrollView::UpgradeSettings() {
    constexpr float kUnset = 0.001f;
    if (movement != Movement::Custom && scale.sqrMagnitude() > kUnset) {
        const Vector2 axes = std::exchange(scale, {});
        if (axes.Equals(Vector2{1, 0})) {
            movement = Movement::Horizontal;
        } else if (axes.Equals(Vector2{0, 1})) {
            movement = Movement::Vertical;
        } else if (axes.Equals(Vector2{1, 1})) {
            movement = Movement::Unrestricted;
        } else {
            movement = Movement::Custom;
            customMovement = axes;
        }
    }
    if (contentPivot == UIWidget::Pivot::TopLeft && relativePositionOnReset != Vector2::zero()) {
        contentPivot = BrixMath::GetPivot({relativePositionOnReset.x, 1 - relativePositionOnReset.y});
        relativePositionOnReset = {};
    }
}

void UIScrollView::OnEnable() {
    list.Add(this);
    if (mStarted && Application::isPlaying()) CheckScrollbars();
}

void UIScrollView::Start() {
    mStarted = true;
    if (Application::isPlaying()) CheckScrollbars();
}

void UIScrollView::OnDisable() {
    list.Remove(this);
    // A disabled view ignores the release.
    mPressed = false;
    mDragID = kNoDrag;
}

/// Other components may call the view before Awake has run.
bool UIScrollView::FindPanel() {
    if (!mTrans) mTrans = transform();
    if (!mPanel) mPanel = GetComponent<UIPanel>();
    return bool(mPanel);
}

// --- Geometry

/// The amount that shows contentPivot.
Vector2 UIScrollView::GetStart() const {
    const Vector2 pivot = BrixMath::GetPivotOffset(contentPivot);
    return {pivot.x, 1 - pivot.y};
}

Vector2 UIScrollView::GetAxisWeights() const {
    switch (movement) {
    case Movement::Horizontal: return {1, 0};
    case Movement::Vertical: return {0, 1};
    case Movement::Unrestricted: return {1, 1};
    case Movement::Custom: return customMovement;
    }
    return {};
}

bool UIScrollView::canMoveHorizontally() const { return GetAxisWeights().x != 0; }
bool UIScrollView::canMoveVertically() const { return GetAxisWeights().y != 0; }
bool UIScrollView::IsConfined() const {
    return restrictWithinPanel && mPanel && mPanel->clipping() != UIPanel::Clipping::None;
}

Vector2 UIScrollView::GetSoftness() const {
    assert(mPanel && "FindPanel comes first.");
    return mPanel->clipping() == UIPanel::Clipping::SoftClip ? mPanel->clipSoftness() : Vector2::zero();
}

Bounds UIScrollView::bounds() {
    if (!mCalculatedBounds) {
        mTrans = transform();
        mCalculatedBounds = BrixTools::HasSpace(mTrans);
        mBounds = BrixMath::CalculateRelativeWidgetBounds(mTrans, mTrans);
    }
    return mBounds;
}

bool UIScrollView::shouldMoveHorizontally() {
    return FindPanel() && Mathf::RoundToInt(bounds().size().x + GetSoftness().x * 2 - mPanel->width()) > 0;
}

bool UIScrollView::shouldMoveVertically() {
    return FindPanel() && Mathf::RoundToInt(bounds().size().y + GetSoftness().y * 2 - mPanel->height()) > 0;
}

bool UIScrollView::shouldMove() {
    if (!disableDragIfFits) return true;
    if (!FindPanel()) return false;
    const Vector4 clip = mPanel->finalClipRegion();
    const Bounds content = bounds();
    const auto sticksOut = [&](int axis, float viewSize, int screenSize) {
        const float half = (viewSize == 0 ? float(screenSize) : viewSize) * 0.5f;
        return content.min()[axis] < clip[axis] - half || content.max()[axis] > clip[axis] + half;
    };
    return (canMoveHorizontally() && sticksOut(0, clip.z, Screen::width())) ||
           (canMoveVertically() && sticksOut(1, clip.w, Screen::height()));
}

// --- Moving

void UIScrollView::SetCurrentMomentum(const Vector3& momentum) {
    mMomentum = momentum;
    mShouldMove = true;
}

void UIScrollView::StopCoasting() {
    mMomentum = {};
    mScroll = 0;
}

void UIScrollView::DisableSpring() {
    if (const Ref<SpringPanel> spring = GetComponent<SpringPanel>()) spring->SetEnabled(false);
}

void UIScrollView::MoveRelative(const Vector3& relative) {
    if (!FindPanel()) return;
    if (!mWindow && enabled()) {
        mRequests->move += relative;
        return;
    }
    mTrans->SetLocalPosition(mTrans->localPosition() + relative);
    mPanel->SetClipOffset(mPanel->clipOffset() - Vector2(relative));
    UpdateScrollbars(false);
}

void UIScrollView::MoveAbsolute(const Vector3& absolute) {
    if (FindPanel()) MoveRelative(mTrans->InverseTransformPoint(absolute) - mTrans->InverseTransformPoint({}));
}

void UIScrollView::SetDragAmount(float x, float y, bool updateScrollbars) {
    for (float* amount : {&x, &y})
        if (std::isnan(*amount)) *amount = 0; // from 0 / 0, the place of an only row
    if (!FindPanel()) return;
    DisableSpring();
    if (!mIgnoreCallbacks) StopCoasting(); // or a flick would carry the content on from there
    if (!MustWait()) return Place({x, y}, updateScrollbars);
    mWindow.reset();
    mRequests->amount = {x, y};
    mRequests->move = {};
    StopCoasting();
    TellBars(x, y); // whose handlers may scroll, and so open it
    Open();
}

void UIScrollView::Place(const Vector2& amount, bool updateScrollbars) {
    mAmount = amount;
    mWindow = mPanel->baseClipRegion();
    const Bounds content = bounds();
    if (content.extents.x == 0 || content.extents.y == 0) return;

    // The middle of the view ranges from low to high.
    const Vector4 clip = mPanel->finalClipRegion();
    const Vector2 inset = Vector2{clip.z, clip.w} * 0.5f - GetSoftness();
    const Vector2 low = Vector2(content.min()) + inset, high = Vector2(content.max()) - inset;
    const Vector2 middle{canMoveHorizontally() ? Mathf::Lerp(low.x, high.x, amount.x) : clip.x,
                         canMoveVertically() ? Mathf::Lerp(high.y, low.y, amount.y) : clip.y};

    if (!updateScrollbars)
        mTrans->SetLocalPosition(mTrans->localPosition() + Vector3{clip.x - middle.x, clip.y - middle.y, 0});
    mPanel->SetClipOffset(middle - Vector2{mWindow->x, mWindow->y});
    if (updateScrollbars) UpdateScrollbars(mDragID == kNoDrag);
}

void UIScrollView::ResetPosition() {
    if (!enabled()) return;
    InvalidateBounds();
    const Vector2 start = GetStart();
    SetDragAmount(start.x, start.y, false);
    UpdateScrollbars(mDragID == kNoDrag);
}

bool UIScrollView::RestrictWithinBounds(bool instant, bool horizontal, bool vertical) {
    constexpr float kInsideSquared = 0.1f, kBlocked = 0.01f;
    constexpr float kSpringStrength = 8;
    if (!mPanel) return false;
    if (MustWait()) {
        mRequests->restriction = true;
        return false;
    }
    const Bounds content = bounds();
    Vector3 correction = mPanel->CalculateConstrainOffset(content.min(), content.max());
    if (!horizontal) correction.x = 0;
    if (!vertical) correction.y = 0;
    if (correction.sqrMagnitude() <= kInsideSquared) return false;

    if (!instant && dragEffect == DragEffect::MomentumAndSpring) {
        SpringPanel::Begin(mPanel->gameObject(), ToWholeUnits(mTrans->localPosition() + correction), kSpringStrength);
        return true;
    }
    MoveRelative(correction);
    for (const int axis : {0, 1, 2})
        if (Mathf::Abs(correction[axis]) > kBlocked) mMomentum[axis] = 0;
    mScroll = 0;
    return true;
}

// --- Input

/// Whether another finger holds the content, which would jump to the current one.
bool UIScrollView::BelongsToAnotherTouch(bool pressed) const {
    const Ref<UICamera::MouseOrTouch>& touch = UICamera::currentTouch;
    if (!mTouch || !touch || touch == mTouch) return false;
    return !pressed || mPressed;
}

void UIScrollView::Press(bool pressed) {
    if (CurrentPointer::IsController() || BelongsToAnotherTouch(pressed)) return;
    if (smoothDragStart && pressed) {
        mDragStarted = false;
        mDragStartOffset = {};
    }
    if (!isActiveAndEnabled() || !FindPanel()) return;
    if (!pressed) mDragID = kNoDrag;

    InvalidateBounds();
    mShouldMove = shouldMove();
    mPressed = pressed && mShouldMove;
    if (!mShouldMove) return;
    if (pressed)
        Grab();
    else
        Release();
}

void UIScrollView::Grab() {
    mTouch = UICamera::currentTouch;
    mHandle = mTouch && mTouch->pressed ? mTouch->pressed : gameObject();
    StopCoasting();
    DisableSpring();
    mLastPos = UICamera::lastWorldPosition;
    mPlane = Plane(mTrans->rotation() * Vector3::back(), mLastPos);
    mPanel->SetClipOffset(ToWholeUnits(mPanel->clipOffset()));
    mTrans->SetLocalPosition(ToWholeUnits(mTrans->localPosition()));
    if (!smoothDragStart) BeginDrag({});
}

void UIScrollView::BeginDrag(const Vector2& startOffset) {
    mDragStarted = true;
    mDragStartOffset = startOffset;
    if (onDragStarted != nullptr) onDragStarted();
}

void UIScrollView::Release() {
    if (centerOnChild) {
        centerOnChild->Recenter();
        return;
    }
    if (IsConfined()) RestrictWithinBounds(dragEffect == DragEffect::None, canMoveHorizontally(), canMoveVertically());
    if (mDragStarted && onDragFinished != nullptr) onDragFinished();
    if (!mShouldMove && onStoppedMoving != nullptr) onStoppedMoving();
}

/// An item that is destroyed, deactivated or switched off under the finger doesn't pass the release on.
void UIScrollView::ReleaseIfMissed() {
    const bool isHeld = BrixTools::GetActive(mHandle) && (!mTouch || mTouch->pressed == mHandle);
    if (!mPressed || isHeld) return;
    mPressed = false;
    mDragID = kNoDrag;
    InvalidateBounds();
    Release();
}

void UIScrollView::Drag() {
    const Ref<UICamera::MouseOrTouch> touch = UICamera::currentTouch;
    if (CurrentPointer::IsController() || !isActiveAndEnabled() || !mShouldMove || !touch || !FindPanel()) return;
    if (mTouch && mTouch != touch) return;
    if (mDragID == kNoDrag) mDragID = UICamera::currentTouchID;
    touch->clickNotification = UICamera::ClickNotification::BasedOnDelta;
    if (smoothDragStart && !mDragStarted) BeginDrag(touch->totalDelta);
    if (!Ref(this)) return; // onDragStarted has destroyed the view

    const Vector2 pointer = smoothDragStart ? touch->pos - mDragStartOffset : touch->pos;
    const std::optional<Vector3> hit = DragMath::Intersect(mPlane, UICamera::currentCamera->ScreenPointToRay(pointer));
    if (!hit) return;
    const Vector3 local = mTrans->InverseTransformDirection(*hit - std::exchange(mLastPos, *hit));
    Follow(mTrans->TransformDirection(Vector2::Scale(local, GetAxisWeights())));
}

void UIScrollView::Follow(const Vector3& offset) {
    constexpr float kOverscrollSpeed = 0.5f;
    const bool springs = dragEffect == DragEffect::MomentumAndSpring;
    const bool resists = iOSDragEmulation && springs && IsOverscrolled();
    const float speed = resists ? kOverscrollSpeed : 1;
    mMomentum = dragEffect == DragEffect::None ? Vector3::zero()
                                               : DragMath::AddMomentum(mMomentum, offset, momentumAmount) * speed;
    MoveAbsolute(offset * speed);
    if (IsConfined() && !springs) RestrictWithinBounds(true, canMoveHorizontally(), canMoveVertically());
}

bool UIScrollView::IsOverscrolled() {
    const Bounds content = bounds();
    return mPanel->CalculateConstrainOffset(content.min(), content.max()).magnitude() > 1;
}

void UIScrollView::Scroll(float delta) {
    if (!isActiveAndEnabled() || scrollWheelFactor == 0) return;
    DisableSpring();
    if (shouldMove()) mShouldMove = true;
    mScroll = DragMath::AddWheel(mScroll, delta, scrollWheelFactor);
}

void UIScrollView::OnPan(Vector2 delta) {
    if (horizontalScrollBar) horizontalScrollBar->OnPan(delta);
    if (verticalScrollBar) verticalScrollBar->OnPan(delta);
    if (horizontalScrollBar || verticalScrollBar) return;
    if (canMoveHorizontally())
        Scroll(delta.x);
    else if (canMoveVertically())
        Scroll(delta.y);
}

// --- Each frame

void UIScrollView::LateUpdate() {
    if (!Application::isPlaying()) return;
    const float deltaTime = RealTime::deltaTime();
    Open();
    ReleaseIfMissed();
    FadeScrollbars(deltaTime);
    if (!mShouldMove) return;

    if (mPressed) {
        mScroll = 0;
        BrixMath::SpringDampen(mMomentum, DragMath::kFriction, deltaTime); // a resting finger throws nothing
        return;
    }
    if (mMomentum.magnitude() > DragMath::kRestingMomentum || mScroll != 0) {
        Coast(deltaTime);
        return;
    }
    mMomentum = {};
    if (const Ref<SpringPanel> spring = GetComponent<SpringPanel>(); spring && spring->enabled()) return;
    mShouldMove = false;
    if (onStoppedMoving != nullptr) onStoppedMoving();
}

void UIScrollView::Coast(float deltaTime) {
    constexpr float kSpentWheel = 1e-6f; // the exponential decay never reaches 0
    mMomentum = mMomentum - mTrans->TransformDirection(GetAxisWeights() * (mScroll * DragMath::kWheelToMomentum));
    mScroll = BrixMath::SpringLerp(mScroll, 0, DragMath::kWheelDecay, deltaTime);
    if (Mathf::Abs(mScroll) < kSpentWheel) mScroll = 0;
    MoveAbsolute(BrixMath::SpringDampen(mMomentum, dampenStrength, deltaTime));

    if (!BrixTools::IsActive(centerOnChild)) {
        if (IsConfined()) RestrictWithinBounds(false, canMoveHorizontally(), canMoveVertically());
    } else if (centerOnChild->nextPageThreshold == 0) {
        centerOnChild->Recenter();
    } else {
        StopCoasting(); // only the spring turns pages
    }
    if (onMomentumMove != nullptr) onMomentumMove();
}

} // namespace UlmarEngine::Brix
