#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include <map>
#include <string>
#include <vector>

class TextAsset;

/// Finds shaders by the names that scripts and other shaders call them.
class ScriptMapper : public GlobalGameManager {
    ENGINE_CLASS(ScriptMapper, GlobalGameManager, 94)
public:
    /// By its name, or by one that it had long ago. Of several the last wins that isn't hidden. Null when there is
    /// none.
    TextAsset* FindShader(std::string_view name) const;
    static const char* GetShaderAlias(std::string_view oldName); // the name of today, or null
    void AddShader(InstanceID shader, const std::string& name);  // for those who make the game's files
    std::vector<std::string> GetShaderNames() const;             // sorted, each once

    struct ShaderReference {
        static constexpr const char* kTypeName = "PPtr<Shader>";
        InstanceID id = 0;
        auto operator<=>(const ShaderReference&) const = default;
        template <class Kind> void Transfer(Kind& transfer) { transfer.TransferReference(id); }
    };
    struct NameToObjectMap {
        static constexpr const char* kTypeName = "NameToObjectMap";
        std::map<ShaderReference, std::string> m_ObjectToName;
        std::multimap<std::string, InstanceID, std::less<>> byName; // follows from the other
        template <class Kind> void Transfer(Kind& transfer);
    };

private:
    TextAsset* FindExactly(std::string_view name) const;
    NameToObjectMap m_Shaders;
};
ScriptMapper& GetScriptMapper();
