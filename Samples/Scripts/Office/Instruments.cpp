/*
 * Draws a window with a zoom slider for the camera, a field for a boat's name and a button for
 * each cargo that enters the boat in the logbook. Awake prepares what the window needs; OnGUI
 * works out its place and passes FillWindow on to draw the contents. The controls hold no values
 * of their own: each is given the current one and returns the new one, which is stored straight
 * away.
 */
#include "Samples/Scripts/Office/Instruments.h"
#include "Samples/Scripts/Title/WayBack.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/IMGUI/Layout/GUILayout.h"
#include "ScriptApi/IMGUI/Layout/GUILayoutUtility.h"
#include "ScriptCore/Format.h"

using namespace UlmarEngine;

static constexpr float kWidestView = 80, kNarrowestView = 15; // degrees
static constexpr float kMargin = 14, kLargestSize = 220;      // pixels

void Instruments::Describe(Description<Instruments>& type) {
    type.Class<ScriptBehaviour>("Instruments");
    type.Field("eye", &Instruments::eye);
    type.Field("logbook", &Instruments::logbook);
    type.Method("Awake", &Instruments::Awake);
    type.Method("OnGUI", &Instruments::OnGUI);
}

void Instruments::Awake() {
    m_FillWindow = {this, &Instruments::FillWindow};
    // The names keep the order of the logbook's cargoes, because ShowCargoes uses their index to
    // pick the cargo. They are read once, so the logbook must be set by now.
    for (const auto& cargo : logbook->cargoes) m_CargoNames.Add(cargo->name());
}

void Instruments::OnGUI() {
    // The window takes 38 percent of the screen up to a limit: 190 pixels of 500, but 220 of 1000.
    const float width = Mathf::Min(kLargestSize, 0.38f * float(Screen::width()));
    const float height = Mathf::Min(kLargestSize, 0.38f * float(Screen::height()));
    // It keeps to the right edge and starts below the button that leads back to the menu.
    const Rect window{float(Screen::width()) - width - kMargin, WayBack::GetPlace().yMax() + kMargin / 2, width,
                      height};
    GUI::Window(0, window, m_FillWindow, m_Title);
}

void Instruments::FillWindow(int32_t) {
    m_ScrollPosition = GUILayout::BeginScrollView(m_ScrollPosition);
    ShowZoom();
    m_BoatName = GUILayout::TextField(m_BoatName, GUI::skin()->textField());
    ShowCargoes();
    GUILayout::EndScrollView();
}

void Instruments::ShowZoom() {
    // The text is made again only when the view has changed. The shown zoom starts at 0, which
    // lies outside the slider's range, so the first pass makes the text.
    if (m_ShownZoom != eye->fieldOfView()) {
        m_ShownZoom = eye->fieldOfView();
        m_ZoomText = Format("View: <color=lightblue>{0:F0}°</color>", m_ShownZoom);
    }
    // The slider comes after this label, so a new zoom shows here from the next pass on.
    GUILayout::Label(m_ZoomText);
    const Ref<GUISkin> skin = GUI::skin();
    // The slider below takes a fixed rectangle, so room for it has to be reserved in the layout
    // first.
    const Rect trough = GUILayoutUtility::GetRect(GUIContent::none(), skin->horizontalSlider());
    const int32_t id = GUIUtility::GetControlID(FocusType::Passive);
    eye->SetFieldOfView(GUI::Slider(trough, eye->fieldOfView(), 0, kNarrowestView, kWidestView,
                                    skin->horizontalSlider(), skin->horizontalSliderThumb(), true, id));
}

void Instruments::ShowCargoes() {
    for (int32_t i = 0; i < m_CargoNames.Count(); ++i)
        if (GUILayout::Button(m_CargoNames[i])) logbook->AddEntry(i, m_BoatName);
}
