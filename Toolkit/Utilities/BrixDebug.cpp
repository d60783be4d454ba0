#include "Toolkit/Utilities/BrixDebug.h"
#include "ScriptApi/IMGUI/GUI.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Debug.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

constexpr int kMostLines = 21;
constexpr Rect kFirstShadow{5, 5, 1000, 22}; // in pixels from the top left
constexpr float kLineStep = 17;

void BrixDebug::Describe(Description<BrixDebug>& type) {
    type.Class<ScriptBehaviour>("BrixDebug", AddComponentMenu{"Brix/Internal/Debug"});
    type.Method("OnGUI", &BrixDebug::OnGUI);
    type.ResetStatics([] {
        mRayDebug = false;
        mLines = {};
        mInstance = nullptr;
    });
}

void BrixDebug::SetDebugRaycast(bool on) {
    mRayDebug = on;
    if (on && Application::isPlaying()) CreateInstance();
}

void BrixDebug::CreateInstance() {
    if (mInstance) return;
    const Ref<GameObject> go = New<GameObject>(FixedTexts::kDebugOverlayName);
    mInstance = go->AddComponent<BrixDebug>();
    DontDestroyOnLoad(go);
}

void BrixDebug::Log(const List<Value>& objs) {
    Array<String> texts;
    for (const Value& obj : objs) texts.Add(obj.ToString());
    LogString(String::Join(FixedTexts::kLogSeparator, texts));
}

void BrixDebug::LogString(const String& text) {
    if (!Application::isPlaying()) return Debug::Log(text);
    if (mLines.Count() >= kMostLines) mLines.RemoveAt(0);
    mLines.Add(text);
    CreateInstance();
}

void BrixDebug::DrawBounds(const Bounds& b) {
    const auto [bottomLeft, topLeft, topRight, bottomRight] =
        CornersOf({b.min().x, b.min().y, b.max().x, b.max().y}, b.center.z);
    Debug::DrawLine(bottomLeft, bottomRight, Color::red());
    Debug::DrawLine(bottomLeft, topLeft, Color::red());
    Debug::DrawLine(bottomRight, topRight, Color::red());
    Debug::DrawLine(topLeft, topRight, Color::red());
}

/// Draws a line over its own shadow, and moves the rectangle to the next line.
static void DrawLine(Rect& shadow, const String& text) {
    GUI::SetColor(Color::black());
    GUI::Label(shadow, text);
    GUI::SetColor(Color::white());
    GUI::Label({shadow.x - 1, shadow.y - 1, shadow.width, shadow.height}, text);
    shadow.y += kLineStep;
}

static void DrawEventState(Rect& shadow) {
    constexpr const char* kSchemeNames[] = {"Mouse", "Touch", "Controller"};
    const auto pathOf = [](const Ref<GameObject>& go) { return BrixTools::GetHierarchy(go).Replace("\"", ""); };
    DrawLine(shadow, String("Scheme: ") + kSchemeNames[int(UICamera::currentScheme())]);
    DrawLine(shadow, "Hover: " + pathOf(UICamera::hoveredObject()));
    DrawLine(shadow, "Selection: " + pathOf(UICamera::selectedObject()));
    DrawLine(shadow, "Controller: " + pathOf(UICamera::controllerNavigationObject()));
    DrawLine(shadow, "Active events: " + ToString(UICamera::CountInputSources()) +
                         (UICamera::disableController() ? ", disabled controller" : "") +
                         (UICamera::inputHasFocus() ? ", input focus" : ""));
}

void BrixDebug::OnGUI() {
    Rect shadow = kFirstShadow;
    if (mRayDebug) DrawEventState(shadow);
    for (const String& line : mLines) DrawLine(shadow, line);
}

} // namespace UlmarEngine::Brix
