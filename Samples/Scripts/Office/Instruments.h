#pragma once
#include "Samples/Scripts/Office/Logbook.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/IMGUI/GUI.h"

/// A developer's window in the immediate-mode GUI: a few lines of OnGUI, and no object in the level.
class Instruments : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Instruments>& type);

    UlmarEngine::Ref<UlmarEngine::Camera> eye;
    UlmarEngine::Ref<Logbook> logbook;

private:
    void Awake();
    void OnGUI();
    void FillWindow(int32_t windowID);
    void ShowZoom();
    void ShowCargoes();

    UlmarEngine::String m_BoatName = "Test boat";
    UlmarEngine::Vector2 m_ScrollPosition;

    // OnGUI runs several times a frame, so what takes memory to make is kept.
    UlmarEngine::GUI::WindowFunction m_FillWindow;
    UlmarEngine::String m_Title = "Instruments", m_ZoomText;
    UlmarEngine::List<UlmarEngine::String> m_CargoNames;
    float m_ShownZoom = 0;
};
