#pragma once
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Objects/TransformChanges.h"

class GameObject;
class Component;
class Transform;

/// The steps behind creating, loading and destroying, for the object model itself and the file reader.
struct ObjectAccess {
    // Object.cpp
    static void SetIdentity(Object& object, const ClassInfo& info, InstanceID id);
    static void Kill(Object& object); // out of the map, dead to everyone, freed later
    static void Free();               // whatever was killed
    // InstanceIDMap.cpp
    static void Register(std::span<Object* const> objects); // main thread; one lock for all
    static void Unregister(Object& object);
    static InstanceID NextRunTimeID();
    static void ClearMap();
    // Hierarchy.cpp
    static TempVector<GameObject*> HierarchyOf(GameObject& root); // itself first, parents before children
    static TempVector<Object*> ObjectsOf(GameObject& root);       // the same, each followed by its components
    static void LinkComponent(GameObject& gameObject, Component& component);
    static void UnlinkComponent(Component& component);
    static void LeaveParent(Transform& transform); // tells no one
    /// After a hierarchy was read, before it wakes: drops what a damaged file got wrong, so that all later code may
    /// rely on the links. Components and game objects know each other, the Transform is first, parents and children
    /// agree, nothing hangs in a ring. Components without a game object are destroyed; the result is their number.
    static size_t RepairLinks(std::span<Object* const> objects);
    static void EnsureSingleTransformFirst(GameObject& gameObject);
    // TransformHierarchy.cpp
    static TempVector<TransformChanges::Listener> TakePendingChanges(Transform& root);
    // GameObjectActivation.cpp
    static void Activate(GameObject& gameObject, bool parentIsActive);
    static void DestroyHierarchy(GameObject& gameObject);
};
