#include "Runtime/Objects/Loading/UnusedAssets.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Objects/KnownClasses.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Transfer/Transfer.h"
#include <unordered_map>

namespace {
/// Marks objects that are in use, and everything reachable from them.
struct UnusedAssetCollector final : GenerateIDFunctor {
    TempVector<Object*> open; // marked, but their references not yet followed
    PointerRemapTransfer references{*this, false};

    InstanceID GenerateInstanceID(InstanceID id, uint32_t) override {
        Object* object = InstanceIDMap::Find(id);
        if (object && !object->IsMarked()) {
            object->SetMarked(true);
            open.push_back(object);
        }
        return id;
    }
    void Use(const Object& object) {
        GenerateInstanceID(object.GetInstanceID(), 0);
        while (!open.empty()) {
            Object* next = open.back();
            open.pop_back();
            if (!next->KeepsAssetsLoaded()) continue;
            next->TransferReferences(references);
            if (next->GetScriptingObject() && IScripting::installed)
                for (InstanceID id : IScripting::installed->GetReferencesOfFields(*next)) GenerateInstanceID(id, 0);
        }
    }
};
} // namespace

static bool IsUsedByItself(const Object& object) {
    const ClassID id = object.GetClassID();
    return object.GetHideFlags() & kDontSave || id == KnownClasses::kAssetBundle ||
           ClassRegistry::IsDerivedFrom(id, GameManager::kClassID) ||
           (id == GameObject::kClassID && !object.IsPersistent());
}

/// Script variables can't be walked, but script references are counted. Each unmarked asset's count, minus the
/// references from fields of other unmarked assets, is the number of variables that hold it.
static void UseWhatScriptsHold(const TempVector<Object*>& all, UnusedAssetCollector& collector) {
    if (!IScripting::installed) return;
    std::unordered_map<InstanceID, int> held;
    for (Object* object : all)
        if (!object->IsMarked() && object->GetScriptingObject())
            held[object->GetInstanceID()] = IScripting::installed->CountReferences(*object->GetScriptingObject());
    for (InstanceID id : IScripting::installed->GetPendingReferences())
        if (Object* object = InstanceIDMap::Find(id); object && !object->IsMarked()) ++held[id];
    for (Object* object : all)
        if (!object->IsMarked() && object->GetScriptingObject())
            for (InstanceID id : IScripting::installed->GetReferencesOfFields(*object))
                if (auto target = held.find(id); target != held.end()) --target->second;
    for (auto [id, references] : held)
        if (references > 0) collector.Use(*InstanceIDMap::Find(id));
}

void UnloadUnusedAssets() {
    const TempVector<Object*> all = FindObjectsOfClass(Object::kClassID, true);
    UnusedAssetCollector collector;
    for (Object* object : all)
        if (IsUsedByItself(*object)) collector.Use(*object);
    UseWhatScriptsHold(all, collector);
    TempVector<Object*> unused;
    for (Object* object : all) {
        if (!object->IsMarked()) unused.push_back(object);
        object->SetMarked(false);
    }
    DeleteObjectsUnlocked(unused);
    if (ObjectLoader::installed) ObjectLoader::installed->UnloadUnusedFiles();
}
