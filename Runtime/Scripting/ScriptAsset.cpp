#include "Runtime/Scripting/ScriptAsset.h"
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "Runtime/Transfer/Transfer.h"
#include "ScriptCore/Type.h"

template <class Kind> void ScriptAsset::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_ExecutionOrder, "m_ExecutionOrder");
    transfer.Transfer(m_ClassName, "m_ClassName");
    transfer.Transfer(m_Namespace, "m_Namespace");
    transfer.Transfer(m_AssemblyName, "m_AssemblyName");
}
IMPLEMENT_TRANSFER(ScriptAsset)

void ScriptAsset::SetScriptClass(const Script::Type& type) {
    size_t dot = type.name.rfind('.');
    m_Namespace = dot == std::string::npos ? "" : type.name.substr(0, dot);
    m_ClassName = dot == std::string::npos ? type.name : type.name.substr(dot + 1);
    m_Class = &type;
    SetName(m_ClassName.c_str());
}
void ScriptAsset::CheckConsistency() { m_Class = Script::Type::Find(GetFullClassName()); }
void ScriptAsset::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    // A damaged game may have one among the built-in resources, which load before there is a manager.
    auto* manager = GetManagerInSlot<ScriptingManager>(ManagerSlot::ScriptingManager);
    if (manager) manager->RegisterScript(*this);
}

/// Calls ask with the script asset, or with null, while no other thread can destroy it.
static auto AskScript(InstanceID script, auto ask) {
    if (!IsMainThread()) {
        InstanceIDMap::Lock lock;
        if (Object* object = InstanceIDMap::Find(script)) return ask(DynamicCast<ScriptAsset>(object));
    }
    // An object that a loading thread has just made is not in the map yet, so no other thread can destroy it.
    return ask(DynamicCast<ScriptAsset>(PPtrToObject(script)));
}

const Script::Type* ScriptAsset::GetClassOfScript(InstanceID script) {
    return AskScript(script, [](ScriptAsset* asset) { return asset ? asset->GetScriptClass() : nullptr; });
}
std::string ScriptAsset::GetClassNameOfScript(InstanceID script) {
    return AskScript(script, [](ScriptAsset* asset) { return asset ? asset->GetFullClassName() : ""; });
}
