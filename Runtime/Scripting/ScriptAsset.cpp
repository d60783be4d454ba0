#include "Runtime/Scripting/ScriptAsset.h"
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
void ScriptAsset::CheckConsistency() {
    m_Class = Script::Type::Find(m_Namespace.empty() ? m_ClassName : m_Namespace + "." + m_ClassName);
}
void ScriptAsset::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    GetScriptingManager().RegisterScript(*this);
}

const Script::Type* ScriptAsset::GetClassOfScript(InstanceID script) {
    auto classOf = [](Object* object) {
        auto* asset = DynamicCast<ScriptAsset>(object);
        return asset ? asset->GetScriptClass() : nullptr;
    };
    if (!IsMainThread()) {
        InstanceIDMap::Lock lock;
        if (Object* object = InstanceIDMap::Find(script)) return classOf(object);
    }
    return classOf(PPtrToObject(script)); // what another thread loads here is not yet in the map: no one destroys it
}
