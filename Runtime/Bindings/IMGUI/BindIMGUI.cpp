#include "Runtime/Bindings/IMGUI/BindIMGUI.h"
#include "Runtime/IMGUI/GUIStyle.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Serialize/Script/EngineValue.h"
#include "Runtime/Transfer/FormerFieldNames.h"
#include "ScriptApi/IMGUI/GUI.h"
#include "ScriptApi/IMGUI/Layout/GUILayoutUtility.h"
#include "ScriptApi/IMGUI/SliderHandler.h"
#include "ScriptApi/IMGUI/TextEditor.h"
#include "ScriptApi/IMGUI/UserAuthorizationDialog.h"

static void RegisterScriptTypes() {
    namespace Api = UlmarEngine;
    Script::RegisterTypes<Api::Event, Api::GUI, Api::GUIUtility, Api::GUILayoutUtility, Api::GUIStateObjects>();
    Script::RegisterTypes<Api::GUIContent, Api::RectOffset, Api::GUIStyleState, Api::GUIStyle, Api::GUISkin>();
    Script::RegisterTypes<Api::TextEditor, Api::SliderState, Api::ScrollViewState, Api::UserAuthorizationDialog>();
}

void BindIMGUI() {
    RegisterEngineValue("UlmarEngine.RectOffset", kEngineValue<RectOffset>);
    RegisterEngineValue("UlmarEngine.GUIStyle", kEngineValue<GUIStyle, EngineValue::kHoldsReferences>);
    RegisterFormerFieldName("GUISkin", "customStyles", "m_CustomStyles");
    RegisterScriptTypes();
    BindNatives(BindEventNatives);
    BindNatives(BindGUINatives);
    BindNatives(BindGUIStyleNatives);
    ConnectGUIToScripts();
}
