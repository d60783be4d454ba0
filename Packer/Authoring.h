#pragma once
#include "Packer/StoredFields.h"
#include "ScriptApi/Object/Transform.h"

// What a level's function calls beside the script API, while the game is packed:
//
//     Ref<Transform> door = Place(scene, "Door", {2, 0, 0});
//     AddComponent(door, "BoxCollider", {{"m_Size", Vector3(1, 2, 0.1f)}});
//     AddComponent(door, "HingeJoint", {{"m_Axis", Vector3(0, 1, 0)}, {"m_UseLimits", true}});
//     SetFields(GetManager("RenderSettings"), {{"m_Fog", true}});
//
// Engine classes are named as files name them. Mistakes are reported, and the game is then not written.

/// A new game object below another one.
Script::Ref<UlmarEngine::Transform> Place(const Script::Ref<UlmarEngine::Transform>& parent, const char* name,
                                          const UlmarEngine::Vector3& localPosition = {});

/// The root of a hierarchy that is in no level: scripts get it through a stored field or as a resource, and copy it.
Script::Ref<UlmarEngine::Transform> MakePrefab(const char* name);

PackedObject AddComponent(const Script::Ref<UlmarEngine::Transform>& to, const char* className,
                          const StoredFields& fields = {});
PackedObject MakeAsset(const char* className, const char* name, const StoredFields& fields = {});

/// The game's manager of that class, or this level's.
PackedObject GetManager(const char* className);

/// A resource that comes with the engine: GetBuiltin("Mesh", "Cube.fbx").
PackedObject GetBuiltin(const char* className, const char* name);

/// Lets Resources::Load find an asset, or a prefab by any of its components.
void AddResource(const char* path, PackedObject asset);

Script::Ref<UlmarEngine::Object> GetScriptHalf(PackedObject object, const Script::Type& type);

/// The object as scripts see it: As<Light>(AddComponent(sun, "Light")). Null, with a report, if its class is another.
template <class T> Script::Ref<T> As(PackedObject object) {
    return Script::Ref<T>(GetScriptHalf(object, Script::TypeOf<T>()));
}
