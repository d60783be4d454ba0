/*
 * Builds listeners that are stored with an event. For engine events, StoreArgument files the
 * argument under its type and names the mode to match, and the call joins the event's list only
 * after a trial binding has succeeded. Toolkit events take no argument, so there a lookup of the
 * method is enough.
 */
#include "Packer/StoredCalls.h"
#include "Runtime/Core/Report.h"

using namespace Script;
using namespace UlmarEngine::Events;

static PersistentListenerMode StoreArgument(const Value& argument, ArgumentCache& stored) {
    auto store = [&]<class T>(T& field) {
        if (argument.Is<T>()) field = argument.Get<T>();
        return argument.Is<T>();
    };
    if (store(stored.m_BoolArgument)) return PersistentListenerMode::Bool;
    if (store(stored.m_IntArgument)) return PersistentListenerMode::Int;
    if (store(stored.m_FloatArgument)) return PersistentListenerMode::Float;
    if (store(stored.m_StringArgument)) return PersistentListenerMode::String;
    // An empty value fits none of the types above and ends here: the event is to supply the
    // argument.
    if (!argument.Is<AnyRef>()) return PersistentListenerMode::EventDefined;
    stored.m_ObjectArgument = Ref<UlmarEngine::Object>(argument.Get<AnyRef>());
    stored.m_ObjectArgumentAssemblyTypeName = argument.GetType()->name;
    return PersistentListenerMode::Object;
}

void AddStoredCall(const Ref<UlmarEventBase>& event, const Ref<UlmarEngine::Object>& target, const char* methodName,
                   const Value& argument) {
    PersistentCall call;
    call.m_Target = target;
    call.m_MethodName = methodName;
    call.m_Mode = StoreArgument(argument, call.m_Arguments);
    const auto isBound = [&] { return call.IsValid() && call.GetRuntimeCall(*event); };
    // The method is tried with the event's own arguments first and then with none, so that a plain
    // "Buy" can follow an event that passes a number.
    if (call.m_Mode == PersistentListenerMode::EventDefined && !isBound()) call.m_Mode = PersistentListenerMode::Void;
    if (!isBound())
        return ReportError("An event can't call '%s': its target describes no such method that takes this argument.",
                           methodName);

    // The lookup's result is used unchecked, so the name must stay that of the described field.
    const Field& field = *TypeOf<UlmarEventBase>().FindField("m_PersistentCalls");
    PersistentCallGroup group = field.Get(&*event).Get<PersistentCallGroup>();
    group.m_Calls.Add(call);
    field.Set(&*event, group);
    event->OnAfterDeserialize();
}

void AddStoredCall(UlmarEngine::Brix::EventDelegateList& event, const Ref<UlmarEngine::ScriptBehaviour>& target,
                   const char* methodName) {
    // A null target takes the same path to the report as an unknown method.
    const Method* method = target ? target->GetType().FindOnlyMethod(methodName) : nullptr;
    if (!method || method->type != &TypeOf<void>())
        return ReportError(
            "An event can't call '%s': its target describes no such method that returns void, or several.", methodName);
    event.Add(New<UlmarEngine::Brix::EventDelegate>(target, methodName));
}
