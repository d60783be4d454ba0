// The engine's calls into the script side of the GUI: OnGUI, the functions of windows, and the engine's own dialog.
#include "Runtime/Bindings/IMGUI/BindIMGUI.h"
#include "Runtime/IMGUI/GUIManager.h"
#include "Runtime/IMGUI/GUIState.h"
#include "Runtime/Player/UserAuthorization.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Scripting/ScriptLog.h"
#include "ScriptApi/IMGUI/GUI.h"
#include "ScriptApi/IMGUI/Layout/GUILayoutUtility.h"
#include "ScriptApi/IMGUI/UserAuthorizationDialog.h"
#include "ScriptApi/Object/GameObject.h"

namespace Api = UlmarEngine;

namespace {
using Api::GUIUtility;

constexpr int32_t kGameSkinMode = 0;

/// Returns false when the script threw. An ExitGUIException, which only ends the GUI's code early, isn't logged.
bool RunGUIScript(InstanceID about, auto run) {
    try {
        ScriptCallScope scope;
        run();
        return true;
    } catch (...) {
        if (!GUIUtility::EndGUIFromException(std::current_exception())) LogScriptException(about);
        return false;
    }
}

class OnGUICaller final : public ScriptMethodCaller, public GUIBehaviour {
public:
    using ScriptMethodCaller::ScriptMethodCaller;
    // Not in Ended, as the script may destroy itself inside OnGUI.
    ~OnGUICaller() override { Api::GUILayoutUtility::Forget(behaviour.GetInstanceID()); }

private:
    void Joined() override { GetGUIManager().AddGUIBehaviour(*this); }
    void Left() override { LeaveGUIManager(); }

    Api::ScriptBehaviour* GetHalf() const { return static_cast<Api::ScriptBehaviour*>(behaviour.GetScriptingObject()); }
    bool UsesLayout() const override { return GetHalf() && GetHalf()->useGUILayout(); }

    bool CallOnGUI(bool useLayout) override {
        behaviour.StartIfNeeded();
        if (!behaviour.IsActiveAndEnabled() || !GetHalf()) return true;
        return RunGUIScript(behaviour.GetInstanceID(), [&] {
            GUIUtility::BeginGUI(kGameSkinMode, behaviour.GetInstanceID(), useLayout);
            method.Invoke(GetHalf(), {});
            GUIUtility::EndGUI(useLayout ? GUIUtility::kGameLayout : GUIUtility::kNoLayout);
        });
    }
};

bool CallWindowFunction(const GUIWindow& window) {
    const GUIWindowHandles handles = window.handles; // a copy, since the function may change its own window
    return RunGUIScript(0, [&] {
        Api::GUI::CallWindowDelegate(handles.function, window.id, Script::Ref<Api::GUISkin>(handles.skin),
                                     window.forceRect, window.rect.width, window.rect.height,
                                     Script::Ref<Api::GUIStyle>(handles.style));
    });
}

/// Makes or destroys the dialog's game object, which exists only while a request is open.
void UpdateAuthorizationDialogObject(UserAuthorizationState& state) {
    GameObject* existing = PPtr<GameObject>(state.dialog);
    if (state.requested && !existing) {
        const auto dialog = Script::New<Api::GameObject>("");
        dialog->SetHideFlags(Api::HideFlags::HideInHierarchy);
        dialog->AddComponent<Api::UserAuthorizationDialog>();
        state.dialog = dialog->GetInstanceID();
    } else if (!state.requested && existing) {
        Api::Object::DestroyImmediate(Wrap<Api::Object>(existing));
        state.dialog = 0;
    }
}

GUIBehaviour* FindAuthorizationDialog() {
    UpdateAuthorizationDialogObject(GetUserAuthorizationState());
    ScriptBehaviour* dialog = GetUserAuthorizationDialog(GetUserAuthorizationState());
    return dialog ? dialog->FindMethodCaller<OnGUICaller>() : nullptr;
}
} // namespace

void ConnectGUIToScripts() {
    AddScriptMethodCaller<OnGUICaller>("OnGUI");
    GUIWindowList::callFunction = CallWindowFunction;
    GetGUIManager().makeMasterEventCurrent = Api::Event::Internal_MakeMasterEventCurrent;
    GetGUIManager().finishRepaint = Api::GUI::CloseForgottenKeyboard;
    GetGUIManager().takeTextChange = Api::GUI::TakeTextChange;
    GetGUIManager().findExclusiveBehaviour = FindAuthorizationDialog;
}
