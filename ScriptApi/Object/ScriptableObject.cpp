/*
 * Forwards the creation of scriptable objects to engine functions that are bound by name: by class
 * name, by type, or for an object that script code has already constructed.
 */
#include "ScriptApi/Object/ScriptableObject.h"

namespace UlmarEngine {
namespace {
Native<void(ScriptableObject*)> createScriptableObject{"UlmarEngine.ScriptableObject::Internal_CreateScriptableObject"};
Native<Ref<ScriptableObject>(const String&)> createInstance{"UlmarEngine.ScriptableObject::CreateInstance"};
Native<Ref<ScriptableObject>(const Type*)> createInstanceFromType{
    "UlmarEngine.ScriptableObject::CreateInstanceFromType"};
} // namespace

void ScriptableObject::Describe(Description<ScriptableObject>& type) {
    type.Class<Object>("UlmarEngine.ScriptableObject");
}

Ref<ScriptableObject> ScriptableObject::CreateInstance(const String& className) { return createInstance(className); }
Ref<ScriptableObject> ScriptableObject::CreateInstanceFromType(const Type* type) {
    return createInstanceFromType(type);
}
// Hands the engine an object that exists already, while the CreateInstance calls get theirs back
// from the engine.
void ScriptableObject::MadeByScript() { createScriptableObject(this); }

} // namespace UlmarEngine
