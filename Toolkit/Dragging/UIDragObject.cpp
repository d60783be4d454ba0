/*
 * Turns drags and wheel movement into movement of a target transform. A press records the touch,
 * the plane it is followed on and, if confined, the content's bounds; each drag event then moves
 * the target by the distance between two hits on that plane and may store momentum. LateUpdate
 * adds the wheel's share and spends the momentum once the touch is released. Dragging and coasting
 * share Move, which tracks an unrounded world position, and Constrain, which relies on mBounds
 * being up to date.
 */
#include "Toolkit/Dragging/UIDragObject.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Core/WholeUnits.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Scrolling/DragMath.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Tweens/SpringPosition.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"
#include "Toolkit/Utilities/RealTime.h"
#include <cassert>

namespace UlmarEngine::Brix {

void UIDragObject::Describe(Description<UIDragObject>& type) {
    type.Class<ScriptBehaviour>("UIDragObject");
    type.Field("target", &UIDragObject::target);
    type.Field("panelRegion", &UIDragObject::panelRegion);
    type.Field("scrollMomentum", &UIDragObject::scrollMomentum);
    type.Field("restrictWithinPanel", &UIDragObject::restrictWithinPanel);
    type.Field("contentRect", &UIDragObject::contentRect);
    type.Field("dragEffect", &UIDragObject::dragEffect);
    type.Field("momentumAmount", &UIDragObject::momentumAmount);
    type.Field("scale", &UIDragObject::scale, SerializeField());
    type.Field("scrollWheelFactor", &UIDragObject::scrollWheelFactor, SerializeField());
    type.Property("dragMovement", &UIDragObject::dragMovement, &UIDragObject::SetDragMovement);
    type.Method("CancelMovement", &UIDragObject::CancelMovement);
    type.Method("CancelSpring", &UIDragObject::CancelSpring);
    type.Method("OnEnable", &UIDragObject::OnEnable);
    type.Method("OnDisable", &UIDragObject::OnDisable);
    type.Method("OnPress", &UIDragObject::OnPress);
    type.Method("OnDrag", &UIDragObject::OnDrag);
    type.Method("OnScroll", &UIDragObject::OnScroll);
    type.Method("LateUpdate", &UIDragObject::LateUpdate);
}

void UIDragObject::OnEnable() {
    // The old factor is converted once: a scale of (1, 1, 0) and a factor of 2 give (2, 2, 0).
    // Zeroing it keeps later enables from overwriting scrollMomentum.
    if (scrollWheelFactor != 0) scrollMomentum = scale * std::exchange(scrollWheelFactor, 0);
    if (!contentRect && target && Application::isPlaying()) contentRect = target->GetComponent<UIWidget>();
    mTargetPos = target ? target->position() : Vector3::zero();
}

void UIDragObject::OnDisable() {
    mStarted = false;
    mPressed = false; // a disabled component ignores the release
}

// --- Bounds

static Ref<UIPanel> FindPanelAbove(const Ref<Transform>& target) {
    return target && target->parent() ? UIPanel::Find(target->parent()) : nullptr;
}

// Clearing restrictWithinPanel is lasting: a panel found by a later call doesn't turn it on again.
void UIDragObject::FindPanel() {
    panelRegion = FindPanelAbove(target);
    if (!panelRegion) restrictWithinPanel = false;
}

void UIDragObject::UpdateBounds() {
    assert(panelRegion && "Bounds are relative to a panel.");
    if (!contentRect) {
        mBounds = BrixMath::CalculateRelativeWidgetBounds(panelRegion->transform(), target);
        return;
    }
    const Matrix4x4 toPanel = panelRegion->transform()->worldToLocalMatrix();
    const Corners corners = contentRect->worldCorners();
    // Starts as a point at the first corner. Growing from default bounds would take in the panel's
    // origin, so that content from 200 to 300 would count as 0 to 300.
    mBounds = Bounds(toPanel.MultiplyPoint3x4(corners[0]), {});
    for (const Vector3& corner : corners) mBounds.Encapsulate(toPanel.MultiplyPoint3x4(corner));
}

/// Returns true if the target was outside.
bool UIDragObject::Constrain(bool immediate) {
    // Dereferences panelRegion, so callers check IsConfined first.
    if (!panelRegion->ConstrainTargetToBounds(target, mBounds, immediate)) return false;
    CancelMovement();
    return true;
}

// --- Input

void UIDragObject::OnPress(bool pressed) {
    constexpr float kAlmostPaused = 0.01f;
    if (CurrentPointer::IsSecondaryButton() || !isActiveAndEnabled() || !target) return;
    // Presses and releases are ignored at a time scale such as 0.005, but an exact 0 lets them
    // through, so dragging still works in a fully paused game.
    if (Time::timeScale() < kAlmostPaused && Time::timeScale() != 0) return;
    if (pressed && !mPressed) Grab();
    // A second touch can neither take over a held target nor release it.
    if (!pressed && mPressed && mTouchID == UICamera::currentTouchID) Release();
}

void UIDragObject::Grab() {
    mTouchID = UICamera::currentTouchID;
    mPressed = true;
    mStarted = false;
    // Has to come before UpdateBounds, because it rounds the target's position and the bounds must
    // match the result.
    CancelMovement();
    if (restrictWithinPanel && !panelRegion) FindPanel();
    if (restrictWithinPanel) {
        UpdateBounds();
        mScreen = panelRegion->GetWindowSize();
    }
    CancelSpring();

    // The touch is followed on the panel's plane. On a plane that faces the camera, the target would fall behind.
    const Ref<UIPanel> panel = panelRegion ? panelRegion : FindPanelAbove(target);
    const Ref<Component> facing = panel ? Ref<Component>(panel) : UICamera::currentCamera;
    const Quaternion rotation = facing ? facing->transform()->rotation() : Quaternion::identity();
    mPlane = Plane(rotation * Vector3::back(), UICamera::lastWorldPosition);
}

void UIDragObject::Release() {
    mPressed = false;
    // The other effects have already kept the target inside during the drag, so only this one may
    // have to bring it back.
    if (IsConfined() && dragEffect == DragEffect::MomentumAndSpring) Constrain(false);
}

void UIDragObject::OnDrag() {
    if (!mPressed || mTouchID != UICamera::currentTouchID || !isActiveAndEnabled() || !target) return;
    CurrentPointer::SetClickNotification(UICamera::ClickNotification::BasedOnDelta);
    const std::optional<Vector3> hit = DragMath::Intersect(mPlane, UICamera::currentRay());
    if (!hit) return;

    Vector3 offset = *hit - std::exchange(mLastPos, *hit);
    // On the first event of a press, mLastPos is still left over from an earlier drag or unset, so
    // that step would be a jump. It only sets the starting point.
    if (!std::exchange(mStarted, true)) offset = {};
    if (offset.x != 0 || offset.y != 0)
        offset = target->TransformDirection(Vector3::Scale(target->InverseTransformDirection(offset), scale));
    if (dragEffect != DragEffect::None) mMomentum = DragMath::AddMomentum(mMomentum, offset, momentumAmount);

    const Vector3 before = target->localPosition();
    Move(offset);
    if (!IsConfined()) return;
    // Uses the distance really moved, not the offset, since Move may round the position.
    mBounds.center = mBounds.center + (target->localPosition() - before);
    if (dragEffect != DragEffect::MomentumAndSpring) Constrain(true);
}

void UIDragObject::OnScroll(float delta) {
    if (!isActiveAndEnabled()) return;
    // A spring or a script may have moved the target since it came to rest.
    if (target && !mPressed && mMomentum.magnitude() < DragMath::kRestingMomentum) mTargetPos = target->position();
    // The subtraction here and the one in LateUpdate cancel out, so a positive delta adds momentum
    // in the direction of scrollMomentum.
    mScroll = mScroll - scrollMomentum * (delta * DragMath::kWheelToMomentum);
}

// --- Moving

void UIDragObject::Move(const Vector3& worldDelta) {
    if (!panelRegion) {
        target->SetPosition(target->position() + worldDelta);
        return;
    }
    // Small steps add up here before rounding. Ten steps of 0.4 units move the target by about 4,
    // whereas rounding the position after each step would lose them all.
    mTargetPos = mTargetPos + worldDelta;
    const Ref<Transform> parent = target->parent();
    const Vector3 local = parent ? ToWholeUnits(parent->InverseTransformPoint(mTargetPos)) : mTargetPos;
    if (const Ref<Rigidbody> body = target->rigidbody())
        body->SetPosition(parent ? parent->TransformPoint(local) : local);
    else
        target->SetLocalPosition(local);
    if (const Ref<UIScrollView> view = panelRegion->GetComponent<UIScrollView>()) view->UpdateScrollbars(true);
}

/// Where the user has put the target may be off the screen once the device is turned. What lay outside before stays
/// there: the game has moved it away, as a window that slides off when it closes.
void UIDragObject::FollowScreen() {
    // No size is recorded until a confined press, so a target that was never dragged stays where
    // it is. During a press the check is put off, not dropped, because mScreen keeps the old size.
    if (!mScreen || mPressed || !IsConfined()) return;
    const Vector2 screen = panelRegion->GetWindowSize();
    if (*mScreen == screen) return;
    const Vector2 before = std::exchange(*mScreen, screen);
    UpdateBounds();
    const Vector3 center = mBounds.center;
    // The old size decides. If the width shrinks from 1000 to 800, content centred at x = 450 was
    // within 500 and is pulled inside, while content at 600 was outside and stays.
    if (Mathf::Abs(center.x) < before.x / 2 && Mathf::Abs(center.y) < before.y / 2) Constrain(true);
}

void UIDragObject::LateUpdate() {
    if (!target) return;
    FollowScreen();
    const float deltaTime = RealTime::deltaTime();
    mMomentum = mMomentum - mScroll;
    // What remains of the wheel movement decays gradually, so one turn feeds momentum over several
    // frames.
    mScroll = BrixMath::SpringLerp(mScroll, Vector3::zero(), DragMath::kWheelDecay, deltaTime);
    if (mMomentum.magnitude() < DragMath::kRestingMomentum) return;
    // While the target is held, OnDrag moves it and momentum only fades here. Holding still before
    // letting go therefore weakens the coasting.
    if (mPressed)
        BrixMath::SpringDampen(mMomentum, DragMath::kFriction, deltaTime);
    else
        Coast(deltaTime);
}

void UIDragObject::Coast(float deltaTime) {
    if (!panelRegion) {
        FindPanel();
        mTargetPos = target->position(); // it isn't updated while there is no panel
    }
    // The same call damps mMomentum and yields the distance for this frame.
    Move(BrixMath::SpringDampen(mMomentum, DragMath::kFriction, deltaTime));
    if (IsConfined()) {
        UpdateBounds();
        // Content that is inside again needs no spring, and one left running would work against
        // the coasting.
        if (!Constrain(dragEffect == DragEffect::None)) CancelSpring();
    }
    BrixMath::SpringDampen(mMomentum, DragMath::kFriction, deltaTime); // a second time, which games are tuned to
    if (mMomentum.magnitude() < DragMath::kRestingMomentum) CancelMovement();
}

void UIDragObject::CancelMovement() {
    if (target) target->SetLocalPosition(BrixTools::Round(target->localPosition()));
    // Read after rounding, so that the next Move starts from where the target really is and not
    // from the old unrounded position.
    mTargetPos = target ? target->position() : Vector3::zero();
    mMomentum = mScroll = {};
}

void UIDragObject::CancelSpring() {
    if (target) SpringPosition::Stop(target);
}

} // namespace UlmarEngine::Brix
