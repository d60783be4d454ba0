#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// Calls methods by name, including private ones. A method takes the argument or nothing.
struct SetupCoroutine {
    static Value InvokeMember(ScriptObject* behaviour, const String& name, const Value& variable);
    static Value InvokeStatic(const Type* klass, const String& name, const Value& variable);
};

} // namespace UlmarEngine
