#include "Samples/Scripts/PreferMouse.h"
#include "ScriptApi/Input/Input.h"
#include "Toolkit/Events/UICamera.h"

using namespace UlmarEngine;
using Brix::UICamera;

void PreferMouse::Describe(Description<PreferMouse>& type) {
    type.Class<ScriptBehaviour>("PreferMouse");
    type.Method("Start", &PreferMouse::Start);
    type.Method("OnDestroy", &PreferMouse::OnDestroy);
    type.ResetStatics([] { m_UsesKeys = false; });
}

void PreferMouse::Start() {
    if (!Input::mousePresent()) return;
    GetComponent<UICamera>()->useTouch = false;
    UICamera::SetCurrentScheme(m_UsesKeys ? UICamera::ControlScheme::Controller : UICamera::ControlScheme::Mouse);
}

void PreferMouse::OnDestroy() { m_UsesKeys = UICamera::currentScheme() == UICamera::ControlScheme::Controller; }
