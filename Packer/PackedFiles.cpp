#include "Packer/PackedFiles.h"
#include "Packer/GamePacker.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/GameObjectOf.h"
#include "Runtime/Objects/Loading/LoadedObjectQueue.h"
#include "Runtime/Objects/ObjectModelSteps.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptAsset.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Serialize/Load/PreloadData.h"
#include "Runtime/Serialize/Load/ResourceManager.h"
#include "Runtime/Transfer/PointerRemapTransfer.h"
#include <algorithm>
#include <ranges>

static PackedFiles* s_Current;

/// No script wakes below an inactive object. It is in no file itself, so that its children have no parent there.
static Transform& MakeSleepingRoot() {
    GameObject* root = GameObject::Create("root");
    root->SetActive(false);
    root->SetHideFlags(kHideAndDontSave);
    return *root->GetTransform();
}

/// What the engine makes for itself stays out. Script assets are such, but files refer to them.
static bool IsStored(Object& object) {
    return !object.IsPersistent() && (!(object.GetHideFlags() & kDontSave) || DynamicCast<ScriptAsset>(&object));
}

PackedFiles::PackedFiles() : m_PrefabRoot(&MakeSleepingRoot()) {
    s_Current = this;
    for (int slot = 0; slot < int(ManagerSlot::Count); ++slot)
        if (auto* manager = DynamicCast<GlobalGameManager>(GetManagerInSlot(ManagerSlot(slot))))
            m_Writer.Add("mainData", *manager);
}
PackedFiles::~PackedFiles() { s_Current = nullptr; }
PackedFiles& PackedFiles::Current() { return *s_Current; }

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

/// All assets that these objects reach, through other assets too.
std::vector<PPtr<Object>> PackedFiles::CollectNeededAssets(std::vector<Object*> open) const {
    struct Collector final : GenerateIDFunctor {
        InstanceID GenerateInstanceID(InstanceID id, uint32_t) override { return referenced.emplace_back(id); }
        std::vector<InstanceID> referenced;
    } collector;
    PointerRemapTransfer transfer(collector, false);
    std::unordered_set<InstanceID> seen;
    std::vector<PPtr<Object>> needed;
    while (!open.empty()) {
        open.back()->TransferReferences(transfer);
        open.pop_back();
        for (InstanceID id : std::exchange(collector.referenced, {}))
            if (m_Assets.contains(id) && seen.insert(id).second)
                if (Object* asset = PPtrToObject(id)) {
                    needed.emplace_back(id);
                    open.push_back(asset);
                }
    }
    return needed;
}

void PackedFiles::AddLevel(const LevelSource& level) {
    const int index = m_LevelCount++;
    const std::string levelFile = index == 0 ? "mainData" : "level" + std::to_string(index - 1);
    const std::string assetFile = "sharedassets" + std::to_string(index) + ".assets";
    m_FileNames.insert(m_FileNames.end(), {levelFile, assetFile});

    auto* preload = CreateObject<PreloadData>();
    m_Writer.Add(assetFile, *preload); // the loader looks for it in the first place
    const TempVector<InstanceID> before = FindInstanceIDsOfClass(Object::kClassID, true);
    ForgetLevelManagers();
    LoadedObjectQueue noManagers;
    SetUpLevelManagers(noManagers);
    level.make(Wrap<UlmarEngine::Transform>(&MakeSleepingRoot()));

    std::vector<Object*> levelObjects;
    for (Object* object : FindObjectsOfClass(Object::kClassID, true) | std::views::reverse) { // as they were made
        if (std::ranges::binary_search(before, object->GetInstanceID()) || !IsStored(*object)) continue;
        if (IsAsset(*object)) {
            m_Writer.Add(assetFile, *object);
            m_Assets.insert(object->GetInstanceID());
        } else {
            m_Writer.Add(levelFile, *object);
            levelObjects.push_back(object);
        }
    }
    preload->m_Assets = CollectNeededAssets(std::move(levelObjects));
}

void PackedFiles::ListResources() {
    for (const auto& [path, reference] : m_Resources)
        if (Object* asset = reference) {
            GetResourceManager()->AddAsset(path, *asset);
            GetResourceManager()->AddDependencies(*asset, CollectNeededAssets({asset}));
        }
}

bool PackedFiles::Write(const std::string& folder) {
    ListResources();
    return std::ranges::all_of(m_FileNames, [&](const std::string& name) {
        const SerializedBytes bytes = m_Writer.Write(name);
        const std::string path = folder + "/" + name;
        if (!bytes.empty() && WriteBytesToFile(bytes.data(), bytes.size(), path)) return true;
        ReportError("The file %s could not be written.", path.c_str());
        return false;
    });
}
