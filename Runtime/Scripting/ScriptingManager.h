#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Scripting/ScriptAsset.h"
#include <unordered_map>

/// Maps script classes to their script assets.
class ScriptingManager : public GlobalGameManager {
    ENGINE_CLASS(ScriptingManager, GlobalGameManager, 116)
public:
    void AwakeAfterLoad(AwakeMode mode) override;
    void RegisterScript(ScriptAsset& script); // keeps the first asset of each class
    ScriptAsset* FindScriptAssetOfClass(const Script::Type& type);
    const Script::Type* FindScriptClass(std::string_view shortName) const; // in any namespace; it must have an asset
    /// Makes an asset for a class that has none, for components that are added at run time.
    ScriptAsset& GetScriptAssetOfClass(const Script::Type& type);

private:
    Vector<PPtr<ScriptAsset>> m_Scripts; // those in the game's files
    std::unordered_map<const Script::Type*, PPtr<ScriptAsset>> m_ScriptOfClass;
};
ScriptingManager& GetScriptingManager();
inline ScriptAsset* FindScriptAssetOfClass(const Script::Type& type) {
    return GetScriptingManager().FindScriptAssetOfClass(type);
}
