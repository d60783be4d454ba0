#include "Runtime/Scripting/ScriptRuntime.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "Runtime/Serialize/Script/ScriptFields.h"
#include "ScriptApi/Object/AttributeHelperEngine.h"

ScriptRuntime::ScriptRuntime() {
    installed = this;
    Script::ObjectRecord::isScriptThread = true;
    SetLogPreprocessHook(LogStackTraceHook);
    Script::ObjectRecord::find = [](int32_t id) -> Script::ScriptObject* {
        return GetManagedWrapperForObject(PPtrToObject(id));
    };
}
ScriptRuntime::~ScriptRuntime() {
    FreeReleasedHalves();
    Script::ObjectRecord::find = nullptr;
    Script::ObjectRecord::isScriptThread = false;
    SetLogPreprocessHook(nullptr);
}

void ScriptRuntime::ReleaseScriptHalf(Object& object, Script::ScriptObject& half) {
    if (auto* behaviour = DynamicCast<ScriptBehaviour>(&object)) {
        object.SetScriptingObject(&half); // OnDisable and OnDestroy still need it
        behaviour->ScriptHalfReleased();
    }
    object.SetScriptingObject(nullptr);
    Script::ObjectRecord& record = half.Record();
    static_cast<UlmarEngine::Object&>(half).m_CachedPtr = nullptr;
    record.alive = false;
    if (object.IsPersistent() && object.GetClassID() != ScriptBehaviour::kClassID)
        record.MakePending(half.GetType()); // references find the asset when it is loaded again
    m_Released.push_back(&half);
}

void ScriptRuntime::FreeReleasedHalves() {
    std::vector<Script::ScriptObject*> inUse;
    while (!m_Released.empty()) { // destructors may release more
        Script::ScriptObject* half = m_Released.back();
        m_Released.pop_back();
        if (half->Record().EndMethods())
            delete half;
        else
            inUse.push_back(half);
    }
    m_Released = std::move(inUse);
}

const Script::Type* ScriptRuntime::GetScriptType(const Component& component) {
    return component.GetClassID() == ScriptBehaviour::kClassID
               ? static_cast<const ScriptBehaviour&>(component).GetScriptClass()
               : nullptr;
}
bool ScriptRuntime::IsScriptOfType(const Component& component, const Script::Type& type) {
    const Script::Type* script = GetScriptType(component);
    return script && type.IsAssignableFrom(*script);
}
void ScriptRuntime::SetScriptType(Component& component, const Script::Type& type) {
    static_cast<ScriptBehaviour&>(component).SetScript(GetScriptingManager().GetScriptAssetOfClass(type));
}

static ComponentType ComponentTypeOf(const Script::Type& type) {
    ClassID id = GetEngineClassIDOfScriptClass(type);
    return {id, id == ScriptBehaviour::kClassID ? &type : nullptr};
}
std::vector<ComponentType> ScriptRuntime::GetRequiredComponents(const Script::Type& type) {
    std::vector<ComponentType> required;
    for (const Script::Type* each : UlmarEngine::AttributeHelperEngine::GetRequiredComponents(&type))
        required.push_back(ComponentTypeOf(*each));
    return required;
}
const Script::Type* ScriptRuntime::GetTypeDisallowingMultiple(const Script::Type& type) {
    return UlmarEngine::AttributeHelperEngine::GetParentTypeDisallowingMultipleInclusion(&type);
}
std::string ScriptRuntime::GetTypeName(const Script::Type& type) { return type.name; }
InstanceID ScriptRuntime::FindScriptOfType(const Script::Type& type) {
    const ScriptAsset* script = IsMainThread() ? FindScriptAssetOfClass(type) : nullptr;
    return script ? script->GetInstanceID() : 0;
}

std::string ScriptRuntime::ExplainMissingScript(Object& object) {
    auto* behaviour = DynamicCast<ScriptBehaviour>(&object);
    if (!behaviour || behaviour->GetScriptClass() || !behaviour->GetScriptID()) return {};
    const InstanceID script = behaviour->GetScriptID();
    if (const std::string name = ScriptAsset::GetClassNameOfScript(script); !name.empty()) {
        if (Script::Type::Find(name)) return "The script class '" + name + "' could not be constructed.";
        return "The script class '" + name + "' is not registered: name it in RegisterTypes before a level loads.";
    }
    const std::string path = ObjectLoader::installed ? ObjectLoader::installed->GetPathOfObject(script) : "";
    return path.empty() ? "" : "Its script is in the file '" + path + "', which is missing or doesn't hold it.";
}

std::vector<InstanceID> ScriptRuntime::GetReferencesOfFields(Object& object) {
    auto* behaviour = DynamicCast<ScriptBehaviour>(&object);
    if (!behaviour || !behaviour->GetScriptClass()) return {};
    std::vector<InstanceID> ids;
    ForEachScriptReference(*object.GetScriptingObject(), ScriptClassCache::Of(*behaviour->GetScriptClass()).fields,
                           [&](const Script::AnyRef& reference) { ids.push_back(reference.GetStoredID()); });
    return ids;
}
