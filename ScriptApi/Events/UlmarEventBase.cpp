/*
 * Turns the listeners stored with an event into calls that can be run, and finds the methods they
 * name. Loading marks the bound calls as outdated; the next GetPersistentCalls then binds the
 * valid ones again and keeps the result until DirtyPersistentCalls. Method lookup climbs from the
 * target's class through its bases and also accepts property setters.
 */
#include "ScriptApi/Events/UlmarEventBase.h"
#include "ScriptApi/Object/Attributes.h"
#include <algorithm>

namespace UlmarEngine::Events {

void UlmarEventBase::Describe(Description<UlmarEventBase>& type) {
    type.Class<ScriptObject>("UlmarEngine.Events.UlmarEventBase", Serializable());
    // The former name lets data that was stored as m_PersistentListeners still load into this
    // field.
    type.Field("m_PersistentCalls", &UlmarEventBase::m_PersistentCalls, SerializeField(),
               FormerlySerializedAsAttribute{"m_PersistentListeners"});
    type.Field("m_TypeName", &UlmarEventBase::m_TypeName, SerializeField());
}

String UlmarEventBase::ToString() const { return ScriptObject::ToString() + " " + GetType().name; }
void UlmarEventBase::OnBeforeSerialize() { m_TypeName = GetType().name; }
// Loading may have replaced the stored calls, so bound ones are dropped. The loaded type name is
// overwritten by that of the actual class.
void UlmarEventBase::OnAfterDeserialize() {
    DirtyPersistentCalls();
    m_TypeName = GetType().name;
}

void UlmarEventBase::DirtyPersistentCalls() {
    // An Invoke that is running holds its own shared pointer, so its list survives this.
    m_Calls = nullptr;
    m_CallsDirty = true;
}
void UlmarEventBase::RebuildPersistentCallsIfNeeded() {
    if (!m_CallsDirty) return;
    std::vector<InvokableCall> calls;
    for (const PersistentCall& each : m_PersistentCalls.m_Calls)
        if (each.IsValid())
            if (auto call = each.GetRuntimeCall(*this)) calls.push_back(std::move(*call));
    // Without bound calls the pointer stays null, which lets Invoke skip the boxing of its
    // arguments.
    if (!calls.empty()) m_Calls = std::make_shared<const std::vector<InvokableCall>>(std::move(calls));
    // Cleared last: if binding throws, the next call tries again.
    m_CallsDirty = false;
}

// Thrown by RemoveListener and by the delegate that AddListener puts in place of a null listener.
void UlmarEventBase::ThrowNullListener() { throw NullReferenceException("A listener of an event is null."); }

static const Method* FindMethodOrSetter(const Type& type, std::string_view name,
                                        std::span<const Type* const> arguments) {
    if (const Method* method = type.FindMethod(name, arguments)) return method;
    if (!name.starts_with("set_") || arguments.size() != 1) return nullptr;
    // "set_enabled" without its first four characters is the property "enabled".
    const Property* property = type.FindProperty(name.substr(4));
    return property && property->CanWrite() && property->type->Takes(*arguments[0]) ? &property->set : nullptr;
}

const Method* UlmarEventBase::GetValidMethodInfo(const Ref<Object>& obj, const String& functionName,
                                                 std::span<const Type* const> argumentTypes) {
    const std::string name = functionName.Utf8();
    // The walk stops before ScriptObject, so methods declared there are not found.
    for (const Type* type = &obj->GetType(); type && type != &TypeOf<ScriptObject>(); type = type->base) {
        // A match that fails the check below doesn't end the search: a base may still have a
        // fitting method.
        const Method* method = FindMethodOrSetter(*type, name, argumentTypes);
        // A number isn't passed to a parameter that takes any object.
        if (method && std::ranges::equal(
                          method->parameters, argumentTypes, {},
                          [](const Method::Parameter& own) { return own.type->IsPrimitive(); },
                          [](const Type* argument) { return argument->IsPrimitive(); }))
            return method;
    }
    return nullptr;
}

} // namespace UlmarEngine::Events
