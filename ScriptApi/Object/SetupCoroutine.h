#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// Calls methods by name, including private ones, with one argument, or with none if it is null.
struct SetupCoroutine {
    static Value InvokeMember(ScriptObject* behaviour, const String& name, const Value& variable);
    static Value InvokeStatic(const Type* klass, const String& name, const Value& variable);
};

} // namespace UlmarEngine
