/*
 * Turns the target, or else this object's own transform, in proportion to the sideways part of
 * each drag step.
 */
#include "Toolkit/Examples/Motion/SpinWithMouse.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Events/CurrentPointer.h"

namespace UlmarEngine::Brix {

void SpinWithMouse::Describe(Description<SpinWithMouse>& type) {
    type.Class<ScriptBehaviour>("SpinWithMouse");
    type.Field("target", &SpinWithMouse::target);
    type.Field("speed", &SpinWithMouse::speed);
    type.Method("OnDrag", &SpinWithMouse::OnDrag);
}

void SpinWithMouse::OnDrag(Vector2 delta) {
    constexpr float kDegreesPerPixel = -0.5f;
    CurrentPointer::SetClickNotification(UICamera::ClickNotification::None);
    const Ref<Transform> turned = target ? target : transform();
    // Multiplying from the left turns about the parent's vertical axis, even if the object is
    // tilted. A delta.x of 10 at speed 1 gives -5 degrees.
    turned->SetLocalRotation(Quaternion::Euler(0, kDegreesPerPixel * delta.x * speed, 0) * turned->localRotation());
}

} // namespace UlmarEngine::Brix
