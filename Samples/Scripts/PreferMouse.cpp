/*
 * Has the event camera use the mouse where there is one, and remembers across levels whether keys
 * or a pad were in use.
 */
#include "Samples/Scripts/PreferMouse.h"
#include "ScriptApi/Input/Input.h"
#include "Toolkit/Events/UICamera.h"

using namespace UlmarEngine;
using Brix::UICamera;

void PreferMouse::Describe(Description<PreferMouse>& type) {
    type.Class<ScriptBehaviour>("PreferMouse");
    type.Method("Start", &PreferMouse::Start);
    type.Method("OnDestroy", &PreferMouse::OnDestroy);
    // The static outlives the objects of a level, so it needs a reset of its own.
    type.ResetStatics([] { s_UsedKeys = false; });
}

void PreferMouse::Start() {
    if (!Input::mousePresent()) return;
    GetComponent<UICamera>()->useTouch = false;
    UICamera::SetCurrentScheme(s_UsedKeys ? UICamera::ControlScheme::Controller : UICamera::ControlScheme::Mouse);
}

void PreferMouse::OnDestroy() { s_UsedKeys = UICamera::currentScheme() == UICamera::ControlScheme::Controller; }
