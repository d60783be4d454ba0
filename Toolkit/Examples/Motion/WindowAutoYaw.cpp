/*
 * Recomputes a window's yaw in each Update from its place across the camera's viewport. OnEnable
 * supplies the camera and the transform that this needs.
 */
#include "Toolkit/Examples/Motion/WindowAutoYaw.h"
#include "ScriptApi/Graphics/Camera.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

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

// This returns to no rotation, not to the one the window had before it was enabled.
void WindowAutoYaw::OnDisable() { mTrans->SetLocalRotation(Quaternion::identity()); }

void WindowAutoYaw::Update() {
    if (!uiCamera) return;
    const float across = uiCamera->WorldToViewportPoint(mTrans->position()).x;
    // Maps 0 to 1 across the viewport onto -1 to 1: at 0.75, a yawAmount of 20 gives 10 degrees.
    mTrans->SetLocalRotation(Quaternion::Euler(0, (2 * across - 1) * yawAmount, 0));
}

} // namespace UlmarEngine::Brix
