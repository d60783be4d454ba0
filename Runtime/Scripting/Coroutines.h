#pragma once
#include "ScriptCore/Coroutine.h"

class ScriptBehaviour;

/// Runs the first step at once; what the routine yields says when the next one runs. A coroutine ends with the activity
/// of its behaviour. Null when it is over already, or can't start; the log says why.
Script::Coroutine StartCoroutine(ScriptBehaviour& behaviour, const Script::Coroutine& routine,
                                 std::string_view methodName = {});
/// Whether its game object is active; reports when it is not.
bool CanStartCoroutine(ScriptBehaviour& behaviour, std::string_view methodName);
void StopCoroutine(ScriptBehaviour& behaviour, const Script::Coroutine& routine);
void StopCoroutinesOfMethod(ScriptBehaviour& behaviour, std::string_view methodName); // that were started by this name
void StopAllCoroutines(ScriptBehaviour& behaviour);
