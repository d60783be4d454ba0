// The natives of Event, GUI, GUIUtility, GUIClip and GUILayoutUtility.
#include "Runtime/Bindings/IMGUI/BindIMGUI.h"
#include "Runtime/Bindings/IMGUI/BorrowedContent.h"
#include "Runtime/Core/Text/CopyBuffer.h"
#include "Runtime/IMGUI/GUIControls.h"
#include "Runtime/IMGUI/GUIState.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "ScriptApi/IMGUI/GUI.h"

namespace Api = UlmarEngine;
using Script::Ref, Script::String;

ASSERT_SAME_VALUE(GUIEventType::MouseDrag, Api::EventType::MouseDrag);
ASSERT_SAME_VALUE(GUIEventType::Repaint, Api::EventType::Repaint);
ASSERT_SAME_VALUE(GUIEventType::Used, Api::EventType::Used);
ASSERT_SAME_VALUE(GUIEventType::ContextClick, Api::EventType::ContextClick);
ASSERT_SAME_VALUE(kModifierShift, Api::EventModifiers::Shift);
ASSERT_SAME_VALUE(kModifierControl, Api::EventModifiers::Control);
ASSERT_SAME_VALUE(kModifierAlt, Api::EventModifiers::Alt);
ASSERT_SAME_VALUE(kModifierCommand, Api::EventModifiers::Command);
ASSERT_SAME_VALUE(kModifierFunctionKey, Api::EventModifiers::FunctionKey);
ASSERT_SAME_VALUE(FocusType::Keyboard, Api::FocusType::Keyboard);
ASSERT_SAME_VALUE(FocusType::Passive, Api::FocusType::Passive);

// ---- Events

namespace {
GUIEventRecord& Record(void* event) { return *static_cast<GUIEventRecord*>(event); }
const GUIEventRecord& Record(const void* event) { return *static_cast<const GUIEventRecord*>(event); }

void* NewEvent() { return new GUIEventRecord; }
void DeleteEvent(void* event) {
    if (event == &GetGUIState().GetEvent()) GetGUIState().SetEventRecord(nullptr);
    delete &Record(event);
}
void UseEvent(void* event) { Record(event).type = GUIEventType::Used; }
bool PopEvent(void* event) { return GetInputEventQueue().Pop(Record(event)); }
void SetNativeEvent(void* event) { GetGUIState().SetEventRecord(&Record(event)); }

template <class T, auto field> T GetField(const void* event) { return T(Record(event).*field); }
template <auto field> Api::Vector2 GetVector(const void* event) { return ToScript(Record(event).*field); }
Api::EventType GetEventType(const void* event) { return Api::EventType(GetGUIState().GetEventType(Record(event))); }
Api::EventType GetTypeForControl(const void* event, int32_t controlID) {
    return Api::EventType(GetGUIState().GetEventTypeForControl(Record(event), controlID));
}
} // namespace

void BindEventNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Event::Init", NewEvent);
    binder.Bind("UlmarEngine.Event::Cleanup", DeleteEvent);
    binder.Bind("UlmarEngine.Event::Use", UseEvent);
    binder.Bind("UlmarEngine.Event::PopEvent", PopEvent);
    binder.Bind("UlmarEngine.Event::Internal_SetNativeEvent", SetNativeEvent);
    binder.Bind("UlmarEngine.Event::get_rawType", GetField<Api::EventType, &GUIEventRecord::type>);
    binder.Bind("UlmarEngine.Event::get_type", GetEventType);
    binder.Bind("UlmarEngine.Event::GetTypeForControl", GetTypeForControl);
    binder.Bind("UlmarEngine.Event::Internal_GetMousePosition", GetVector<&GUIEventRecord::mousePosition>);
    binder.Bind("UlmarEngine.Event::Internal_GetMouseDelta", GetVector<&GUIEventRecord::delta>);
    binder.Bind("UlmarEngine.Event::get_modifiers", GetField<Api::EventModifiers, &GUIEventRecord::modifiers>);
    binder.Bind("UlmarEngine.Event::get_character", GetField<char16_t, &GUIEventRecord::character>);
    binder.Bind("UlmarEngine.Event::get_keyCode", GetField<Api::KeyCode, &GUIEventRecord::keyCode>);
    binder.Bind("UlmarEngine.Event::get_commandName", GetField<String, &GUIEventRecord::commandName>);
}

// ---- The state

