#include "Packer/PackedFiles.h"
#include "Packer/GamePacker.h"
#include "Packer/ReferenceCollector.h"
#include "Packer/StoredFields.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Log/Diagnostics.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Objects/GameObjectOf.h"
#include "Runtime/Objects/Loading/LoadedObjectQueue.h"
#include "Runtime/Objects/Messages/DelayedCallManager.h"
#include "Runtime/Objects/ObjectModelSteps.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptAsset.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Serialize/Load/PreloadData.h"
#include "Runtime/Serialize/Load/ResourceManager.h"
#include "Runtime/Textures/BuiltinTextures.h"
#include "Runtime/Textures/Texture2D.h"
#include "ScriptApi/EventSystems/EventSystem.h"
#include "ScriptCore/TypeList.h"
#include "Toolkit/Events/UICamera.h"
#include <algorithm>
#include <cassert>
#include <ranges>

static PackedFiles* s_Current;

/// An inactive object, below which no script wakes. It is stored in no file, so its children are roots there.
static Transform& MakeSleepingRoot() {
    GameObject* root = GameObject::Create("root");
    root->SetActive(false);
    root->SetHideFlags(kHideAndDontSave);
    return *root->GetTransform();
}

/// Objects that the engine makes for itself are not stored, except script assets, which files refer to.
static bool IsStored(Object& object) {
    return !object.IsPersistent() && (!(object.GetHideFlags() & kDontSave) || DynamicCast<ScriptAsset>(&object));
}

PackedFiles::PackedFiles() : m_PrefabRoot(&MakeSleepingRoot()) {
    assert(!s_Current && "One game is packed at a time.");
    s_Current = this;
    SetAllAsleep(true);
    for (const Script::Type* type : Script::GetAllTypes()) m_KnownScripts.insert(type);
    for (int slot = 0; slot < int(ManagerSlot::Count); ++slot)
        if (auto* manager = DynamicCast<GlobalGameManager>(GetManagerInSlot(ManagerSlot(slot))))
            m_Writer.Add("mainData", *manager);
}
PackedFiles::~PackedFiles() {
    SetAllAsleep(false);
    s_Current = nullptr;
}
PackedFiles& PackedFiles::Current() {
    assert(s_Current && "Prefabs and resources are made while a game is packed.");
    return *s_Current;
}

void PackedFiles::AddExisting(const std::string& file, int32_t localID, InstanceID object) {
    m_Writer.AddExisting(file, localID, object);
    m_Assets.insert(object);
}

void PackedFiles::AddResource(std::string path, Object& asset) {
    if (IsAsset(asset))
        m_Resources.emplace_back(std::move(path), &asset);
    else
        ReportError("The resource \"%s\" is part of a level. Make it with MakePrefab.", path.c_str());
}

bool PackedFiles::IsAsset(Object& object) const {
    if (DynamicCast<GameManager>(&object)) return false;
    const GameObject* root = RootGameObjectOf(&object);
    return !root || root->GetTransform() == m_PrefabRoot;
}

/// All assets that these objects refer to, directly or through other assets.
std::vector<PPtr<Object>> PackedFiles::CollectNeededAssets(std::vector<Object*> open) const {
    ReferenceCollector references;
    std::unordered_set<InstanceID> seen;
    std::vector<PPtr<Object>> needed;
    while (!open.empty()) {
        references.Visit(*open.back());
        open.pop_back();
        for (InstanceID id : std::exchange(references.found, {}))
            if (m_Assets.contains(id) && seen.insert(id).second)
                if (Object* asset = PPtrToObject(id)) {
                    needed.emplace_back(id);
                    open.push_back(asset);
                }
    }
    return needed;
}

/// Event systems update before all other scripts, so that these can ask them about the presses of the same frame.
static void SetExecutionOrder(ScriptAsset& script) {
    constexpr int kBeforeOthers = -1000;
    const Script::Type* type = script.GetScriptClass();
    if (type == &Script::TypeOf<UlmarEngine::EventSystems::EventSystem>() ||
        type == &Script::TypeOf<UlmarEngine::Brix::UICamera>())
        SetFields(&script, {{"m_ExecutionOrder", kBeforeOthers}});
}

static std::string GetLevelFile(int index) { return index == 0 ? "mainData" : "level" + std::to_string(index - 1); }
static std::string GetAssetFile(int index) { return "sharedassets" + std::to_string(index) + ".assets"; }

/// Lets the level's function fill a new scene, whose scripts sleep.
static GameObject& MakeScene(const LevelSource& level) {
    ForgetLevelManagers();
    LoadedObjectQueue noManagers;
    SetUpLevelManagers(noManagers);
    GameObject& scene = *MakeSleepingRoot().GetGameObject();
    level.make(Wrap<UlmarEngine::Transform>(scene.GetTransform()));
    GetDelayedCallManager().Update(kRunInAnyPass); // what the function has given to Destroy goes now
    return scene;
}

