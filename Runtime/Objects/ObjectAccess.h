#pragma once
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Threads/ThreadID.h"

class GameObject;
class Component;
class Transform;

/// The steps behind CreateObject and DestroyObject, for the object model itself and the file reader.
struct ObjectAccess {
    static Object* Construct(ClassID id, InstanceID instanceID); // any thread; in no map yet
    static void SetPersistent(Object& object, bool persistent) { object.m_IsPersistent = persistent; }
    static void Register(std::span<Object* const> objects); // main thread; one lock for all
    static void Kill(Object& object);                       // out of the map, dead to everyone, freed later
    static InstanceID NextRunTimeID();
    static void LinkComponent(GameObject& gameObject, Component& component);
    static void UnlinkComponent(Component& component);
    static void ReplaceTransform(GameObject& gameObject, Transform& replacement);
    static void Activate(GameObject& gameObject, bool parentIsActive);
    static void DetachClone(GameObject& clone, const char* name);
    /// After a hierarchy was read, before it wakes: drops what a damaged file got wrong, so that all later code may
    /// rely on the links. Components and game objects know each other, the Transform is first, parents and children
    /// agree, nothing hangs in a ring.
    static void RepairLinks(std::span<Object* const> objects);
    static void LeaveParent(Transform& transform); // tells no one
    static void DestroyHierarchy(GameObject& gameObject);
    static std::vector<Component*> ComponentsOf(GameObject& gameObject);
    static std::vector<GameObject*> HierarchyOf(GameObject& root); // itself first, parents before children
    static void Free();
};
