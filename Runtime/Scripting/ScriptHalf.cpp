#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include <cassert>

void BindScriptHalf(Object& object, UlmarEngine::Object& half) {
    assert(!half.m_CachedPtr && !object.GetScriptingObject());
    Script::ObjectRecord& record = half.Record();
    half.m_CachedPtr = &object;
    record.instanceID = object.GetInstanceID();
    record.alive = true;
    record.BeginEngineOwnership();
    object.SetScriptingObject(&half);
}

UlmarEngine::Object* MakeScriptHalf(Object& object) {
    if (object.GetClassID() == ScriptBehaviour::kClassID || object.IsDestroyed()) return nullptr;
    const Script::Type* type = GetScriptClassOfEngineClass(object.GetClassID());
    if (!type || !type->create) return nullptr;
    auto* half = static_cast<UlmarEngine::Object*>(type->create());
    BindScriptHalf(object, *half);
    return half;
}
