#pragma once
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include <filesystem>
#include <span>
#include <unordered_map>
#include <unordered_set>

namespace Script {
struct Type;
}
class GameObject;
class Transform;
struct LevelSource;
struct SerializationCommandList;

/// Decides which file each object of a game goes into. A level's game objects and managers lie in its own file, the
/// assets and prefabs that its function made in its shared assets, and the game's managers in "mainData".
class PackedFiles {
public:
    PackedFiles(); // needs the global managers loaded
    ~PackedFiles();
    static PackedFiles& Current();

    void AddExisting(const std::string& file, int32_t localID, InstanceID object);
    void AddLevel(const LevelSource& level);
    void AddResource(std::string path, Object& asset);
    Transform& GetPrefabRoot() { return *m_PrefabRoot; }

    bool Write(const std::string& folder); // writes all files, or none if an error was reported

private:
    std::vector<Object*> AddNewObjects(const LevelSource& level, int index, std::span<const InstanceID> before);
    bool IsAsset(Object& object) const;
    std::vector<PPtr<Object>> CollectNeededAssets(std::vector<Object*> open) const;
    void ListResources();
    void NumberNetworkViews();
    void ListNetworkPrefabs();
    void RemoveFormerLevels(const std::filesystem::path& folder) const;

    static void CheckScene(const GameObject& scene, const LevelSource& level, std::span<const InstanceID> before);
    void CheckTagsAndLayers(const LevelSource& level);
    void CheckFields(const Script::Type& type, const SerializationCommandList& stored);
    void CheckScript(Object& object);
    void CheckReferences();
    void CheckReference(InstanceID referred, Object& from) const;
    void CheckIsStored(InstanceID referred, Object& from) const;

    SerializedFileWriter m_Writer;
    std::vector<std::string> m_FileNames;
    int m_LevelCount = 0;
    Transform* m_PrefabRoot;
    std::unordered_set<InstanceID> m_Assets;
    /// The level that an object lies in. Assets have no entry.
    std::unordered_map<InstanceID, const LevelSource*> m_LevelOf;
    std::unordered_set<const Script::Type*> m_KnownScripts; // registered by the game, or already reported
    std::unordered_set<const Script::Type*> m_CheckedTypes; // whose fields were checked
    std::vector<std::pair<std::string, PPtr<Object>>> m_Resources;
    std::vector<std::string> m_TagsAndLayers; // the names that the levels so far have left
};
