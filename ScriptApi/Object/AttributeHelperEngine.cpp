#include "ScriptApi/Object/AttributeHelperEngine.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine {

static const Type* BaseOf(const Type* type) {
    return type && type->base != &TypeOf<ScriptBehaviour>() ? type->base : nullptr;
}
static const Type* ScriptClass(const Type* type) { return type == &TypeOf<ScriptBehaviour>() ? nullptr : type; }

Array<const Type*> AttributeHelperEngine::GetRequiredComponents(const Type* klass) {
    Array<const Type*> required;
    for (klass = ScriptClass(klass); klass; klass = BaseOf(klass))
        for (auto& attribute : klass->attributes) {
            if (!attribute.Is<RequireComponent>()) continue;
            auto& types = attribute.Get<RequireComponent>();
            for (const Type* type : {types.first, types.second, types.third})
                if (type) required.Add(type);
        }
    return required;
}

const Type* AttributeHelperEngine::GetParentTypeDisallowingMultipleInclusion(const Type* type) {
    const Type* found = nullptr;
    for (type = ScriptClass(type); type; type = BaseOf(type))
        if (type->Attribute<DisallowMultipleComponent>()) found = type;
    return found;
}

bool AttributeHelperEngine::CheckIsEditorScript(const Type* klass) {
    for (klass = ScriptClass(klass); klass; klass = BaseOf(klass))
        if (klass->Attribute<ExecuteInEditMode>()) return true;
    return false;
}

} // namespace UlmarEngine
