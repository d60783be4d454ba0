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
    static void Kill(Object& object); // leaves the map and counts as destroyed; Free releases it
    static void Free();               // releases the memory of killed objects
    // InstanceIDMap.cpp
    static void Register(std::span<Object* const> objects); // takes the map's lock once for all
    static void Unregister(Object& object);
    static InstanceID NextRunTimeID();
    static void ClearMap();
    // Hierarchy.cpp
    static TempVector<GameObject*> HierarchyOf(GameObject& root); // the root first, parents before children
    static TempVector<Object*> ObjectsOf(GameObject& root);       // HierarchyOf, each followed by its components
    static void LinkComponent(GameObject& gameObject, Component& component);
    static void UnlinkComponent(Component& component);
    static void LeaveParent(Transform& transform); // sends no messages
    /// After a hierarchy was read, before it wakes: drops wrong links of a damaged file, so that all later code may
    /// rely on these rules. Components and game objects refer to each other, the Transform comes first, parents and
    /// children agree, there are no cycles. Destroys components without a game object, and returns their number.
    static size_t RepairLinks(std::span<Object* const> objects);
    static void EnsureSingleTransformFirst(GameObject& gameObject);
    // TransformHierarchy.cpp
    static TempVector<TransformChanges::Listener> TakePendingChanges(Transform& root);
    // GameObjectActivation.cpp
    static void UpdateActivity(GameObject& gameObject); // after it was switched on or off, or has another parent
    static void DestroyHierarchy(GameObject& gameObject);

private:
    // The steps of RepairLinks, in this order.
    static void DropForeignComponents(GameObject& gameObject);
    static TempVector<Component*> ListMissingComponents(std::span<Object* const> objects);
    static void DropForeignChildren(std::span<Transform* const> transforms);
    static void CutCycles(std::span<Transform* const> transforms);
};
