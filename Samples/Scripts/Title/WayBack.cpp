#include "Samples/Scripts/Title/WayBack.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/IMGUI/GUI.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Math/Mathf.h"
#include "ScriptApi/Services/Application.h"

using namespace UlmarEngine;

void WayBack::Describe(Description<WayBack>& type) {
    type.Class<ScriptBehaviour>("WayBack");
    type.Method("Awake", &WayBack::Awake);
    type.Method("OnGUI", &WayBack::OnGUI);
}

/// In pixels from the upper left corner.
Rect WayBack::GetPlace() {
    constexpr float kScreensPerHeight = 28; // of the longer side
    const float height = Mathf::Round(float(std::max(Screen::width(), Screen::height())) / kScreensPerHeight);
    const float width = 2 * height, margin = Mathf::Round(height / 5);
    return {float(Screen::width()) - width - margin, margin, width, height};
}

bool WayBack::IsUnderPointer() {
    return GetPlace().Contains(Vector2(Input::mousePosition().x, float(Screen::height()) - Input::mousePosition().y));
}

void WayBack::Awake() {
    SetUseGUILayout(false);
    m_Caption = New<GUIContent>("Menu");
}

void WayBack::OnGUI() {
    if (GUI::Button(GetPlace(), m_Caption)) Application::LoadLevel("Title");
}
