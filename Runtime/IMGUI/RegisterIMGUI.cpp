#include "Runtime/IMGUI/RegisterIMGUI.h"
#include "Runtime/IMGUI/GUIEvent.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"

void RegisterIMGUI() {
    GetInputEventQueue().Clear();
    gPlayerLoopCallbacks.dropConsumedGUIEvents = [] { GetInputEventQueue().Clear(); };
}
