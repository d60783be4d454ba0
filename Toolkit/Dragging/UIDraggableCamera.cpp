/*
 * Pans a camera with pointer drags and the mouse wheel while keeping its view within the bounds of
 * a widget tree. Press measures the content and stops whatever motion is left. Drag moves the
 * camera at once and feeds the step into the momentum, while Scroll just gathers wheel movement
 * that Update later turns into momentum. After the release, Update spends the momentum frame by
 * frame, measures the content again and pulls the view back if it has left the bounds.
 */
#include "Toolkit/Dragging/UIDraggableCamera.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Services/Debug.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Scrolling/DragMath.h"
#include "Toolkit/Tweens/SpringPosition.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"
#include "Toolkit/Utilities/RealTime.h"

namespace UlmarEngine::Brix {

void UIDraggableCamera::Describe(Description<UIDraggableCamera>& type) {
    type.Class<ScriptBehaviour>("UIDraggableCamera");
    type.Field("rootForBounds", &UIDraggableCamera::rootForBounds);
    type.Field("scale", &UIDraggableCamera::scale);
    type.Field("scrollWheelFactor", &UIDraggableCamera::scrollWheelFactor);
    type.Field("dragEffect", &UIDraggableCamera::dragEffect);
    type.Field("smoothDragStart", &UIDraggableCamera::smoothDragStart);
    type.Field("momentumAmount", &UIDraggableCamera::momentumAmount);
    type.Method("Start", &UIDraggableCamera::Start);
    type.Method("Update", &UIDraggableCamera::Update);
}

void UIDraggableCamera::Start() {
    mCam = camera();
    mTrans = transform();
    mRoot = BrixTools::FindInParents<UIRoot>(gameObject());
    if (rootForBounds) return;
    Debug::LogError(BrixTools::GetHierarchy(gameObject()) + " needs rootForBounds, to know how far it may go", this);
    // Update measures rootForBounds without checking it, so the component must not run without
    // one. Scroll ignores a disabled component too.
    SetEnabled(false);
}

Vector3 UIDraggableCamera::CalculateConstrainOffset() const {
    // A zero offset reads as "inside" in ConstrainToBounds, so a camera without content is left
    // where it is.
    if (!mCam || !rootForBounds || rootForBounds->childCount() == 0) return {};
    const Rect viewport = mCam->rect();
    const auto toWorld = [this](float x, float y) {
        // The viewport is in fractions of the screen: on a screen 1920 wide, an x of 0.5 becomes
        // pixel 960.
        return mCam->ScreenToWorldPoint({x * float(Screen::width()), y * float(Screen::height()), 0});
    };
    return BrixMath::ConstrainRect(mBounds.min(), mBounds.max(), toWorld(viewport.xMin(), viewport.yMin()),
                                   toWorld(viewport.xMax(), viewport.yMax()));
}

bool UIDraggableCamera::ConstrainToBounds(bool immediate) {
    constexpr float kSpringStrength = 13;
    const Vector3 offset = CalculateConstrainOffset();
    if (offset.sqrMagnitude() == 0) return false;
    const Vector3 inside = mTrans->position() - offset;
    if (immediate) {
        mTrans->SetPosition(inside);
        return true;
    }
    const Ref<SpringPosition> spring = SpringPosition::Begin(gameObject(), inside, kSpringStrength);
    spring->ignoreTimeScale = true;
    spring->worldSpace = true;
    return true;
}

void UIDraggableCamera::MoveBy(const Vector2& offset) {
    transform()->SetLocalPosition(transform()->localPosition() + Vector3(offset));
}

void UIDraggableCamera::Press(bool isPressed) {
    if (isPressed) mDragStarted = false;
    if (!rootForBounds) return;
    mPressed = isPressed;
    if (isPressed) {
        mBounds = BrixMath::CalculateAbsoluteWidgetBounds(rootForBounds);
        mMomentum = {};
        mScroll = 0;
        SpringPosition::Stop(this);
    } else if (dragEffect == DragEffect::MomentumAndSpring) {
        ConstrainToBounds(false);
    }
}

void UIDraggableCamera::Drag(Vector2 delta) {
    // After a press the exchange hands back false once, so that event is dropped and the later
    // ones pass.
    if (smoothDragStart && !std::exchange(mDragStarted, true)) return;
    CurrentPointer::SetClickNotification(UICamera::ClickNotification::BasedOnDelta);
    // The camera moves against the pointer, so that the content seems to follow it. A delta of
    // (10, 0) with an adjustment of 2 and a scale of 1 gives (-20, 0).
    const Vector2 offset = Vector2::Scale(-delta * (mRoot ? mRoot->pixelSizeAdjustment() : 1), scale);
    MoveBy(offset);
    mMomentum = DragMath::AddMomentum(mMomentum, offset, momentumAmount);
    if (dragEffect != DragEffect::MomentumAndSpring && ConstrainToBounds(true)) {
        // Momentum kept here would push against the edge again after the release.
        mMomentum = {};
        mScroll = 0;
    }
}

void UIDraggableCamera::Scroll(float delta) {
    if (isActiveAndEnabled()) mScroll = DragMath::AddWheel(mScroll, delta, scrollWheelFactor);
}

void UIDraggableCamera::Update() {
    constexpr float kWheelToMomentum = 20, kRestingMomentum = 0.01f; // the momentum is in local units here
    const float deltaTime = RealTime::deltaTime();
    if (mPressed) {
        SpringPosition::Stop(this);
        mScroll = 0;
    }
    // With a scale of 1, a mScroll of 0.1 adds 2 in this frame, and what is left of it after the
    // decay adds more in the next.
    mMomentum = mMomentum + scale * (mScroll * kWheelToMomentum);
    mScroll = BrixMath::SpringLerp(mScroll, 0, DragMath::kWheelDecay, deltaTime);

    const bool coasts = !mPressed && mMomentum.magnitude() > kRestingMomentum;
    const Vector2 step = BrixMath::SpringDampen(mMomentum, DragMath::kFriction, deltaTime);
    if (!coasts) {
        mScroll = 0;
        return;
    }
    MoveBy(step);
    mBounds = BrixMath::CalculateAbsoluteWidgetBounds(rootForBounds);
    // A spring from an earlier frame would work against the coasting once the view is inside
    // again.
    if (!ConstrainToBounds(dragEffect == DragEffect::None)) SpringPosition::Stop(this);
}

} // namespace UlmarEngine::Brix
