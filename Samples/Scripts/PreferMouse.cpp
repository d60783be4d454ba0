#include "Samples/Scripts/PreferMouse.h"
#include "ScriptApi/Input/Input.h"
#include "Toolkit/Events/UICamera.h"

using namespace UlmarEngine;
using Brix::UICamera;

void PreferMouse::Describe(Description<PreferMouse>& type) {
    type.Class<ScriptBehaviour>("PreferMouse");
    type.Method("Start", &PreferMouse::Start);
}

void PreferMouse::Start() {
    if (!Input::mousePresent()) return;
    GetComponent<UICamera>()->useTouch = false;
    UICamera::SetCurrentScheme(UICamera::ControlScheme::Mouse);
}
