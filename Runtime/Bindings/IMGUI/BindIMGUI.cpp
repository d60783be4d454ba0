#include "Runtime/Bindings/IMGUI/BindIMGUI.h"
#include "Runtime/IMGUI/GUIStyle.h"
#include "Runtime/Serialize/Script/EngineValue.h"

void BindIMGUI() {
    RegisterEngineValue("UlmarEngine.RectOffset", kEngineValue<RectOffset>);
    RegisterEngineValue("UlmarEngine.GUIStyle", kEngineValue<GUIStyle, EngineValue::kHoldsReferences>);
}
