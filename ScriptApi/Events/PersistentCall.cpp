#include "ScriptApi/Events/PersistentCall.h"
#include "ScriptApi/Events/UlmarEventBase.h"
#include "ScriptApi/Object/Attributes.h"

namespace UlmarEngine::Events {

using FormerName = FormerlySerializedAsAttribute;

void ArgumentCache::Describe(Description<ArgumentCache>& type) {
    type.Struct("UlmarEngine.Events.ArgumentCache", Serializable());
    type.Field("m_ObjectArgument", &ArgumentCache::m_ObjectArgument, SerializeField(), FormerName{"objectArgument"});
    type.Field("m_ObjectArgumentAssemblyTypeName", &ArgumentCache::m_ObjectArgumentAssemblyTypeName, SerializeField(),
               FormerName{"objectArgumentAssemblyTypeName"});
    type.Field("m_IntArgument", &ArgumentCache::m_IntArgument, SerializeField(), FormerName{"intArgument"});
    type.Field("m_FloatArgument", &ArgumentCache::m_FloatArgument, SerializeField(), FormerName{"floatArgument"});
    type.Field("m_StringArgument", &ArgumentCache::m_StringArgument, SerializeField(), FormerName{"stringArgument"});
    type.Field("m_BoolArgument", &ArgumentCache::m_BoolArgument, SerializeField());
}
void PersistentCall::Describe(Description<PersistentCall>& type) {
    type.Struct("UlmarEngine.Events.PersistentCall", Serializable());
    type.Field("m_Target", &PersistentCall::m_Target, SerializeField(), FormerName{"instance"});
    type.Field("m_MethodName", &PersistentCall::m_MethodName, SerializeField(), FormerName{"methodName"});
    type.Field("m_Mode", &PersistentCall::m_Mode, SerializeField(), FormerName{"mode"});
    type.Field("m_Arguments", &PersistentCall::m_Arguments, SerializeField(), FormerName{"arguments"});
    type.Field("m_CallState", &PersistentCall::m_CallState, SerializeField(), FormerName{"enabled"},
               FormerName{"m_Enabled"});
}
void PersistentCallGroup::Describe(Description<PersistentCallGroup>& type) {
    type.Struct("UlmarEngine.Events.PersistentCallGroup", Serializable());
    type.Field("m_Calls", &PersistentCallGroup::m_Calls, SerializeField(), FormerName{"m_Listeners"});
}

const Type& ArgumentCache::GetObjectArgumentType() const {
    const Type* named = Type::Find(m_ObjectArgumentAssemblyTypeName.Utf8());
    return named ? *named : TypeOf<Object>();
}
Value ArgumentCache::GetObjectArgument() const {
    const bool isOther = m_ObjectArgument && !GetObjectArgumentType().IsAssignableFrom(m_ObjectArgument->GetType());
    return isOther ? Value() : Value(m_ObjectArgument);
}

bool PersistentCall::IsValid() const { return m_Target && !String::IsNullOrEmpty(m_MethodName); }

std::optional<InvokableCall> PersistentCall::GetRuntimeCall(const UlmarEventBase& theEvent) const {
    if (m_CallState == UlmarEventCallState::Off) return {};
    std::optional<Value> argument;
    const Type* type = nullptr;
    std::span<const Type* const> types{&type, 1};
    switch (m_Mode) {
    case PersistentListenerMode::EventDefined: types = theEvent.GetArgumentTypes(); break;
    case PersistentListenerMode::Void: types = {}; break;
    case PersistentListenerMode::Object:
        type = &m_Arguments.GetObjectArgumentType();
        argument = m_Arguments.GetObjectArgument();
        break;
    case PersistentListenerMode::Int:
        type = &TypeOf<int32_t>();
        argument = m_Arguments.m_IntArgument;
        break;
    case PersistentListenerMode::Float:
        type = &TypeOf<float>();
        argument = m_Arguments.m_FloatArgument;
        break;
    case PersistentListenerMode::String:
        type = &TypeOf<String>();
        argument = m_Arguments.m_StringArgument;
        break;
    case PersistentListenerMode::Bool:
        type = &TypeOf<bool>();
        argument = m_Arguments.m_BoolArgument;
        break;
    default: return {};
    }
    const Method* method = UlmarEventBase::GetValidMethodInfo(m_Target, m_MethodName, types);
    if (!method) return {};
    return InvokableCall(m_Target, *method, types, std::move(argument));
}

} // namespace UlmarEngine::Events
