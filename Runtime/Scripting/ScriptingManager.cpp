#include "Runtime/Scripting/ScriptingManager.h"
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Transfer/Transfer.h"
#include "ScriptCore/Type.h"

template <class Kind> void ScriptingManager::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Scripts, "m_Scripts");
}
IMPLEMENT_TRANSFER(ScriptingManager)

ScriptingManager& GetScriptingManager() { return *GetManagerInSlot<ScriptingManager>(ManagerSlot::ScriptingManager); }

void ScriptingManager::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    for (PPtr<ScriptAsset> script : m_Scripts)
        if (script) RegisterScript(*script);
}

void ScriptingManager::RegisterScript(ScriptAsset& script) {
    const Script::Type* type = script.GetScriptClass();
    if (type && !FindScriptAssetOfClass(*type)) m_ScriptOfClass[type] = &script;
}

ScriptAsset* ScriptingManager::FindScriptAssetOfClass(const Script::Type& type) {
    auto found = m_ScriptOfClass.find(&type);
    if (found == m_ScriptOfClass.end()) return nullptr;
    ScriptAsset* script = found->second;
    if (!script) m_ScriptOfClass.erase(found);
    return script;
}

const Script::Type* ScriptingManager::FindScriptClass(std::string_view shortName) const {
    const Script::Type* found = nullptr;
    // Of several classes, the first by full name is taken, so that the result doesn't vary.
    for (auto& [type, script] : m_ScriptOfClass)
        if (type->ShortName() == shortName && (!found || type->name < found->name)) found = type;
    return found;
}

ScriptAsset& ScriptingManager::GetScriptAssetOfClass(const Script::Type& type) {
    if (ScriptAsset* script = FindScriptAssetOfClass(type)) return *script;
    auto* script = CreateObjectAsleep<ScriptAsset>();
    script->SetHideFlags(kHideAndDontSave);
    script->SetScriptClass(type);
    script->AwakeAfterLoad(kAwakeCreated);
    return *script;
}
