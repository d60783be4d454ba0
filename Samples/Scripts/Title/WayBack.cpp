/*
 * Draws a menu button in the top right corner that leads to the title screen. GetPlace works out
 * its rectangle afresh from the screen's size, and drawing, hit test and other scripts share it,
 * so they agree.
 */
#include "Samples/Scripts/Title/WayBack.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/IMGUI/GUI.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Math/Mathf.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Localization/Localization.h"

using namespace UlmarEngine;
using Brix::Localization;

void WayBack::Describe(Description<WayBack>& type) {
    type.Class<ScriptBehaviour>("WayBack");
    type.Method("Awake", &WayBack::Awake);
    type.Method("OnDestroy", &WayBack::OnDestroy);
    type.Method("OnGUI", &WayBack::OnGUI);
}

// The longer side sets the size, so turning the screen doesn't change it. At 1280 by 720 the
// button is 46 high and 110 wide, with a margin of 9.
Rect WayBack::GetPlace() {
    constexpr float kButtonsAlongScreen = 28, kAspect = 2.4f;
    const float height = Mathf::Round(float(std::max(Screen::width(), Screen::height())) / kButtonsAlongScreen);
    const float width = Mathf::Round(kAspect * height), margin = Mathf::Round(height / 5);
    return {float(Screen::width()) - width - margin, margin, width, height};
}

bool WayBack::IsUnderPointer() {
    // The mouse is measured from the bottom of the screen and the GUI from the top, so y is turned
    // over.
    return GetPlace().Contains(Vector2(Input::mousePosition().x, float(Screen::height()) - Input::mousePosition().y));
}

void WayBack::Awake() {
    SetUseGUILayout(false);
    m_Caption = New<GUIContent>("");
    // The caption must exist by now, as Translate writes into it.
    Translate();
    Localization::onLocalize += {this, &WayBack::Translate};
}

// The event outlives this object, so the callback has to be taken off it.
void WayBack::OnDestroy() { Localization::onLocalize -= {this, &WayBack::Translate}; }
void WayBack::Translate() { m_Caption->SetText(Localization::Get("Menu")); }

void WayBack::OnGUI() {
    const Rect place = GetPlace();
    const Ref<GUIStyle> style = GUI::skin()->button();
    style->SetFontSize(Mathf::CeilToInt(place.height / 2));
    if (GUI::Button(place, m_Caption, style)) Application::LoadLevel("Title");
    style->SetFontSize(0); // all controls share the skin
}
