/*
 * Adds pointer input to the progress bar. OnStart hooks listeners to the track and to a separate
 * thumb; their press and drag events turn the pointer into a value with GetPointerValue and pass
 * it to SetValue, which clamps, redraws and notifies. Events from a controller are ignored by
 * these handlers.
 */
#include "Toolkit/Controls/UISlider.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Controls/ControlCollider.h"
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Events/UIEventListener.h"

namespace UlmarEngine::Brix {

void UISlider::Describe(Description<UISlider>& type) {
    type.Class<UIProgressBar>("UISlider");
    type.Field("foreground", &UISlider::foreground, SerializeField());
    type.Field("rawValue", &UISlider::rawValue, SerializeField());
    type.Field("direction", &UISlider::direction, SerializeField());
    type.Field("mInverted", &UISlider::mInverted, SerializeField());
    type.Property("sliderValue", &UISlider::sliderValue, &UISlider::SetSliderValue);
}

bool UISlider::isColliderEnabled() const { return UICamera::HasCollider(gameObject()); }

void UISlider::Upgrade() {
    // The marker set at the end makes this a single conversion; a second one would overwrite
    // mValue with rawValue.
    if (direction == Direction::Upgraded) return;
    mValue = rawValue;
    if (foreground) mFG = foreground->GetComponent<UIWidget>();
    if (direction == Direction::Horizontal)
        mFill = mInverted ? FillDirection::RightToLeft : FillDirection::LeftToRight;
    else
        mFill = mInverted ? FillDirection::TopToBottom : FillDirection::BottomToTop;
    direction = Direction::Upgraded;
}

void UISlider::OnStart() {
    const Ref<UIEventListener> track =
        UIEventListener::Get(mBG && ControlCollider::Exists(*mBG) ? mBG->gameObject() : gameObject());
    track->onPress += {this, &UISlider::OnPressBackground};
    track->onDrag += {this, &UISlider::OnDragBackground};
    // A thumb that is also the foreground is skipped. UIScrollBar::OnStart hooks the foreground
    // itself, and a second hook would run the handlers twice.
    if (thumb && ControlCollider::Exists(*thumb) && (!mFG || thumb != mFG->transform()))
        ListenToHandle(thumb->gameObject());
}

void UISlider::ListenToHandle(const Ref<GameObject>& handle) {
    const Ref<UIEventListener> listener = UIEventListener::Get(handle);
    listener->onPress += {this, &UISlider::OnPressForeground};
    listener->onDrag += {this, &UISlider::OnDragForeground};
}

float UISlider::GetPointerValue() {
    // Replaces the cached camera, so that ScreenToValue casts its ray from the one handling this
    // event.
    mCam = UICamera::currentCamera;
    return ScreenToValue(UICamera::lastEventPosition());
}

void UISlider::OnPressBackground(const Ref<GameObject>&, bool isPressed) {
    if (CurrentPointer::IsController()) return;
    // Runs on press and on release, so the final value is set before onDragFinished is called.
    SetValue(GetPointerValue());
    if (!isPressed && onDragFinished != nullptr) onDragFinished();
}

void UISlider::OnDragBackground(const Ref<GameObject>&, Vector2) {
    if (!CurrentPointer::IsController()) SetValue(GetPointerValue());
}

void UISlider::OnPressForeground(const Ref<GameObject>&, bool isPressed) {
    if (CurrentPointer::IsController()) return;
    if (isPressed)
        mOffset = mFG ? value() - GetPointerValue() : 0;
    else if (onDragFinished != nullptr)
        onDragFinished();
}

void UISlider::OnDragForeground(const Ref<GameObject>&, Vector2) {
    // The sum can leave the range 0 to 1; SetValue clamps it.
    if (!CurrentPointer::IsController()) SetValue(mOffset + GetPointerValue());
}

void UISlider::OnPan(Vector2 delta) {
    if (isColliderEnabled()) UIProgressBar::OnPan(delta);
}

} // namespace UlmarEngine::Brix
