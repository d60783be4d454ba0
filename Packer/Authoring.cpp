/*
 * Carries out what a level's function asks for while the game is packed, by creating and changing
 * real engine objects. Class names are resolved through FindClass, which reports a wrong one, and
 * the caller then gets an empty object back. Script references are unwrapped to reach the engine's
 * side, and GetScriptHalf leads the other way. Prefabs and resources go to the current
 * PackedFiles.
 */
#include "Packer/Authoring.h"
#include "Packer/PackedFiles.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"

using ScriptTransform = Script::Ref<UlmarEngine::Transform>;

// The base class keeps out names that exist but don't fit, such as an asset's class given to
// AddComponent.
static ClassID FindClass(const char* className, ClassID base, const char* kind) {
    const ClassID id = ClassRegistry::NameToClassID(className);
    if (id >= 0 && ClassRegistry::IsDerivedFrom(id, base)) return id;
    ReportError("The engine has no %s class \"%s\".", kind, className);
    return -1;
}

ScriptTransform Place(const ScriptTransform& parent, const char* name, const UlmarEngine::Vector3& localPosition) {
    ScriptTransform placed = Script::New<UlmarEngine::GameObject>(name)->transform();
    placed->SetParent(parent, false);
    // Set after the parent, so that it counts from there.
    placed->SetLocalPosition(localPosition);
    return placed;
}

ScriptTransform MakePrefab(const char* name) {
    return Place(Wrap<UlmarEngine::Transform>(&PackedFiles::Current().GetPrefabRoot()), name);
}

PackedObject AddComponent(const ScriptTransform& to, const char* className, const StoredFields& fields) {
    const ClassID id = FindClass(className, Component::kClassID, "component");
    Component* component = id < 0 ? nullptr : Unwrap<Transform>(to.operator->()).GetGameObject()->AddComponent(id);
    if (component) SetFields(component, fields);
    return component;
}

PackedObject MakeAsset(const char* className, const char* name, const StoredFields& fields) {
    const ClassID id = FindClass(className, Object::kClassID, "asset");
    Object* asset = id < 0 ? nullptr : CreateObjectAsleep(id);
    if (!asset) return {};
    asset->SetName(name);
    // The name and fields are set while the asset is still asleep, so it wakes with its final
    // values.
    SetFields(asset, fields);
    asset->AwakeAfterLoad(kAwakeCreated);
    return asset;
}

PackedObject GetManager(const char* className) {
    const ClassID id = FindClass(className, GameManager::kClassID, "manager");
    // Compares the exact class, so asking for a base class finds nothing. A valid class that is in
    // no slot gives an empty object without a report.
    for (int slot = 0; slot < int(ManagerSlot::Count); ++slot)
        if (GameManager* manager = GetManagerInSlot(ManagerSlot(slot)); manager && manager->GetClassID() == id)
            return manager;
    return {};
}

PackedObject GetBuiltin(const char* className, const char* name) {
    Object* found = GetBuiltinResourceTable().GetResource(ClassRegistry::NameToClassID(className), name);
    if (!found) ReportError("No %s \"%s\" comes with the engine.", className, name);
    return found;
}

void AddResource(const char* path, PackedObject asset) {
    Object* object = PPtrToObject(asset.instanceID);
    if (!object) return ReportError("The resource \"%s\" is null.", path);
    // A ScriptableObject is a component without a game object, and is listed itself.
    auto* component = DynamicCast<Component>(object);
    // A prefab named by its Light, say, is listed as the Light's game object.
    if (component && component->GetGameObject()) object = component->GetGameObject();
    PackedFiles::Current().AddResource(path, *object);
}

Script::Ref<UlmarEngine::Object> GetScriptHalf(PackedObject packed, const Script::Type& type) {
    Object* object = PPtrToObject(packed.instanceID);
    const auto half = Wrap<UlmarEngine::Object>(object);
    // Null passes through without a report; only an object of the wrong type is reported.
    if (!half || type.IsAssignableFrom(half->GetType())) return half;
    ReportError("The %s \"%s\" can't be used as a %s.", object->GetClassName(), object->GetName(), type.name.c_str());
    return nullptr;
}
