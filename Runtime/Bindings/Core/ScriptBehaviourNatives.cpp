#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/Messages/DelayedCallManager.h"
#include "Runtime/Scripting/Coroutines.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/UlmarException.h"

namespace Api = UlmarEngine;

namespace {
using Script::Coroutine;
using Script::String;
using Script::Value;

template <class T> const T& NotNull(const T& argument) {
    if (argument == T()) throw Api::NullReferenceException("(null)");
    return argument;
}

// ---- Invoke

void CallInvoked(Object* object, void* methodName) {
    auto& behaviour = static_cast<ScriptBehaviour&>(*object);
    if (const Script::Method* method = behaviour.FindMethod(*static_cast<std::string*>(methodName)))
        behaviour.CallMethodMaybeCoroutine(*method);
}
void InvokeRepeating(Api::ScriptBehaviour* self, const String& methodName, float time, float repeatRate) {
    constexpr float kLeastRepeatRate = 0.00001f; // in seconds
    if (repeatRate != 0 && !(repeatRate > kLeastRepeatRate))
        throw Api::UlmarException("Invoke repeat rate has to be larger than 0.00001F)");
    auto& behaviour = Unwrap<ScriptBehaviour>(self);
    const std::string name = methodName.Utf8();
    if (!behaviour.FindMethod(name))
        return ReportErrorAbout(behaviour.GetInstanceID(),
                                "'%s' can't be invoked: the Describe of %s lists no method of that name.", name.c_str(),
                                behaviour.ScriptClassNameOrEmpty());
    GetDelayedCallManager().QueueDelayedCall(
        CallInvoked, behaviour, new std::string(name), [](void* name) { delete static_cast<std::string*>(name); },
        kRunInFixedUpdate | kRunInUpdate, time, repeatRate);
}
void CancelInvoke(Api::ScriptBehaviour* self, const String& methodName) {
    std::string name = methodName.Utf8();
    GetDelayedCallManager().CancelMatchingCalls(
        Unwrap<ScriptBehaviour>(self), CallInvoked,
        [](void* queued, void* wanted) {
            return *static_cast<std::string*>(queued) == *static_cast<std::string*>(wanted);
        },
        &name);
}

// ---- coroutines

Coroutine StartByName(Api::ScriptBehaviour* self, const String& methodName, const Value& value) {
    const std::string name = NotNull(methodName).Utf8();
    auto& behaviour = Unwrap<ScriptBehaviour>(self);
    if (!CanStartCoroutine(behaviour, name)) return nullptr;
    const Script::Method* method = behaviour.FindMethod(name);
    if (!method || method->type != &Script::TypeOf<Coroutine>()) {
        ReportErrorAbout(behaviour.GetInstanceID(), "Coroutine '%s' couldn't be started!", name.c_str());
        return nullptr;
    }
    Value routine = behaviour.CallMethod(*method, &value);
    return routine.Is<Coroutine>() ? StartCoroutine(behaviour, routine.Get<Coroutine>(), name) : nullptr;
}
} // namespace

void BindScriptBehaviourNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.ScriptBehaviour::Invoke", +[](Api::ScriptBehaviour* self, const String& methodName, float time) {
            InvokeRepeating(self, methodName, time, 0);
        });
    binder.Bind("UlmarEngine.ScriptBehaviour::InvokeRepeating", InvokeRepeating);
    binder.Bind("UlmarEngine.ScriptBehaviour::CancelInvoke", CancelInvoke);
    binder.Bind(
        "UlmarEngine.ScriptBehaviour::StartCoroutine_Auto", +[](Api::ScriptBehaviour* self, const Coroutine& routine) {
            return StartCoroutine(Unwrap<ScriptBehaviour>(self), NotNull(routine));
        });
    binder.Bind("UlmarEngine.ScriptBehaviour::StartCoroutine", StartByName);
    binder.Bind(
        "UlmarEngine.ScriptBehaviour::StopCoroutine_Auto", +[](Api::ScriptBehaviour* self, const Coroutine& routine) {
            StopCoroutine(Unwrap<ScriptBehaviour>(self), NotNull(routine));
        });
    binder.Bind(
        "UlmarEngine.ScriptBehaviour::StopCoroutine", +[](Api::ScriptBehaviour* self, const String& methodName) {
            StopCoroutinesOfMethod(Unwrap<ScriptBehaviour>(self), methodName.Utf8());
        });
}
