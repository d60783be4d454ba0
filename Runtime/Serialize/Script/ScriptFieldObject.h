#pragma once
#include "Runtime/Objects/ScriptingInterface.h"
#include "ScriptCore/StackTrace.h"
#include "ScriptCore/Type.h"

/// Calls script code for the owner of the fields that are being stored. What it throws is logged, and storing goes on.
template <class Call> void CallScript(InstanceID owner, Call call) {
    try {
        Script::ScriptCallScope scope;
        call();
    } catch (...) {
        if (IScripting::installed) IScripting::installed->LogException(owner);
    }
}

/// The plain script object in a field, which gets a new one if it is empty. Null if field is null or the constructor
/// throws.
inline char* GetOrCreateScriptFieldObject(Script::AnyRef* field, const Script::Type& type, InstanceID owner) {
    if (!field) return nullptr;
    if (!*field) CallScript(owner, [&] { *field = Script::New(type); });
    return *field ? reinterpret_cast<char*>(field->Object()) : nullptr;
}
