#pragma once
#include "ScriptCore/Coroutine.h"
#include "ScriptCore/Waitable.h"

class ScriptBehaviour;

/// Runs the first step at once; what the routine yields decides when the next one runs. All coroutines of a behaviour
/// stop when its game object is deactivated. Returns null when the routine has ended within the first step or can't
/// start; the log says why.
Script::Coroutine StartCoroutine(ScriptBehaviour& behaviour, const Script::Coroutine& routine,
                                 std::string_view methodName = {});
/// Whether its game object is active; reports when it is not.
bool CanStartCoroutine(ScriptBehaviour& behaviour, std::string_view methodName);
void StopCoroutine(ScriptBehaviour& behaviour, const Script::Coroutine& routine);
void StopCoroutinesOfMethod(ScriptBehaviour& behaviour, std::string_view methodName); // only those started by name
void StopAllCoroutines(ScriptBehaviour& behaviour);

/// What a Waitable gets to call when it ends: runs the coroutine's next step, unless it was stopped meanwhile.
struct ResumeCoroutine {
    Script::Coroutine routine;
    Script::Ref<Script::Waitable> awaited;
    bool IsStillWaiting() const { return routine->yielded.operation == awaited; }
    void operator()() const;
};