namespace {
template <class T, T GUIState::*field> T Get() { return GetGUIState().*field; }
template <class T, T GUIState::*field> void Set(T value) { GetGUIState().*field = value; }
template <auto field> void SetColor(const Api::Color& color) { GetGUIState().appearance.*field = ToEngine(color); }
void SetEnabled(bool enabled) { GetGUIState().appearance.enabled = enabled; }

int32_t GetControlID(int32_t hint, Api::FocusType focus) { return GetGUIState().GetControlID(hint, FocusType(focus)); }
int32_t GetControlIDAt(int32_t hint, Api::FocusType focus, const Api::Rect& position) {
    const Rectf rect = ToEngine(position);
    return GetGUIState().GetControlID(hint, FocusType(focus), &rect);
}

String GetCopyBuffer() { return GetSystemCopyBuffer(); }
void SetCopyBuffer(const String& text) { SetSystemCopyBuffer(text.Utf8()); }

/// The built-in skin; an empty one in an engine without built-in resources.
Ref<Api::GUISkin> GetDefaultSkin(int32_t /*skinMode*/) {
    InstanceID& kept = GetGUIState().defaultSkin;
    Object* skin = PPtrToObject(kept);
    if (!skin) skin = GetBuiltinResourceTable().GetResource<ScriptBehaviour>("GameSkin/GameSkin.guiskin");
    Ref<Api::GUISkin> half = Wrap<Api::Object>(skin).As<Api::GUISkin>();
    if (!half) half = Api::ScriptableObject::CreateInstance<Api::GUISkin>();
    kept = half->GetInstanceID();
    return half;
}

void PushClip(const Api::Rect& rect, const Api::Vector2& scrollOffset, const Api::Vector2& renderOffset, bool reset) {
    GUIState& state = GetGUIState();
    state.clip.Push(state.GetEvent(), ToEngine(rect), ToEngine(scrollOffset), ToEngine(renderOffset), reset);
}
void PopClip() { GetGUIState().clip.Pop(GetGUIState().GetEvent()); }

void Label(const Api::Rect& position, const Ref<Api::GUIContent>& content, const void* style) {
    DoLabel(GetGUIState(), ToEngine(position), BorrowedContent(content), *static_cast<const GUIStyle*>(style));
}
bool Button(const Api::Rect& position, const Ref<Api::GUIContent>& content, const void* style) {
    return DoButton(GetGUIState(), ToEngine(position), BorrowedContent(content), *static_cast<const GUIStyle*>(style));
}

template <bool modal> Api::Rect Window(int32_t id, const Api::Rect& rect, const Api::GUI::WindowFunction& function,
                                       const Ref<Api::GUIContent>& title, const Ref<Api::GUIStyle>& style,
                                       const Ref<Api::GUISkin>& skin, bool forceRect) {
    GUIState& state = GetGUIState();
    const auto* styleRecord = style ? static_cast<const GUIStyle*>(style->m_Ptr) : nullptr;
    return ToScript(state.windows.DoWindow(state, id, ToEngine(rect), BorrowedContent(title),
                                           {function, skin, style ? style : Api::GUIStyle::none(), styleRecord},
                                           forceRect, modal));
}
Api::Rect ModalWindow(int32_t id, const Api::Rect& rect, const Api::GUI::WindowFunction& function,
                      const Ref<Api::GUIContent>& title, const Ref<Api::GUIStyle>& style,
                      const Ref<Api::GUISkin>& skin) {
    return Window<true>(id, rect, function, title, style, skin, true);
}
Api::Rect GetWindowRect(int32_t id) { return ToScript(GetGUIState().windows.GetWindowRect(id)); }
void MoveWindow(int32_t id, const Api::Rect& rect) { GetGUIState().windows.MoveWindow(id, ToEngine(rect)); }
} // namespace

void BindGUINatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.GUI::INTERNAL_set_color", SetColor<&GUIAppearance::color>);
    binder.Bind("UlmarEngine.GUI::INTERNAL_set_backgroundColor", SetColor<&GUIAppearance::backgroundColor>);
    binder.Bind("UlmarEngine.GUI::INTERNAL_set_contentColor", SetColor<&GUIAppearance::contentColor>);
    binder.Bind("UlmarEngine.GUI::set_enabled", SetEnabled);
    binder.Bind("UlmarEngine.GUI::set_changed", Set<bool, &GUIState::changed>);
    binder.Bind("UlmarEngine.GUI::INTERNAL_CALL_DoLabel", Label);
    binder.Bind("UlmarEngine.GUI::INTERNAL_CALL_DoButton", Button);
    binder.Bind("UlmarEngine.GUI::INTERNAL_CALL_DoWindow", Window<false>);
    binder.Bind("UlmarEngine.GUI::INTERNAL_CALL_DoModalWindow", ModalWindow);

    binder.Bind("UlmarEngine.GUIUtility::GetControlID", GetControlID);
    binder.Bind("UlmarEngine.GUIUtility::INTERNAL_CALL_Internal_GetNextControlID2", GetControlIDAt);
    binder.Bind("UlmarEngine.GUIUtility::Internal_GetHotControl", Get<int32_t, &GUIState::hotControl>);
    binder.Bind("UlmarEngine.GUIUtility::Internal_SetHotControl", Set<int32_t, &GUIState::hotControl>);
    binder.Bind("UlmarEngine.GUIUtility::get_keyboardControl", Get<int32_t, &GUIState::keyboardControl>);
    binder.Bind("UlmarEngine.GUIUtility::set_keyboardControl", Set<int32_t, &GUIState::keyboardControl>);
    binder.Bind("UlmarEngine.GUIUtility::set_mouseUsed", Set<bool, &GUIState::mouseUsed>);
    binder.Bind("UlmarEngine.GUIUtility::Internal_GetGUIDepth", Get<int32_t, &GUIState::onGUIDepth>);
    binder.Bind("UlmarEngine.GUIUtility::get_systemCopyBuffer", GetCopyBuffer);
    binder.Bind("UlmarEngine.GUIUtility::set_systemCopyBuffer", SetCopyBuffer);
    binder.Bind("UlmarEngine.GUIUtility::Internal_GetDefaultSkin", GetDefaultSkin);

    binder.Bind("UlmarEngine.GUIClip::INTERNAL_CALL_Push", PushClip);
    binder.Bind("UlmarEngine.GUIClip::Pop", PopClip);
    binder.Bind("UlmarEngine.GUILayoutUtility::Internal_GetWindowRect", GetWindowRect);
    binder.Bind("UlmarEngine.GUILayoutUtility::INTERNAL_CALL_Internal_MoveWindow", MoveWindow);
}