void PackedFiles::AddLevel(const LevelSource& level) {
    const int index = m_LevelCount++;
    const std::string assetFile = GetAssetFile(index);
    m_FileNames.insert(m_FileNames.end(), {GetLevelFile(index), assetFile});

    auto* preload = CreateObject<PreloadData>();
    m_Writer.Add(assetFile, *preload); // the loader expects it as the file's first object
    if (index == 0) {
        // The white texture is the engine's own, but sprites and materials of a level may show it.
        m_Writer.Add(assetFile, *GetWhiteTexture());
        m_Assets.insert(GetWhiteTexture()->GetInstanceID());
    }
    const TempVector<InstanceID> before = FindInstanceIDsOfClass(Object::kClassID, true);
    CheckScene(MakeScene(level), level, before);
    CheckTagsAndLayers(level);
    preload->m_Assets = CollectNeededAssets(AddNewObjects(level, index, before));
}

/// Shares out what the level's function made between the level's file and its assets. Returns the level's own objects.
std::vector<Object*> PackedFiles::AddNewObjects(const LevelSource& level, int index,
                                                std::span<const InstanceID> before) {
    const std::string levelFile = GetLevelFile(index), assetFile = GetAssetFile(index);
    std::vector<Object*> levelObjects;
    for (Object* object : FindObjectsOfClass(Object::kClassID, true) | std::views::reverse) { // in order of creation
        if (std::ranges::binary_search(before, object->GetInstanceID()) || !IsStored(*object)) continue;
        CheckScript(*object);
        if (auto* script = DynamicCast<ScriptAsset>(object)) SetExecutionOrder(*script);
        if (IsAsset(*object)) {
            m_Writer.Add(assetFile, *object);
            m_Assets.insert(object->GetInstanceID());
        } else {
            m_Writer.Add(levelFile, *object);
            m_LevelOf[object->GetInstanceID()] = &level;
            levelObjects.push_back(object);
        }
    }
    return levelObjects;
}

/// Gives each network view of a level the ID by which all players know it, unless the author has chosen one. Levels
/// share none, since an object may outlive its level. Prefabs get theirs when they are instantiated.
void PackedFiles::NumberNetworkViews() {
    std::unordered_set<uint32_t> taken;
    std::vector<NetworkView*> unnumbered;
    for (NetworkView* view : FindObjectsOfClass<NetworkView>(true) | std::views::reverse) { // in order of creation
        if (!m_LevelOf.contains(view->GetInstanceID())) continue;
        if (view->GetViewID() == NetworkViewID())
            unnumbered.push_back(view);
        else
            taken.insert(view->GetViewID().m_ID);
    }
    uint32_t id = 1;
    for (NetworkView* view : unnumbered) {
        while (taken.contains(id)) ++id;
        SetFields(view, {{"m_ViewID", {0, int(id++), 1}}});
    }
}

/// Lists the prefabs with network views, by which a player can instantiate them for all. The author may have listed
/// some already, under numbers that others can't have.
void PackedFiles::ListNetworkPrefabs() {
    uint32_t number = 0;
    for (size_t i = 0; i < m_PrefabRoot->GetChildCount(); ++i) {
        GameObject& prefab = *m_PrefabRoot->GetChild(i)->GetGameObject();
        Vector<Component*> views;
        prefab.CollectComponentsInHierarchy(true, NetworkView::kClassID, views);
        bool isListed = views.empty();
        while (!isListed) isListed = GetNetworkManager().AddPrefab({{0, 0, 0, ++number}}, prefab);
    }
}

void PackedFiles::ListResources() {
    for (const auto& [path, reference] : m_Resources)
        if (Object* asset = reference) {
            GetResourceManager()->AddAsset(path, *asset);
            GetResourceManager()->AddDependencies(*asset, CollectNeededAssets({asset}));
        }
}

/// The game that was packed into the folder before may have had more levels.
void PackedFiles::RemoveFormerLevels(const std::filesystem::path& folder) const {
    std::error_code ignored;
    for (int index = std::max(m_LevelCount, 1); std::filesystem::remove(folder / GetLevelFile(index), ignored); ++index)
        std::filesystem::remove(folder / GetAssetFile(index), ignored);
}

bool PackedFiles::Write(const std::string& folder) {
    const uint32_t errorsBefore = CountReportedErrors();
    CheckReferences();
    NumberNetworkViews();
    ListNetworkPrefabs();
    ListResources();
    std::vector<SerializedBytes> files; // in memory first, since objects that can't be stored are reported meanwhile
    for (const std::string& name : m_FileNames) {
        const uint32_t errorsBeforeFile = CountReportedErrors();
        files.push_back(m_Writer.Write(name));
        if (CountReportedErrors() != errorsBeforeFile)
            ReportError("%s would be incomplete. If a texture lacks its pixels: Apply(true, true) has dropped them.",
                        name.c_str());
    }
    if (CountReportedErrors() != errorsBefore) return false;
    for (size_t i = 0; i < files.size(); ++i) {
        const std::string path = folder + "/" + m_FileNames[i];
        if (!files[i].empty() && WriteBytesToFile(files[i].data(), files[i].size(), path)) continue;
        ReportError("The file %s could not be written.", path.c_str());
        return false;
    }
    RemoveFormerLevels(folder);
    return true;
}
