#pragma once
#include "ScriptApi/Events/InvokableCall.h"

namespace UlmarEngine::Events {

class UlmarEventBase;

enum class PersistentListenerMode { EventDefined, Void, Object, Int, Float, String, Bool }; ///< what the method takes
enum class UlmarEventCallState { Off, EditorAndRuntime, RuntimeOnly };

/// The argument that a scene stores for a call: the one that the call's mode names.
struct ArgumentCache {
    static void Describe(Description<ArgumentCache>& type);
    const Type& GetObjectArgumentType() const; ///< Object when there is no type of the stored name
    Value GetObjectArgument() const;           ///< null for an object of another type

    Ref<Object> m_ObjectArgument;
    String m_ObjectArgumentAssemblyTypeName;
    int32_t m_IntArgument = 0;
    float m_FloatArgument = 0;
    String m_StringArgument;
    bool m_BoolArgument = false;
};

/// A listener that a scene stores.
struct PersistentCall {
    static void Describe(Description<PersistentCall>& type);
    bool IsValid() const;
    /// None when it is off, or when the target has no such method.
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
