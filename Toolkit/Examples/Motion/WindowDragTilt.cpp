/*
 * Adds tilt for each sideways movement since the last Update, while a spring draws the angle back
 * to 0.
 */
#include "Toolkit/Examples/Motion/WindowDragTilt.h"
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Utilities/BrixMath.h"

namespace UlmarEngine::Brix {

void WindowDragTilt::Describe(Description<WindowDragTilt>& type) {
    type.Class<ScriptBehaviour>("WindowDragTilt");
    type.Field("updateOrder", &WindowDragTilt::updateOrder);
    type.Field("degrees", &WindowDragTilt::degrees);
    type.Method("OnEnable", &WindowDragTilt::OnEnable);
    type.Method("Update", &WindowDragTilt::Update);
}

void WindowDragTilt::OnEnable() {
    mTrans = transform();
    // Starting from the present position keeps movement made while disabled from counting as a
    // jump.
    mLastPos = mTrans->position();
}

void WindowDragTilt::Update() {
    constexpr float kSpringStrength = 20;
    const Vector3 position = mTrans->position();
    // The exchange stores the new position and yields the old one. Moving by 0.5 units at 30
    // degrees adds 15.
    mAngle += (position.x - std::exchange(mLastPos, position).x) * degrees;
    mAngle = BrixMath::SpringLerp(mAngle, 0, kSpringStrength, Time::deltaTime());
    mTrans->SetLocalRotation(Quaternion::Euler(0, 0, -mAngle));
}

} // namespace UlmarEngine::Brix
