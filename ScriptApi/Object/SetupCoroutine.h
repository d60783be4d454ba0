#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// Calls by name of methods that take the argument or nothing, private ones too.
struct SetupCoroutine {
    static Value InvokeMember(ScriptObject* behaviour, const String& name, const Value& variable);
    static Value InvokeStatic(const Type* klass, const String& name, const Value& variable);
};

} // namespace UlmarEngine
