#pragma once
#include "ScriptApi/Events/InvokableCall.h"

namespace UlmarEngine::Events {

class UlmarEventBase;

/// Which argument a stored call passes to its method. EventDefined passes those of the event.
enum class PersistentListenerMode { EventDefined, Void, Object, Int, Float, String, Bool };
enum class UlmarEventCallState { Off, EditorAndRuntime, RuntimeOnly };

/// The stored argument of a call. The call's PersistentListenerMode selects which member is used.
struct ArgumentCache {
    static void Describe(Description<ArgumentCache>& type);
    const Type& GetObjectArgumentType() const; ///< TypeOf<Object>() if the stored type name is unknown
    Value GetObjectArgument() const;           ///< null if the stored object isn't of that type

    Ref<Object> m_ObjectArgument;
    String m_ObjectArgumentAssemblyTypeName;
    int32_t m_IntArgument = 0;
    float m_FloatArgument = 0;
    String m_StringArgument;
    bool m_BoolArgument = false;
};

/// A listener that a scene stores: a target and the name of its method.
struct PersistentCall {
    static void Describe(Description<PersistentCall>& type);
    bool IsValid() const;
    /// Empty if the call is switched off or the target has no matching method.
    std::optional<InvokableCall> GetRuntimeCall(const UlmarEventBase& theEvent) const;

    Ref<Object> m_Target;
    String m_MethodName;
    PersistentListenerMode m_Mode = PersistentListenerMode::EventDefined;
    ArgumentCache m_Arguments;
    UlmarEventCallState m_CallState = UlmarEventCallState::RuntimeOnly;
};

struct PersistentCallGroup {
    static void Describe(Description<PersistentCallGroup>& type);
    List<PersistentCall> m_Calls;
};

} // namespace UlmarEngine::Events
