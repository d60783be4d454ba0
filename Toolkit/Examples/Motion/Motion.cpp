/*
 * Moves and turns objects in response to their parent, a target, the pointer, the screen or their
 * own motion. Most of the components remember a transform and a starting state when they start or
 * are enabled, then work out a new position or rotation each frame. The two Lag components share a
 * catch-up time, and they and Spin can run on real time instead of game time.
 */
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Examples/Motion/LagPosition.h"
#include "Toolkit/Examples/Motion/LagRotation.h"
#include "Toolkit/Examples/Motion/LookAtTarget.h"
#include "Toolkit/Examples/Motion/PanWithMouse.h"
#include "Toolkit/Examples/Motion/Spin.h"
#include "Toolkit/Examples/Motion/SpinWithMouse.h"
#include "Toolkit/Examples/Motion/WindowAutoYaw.h"
#include "Toolkit/Examples/Motion/WindowDragTilt.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"
#include "Toolkit/Utilities/RealTime.h"

namespace UlmarEngine::Brix {

// Passed as a frame time to finish a blend in one step: at speed 10 the factor becomes 10000, far
// beyond full arrival at 1.
static constexpr float kCatchUpSeconds = 1000;

static float GetFrameTime(bool ignoreTimeScale) { return ignoreTimeScale ? RealTime::deltaTime() : Time::deltaTime(); }

// --- LagPosition

void LagPosition::Describe(Description<LagPosition>& type) {
    type.Class<ScriptBehaviour>("LagPosition");
    type.Field("speed", &LagPosition::speed);
    type.Field("ignoreTimeScale", &LagPosition::ignoreTimeScale);
    type.Method("Awake", &LagPosition::Awake);
    type.Method("OnEnable", &LagPosition::OnEnable);
    type.Method("Start", &LagPosition::Start);
    type.Method("Update", &LagPosition::Update);
    type.Method("OnRepositionEnd", &LagPosition::OnRepositionEnd);
    type.Method("ResetPosition", &LagPosition::ResetPosition);
}

void LagPosition::OnEnable() {
    // Enabling the object again takes its present place as the new rest position; the first time,
    // Start does so.
    if (mStarted) ResetPosition();
}

void LagPosition::Start() {
    mStarted = true;
    ResetPosition();
}

void LagPosition::ResetPosition() {
    mAbsolute = mTrans->position();
    mRelative = mTrans->localPosition();
}

void LagPosition::Update() { Interpolate(GetFrameTime(ignoreTimeScale)); }
void LagPosition::OnRepositionEnd() { Interpolate(kCatchUpSeconds); }

void LagPosition::Interpolate(float delta) {
    // Until Start has run there is no rest position to return to, so early calls leave the object
    // alone.
    const Ref<Transform> parent = mStarted ? mTrans->parent() : nullptr;
    if (!parent) return;
    const Vector3 place = parent->position() + parent->rotation() * mRelative;
    // Each axis has its own speed, so an axis at 0 stays at its remembered world coordinate while
    // the others follow.
    for (const int axis : {0, 1, 2}) mAbsolute[axis] = Mathf::Lerp(mAbsolute[axis], place[axis], delta * speed[axis]);
    mTrans->SetPosition(mAbsolute);
}

// --- LagRotation

void LagRotation::Describe(Description<LagRotation>& type) {
    type.Class<ScriptBehaviour>("LagRotation");
    type.Field("speed", &LagRotation::speed);
    type.Field("ignoreTimeScale", &LagRotation::ignoreTimeScale);
    type.Method("Start", &LagRotation::Start);
    type.Method("Update", &LagRotation::Update);
    type.Method("OnRepositionEnd", &LagRotation::OnRepositionEnd);
}

// Both rotations are read before the first blend, so the object begins at rest instead of swinging
// in from elsewhere.
void LagRotation::Start() {
    mTrans = transform();
    mRelative = mTrans->localRotation();
    mAbsolute = mTrans->rotation();
}

void LagRotation::Update() { Interpolate(GetFrameTime(ignoreTimeScale)); }
void LagRotation::OnRepositionEnd() { Interpolate(kCatchUpSeconds); }

void LagRotation::Interpolate(float delta) {
    const Ref<Transform> parent = mTrans ? mTrans->parent() : nullptr;
    if (!parent) return;
    // The result is kept in world space. Reading the transform again would include the parent's
    // latest turn, and the lag would be lost.
    mAbsolute = Quaternion::Slerp(mAbsolute, parent->rotation() * mRelative, speed * delta);
    mTrans->SetRotation(mAbsolute);
}

// --- LookAtTarget

void LookAtTarget::Describe(Description<LookAtTarget>& type) {
    type.Class<ScriptBehaviour>("LookAtTarget");
    type.Field("level", &LookAtTarget::level);
    type.Field("target", &LookAtTarget::target);
    type.Field("speed", &LookAtTarget::speed);
    type.Method("Start", &LookAtTarget::Start);
    type.Method("LateUpdate", &LookAtTarget::LateUpdate);
}

void LookAtTarget::LateUpdate() {
    constexpr float kLeastDistance = 0.001f;
    if (!target) return;
    const Vector3 direction = target->position() - mTrans->position();
    // A direction of almost no length can't be looked along.
    if (direction.magnitude() <= kLeastDistance) return;
    mTrans->SetRotation(
        Quaternion::Slerp(mTrans->rotation(), Quaternion::LookRotation(direction), speed * Time::deltaTime()));
}

// --- Spin

void Spin::Describe(Description<Spin>& type) {
    type.Class<ScriptBehaviour>("Spin");
    type.Field("rotationsPerSecond", &Spin::rotationsPerSecond);
    type.Field("ignoreTimeScale", &Spin::ignoreTimeScale);
    type.Method("Start", &Spin::Start);
    type.Method("Update", &Spin::Update);
    type.Method("FixedUpdate", &Spin::FixedUpdate);
    type.Method("ApplyDelta", &Spin::ApplyDelta);
}

// Update and FixedUpdate share the work by whether there is a rigidbody, so the turn is applied by
// one of them only. With a body it goes through the physics step, where ignoreTimeScale has no
// effect.
void Spin::Update() {
    if (!mRb) ApplyDelta(GetFrameTime(ignoreTimeScale));
}

void Spin::FixedUpdate() {
    if (mRb) ApplyDelta(Time::deltaTime());
}

void Spin::ApplyDelta(float delta) {
    // Turns become degrees: 0.1 rotations per second over 0.02 seconds is 0.1 * 0.02 * 360 = 0.72
    // degrees. Multiplying by it on the right turns the object about its own axes.
    const Quaternion turn = Quaternion::Euler(rotationsPerSecond * (delta * 360));
    if (mRb)
        mRb->MoveRotation(mRb->rotation() * turn);
    else
        transform()->SetRotation(transform()->rotation() * turn);
}

// --- SpinWithMouse

void SpinWithMouse::Describe(Description<SpinWithMouse>& type) {
    type.Class<ScriptBehaviour>("SpinWithMouse");
    type.Field("target", &SpinWithMouse::target);
    type.Field("speed", &SpinWithMouse::speed);
    type.Method("OnDrag", &SpinWithMouse::OnDrag);
}

void SpinWithMouse::OnDrag(Vector2 delta) {
    constexpr float kDegreesPerPixel = -0.5f;
    // Keeps the drag from also counting as a click when it is let go.
    CurrentPointer::SetClickNotification(UICamera::ClickNotification::None);
    const Ref<Transform> turned = target ? target : transform();
    // The turn stands on the left, so it goes about the parent's y axis however the object is
    // tilted. At speed 1, a drag of 100 pixels to the right gives -50 degrees.
    turned->SetLocalRotation(Quaternion::Euler(0, kDegreesPerPixel * delta.x * speed, 0) * turned->localRotation());
}

// --- PanWithMouse

void PanWithMouse::Describe(Description<PanWithMouse>& type) {
    type.Class<ScriptBehaviour>("PanWithMouse");
    type.Field("degrees", &PanWithMouse::degrees);
    type.Field("range", &PanWithMouse::range);
    type.Method("Start", &PanWithMouse::Start);
    type.Method("Update", &PanWithMouse::Update);
}

void PanWithMouse::Start() {
    mTrans = transform();
    mStart = mTrans->localRotation();
}

void PanWithMouse::Update() {
    constexpr float kLeastRange = 0.1f, kSpeed = 5;
    // Keeps the division in lean away from 0; the raised value is written back to the field.
    range = Mathf::Max(range, kLeastRange);
    // Maps a pixel to -1 to 1, with 0 in the middle of the screen. On a width of 1000, pixel 750
    // gives 250 / 500 = 0.5 at range 1, and the full 1 at range 0.5.
    const auto lean = [this](float pixel, int screenSize) {
        const float half = float(screenSize) * 0.5f;
        return Mathf::Clamp((pixel - half) / half / range, -1, 1);
    };
    const Vector2 pointer = UICamera::lastEventPosition();
    // Real time keeps the movement going while the game is paused by its time scale.
    mRot = Vector2::Lerp(mRot, {lean(pointer.x, Screen::width()), lean(pointer.y, Screen::height())},
                         RealTime::deltaTime() * kSpeed);
    // Built from mStart each time, so the lean doesn't add up over frames. Sideways movement turns
    // about y, and up and down about x.
    mTrans->SetLocalRotation(mStart * Quaternion::Euler(-mRot.y * degrees.y, mRot.x * degrees.x, 0));
}

// --- WindowAutoYaw

void WindowAutoYaw::Describe(Description<WindowAutoYaw>& type) {
    type.Class<ScriptBehaviour>("WindowAutoYaw");
    type.Field("updateOrder", &WindowAutoYaw::updateOrder);
    type.Field("uiCamera", &WindowAutoYaw::uiCamera);
    type.Field("yawAmount", &WindowAutoYaw::yawAmount);
    type.Method("OnEnable", &WindowAutoYaw::OnEnable);
    type.Method("OnDisable", &WindowAutoYaw::OnDisable);
    type.Method("Update", &WindowAutoYaw::Update);
}

void WindowAutoYaw::OnEnable() {
    if (!uiCamera) uiCamera = BrixTools::FindCameraForLayer(gameObject()->layer());
    mTrans = transform();
}

// Removes the last yaw, which would otherwise stay on the window once Update stops.
void WindowAutoYaw::OnDisable() { mTrans->SetLocalRotation(Quaternion::identity()); }

void WindowAutoYaw::Update() {
    if (!uiCamera) return;
    const float across = uiCamera->WorldToViewportPoint(mTrans->position()).x;
    // The viewport runs from 0 to 1, so the middle gives no yaw and the edges give the full
    // amount: at 0.75 with a yawAmount of 20 the window turns by 10 degrees.
    mTrans->SetLocalRotation(Quaternion::Euler(0, (2 * across - 1) * yawAmount, 0));
}

// --- WindowDragTilt

void WindowDragTilt::Describe(Description<WindowDragTilt>& type) {
    type.Class<ScriptBehaviour>("WindowDragTilt");
    type.Field("updateOrder", &WindowDragTilt::updateOrder);
    type.Field("degrees", &WindowDragTilt::degrees);
    type.Method("OnEnable", &WindowDragTilt::OnEnable);
    type.Method("Update", &WindowDragTilt::Update);
}

void WindowDragTilt::OnEnable() {
    mTrans = transform();
    // Without this, the first Update would take the way from an old position as a sudden drag.
    mLastPos = mTrans->position();
}

void WindowDragTilt::Update() {
    constexpr float kSpringStrength = 20;
    const Vector3 position = mTrans->position();
    // Adds the sideways movement since the last frame: 10 units at 0.5 degrees add 5. A window at
    // rest adds nothing, and the spring below brings the angle back to 0.
    mAngle += (position.x - std::exchange(mLastPos, position).x) * degrees;
    mAngle = BrixMath::SpringLerp(mAngle, 0, kSpringStrength, Time::deltaTime());
    mTrans->SetLocalRotation(Quaternion::Euler(0, 0, -mAngle));
}

} // namespace UlmarEngine::Brix
