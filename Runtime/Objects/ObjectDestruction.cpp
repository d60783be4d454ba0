#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/Behaviour.h"
#include "Runtime/Objects/ComponentEnding.h"
#include "Runtime/Objects/ComponentRules.h"
#include "Runtime/Objects/KnownClasses.h"
#include "Runtime/Objects/Loading/KeptObjects.h"
#include "Runtime/Objects/Messages/DelayedCallManager.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/Transform.h"
#include <unordered_set>

static void DestroyComponent(Component& component) {
    if (component.GetGameObject()->IsBeingDestroyed() || ComponentEnding::IsUnderWay(component)) return;
    if (std::string objection = ComponentRules::FindDependent(component); !objection.empty())
        return ReportErrorAbout(component.GetInstanceID(), "%s", objection.c_str());
    const ComponentEnding ending(component);
    if (component.IsActive() || component.GetGameObject()->IsChangingActivity()) // it may not have been told yet
        component.Deactivate(DeactivateMode::ComponentDestroyed);
    if (!component.IsDestroyed()) component.WillBeDestroyed();
    if (component.IsDestroyed()) return; // a script has destroyed its game object
    ObjectAccess::UnlinkComponent(component);
    DeleteSingleObject(&component);
}

void DestroyObjectChecked(Object* object) {
    if (!object || object->IsDestroyed()) return;
    if (ImmediateDestroyBan::IsOn())
        return ReportErrorAbout(object->GetInstanceID(),
                                "'%s' can't be destroyed at once during callbacks of physics or animation. "
                                "Use Destroy instead.",
                                object->GetName());
    if (object->GetClassID() == KnownClasses::kAssetBundle)
        return ReportErrorAbout(object->GetInstanceID(), "Destroying AssetBundle directly is not permitted.\n"
                                                         "Use AssetBundle.UnloadBundle to destroy an asset bundle.");
    if (auto* gameObject = DynamicCast<GameObject>(object))
        ObjectAccess::DestroyHierarchy(*gameObject);
    else if (auto* component = DynamicCast<Component>(object); component && component->GetGameObject())
        DestroyComponent(*component);
    else
        DeleteSingleObject(object);
}

static void DestroyDueObject(Object* object, void*) { DestroyObjectChecked(object); }

void ScheduleObjectDestroy(Object& object, float delay) {
    GetDelayedCallManager().QueueDelayedCall(DestroyDueObject, object, nullptr, nullptr, kRunInAnyPass, delay);
}
bool IsDueToBeDestroyed(const Object& object) { return GetDelayedCallManager().HasDueCall(object, DestroyDueObject); }
bool IsDestroyedSoon(const GameObject& gameObject) {
    for (const Transform* each = gameObject.GetTransform(); each; each = each->GetParent())
        if (IsDueToBeDestroyed(*each->GetGameObject())) return true;
    return false;
}

/// Destroys those that exist when it begins. Returns whether there were any.
static bool DestroyPresentSceneObjects(bool alsoDontSave) {
    const TempVector<InstanceID> ids = FindInstanceIDsOfClass(GameObject::kClassID, true);
    const std::vector<Object*> keptObjects = CollectKeptObjects();
    const std::unordered_set<const Object*> kept(keptObjects.begin(), keptObjects.end());
    bool wereAny = false;
    for (bool onlyRoots : {true, false}) // the second pass finds what hangs below kept objects
        for (InstanceID id : ids) {
            auto* gameObject = static_cast<GameObject*>(InstanceIDMap::Find(id));
            if (!gameObject || gameObject->IsPersistent()) continue;
            if (!alsoDontSave && (gameObject->GetHideFlags() & kDontSave || kept.contains(gameObject))) continue;
            wereAny = true;
            if (!onlyRoots || !gameObject->GetTransform()->GetParent()) DestroyObjectChecked(gameObject);
        }
    return wereAny;
}

void DestroySceneObjects(bool alsoDontSave) {
    constexpr int kMostRounds = 4; // OnDestroy may create debris, which may do the same when it is destroyed
    for (int round = 0; round < kMostRounds && DestroyPresentSceneObjects(alsoDontSave); ++round) {}
}

void DeleteSingleObject(Object* object) {
    if (!object || object->IsDestroyed()) return;
    if (object->IsPersistent() && ObjectLoader::installed) {
        InstanceIDMap::Unlock files; // lock order: the files' lock before the map's
        ObjectLoader::installed->Forget(object->GetInstanceID());
    }
    ObjectAccess::Kill(*object);
}

void DeleteObjectUnlocked(Object& object) { ObjectAccess::Kill(object); }

static bool IsScriptData(const Object& object) {
    return ClassRegistry::IsDerivedFrom(object.GetClassID(), Component::kClassID) &&
           !static_cast<const Component&>(object).GetGameObject();
}

void DeleteObjectsUnlocked(std::span<Object* const> objects) {
    // Script data goes first, as its OnDestroy may still use the others.
    for (const bool isScriptData : {true, false})
        for (Object* object : objects)
            if (!object->IsDestroyed() && IsScriptData(*object) == isScriptData) ObjectAccess::Kill(*object);
}

void UnloadObjectByInstanceID(InstanceID id) {
    if (ObjectLoader::installed) {
        InstanceIDMap::Unlock files;
        ObjectLoader::installed->Detach(id);
    }
    if (Object* object = InstanceIDMap::Find(id)) ObjectAccess::Kill(*object);
}

void FreeDestroyedObjects() { ObjectAccess::Free(); }

template <class Function> static void ForEachBehaviour(GameObject& gameObject, Function function) {
    TempVector<InstanceID> ids; // since the function may destroy others
    for (auto& entry : gameObject.GetComponents())
        if (ClassRegistry::IsDerivedFrom(entry.classID, Behaviour::kClassID))
            ids.push_back(entry.component->GetInstanceID());
    for (InstanceID id : ids)
        if (auto* behaviour = DynamicCast<Behaviour>(InstanceIDMap::Find(id))) function(*behaviour);
}

static void DisableWithChildren(GameObject& gameObject) {
    const Transform* transform = gameObject.GetTransform();
    TempVector<InstanceID> children; // as they are before any OnDisable
    for (size_t i = 0; i < transform->GetChildCount(); ++i)
        children.push_back(transform->GetChild(i)->GetGameObject()->GetInstanceID());
    ForEachBehaviour(gameObject, [](Behaviour& behaviour) { behaviour.SetEnabled(false); });
    for (InstanceID id : children)
        if (auto* child = DynamicCast<GameObject>(InstanceIDMap::Find(id)))
            ForEachBehaviour(*child, [&](Behaviour& behaviour) {
                const bool hasLeft = child->IsDestroyed() || child->GetTransform()->GetParent() != transform;
                if (!hasLeft) behaviour.DisableWithParent();
            });
}

void DisableAndScheduleDestroy(Object& object) {
    if (auto* behaviour = DynamicCast<Behaviour>(&object)) behaviour->SetEnabled(false);
    if (auto* gameObject = DynamicCast<GameObject>(&object)) DisableWithChildren(*gameObject);
    if (!object.IsDestroyed()) ScheduleObjectDestroy(object, 0);
}

void EnableSurvivor(GameObject& gameObject) {
    ForEachBehaviour(gameObject, [&](Behaviour& behaviour) {
        if (behaviour.IsDisabledWithParent() && !IsDestroyedSoon(gameObject)) behaviour.SetEnabled(true);
    });
}
