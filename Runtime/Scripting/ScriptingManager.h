#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Scripting/ScriptAsset.h"
#include <unordered_map>

/// Knows the script assets, so that a script class finds its own.
class ScriptingManager : public GlobalGameManager {
    ENGINE_CLASS(ScriptingManager, GlobalGameManager, 116)
public:
    void AwakeAfterLoad(AwakeMode mode) override;
    void RegisterScript(ScriptAsset& script); // the first of a class stays
    ScriptAsset* FindScriptAssetOfClass(const Script::Type& type);
    const Script::Type* FindScriptClass(std::string_view shortName) const; // of a script asset, in any namespace
    /// For components that are added at run time: a class without an asset gets one.
    ScriptAsset& GetScriptAssetOfClass(const Script::Type& type);

private:
    Vector<PPtr<ScriptAsset>> m_Scripts; // of the game's files
    std::unordered_map<const Script::Type*, PPtr<ScriptAsset>> m_ScriptOfClass;
};
ScriptingManager& GetScriptingManager();
inline ScriptAsset* FindScriptAssetOfClass(const Script::Type& type) {
    return GetScriptingManager().FindScriptAssetOfClass(type);
}
