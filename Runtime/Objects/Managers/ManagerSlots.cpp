#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Objects/Loading/LoadedObjectQueue.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModelSteps.h"
#include "Runtime/Objects/PPtr.h"
#include <algorithm>
#include <cassert>
#include <utility>

namespace {
constexpr int kSlotCount = int(ManagerSlot::Count), kFirstLevelSlot = int(ManagerSlot::SceneSettings);
constexpr const char* kClassNames[kSlotCount] = {
    "PlayerSettings",   "InputManager",      "TagManager",      "AudioManager",       "ScriptMapper",
    "ScriptingManager", "GraphicsSettings",  "TimeManager",     "DelayedCallManager", "PhysicsManager",
    "BuildSettings",    "QualitySettings",   "ResourceManager", "NetworkManager",     "MasterServerInterface",
    "NavMeshLayers",    "Physics2DSettings", "SceneSettings",   "RenderSettings",     "HaloManager",
    "LightmapSettings", "NavMeshSettings"};
ClassID s_Classes[kSlotCount]; // -1 if the class isn't registered
GameManager* s_Managers[kSlotCount];

int SlotOfClass(ClassID id) {
    for (int slot = 0; slot < kSlotCount; ++slot)
        if (s_Classes[slot] == id) return slot;
    return -1;
}

/// Fills empty slots with managers that have default settings.
void MakeMissing(int firstSlot, int endSlot) {
    for (int slot = firstSlot; slot < endSlot; ++slot)
        if (!s_Managers[slot] && s_Classes[slot] >= 0)
            if (Object* manager = CreateObjectAsleep(s_Classes[slot])) {
                SetManagerInSlot(ManagerSlot(slot), static_cast<GameManager*>(manager));
                manager->AwakeAfterLoad(kAwakeCreated);
            }
}
} // namespace

void InitManagerSlotTable() {
    for (int slot = 0; slot < kSlotCount; ++slot) s_Classes[slot] = ClassRegistry::NameToClassID(kClassNames[slot]);
}
void ClearManagerSlotTable() {
    std::fill(std::begin(s_Classes), std::end(s_Classes), -1);
    std::fill(std::begin(s_Managers), std::end(s_Managers), nullptr);
}

GameManager* GetManagerInSlot(ManagerSlot slot) { return s_Managers[int(slot)]; }

void SetManagerInSlot(ManagerSlot slot, GameManager* manager) {
    assert(!manager || manager->GetClassID() == s_Classes[int(slot)]);
    GameManager* old = std::exchange(s_Managers[int(slot)], manager);
    if (old != manager) DeleteSingleObject(old);
}

GameManager::~GameManager() {
    for (GameManager*& manager : s_Managers)
        if (manager == this) manager = nullptr;
}

// ---- the game's managers

static bool LoadGlobalManager(const std::vector<ObjectLoader::StoredObject>& stored, int slot) {
    auto found = std::find_if(stored.begin(), stored.end(),
                              [=](auto& object) { return s_Classes[slot] >= 0 && object.classID == s_Classes[slot]; });
    auto* manager = found == stored.end() ? nullptr : DynamicCast<GameManager>(PPtrToObject(found->id));
    if (!manager || manager->GetClassID() != s_Classes[slot]) return false;
    SetManagerInSlot(ManagerSlot(slot), manager);
    return true;
}

static std::vector<ObjectLoader::StoredObject> ListObjects(const char* path) {
    return ObjectLoader::installed ? ObjectLoader::installed->ListObjects(path)
                                   : std::vector<ObjectLoader::StoredObject>();
}

std::string PreloadEarlyGlobalManagers(const char* path) {
    const auto stored = ListObjects(path);
    int i = 0;
    for (ManagerSlot slot : {ManagerSlot::PlayerSettings, ManagerSlot::InputManager, ManagerSlot::BuildSettings,
                             ManagerSlot::GraphicsSettings, ManagerSlot::QualitySettings}) {
        // A manager whose class isn't registered is not needed.
        if (s_Classes[int(slot)] >= 0 && !LoadGlobalManager(stored, int(slot))) {
            char text[100];
            snprintf(text, sizeof text, "Could..... not preload global game manager #%i   i=%i", int(slot), i);
            return text;
        }
        ++i;
    }
    return "";
}

std::string PlayerLoadGlobalManagers(const char* path) {
    std::string error;
    const auto stored = ListObjects(path);
    for (int slot = 0; slot < kFirstLevelSlot; ++slot) {
        const bool isThere = s_Managers[slot] && s_Managers[slot]->IsPersistent(); // preloaded
        const bool isStored =
            std::any_of(stored.begin(), stored.end(), [=](auto& object) { return object.classID == s_Classes[slot]; });
        if (isThere || !isStored || LoadGlobalManager(stored, slot)) continue;
        error = "Could not load the global game manager " + std::string(kClassNames[slot]) + " from " + path;
    }
    MakeMissing(0, kFirstLevelSlot);
    if (ObjectLoader::installed) ObjectLoader::installed->ReserveInstanceIDRanges();
    InstanceIDMap::ReserveRunTimeInstanceIDs();
    return error;
}

// ---- a level's managers

void SetUpLevelManagers(LoadedObjectQueue& queue) {
    queue.AwakeBucketByInstanceID(LoadedObjectQueue::kManagers, kAwakeFromFileThreaded);
    for (auto& entry : queue.GetBucket(LoadedObjectQueue::kManagers))
        if (int slot = SlotOfClass(entry.classID); slot >= kFirstLevelSlot && !entry.object->IsDestroyed())
            SetManagerInSlot(ManagerSlot(slot), static_cast<GameManager*>(entry.object));
    MakeMissing(kFirstLevelSlot, kSlotCount);
    queue.ClearBucket(LoadedObjectQueue::kManagers);
}

void DestroyLevelManagers() {
    for (int slot = kFirstLevelSlot; slot < kSlotCount; ++slot) SetManagerInSlot(ManagerSlot(slot), nullptr);
}

void ForgetLevelManagers() { std::fill(s_Managers + kFirstLevelSlot, std::end(s_Managers), nullptr); }

std::vector<InstanceID> CollectLevelManagerIDs() {
    std::vector<InstanceID> ids;
    for (int slot = kFirstLevelSlot; slot < kSlotCount; ++slot)
        if (s_Managers[slot]) ids.push_back(s_Managers[slot]->GetInstanceID());
    return ids;
}
