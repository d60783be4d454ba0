/*
 * Passes delayed calls and coroutines on to the engine, which keeps track of them; nothing about
 * them is stored here. Each call hands over the behaviour itself, so that the engine knows whose
 * method or routine is meant. Coroutines have two ways in, by routine and by method name, with a
 * native for each.
 */
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine {
namespace {
Native<void(ScriptBehaviour*, const String&, float)> invoke{"UlmarEngine.ScriptBehaviour::Invoke"};
Native<void(ScriptBehaviour*, const String&, float, float)> invokeRepeating{
    "UlmarEngine.ScriptBehaviour::InvokeRepeating"};
Native<void(ScriptBehaviour*, const String&)> cancelInvoke{"UlmarEngine.ScriptBehaviour::CancelInvoke"};
Native<Coroutine(ScriptBehaviour*, const Coroutine&)> startRoutine{"UlmarEngine.ScriptBehaviour::StartCoroutine_Auto"};
Native<Coroutine(ScriptBehaviour*, const String&, const Value&)> startByName{
    "UlmarEngine.ScriptBehaviour::StartCoroutine"};
Native<void(ScriptBehaviour*, const Coroutine&)> stopRoutine{"UlmarEngine.ScriptBehaviour::StopCoroutine_Auto"};
Native<void(ScriptBehaviour*, const String&)> stopByName{"UlmarEngine.ScriptBehaviour::StopCoroutine"};
} // namespace

void ScriptBehaviour::Describe(Description<ScriptBehaviour>& type) {
    type.Class<Behaviour>("UlmarEngine.ScriptBehaviour");
    type.Property("useGUILayout", &ScriptBehaviour::useGUILayout, &ScriptBehaviour::SetUseGUILayout);
    type.Method("Invoke", &ScriptBehaviour::Invoke);
    type.Method("InvokeRepeating", &ScriptBehaviour::InvokeRepeating);
    type.Method("CancelInvoke", &ScriptBehaviour::CancelInvoke);
    // StopCoroutine is overloaded, so the signature is spelled out to pick the function, and both
    // are described under one name.
    type.Method<void(const String&)>("StopCoroutine", &ScriptBehaviour::StopCoroutine);
    type.Method<void(const Coroutine&)>("StopCoroutine", &ScriptBehaviour::StopCoroutine);
}

// Methods are given by name, as text: renaming one means changing the strings passed here too,
// since the compiler can't check them.
void ScriptBehaviour::Invoke(const String& methodName, float time) { invoke(this, methodName, time); }
void ScriptBehaviour::InvokeRepeating(const String& methodName, float time, float repeatRate) {
    invokeRepeating(this, methodName, time, repeatRate);
}
void ScriptBehaviour::CancelInvoke(const String& methodName) { cancelInvoke(this, methodName); }
// The routine exists already and is only handed over. The result is the Coroutine that the engine
// returns.
Coroutine ScriptBehaviour::StartCoroutine(const Coroutine& routine) { return startRoutine(this, routine); }
// Here the engine gets just a method's name and a value, and has to obtain the routine itself.
Coroutine ScriptBehaviour::StartCoroutine(const String& methodName, const Value& value) {
    return startByName(this, methodName, value);
}
// The argument's type selects the native: a Coroutine stops by routine, a String by method name.
void ScriptBehaviour::StopCoroutine(const Coroutine& routine) { stopRoutine(this, routine); }
void ScriptBehaviour::StopCoroutine(const String& methodName) { stopByName(this, methodName); }

} // namespace UlmarEngine
