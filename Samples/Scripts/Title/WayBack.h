#pragma once
#include "ScriptApi/IMGUI/GUIContent.h"
#include "ScriptApi/Math/Rect.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

/// A button in the upper right corner that leads to the title screen. It is of the immediate-mode GUI, which needs no
/// camera, and so lies over any level.
class WayBack : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<WayBack>& type);
    static UlmarEngine::Rect GetPlace(); ///< in pixels from the upper left corner
    static bool IsUnderPointer();

private:
    void Awake();
    void OnDestroy();
    void OnGUI();
    void Translate();

    UlmarEngine::Ref<UlmarEngine::GUIContent> m_Caption;
};
