#include "Runtime/IMGUI/RegisterIMGUI.h"
#include "Runtime/Core/StartupShutdown.h"
#include "Runtime/IMGUI/GUIManager.h"
#include "Runtime/IMGUI/GUIRendering.h"
#include "Runtime/IMGUI/GUIState.h"
#include "Runtime/IMGUI/GUIStyle.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"

static void ResetIMGUI() {
    GetInputEventQueue().Clear();
    ResetGUIManager();
    ResetGUIState();
    ForgetGUIMaterials();
    GUIStyle::SetDefaultFont(nullptr);
}

static bool ProcessGUIEvents() {
    GetGUIManager().DoGUIForQueuedEvents();
    return GetGUIManager().GetMouseUsed();
}

static void RepaintGUI() {
    GetInputManager().resetRequested = false;
    GetGUIManager().Repaint();
}

void RegisterIMGUI() {
    ResetIMGUI();
    RegisterStartupShutdownCallbacks(nullptr, ResetIMGUI);
    gPlayerLoopCallbacks.processGUIEvents = ProcessGUIEvents;
    gPlayerLoopCallbacks.repaintGUI = RepaintGUI;
    gPlayerLoopCallbacks.dropConsumedGUIEvents = [] { GetInputEventQueue().Clear(); };
}
