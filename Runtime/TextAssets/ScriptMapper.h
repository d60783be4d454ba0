#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include <map>
#include <string>
#include <vector>

class TextAsset;

/// Finds shaders by name, for scripts and other shaders.
class ScriptMapper : public GlobalGameManager {
    ENGINE_CLASS(ScriptMapper, GlobalGameManager, 94)
public:
    /// Accepts former names of built-in shaders too. Of several shaders with the name, the last one that isn't hidden
    /// wins. Returns null if there is none.
    TextAsset* FindShader(std::string_view name) const;
    static const char* GetShaderAlias(std::string_view oldName); // the current name for a former one, or null
    void AddShader(InstanceID shader, const std::string& name);  // for tools that write the game's files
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
        std::multimap<std::string, InstanceID, std::less<>> byName; // derived from m_ObjectToName
        template <class Kind> void Transfer(Kind& transfer);
    };

private:
    TextAsset* FindExactly(std::string_view name) const;
    NameToObjectMap m_Shaders;
};
ScriptMapper& GetScriptMapper();
