/*
 * Frames each OnGUI call and offers what controls need inside it: IDs, pointer and keyboard
 * ownership, and objects that last between events. BeginGUI stores the skin mode and instance ID
 * and clears leftovers; EndGUI computes the layout in a Layout event and uses the stored ID again.
 * Most other methods pass straight through to the engine.
 */
#include "ScriptApi/IMGUI/GUIUtility.h"
#include "ScriptApi/IMGUI/GUI.h"
#include "ScriptApi/IMGUI/Layout/GUILayoutUtility.h"

namespace UlmarEngine {
namespace {
Native<int32_t(int32_t hint, FocusType)> getControlID{"UlmarEngine.GUIUtility::GetControlID"};
Native<int32_t(int32_t hint, FocusType, const Rect&)> getControlIDAt{
    "UlmarEngine.GUIUtility::INTERNAL_CALL_Internal_GetNextControlID2"};
Native<int32_t()> getHotControl{"UlmarEngine.GUIUtility::Internal_GetHotControl"};
Native<void(int32_t)> setHotControl{"UlmarEngine.GUIUtility::Internal_SetHotControl"};
Native<int32_t()> getKeyboardControl{"UlmarEngine.GUIUtility::get_keyboardControl"};
Native<void(int32_t)> setKeyboardControl{"UlmarEngine.GUIUtility::set_keyboardControl"};
Native<void(bool)> setMouseUsed{"UlmarEngine.GUIUtility::set_mouseUsed"};
Native<String()> getCopyBuffer{"UlmarEngine.GUIUtility::get_systemCopyBuffer"};
Native<void(const String&)> setCopyBuffer{"UlmarEngine.GUIUtility::set_systemCopyBuffer"};
Native<int32_t()> getGUIDepth{"UlmarEngine.GUIUtility::Internal_GetGUIDepth"};
Native<Ref<GUISkin>(int32_t skinMode)> getDefaultSkin{"UlmarEngine.GUIUtility::Internal_GetDefaultSkin"};
Native<void(const Rect&, const Vector2&, const Vector2&, bool)> pushClip{"UlmarEngine.GUIClip::INTERNAL_CALL_Push"};
Native<void()> popClip{"UlmarEngine.GUIClip::Pop"};

// An exception_ptr can only be examined by throwing it again. ExitGUIException derives from
// Exception, so its handler must stand first. The search goes one level deep: a signal wrapped in
// one Exception is found, one wrapped twice isn't, because the inner call gets false.
bool IsExitSignal(const std::exception_ptr& exception, bool lookInside) {
    if (!exception) return false;
    try {
        std::rethrow_exception(exception);
    } catch (const ExitGUIException&) { return true; } catch (const Exception& outer) {
        return lookInside && IsExitSignal(outer.inner, false);
    } catch (...) { return false; }
}
} // namespace

void GUIStateObjects::Describe(Description<GUIStateObjects>& type) {
    type.Struct("UlmarEngine.GUIStateObjects");
    type.ResetStatics([] { s_StateCache.Clear(); });
}

Ref<ScriptObject> GUIStateObjects::GetStateObject(const Type* type, int32_t controlID) {
    // The types are compared by address, so a kept object of a derived class doesn't match and is
    // replaced. A null type matches nothing and ends in the exception below.
    if (const Ref<ScriptObject>* kept = s_StateCache.Find(controlID); kept && &(*kept)->GetType() == type) return *kept;
    if (!type || !type->create) throw ArgumentException("A control's state is a class with a default constructor.");
    const Ref<ScriptObject> made = type->create();
    made.Record()->counted = true;
    s_StateCache.Set(controlID, made);
    return made;
}

void GUIUtility::Describe(Description<GUIUtility>& type) {
    type.Struct("UlmarEngine.GUIUtility");
    type.ResetStatics([] { s_SkinMode = s_OriginalID = 0; });
}

int32_t GUIUtility::GetControlID(int32_t hint, FocusType focus) { return getControlID(hint, focus); }
int32_t GUIUtility::GetControlID(int32_t hint, FocusType focus, const Rect& position) {
    return getControlIDAt(hint, focus, position);
}
int32_t GUIUtility::hotControl() { return getHotControl(); }
void GUIUtility::SetHotControl(int32_t controlID) { setHotControl(controlID); }
int32_t GUIUtility::keyboardControl() { return getKeyboardControl(); }
void GUIUtility::SetKeyboardControl(int32_t controlID) { setKeyboardControl(controlID); }
void GUIUtility::SetMouseUsed(bool used) { setMouseUsed(used); }
String GUIUtility::systemCopyBuffer() { return getCopyBuffer(); }
void GUIUtility::SetSystemCopyBuffer(const String& text) { setCopyBuffer(text); }
Ref<GUISkin> GUIUtility::GetDefaultSkin() { return getDefaultSkin(s_SkinMode); }

void GUIUtility::CheckOnGUI() {
    if (getGUIDepth() <= 0) throw ArgumentException("GUI functions can only be called from inside OnGUI.");
}

void GUIUtility::BeginGUI(int32_t skinMode, int32_t instanceID, int32_t useGUILayout) {
    // Stored before SetSkin, so that a GetDefaultSkin call from there on uses the mode of this
    // event.
    s_SkinMode = skinMode;
    s_OriginalID = instanceID;
    GUI::s_ScrollViewStates.Clear(); // an exception may have left scroll views open
    GUI::SetSkin(nullptr);
    if (useGUILayout) GUILayoutUtility::Begin(instanceID);
    GUI::SetChanged(false);
}

void GUIUtility::EndGUI(int32_t layoutType) {
    // Runs after the script's OnGUI, when its controls and groups have been declared. With
    // kNoLayout neither branch is taken.
    if (Event::current()->type() == EventType::Layout) {
        if (layoutType == kGameLayout) GUILayoutUtility::Layout();
        if (layoutType == kFullScreenLayout) GUILayoutUtility::LayoutFromEditorWindow();
    }
    // Happens in every event, with the ID that BeginGUI stored, whichever list was selected in
    // between.
    GUILayoutUtility::SelectIDList(s_OriginalID, false);
    GUIContent::ClearStaticCache();
}

// Accepts a signal that was wrapped once on its way out of script code.
bool GUIUtility::EndGUIFromException(const std::exception_ptr& exception) { return IsExitSignal(exception, true); }

void GUIClip::Push(const Rect& screenRect, const Vector2& scrollOffset, const Vector2& renderOffset, bool resetOffset) {
    pushClip(screenRect, scrollOffset, renderOffset, resetOffset);
}
void GUIClip::Pop() { popClip(); }

} // namespace UlmarEngine
