#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Objects/ComponentRules.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Objects/Loading/KeptObjects.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModelSteps.h"

ObjectModel::ObjectModel(const std::vector<Area>& areas, Start start) {
    RecordMainThreadID();
    ClassRegistry::Add({"Object", 0, 0, sizeof(Object), alignof(Object), MemLabel::BaseObject, nullptr});
    for (Area area : areas) area();
    ClassRegistry::RunRegisterCallbacks();
    MessageDispatchTables::Build(ClassRegistry::LinkClasses());
    InitManagerSlotTable();
    if (start == kWithInitCallbacks) ClassRegistry::RunInitCallbacks();
}

ObjectModel::~ObjectModel() {
    DestroyAllObjects();
    ClassRegistry::RunShutdownCallbacks();
    ObjectAccess::Free();
    MessageDispatchTables::Clear();
    ComponentRules::Clear();
    ForgetKeptObjects();
    ClearManagerSlotTable();
    ClassRegistry::ForgetClasses();
    ObjectAccess::ClearMap();
}

void DestroyAllObjects(void (*betweenScenesAndAssets)()) {
    const ImmediateDestroyBan lifted(false);
    DestroySceneObjects();
    DestroySceneObjects(true);
    if (betweenScenesAndAssets) betweenScenesAndAssets();
    auto deleteAll = [](bool managersToo) {
        TempVector<Object*> objects = FindObjectsOfClass(Object::kClassID, true);
        if (!managersToo)
            std::erase_if(objects, [](const Object* object) {
                return ClassRegistry::IsDerivedFrom(object->GetClassID(), GameManager::kClassID);
            });
        DeleteObjectsUnlocked(objects);
    };
    deleteAll(false);
    // The player's settings are the last to go: others look them up until then.
    for (int slot = int(ManagerSlot::Count) - 1; slot > 0; --slot) SetManagerInSlot(ManagerSlot(slot), nullptr);
    deleteAll(true);
    ObjectAccess::Free();
}
