#pragma once
#include "Samples/Scripts/Office/Logbook.h"
#include "ScriptApi/Graphics/Camera.h"

/// A developer's window in the immediate-mode GUI: a few lines of OnGUI, and no object in the level.
class Instruments : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Instruments>& type);

    UlmarEngine::Ref<UlmarEngine::Camera> eye;
    UlmarEngine::Ref<Logbook> logbook;

private:
    void OnGUI();
    void FillWindow(int32_t windowID);
    void ShowZoom();
    void ShowCargoes();

    UlmarEngine::String m_BoatName = "Test boat";
    UlmarEngine::Vector2 m_ScrollPosition;
};
