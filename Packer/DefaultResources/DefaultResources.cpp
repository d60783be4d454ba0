/*
 * Makes the built-in resource file in memory. An engine is started for the purpose, the areas
 * create their assets and add them to one shared DefaultResources, and the rows are then given
 * local IDs, sorted and serialized. Areas find each other's assets through that same list, so
 * their order matters. The result owns its names and bytes, and later calls get the same copy.
 */
#include "Packer/DefaultResources/DefaultResources.h"
#include "Packer/DefaultResources/BuiltinShaders.h"
#include "Packer/DefaultResources/DefaultFont.h"
#include "Packer/DefaultResources/DefaultMeshes.h"
#include "Packer/DefaultResources/DefaultSkin.h"
#include "Packer/DefaultResources/SpotCookie.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Player/Engine.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/TextAssets/ScriptMapper.h"
#include "Runtime/TextAssets/TextAsset.h"
#include "Runtime/Threads/JobScheduler.h"
#include <algorithm>

/// One line an area. Later areas may use what earlier ones added.
static void MakeAll(DefaultResources& resources) {
    AddDefaultMeshes(resources);
    // Before the font, which needs these shaders.
    AddBuiltinShaders(resources);
    AddDefaultFont(resources);
    AddSpotCookie(resources);
    AddDefaultSkin(resources);
}

constexpr int32_t kFirstUnlistedLocalID = 20000; // above all local IDs of the built-in resource table

// Gives an empty string for other classes, so callers can test the first character or copy the
// result without a null check.
static const char* GetShaderName(Object& asset) {
    return asset.GetClassID() == Shader::kClassID ? static_cast<TextAsset&>(asset).GetDeclaredName() : "";
}

void DefaultResources::Add(Object& asset, std::string_view name) {
    m_Rows.push_back({&asset, std::string(name)});
    if (const char* shaderName = GetShaderName(asset); *shaderName) // later shaders may fall back on it
        GetScriptMapper().AddShader(asset.GetInstanceID(), shaderName);
}

Object* DefaultResources::Find(int classID, std::string_view name) const {
    // Class and name must both match exactly, so a mesh and a texture may share a name. With
    // duplicates, the one added first wins.
    for (const Row& row : m_Rows)
        if (row.asset->GetClassID() == classID && row.name == name) return row.asset;
    ReportError("The built-in resource \"%s\" is used before it is made.", std::string(name).c_str());
    return nullptr;
}

static DefaultResourcesFile WriteFile(const DefaultResources& resources) {
    std::vector<std::pair<int32_t, Object*>> placed;
    int32_t nextUnlisted = kFirstUnlistedLocalID;
    for (const auto& [asset, name] : resources.GetRows()) {
        // 0 means that the table doesn't list the asset. Unlisted ones get 20000, 20001 and so on,
        // in the order they were added.
        const int32_t listed = FindDefaultResourceLocalID(asset->GetClassName(), name);
        placed.emplace_back(listed ? listed : nextUnlisted++, asset);
    }
    // Orders by local ID, whatever order the areas ran in.
    std::ranges::sort(placed);

    DefaultResourcesFile file;
    SerializedFileWriter writer;
    for (auto [localID, asset] : placed) {
        writer.AddAt(kDefaultResourcesPath, localID, *asset);
        file.entries.push_back({localID, GetShaderName(*asset)});
    }
    const SerializedBytes bytes = writer.Write(kDefaultResourcesPath);
    file.bytes.assign(bytes.begin(), bytes.end());
    return file;
}

/// The engine starts as always, but with an empty table of built-in resources: their file is only being made.
static DefaultResourcesFile MakeFile() {
    InitializeEngine();
    CreateJobScheduler();
    ClassRegistry::RunGraphicsInitCallbacks();
    PlayerLoadGlobalManagers("");
    DefaultResources resources;
    MakeAll(resources);
    // The rows hold plain pointers, so writing comes before the engine is cleaned up.
    DefaultResourcesFile file = WriteFile(resources);
    CleanupEngine();
    DestroyJobScheduler();
    return file;
}

const DefaultResourcesFile& GetDefaultResourcesFile() {
    static const DefaultResourcesFile s_File = MakeFile();
    return s_File;
}
