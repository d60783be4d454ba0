#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "ScriptApi/Object/ScriptableObject.h"

namespace Api = UlmarEngine;

namespace {
using Script::Ref;
using Script::String;
using Script::Type;

Ref<Api::ScriptableObject> CreateInstanceFromType(const Type* type) {
    if (!type) return nullptr;
    if (!ScriptClassCache::Of(*type).isDataObject) {
        ReportError("Instance of %s couldn't be created. The the script class needs to derive from ScriptableObject.",
                    type->name.c_str());
        return nullptr;
    }
    if (!type->create) {
        ReportError("Instance of %s couldn't be created. All script needs to successfully compile first!",
                    type->name.c_str());
        return nullptr;
    }
    auto* behaviour = CreateObjectAsleep<ScriptBehaviour>();
    behaviour->SetScript(GetScriptingManager().GetScriptAssetOfClass(*type));
    behaviour->AwakeAfterLoad(kAwakeCreated);
    return Wrap<Api::ScriptableObject>(behaviour);
}
Ref<Api::ScriptableObject> CreateInstance(const String& className) {
    const std::string name = className.Utf8();
    const Type* type = Type::Find(name);
    if (!type) type = GetScriptingManager().FindScriptClass(name);
    if (type) return CreateInstanceFromType(type);
    ReportError("Instance of %s couldn't be created because there is no script with that name.", name.c_str());
    return nullptr;
}
void CreateScriptableObject(Api::ScriptableObject* self) {
    if (self->GetInstanceID()) return;
    const std::string& name = self->GetType().name;
    ReportWarning("%s must be instantiated using the ScriptableObject.CreateInstance method instead of new %s.",
                  name.c_str(), name.substr(name.rfind('.') + 1).c_str());
    auto* behaviour = CreateObjectAsleep<ScriptBehaviour>();
    behaviour->TakeScriptHalf(*self);
    behaviour->AwakeAfterLoad(kAwakeCreated);
}
} // namespace

void BindScriptableObjectNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.ScriptableObject::Internal_CreateScriptableObject", CreateScriptableObject);
    binder.Bind("UlmarEngine.ScriptableObject::CreateInstance", CreateInstance);
    binder.Bind("UlmarEngine.ScriptableObject::CreateInstanceFromType", CreateInstanceFromType);
}
