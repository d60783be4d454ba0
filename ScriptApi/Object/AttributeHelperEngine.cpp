/*
 * Answers the engine's questions about a script class by walking from it through its bases, so
 * attributes of a base count for derived classes too. A null class gives an empty answer: no
 * requirements, null or false.
 */
#include "ScriptApi/Object/AttributeHelperEngine.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine {

/// A walk from a script to its bases ends before ScriptBehaviour, whose attributes don't count.
static bool IsScriptClass(const Type* type) { return type && type != &TypeOf<ScriptBehaviour>(); }

// Duplicates stay in: if a class and its base both require the same component, it is listed twice.
Array<const Type*> AttributeHelperEngine::GetRequiredComponents(const Type* klass) {
    Array<const Type*> required;
    for (; IsScriptClass(klass); klass = klass->base)
        for (auto& attribute : klass->attributes) {
            if (!attribute.Is<RequireComponent>()) continue;
            auto& types = attribute.Get<RequireComponent>();
            for (const Type* type : {types.first, types.second, types.third})
                if (type) required.Add(type);
        }
    return required;
}

// The walk doesn't stop at the first match, as each later one is closer to the root and replaces
// it. If B derives from A and both have the attribute, the result for B is A.
const Type* AttributeHelperEngine::GetParentTypeDisallowingMultipleInclusion(const Type* type) {
    const Type* found = nullptr;
    for (; IsScriptClass(type); type = type->base)
        if (type->Attribute<DisallowMultipleComponent>()) found = type;
    return found;
}

bool AttributeHelperEngine::CheckIsEditorScript(const Type* klass) {
    for (; IsScriptClass(klass); klass = klass->base)
        if (klass->Attribute<ExecuteInEditMode>()) return true;
    return false;
}

} // namespace UlmarEngine
